#pragma once
// Rewards for coming back each day, and days on which heroes' upgrades cost less.

#include "servers/gameserver/Requests.h"

// A calendar's "tp", if its gifts come after so many seconds of play.
constexpr int BY_PLAYING = 2;
json calendarNotice(const json& player, int64_t now);  // notification of his next present in a calendar, or null
json frenziesAt(int64_t now);
int64_t frenzyDiscount(const Call& call, const std::string& frenzyId, const std::string& heroId);  // in percent

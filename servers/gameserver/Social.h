#pragma once
// Pushes, by which a player hears at once what another one did, and what else requests about friends and clans share.

#include "servers/gameserver/Requests.h"

enum PushCode { MESSAGES = 1, FRIENDS = 2, CLAN_REQUESTS = 3 };

// ---- In BattleRequests.cpp
std::vector<int64_t> rivalsOf(const json& player);  // his rivals' strength in each mode; survival is left out
void noteInterrupted(Call& call);                   // call it when he begins something else while his battle runs

// ---- In Profiles.cpp
json profileOf(Call& call, const std::string& id);

#pragma once
// What begins by itself: days, weeks with their events, seasons.

#include "servers/gameserver/PlayerRecord.h"

constexpr int64_t WEEK = 7 * DAY, SEASON = 4 * WEEK;

json seasonOf(int64_t now);          // in the form that clients read
json passOf(int64_t season);         // the tiers of that season's pass; `season` is its number
int64_t seasonPart(int64_t now);     // number of the season's present part, from 1; see partDuration in Season.json
int64_t rankWith(int64_t trophies);  // by the season's trophies alone; who is a champion is decided at midnight
json eventRules(const char* event, int64_t now);
constexpr int64_t NEVER = INT64_MAX;
int64_t dayNamed(const std::string& text);  // "2027-01-14"; NEVER, if it is no date
struct EventTurn {
  int64_t number, start, end;  // NEVER: the event is switched off
};
EventTurn eventTurn(const char* event, int64_t now);  // the turn that runs, or the next one
// His state in an earlier season or event; null: it isn't kept any more.
json* keptOf(json& player, const char* what, int64_t number);
json eventOf(const char* name, int64_t now);  // for clients: {"s": start, "e": end, "def": its rules}, or null
json modeSlotsOf(int64_t now);
json eventModeFor(const std::string& id);                // the event mode's state for a player who begins it
json eventModeRewards(const json& player, int64_t now);  // an empty array until battles have filled all slots
void renewEventMode(json& player, int64_t now);
constexpr int SLOT_NOT_FILLED = -10, SLOT_LOST = -1, SLOT_WON = 1;
void keepCalendarOfWeek(json& player);                // lets him keep the calendar after the event's week
int64_t midnightOf(const json& player, int64_t now);  // the next midnight in his time zone
void renew(json& player, int64_t now);                // begins for him what is new since the last call: a day, a season
constexpr int64_t EVENT_MODE_RESTS = 8 * 3600;  // seconds after the claim of its rewards, until battles count again
void renewEvent(json& player, const char* event, int64_t now);  // as renew(), for this event alone
void renewAssignments(json& player, int64_t now);
json piggyBank(int64_t level, int64_t now);  // empty: no piggy banks are offered

// ---- In ProgressRequests.cpp
json trophyRoadOf(const json& player);  // for clients: the claimed steps, as indexes of their rows in the table

// ---- In SeasonPass.cpp
void oweSeason(json& player, int64_t start);  // owes him the unclaimed rewards of that season's pass and mastery

// ---- In ShopRequests.cpp
int64_t minutesOf(const json& crateSlot);  // how long the slot's crate takes to unlock
// Call this after each battle. Now and then it begins a day on which some of the shop's packs of Gold and Bucks hold
// more.
void beginMoneyEvent(Call& call);

// ---- In WrongClock.cpp
void forgetWrongClock(json& player, int64_t now);  // shortens waits that a wrong clock has made too long

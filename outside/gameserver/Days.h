#pragma once
// What begins by itself: days, weeks with their events, seasons.

#include "outside/gameserver/PlayerRecord.h"

constexpr int64_t WEEK = 7 * DAY, SEASON = 4 * WEEK;

json seasonOf(int64_t now);          // in the form that clients read
json passOf(int64_t season);         // the tiers of that season's pass; `season` is its number
int64_t seasonPart(int64_t now);     // number of the season's present part, from 1; see partDuration in Season.json
int64_t rankWith(int64_t trophies);  // by the season's trophies alone; who is a champion is decided at midnight
int64_t championRank();
int64_t trophiesOf(const json& player);    // of this season
void rankAnew(json& player);               // call it after his trophies have changed
json trophyRoadOf(const json& player);     // for clients: the claimed steps, as indexes of their rows in the table
json takeRankReward(json& player);         // claims the reward for the last season's rank, which comes once
json seasonRewards(const json& trophies);  // what a player gets for his rank when the season ends
// Decides at midnight whether he becomes a champion, or stays one. Call it before renew().
void passSeasonMidnight(Database& database, const std::string& playerId, json& player, int64_t now);
json eventRules(const char* event, int64_t now);
constexpr int64_t NEVER = INT64_MAX;
int64_t dayNamed(const std::string& text);  // "2027-01-14"; NEVER, if it is no date
struct EventTurn {
  int64_t number, start, end;  // NEVER: the event is switched off
};
EventTurn eventTurn(const char* event, int64_t now);  // the turn that runs, or the next one
void oweSeason(json& player, int64_t start);  // owes him the unclaimed rewards of that season's pass and mastery
void oweTiers(json& player, const char* event, int64_t start);  // owes him unclaimed rewards of an event's tiers
// His state in an earlier season or event; null: it isn't kept any more.
json* keptOf(json& player, const char* what, int64_t number);
json eventOf(const char* name, int64_t now);  // for clients: {"s": start, "e": end, "def": its rules}, or null
bool hasEvents(const json& player);           // he has come so far that events are open to him
void countBattleForEvents(Call& call);        // call it when the battle's rewards are in the reply
json modeSlotsOf(int64_t now);
json eventModeFor(const std::string& id);                // the event mode's state for a player who begins it
json eventModeRewards(const json& player, int64_t now);  // an empty array until battles have filled all slots
void renewEventMode(json& player, int64_t now);
constexpr int SLOT_NOT_FILLED = -10, SLOT_LOST = -1, SLOT_WON = 1;
// A calendar's "tp", if its gifts come after so many seconds of play.
constexpr int BY_PLAYING = 2;
void keepCalendarOfWeek(json& player);                 // lets him keep the calendar after the event's week
json calendarNotice(const json& player, int64_t now);  // notification of his next present in a calendar, or null
json frenziesAt(int64_t now);
int64_t frenzyDiscount(const Call& call, const std::string& frenzyId, const std::string& heroId);  // in percent
int64_t midnightOf(const json& player, int64_t now);  // the next midnight in his time zone
void renew(json& player, int64_t now);                // begins for him what is new since the last call: a day, a season
void forgetWrongClock(json& player, int64_t now);     // shortens waits that a wrong clock has made too long
int64_t minutesOf(const json& crateSlot);             // how long the slot's crate takes to unlock
constexpr int64_t EVENT_MODE_RESTS = 8 * 3600;  // seconds after the claim of its rewards, until battles count again
void renewEvent(json& player, const char* event, int64_t now);  // as renew(), for this event alone
void renewAssignments(json& player, int64_t now);
bool hasHeroFor(const json& player, const json& assignment);  // he has activated a hero of the class that it asks for
// The assignment that replaces a skipped one: the next in the list that isn't open and for which he has a hero.
json assignmentAfter(const json& skipped, const json& open, const json& all, const json& player);
void oweAssignments(json& player, json& group);  // owes him the rewards of assignments that are done, but not claimed
void claimAssignmentsOfPass(json& player);       // claims the pass's assignments that are done, if he has the pass
json& assignmentGroup(Call& call);               // the group that the form names
// Counts a deed for the assignments that ask for it; `what` is the hero or the rarity that some of them name.
void countDeed(Call& call, const std::string& kind, int64_t count = 1, const std::string& what = "");
void countBattleForAssignments(Call& call);
json piggyBank(int64_t level, int64_t now);  // empty: no piggy banks are offered
// Call this after each battle. Now and then it begins a day on which some of the shop's packs of Gold and Bucks hold
// more.
void beginMoneyEvent(Call& call);

#pragma once
// What rewards do to the player's record. A reward may leave open what it is: cards of a "Rare" hero, a "Rare" picture,
// gear "#2" or "Scope#2", blueprints for any slot. certain() chooses by lot: when the reward is granted, or earlier if
// the player is to see it first.

#include "framework/content/Cost.h"
#include "game/requests/Rewards.h"
#include "servers/gameserver/PlayerRecord.h"

using QV::Server::Currency, QV::Server::RewardType;

json certain(const json& player, json reward);
int64_t cardsNeeded(const json& player, const std::string& hero);  // how many more the hero needs for his last level
// What a card of this hero is worth: experience for the player if it raises the hero's level, or as many Bucks if the
// hero needs no more cards.
int64_t cardWorth(const std::string& hero);
void grant(Call& call, const json& reward);  // puts it into the record, and into the reply's rewards
void grantAll(Call& call, const json& rewards);
// Grants what was bought. A bought hero is marked, so that he triggers no special offer.
void grantSold(Call& call, json reward);
json crateContents(const json& player, const std::string& crate);  // of one crate, newly drawn by lot
json drawnLook(const std::string& capsule);             // drawn from the capsule by lot: {"reward", "rarity"}
bool owns(const json& player, const json& reward);      // for things that can be owned only once
void grantUnlessOwned(Call& call, const json& reward);  // grants something else in place of what he has already
void requireUse(const Call& call, const json& reward);  // refuses a reward that would bring him nothing
void claimOnce(json& claimed, int64_t what);            // notes that it was claimed; refuses a second claim

void repeatDraws(unsigned seed);  // seeds the random numbers with which this thread draws rewards

json reward(RewardType type, int64_t amount, const std::string& param = "");
json gold(int64_t amount);

// Takes boosters from heroes who may no longer use them, and gives back the atoms that they have cost.
void takeBackBoosters(json& player);
void addGear(json& player, const std::string& id, size_t quality, int64_t count);
int64_t passCost(int64_t tier);  // the experience from this tier to the next one
void raisePass(json& player, int64_t xp);
json passState(const json& player);                        // {"xp", "level", "toNextLevel"}
json masteryState(json& player, const std::string& hero);  // its toNextLevel is -1 at the last level

// ---- In ProgressRequests.cpp
void oweMastery(json& player, int64_t time);  // owes him the mastery rewards left unclaimed in the season of `time`

#pragma once
// What rewards do to the player's record. A reward may leave open what it is: cards of a "Rare" hero, a "Rare" picture,
// gear "#2" or "Scope#2", blueprints for any slot. It becomes certain when it is granted, or before, where the player
// is to see it.

#include "game/requests/Rewards.h"
#include "outside/gameserver/PlayerRecord.h"

using QV::Server::RewardType;

json certain(const json& player, json reward);
int64_t cardsNeeded(const json& player, const std::string& hero);  // up to his last level, beside those he has
int64_t cardWorth(const std::string& hero);  // of one card: experience if it raises him, Bucks if he needs no more
void grant(Call& call, const json& reward);  // puts it into the record, and into the reply's rewards
void grantAll(Call& call, const json& rewards);
void grantSold(Call& call, json reward);                           // marks a bought hero: it triggers no special offer
json crateContents(const json& player, const std::string& crate);  // of one crate, drawn anew
json drawnLook(const std::string& capsule);                        // {"reward", "rarity"}
bool owns(const json& player, const json& reward);                 // for things that can be owned only once
void grantUnlessOwned(Call& call, const json& reward);  // grants something else in place of what he has already
void requireUse(const Call& call, const json& reward);  // refuses a reward that would bring him nothing
void claimOnce(json& claimed, int64_t what);            // notes that it was claimed; refuses a second claim

void repeatLots(unsigned seed);  // makes all that this thread draws by lot from now on repeatable

json reward(RewardType type, int64_t amount, const std::string& param = "");
json gold(int64_t amount);

void takeBackBoosters(json& player);  // of heroes for whom they are no longer meant; all that they cost comes back
void addGear(json& player, const std::string& id, size_t quality, int64_t count);
int64_t passCost(int64_t tier);  // to the next tier
void raisePass(json& player, int64_t xp);
json passState(const json& player);                        // {"xp", "level", "toNextLevel"}
void oweMastery(json& player, int64_t time);               // what he didn't claim in the season at that time
json masteryState(json& player, const std::string& hero);  // its toNextLevel is -1 at the last level

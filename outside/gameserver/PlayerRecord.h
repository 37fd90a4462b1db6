#pragma once
// The player's record, as the client downloads it, the content behind it, and the rules that all requests share: a
// price must be the one that holds, and be there; what is granted is granted once.

#include "framework/content/tables/HeroTables.h"
#include "outside/gameserver/Requests.h"
#include "outside/gameserver/TableVariants.h"

constexpr int64_t DAY = 86400;

const Heroes& heroTable();
const json& liveContent(const char* name);  // content/live/NAME.json: what the server alone decides
int64_t generalNumber(const std::string& name);
std::string textConstant(const std::string& name);

template <class Table> const auto& rowOf(const char* sheet, const std::string& key) {
  const auto* row = designTables().Need<Table>(sheet).GetRow(key);
  if (!row) throw Refusal{NOT_VALID, std::string(sheet) + " has no " + key};
  return *row;
}

json newHero(const HeroesRow& row, int level);
bool hasHero(const json& player, const std::string& id);        // found, though maybe not activated yet
json& heroOf(Call& call, const std::string& field = "heroId");  // refuses one that he doesn't have
void unlockWholePath(json& hero, const std::string& id);        // up to his level
void add(json& place, int64_t amount);
void addOnce(json& list, const json& value);
bool has(const json& list, const json& value);
bool hasVip(const Call& call);
int64_t playedBattles(const json& player);  // without tutorials
void fillXpPool(Call& call);                // by the time that went by
void levelClan(json& clan);                 // by its experience

void pay(Call& call, const std::string& currency, int64_t amount);
void payCost(Call& call);                      // the form's "cost": a number of gold, or {"c":0,"a":10}
void payPrice(Call& call, const json& price);  // the same, if it is this price
void countAd(Call& call);                      // that he watched one, for something
void once(Call& call, const std::vector<const char*>& fields);  // refuses a second request with the same fields
void sendMessage(Call& call, const std::string& to, const json& content);
void tellFromOthers(Call& call);                                 // his messages, friends and clan
json recordOf(Database& database, const std::string& playerId);  // of any player
json cardOf(Database& database, const std::string& playerId);    // how others see him

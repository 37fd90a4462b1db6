#pragma once
// The player's record, as the client downloads it, and the two rules that all requests share: what is paid for must be
// there, and what is granted is granted once.

#include "framework/content/tables/HeroTables.h"
#include "outside/gameserver/Requests.h"

class ConfigurationsModule;
ConfigurationsModule& designTables();
const Heroes& heroTable();

json reward(int type, int amount, const std::string& param = "");
json gold(int amount);
void grant(Call& call, const json& reward);                   // puts it into the record, and into the reply's rewards
void add(json& place, int64_t amount);
void pay(Call& call, const std::string& currency, int64_t amount);
void payCost(Call& call);                                     // the form's "cost": a number of gold, or {"c":0,"a":10}
void once(Call& call, const std::vector<const char*>& fields);  // refuses a second request with the same fields
json cardOf(Database& database, const std::string& playerId);  // how others see him

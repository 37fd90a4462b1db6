#include "outside/gameserver/PlayerRecord.h"

#include "framework/content/ConfigurationsModule.h"

static const char* const CURRENCIES[] = {"Gold", "Atoms", "Bucks", "Shards", "ScavengeHuntTokens", "ClanCredits", "HeroTokens"};

ConfigurationsModule& designTables() {
  static ConfigurationsModule tables("content/Configurations");
  return tables;
}
const Heroes& heroTable() { return designTables().Need<Heroes>("Heroes"); }

static json newHero(const HeroesRow& row) {
  return {{"l", 1}, {"c", 0}, {"selected", row.StartSkin}, {"skns", {{std::to_string(row.StartSkin), {{"unlck", true}}}}},
          {"weapons", {{"slct", row.StartWeapon}, {"own", {row.StartWeapon}}}}};
}

json newPlayer(const std::string& id, int64_t now) {
  json heroes = json::object(), slots = json::array();
  std::string selected;
  for (const HeroesRow& row : heroTable().rows)
    if (row.Used && row.Unlocked == 1) heroes[row.Id] = newHero(row), selected = selected.empty() ? row.Id : selected;
  for (int i = 0; i < 4; i++) slots.push_back({{"t", 0}, {"o", -1}});
  return {{"playerId", id},
          {"player", {{"level", 1}, {"levelXp", 0}, {"playerName", "Player" + id.substr(0, 4)}, {"flg", 1}}},
          {"time", {{"install", now}}},
          {"battleAnalytics", json::object()},
          {"heroes", {{"heroes", heroes}, {"selected", selected}}},
          {"wallet", {{"c", {{"Gold", 500}, {"Bucks", 500}, {"Atoms", 0}, {"Shards", 0}}}}},
          {"crates", {{"slots", slots}}},
          {"trophies", {{"trophies", json::object()}}},
          {"modeSlots", {{"own", {"Default"}}, {"slct", 0}}},
          {"titles", {{"s", 0}, {"o", {0}}}},
          {"icons", {{"s", 1}, {"o", {1}}}},
          {"attachments", {{"slots", json::array()}, {"items", json::object()}}},
          {"seasonPass", json::object()},
          {"shop", json::object()},
          {"freeRewards", json::object()},
          {"xpPool", json::object()},
          {"vipData", json::object()},
          {"assignments", json::object()},
          {"tutorial", {{"tuts", json::object()}}},
          {"alliancePlayerData", {{"isUnlockded", true}, {"rank", 0}}}};
}

json reward(int type, int amount, const std::string& param) {
  json result{{"type", type}, {"amount", amount}};
  if (!param.empty()) result["param"] = param;
  return result;
}
json gold(int amount) { return reward(4, amount, "Gold"); }

void add(json& place, int64_t amount) { place = (place.is_number() ? place.get<int64_t>() : 0) + amount; }

void grant(Call& call, const json& reward) {
  json& player = call.player;
  std::string param = reward.value("param", "");
  int amount = reward.value("amount", 0);
  switch (reward.value("type", -1)) {
    case 0: add(player["player"]["levelXp"], amount); break;
    case 1: {
      json& heroes = player["heroes"]["heroes"];
      const HeroesRow* row = heroTable().GetRow(param);
      if (row && !heroes.contains(param)) heroes[param] = newHero(*row);
      heroes[param]["skns"][std::to_string(amount)]["unlck"] = true;
      break;
    }
    case 4: add(player["wallet"]["c"][param], amount); break;
    case 6: add(player["heroes"]["heroes"][param]["c"], amount); break;
    case 9: add(player["seasonPass"]["xp"], amount); break;
    case 17: player["titles"]["o"].push_back(amount); break;
    case 18: player["icons"]["o"].push_back(amount); break;
    default: throw Refusal{NOT_VALID, "this server can't grant such a reward"};
  }
  call.reply["rewards"].push_back(reward);
}

void pay(Call& call, const std::string& currency, int64_t amount) {
  json& balance = call.player["wallet"]["c"][currency];
  if (amount < 0 || amount > (balance.is_number() ? balance.get<int64_t>() : 0)) throw Refusal{NOT_VALID, call.id + ": not enough " + currency};
  add(balance, -amount);
}

void payCost(Call& call) {
  json cost = json::parse(call.form("cost"), nullptr, false);
  if (cost.is_number_integer()) return pay(call, "Gold", cost);
  if (!cost.is_object()) throw Refusal{NOT_VALID, call.id + ": no price"};
  int64_t currency = cost.value("c", int64_t(0));
  if (currency >= 125 && currency <= 127) return;  // an ad, real money or nothing
  if (currency < 0 || currency >= int64_t(std::size(CURRENCIES))) throw Refusal{NOT_VALID, call.id + ": an unknown currency"};
  pay(call, CURRENCIES[currency], cost.value("a", int64_t(0)));
}

void once(Call& call, const std::vector<const char*>& fields) {
  std::string what = call.id;
  for (const char* field : fields) what += "/" + call.form(field);
  json& done = call.player["granted"][what];
  if (!done.is_null()) throw Refusal{NOT_VALID, what + " was granted before"};
  done = call.now;
}

json cardOf(Database& database, const std::string& playerId) {
  json player = json::parse(database.value("SELECT record FROM players WHERE id = ?", {playerId}), nullptr, false);
  if (!player.is_object()) throw Refusal{NOT_VALID, "there is no player " + playerId};
  return {{"id", playerId}, {"name", player["player"]["playerName"]}, {"lvl", player["player"]["level"]}, {"flag", player["player"]["flg"]},
          {"ico", player["icons"]["s"]}, {"title", player["titles"]["s"]}, {"trophies", numberAt(player["trophies"], "overall")},
          {"rank", numberAt(player["trophies"], "rank")}, {"lac", std::time(nullptr)}};
}

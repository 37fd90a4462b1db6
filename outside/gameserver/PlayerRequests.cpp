// Requests that concern one player alone.
#include "outside/gameserver/Days.h"
#include "outside/gameserver/Granting.h"

static void done(Call&) {}  // its reply says so, and its commands have been applied

// ---- The session

// The tables that the client knows and that have changed since its own were made.
static json newerSheets(Call& call, const ConfigurationsData& tables) {
  json sheets = json::array(), known = json::parse(call.form("sheetNames"), nullptr, false);
  if (!call.has("timestamp")) return sheets;
  int64_t own = call.number("timestamp");
  for (const auto& table : tables.configurationList) {
    std::string error;
    if (table.timestamp <= own || std::find(known.begin(), known.end(), table.name) == known.end()) continue;
    if (auto sheet = readSheet(designTables().PathOf(table.name), error)) sheets.push_back({{"sheetId", table.name}, {"data", *sheet}, {"timestamp", table.timestamp}});
  }
  return sheets;
}

static void getPlayerData(Call& call) {
  renew(call.player, call.now);
  json& time = call.player["time"];
  int64_t offset = call.has("utcOffset") ? call.number("utcOffset") : 0, midnight = (call.now / DAY + 1) * DAY;
  time["timestamp"] = call.now, time["utcOffset"] = offset, time["nextMidnight"] = midnight;
  std::string variant = call.has("requestedVariant") ? call.form("requestedVariant") : "base";
  const ConfigurationsData& tables = designTables().GetConfigurationsData();
  json versions = json::object();
  for (const auto& table : tables.configurationList) versions[table.name] = std::to_string(table.timestamp);
  call.reply.update({{"sheets", newerSheets(call, tables)},
                     {"configuration", {{"variant", variant}, {"timestamp", tables.includedConfigs.timestamp}, {"sheetVersions", versions}, {"clientVersion", call.form("clientVersion")}}},
                     {"localizations", json::object()},
                     {"notifications", json::object()},
                     {"inbox", {{"messages", json::array()}}},
                     {"friends", json::array()},
                     {"friendRequest", json::array()},
                     {"friendAsked", json::array()},
                     {"modeSlots", modeSlotsOf(call.now)},
                     {"seasson", seasonOf(call.now)},
                     {"eventModeSlot", {{"mode", liveContent("Events")["EventMode"]["mode"]}, {"end", eventOf("EventMode", call.now)["e"]}}},
                     {"towData", eventOf("TugOfWar", call.now)},
                     {"heroOfTheWeekData", eventOf("HeroOfTheWeek", call.now)},
                     {"scavengeData", eventOf("ScavengerHunt", call.now)}});
  std::string clan = textAt(call.player, "/allianceId");
  if (!clan.empty()) call.reply["clan"] = json::parse(call.database.value("SELECT record FROM clans WHERE id = ?", {clan}));
  call.reply["playerData"] = call.player;
  call.reply["playerData"].erase("server");
}

// ---- Heroes

static void pickHero(Call& call) {
  const HeroesRow* row = heroTable().GetRow(call.form("heroId"));
  if (!row || row->Unlocked == 0) throw Refusal{NOT_VALID, "this hero isn't on offer: " + call.form("heroId")};
  json& heroes = call.player["heroes"];
  if (!textAt(heroes, "/startHero").empty()) throw Refusal{NOT_VALID, "a first hero has been picked before"};
  heroes["heroes"][row->Id] = newHero(*row, 1);
  heroes["startHero"] = heroes["selected"] = row->Id;
  call.reply["heroes"] = heroes;
}

static void changeSkin(Call& call) {
  json& owner = heroOf(call);
  if (!owner["skns"].contains(call.form("skin"))) throw Refusal{NOT_VALID, "the player doesn't have this skin"};
  owner["selected"] = call.number("skin");
}

static void selectWeapon(Call& call) {
  json& weapons = heroOf(call)["weapons"];
  if (!has(weapons["own"], call.form("weaponId"))) throw Refusal{NOT_VALID, "the player doesn't have this weapon"};
  weapons["slct"] = call.form("weaponId");
}

// The first level is the hero's activation. The cards that it takes are worth experience.
static void levelUpHero(Call& call) {
  json& hero = heroOf(call);
  int64_t level = numberAt(hero, "l") + 1;
  const auto& levels = designTables().Need<HeroLevels>("HeroLevels").rows;
  if (call.number("targetLevel") != level || size_t(level) > levels.size()) throw Refusal{NOT_VALID, "the hero's next level is " + std::to_string(level)};
  const HeroLevelsRow& row = levels[size_t(level - 1)];
  struct { int32_t cards; const char* value; } costs[] = {{row.CardsCommon, "HeroCardValueCommon"}, {row.CardsRare, "HeroCardValueRare"},
                                                          {row.CardsEpic, "HeroCardValueEpic"}, {row.CardsLegendary, "HeroCardValueLegendary"}};
  auto [cards, value] = costs[heroTable().GetRow(call.form("heroId"))->Rarity];
  if (numberAt(hero, "c") < cards) throw Refusal{NOT_VALID, "not enough cards"};
  add(hero["c"], -cards);
  hero["l"] = level, hero["lvlBatt"] = 0;
  add(call.player["player"]["levelXp"], cards * generalNumber(value));
}

// Which nodes of his path are unlocked: by level, row, and place in the row.
static void unlockNode(Call& call) {
  size_t level = size_t(call.number("level")), row = size_t(call.number("row")), node = size_t(call.number("node"));
  if (level < 1 || level > 100 || row > 100 || node > 2) throw Refusal{NOT_VALID, "there is no such node"};
  json& path = heroOf(call)["path"];
  while (path.size() < level) path.push_back(json::array());
  while (path[level - 1].size() <= row) path[level - 1].push_back({{"m", false}, {"l", false}, {"r", false}});
  json& isUnlocked = path[level - 1][row][std::array{"m", "l", "r"}[node]];
  if (isUnlocked == true) throw Refusal{NOT_VALID, "this node is unlocked"};
  payCost(call);
  isUnlocked = true;
}

static void equipBooster(Call& call) {
  json &boosters = call.player["heroBoosters"], &equipped = boosters["equip"][call.form("heroId")];
  size_t slot = size_t(call.number("slot"));
  if (slot > 4 || !boosters["own"][call.form("heroId")].contains(call.form("booster"))) throw Refusal{NOT_VALID, "the player doesn't have this booster"};
  while (equipped.size() <= slot) equipped.push_back(nullptr);
  equipped[slot] = call.form("booster");
}

static void convertBooster(Call& call) {
  json& owned = call.player["heroBoosters"]["own"][call.form("hero")];
  if (!owned.contains(call.form("booster")) || call.number("targetTier") != owned[call.form("booster")].get<int64_t>() + 1) throw Refusal{NOT_VALID, "this booster can't get that tier"};
  pay(call, "Atoms", call.number("cost"));
  owned[call.form("booster")] = call.number("targetTier");
}

// ---- All by name

static Handler set(const char* ofRecord, const char* field) {
  return [=](Call& call) { call.player[json::json_pointer(ofRecord)] = call.form(field); };
}
static Handler setNumber(const char* ofRecord, const char* field) {
  return [=](Call& call) { call.player[json::json_pointer(ofRecord)] = call.number(field); };
}
// One of those that he owns.
static Handler choose(const char* ofRecord, const char* field) {
  return [=](Call& call) {
    json& choice = call.player[ofRecord];
    if (!has(choice["o"], call.number(field))) throw Refusal{NOT_VALID, call.id + ": the player doesn't have it"};
    choice["s"] = call.number(field);
  };
}

const Handlers& playerHandlers() {
  static const Handlers HANDLERS{
      {"healthcheck", done}, {"processbuffer", done}, {"statusrefresh", done}, {"sessionEnd", done}, {"saveplayerdata", done}, {"finisheventmode", done},
      {"getplayerdata", getPlayerData},
      {"updateModeSlots", [](Call& call) { call.reply["slots"] = modeSlotsOf(call.now); }},
      {"revealModeSlot", [](Call& call) { call.player["modeSlots"]["rvl"][call.form("slot")] = call.number("expire"); }},
      {"selectgamemode", setNumber("/modeSlots/slct", "mode")},
      {"pickstartmode", [](Call& call) { call.player["modeSlots"]["sm"] = call.form("mode") == "True" ? "pvp" : "pve"; }},

      {"pickHero", pickHero}, {"changeheroskin", changeSkin}, {"selectweapon", selectWeapon}, {"leveluphero", levelUpHero}, {"claimheropath", unlockNode},
      {"changehero", [](Call& call) { heroOf(call), call.player["heroes"]["selected"] = call.form("heroId"); }},
      {"heroUpgradeSeen", [](Call& call) { heroOf(call)["lvlShown"] = heroOf(call)["l"]; }},
      {"equipbooster", equipBooster}, {"convertbooster", convertBooster},
      {"selectTrail", [](Call& call) { heroOf(call)["trail"] = call.form("trailId"); }},
      {"selectDroppod", [](Call& call) { heroOf(call)["dpad"] = call.form("podId"); }},
      {"selectflag", setNumber("/player/flg", "flg")}, {"selectplayerico", choose("icons", "ico")}, {"changeplayertitle", choose("titles", "title")},
      {"changeplayername", [](Call& call) {
         pay(call, "Gold", call.number("cost"));
         call.player["player"]["playerName"] = call.form("newName");
         add(call.player["player"]["changeNameCount"], 1);
       }},
      {"xppoolrefill", [](Call& call) {
         json& pool = call.player["xpPool"];
         if (pool["ad"] >= generalNumber("XpPoolAdLimit")) throw Refusal{NOT_VALID, "no more refills today"};
         add(pool["ad"], 1);
         pool["xp"] = std::min(numberAt(pool, "xp") + generalNumber("XpPoolAdFill"), generalNumber(hasVip(call) ? "XpPoolSizeVIP" : "XpPoolSize"));
       }},

      {"registerPush", set("/deviceData/deviceToken", "push-token")},
      {"rateusshown", [](Call& call) { call.player["rateData"]["done"] = call.form("done") == "True", add(call.player["rateData"]["cnt"], 1); }},
      {"tutorialfinished", [](Call& call) { call.player["tutorial"]["tuts"][call.form("tutorialId")] = true; }},
  };
  return HANDLERS;
}

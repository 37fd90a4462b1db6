// Requests that concern one player alone.
#include "framework/content/ConfigurationsModule.h"
#include "outside/gameserver/PlayerRecord.h"

static void done(Call&) {}  // its reply says so, and its commands have been applied

static json& hero(Call& call, const std::string& field = "heroId") {
  json& heroes = call.player["heroes"]["heroes"];
  const std::string& id = call.form(field);
  if (!heroes.contains(id)) throw Refusal{NOT_VALID, call.id + ": the player doesn't have the hero " + id};
  return heroes[id];
}

// ---- The session

static json modeSlots(int64_t now) {
  int64_t end = (now / 86400 + 1) * 86400;
  return {{"c", {{"0", {{"mode", "Deathmatch"}, {"map", ""}, {"exp", end}}}}}, {"p", json::object()}};
}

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
  json& time = call.player["time"];
  int64_t offset = call.has("utcOffset") ? call.number("utcOffset") : 0, midnight = (call.now / 86400 + 1) * 86400;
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
                     {"modeSlots", modeSlots(call.now)},
                     {"seasson", {{"seasonNumber", 1}, {"visibleNumber", 1}, {"startTimestamp", midnight - 15 * 86400}, {"endTimestamp", midnight + 15 * 86400}}}});
  std::string clan = textAt(call.player, "/allianceId");
  if (!clan.empty()) call.reply["clan"] = json::parse(call.database.value("SELECT record FROM clans WHERE id = ?", {clan}));
  call.reply["playerData"] = call.player;
  call.reply["playerData"].erase("granted");
}

// ---- Battles

// The same battle may be reported again, by a player who never got the answer.
static void battleResult(Call& call) {
  std::string battle = "battle/" + call.form("battleId");
  std::string known = call.database.value("SELECT text FROM replies WHERE player = ? AND uid = ?", {call.playerId, battle});
  if (!known.empty()) {
    call.reply = json::parse(known);
    return;
  }
  json& trophies = call.player["trophies"]["trophies"][call.form("heroId")];
  int64_t last = numberAt(trophies, "tr"), place = call.number("place");
  bool isWon = place == 1;
  int64_t added = isWon ? 8 : -std::min<int64_t>(last, 3);
  trophies["tr"] = last + added;
  int64_t streak = numberAt(call.player["battleAnalytics"]["ws"], "c"), next = isWon ? streak + 1 : 0;
  call.player["battleAnalytics"]["ws"]["c"] = next;
  grant(call, gold(50));
  json state{{"xp", 0}, {"level", 1}, {"toNextLevel", 100}}, pass{{"before", state}, {"after", state}, {"lastLevel", 50}};
  call.reply.update({{"xpRewards", json::array()},
                     {"trophyAndRank", {{"tLast", last}, {"tAdded", added}, {"tComputed", added}, {"rNew", 1}, {"rLast", 1}, {"wst", 0}}},
                     {"masteryPath", pass}, {"seasonPass", pass},
                     {"gameModeData", {{"mmv", 0}, {"rh", {isWon ? 1 : -1}}}},
                     {"battleBucks", {{"baseBucks", 0}, {"vipBucks", 0}}},
                     {"winLoseCode", int(isWon)}, {"oldWinStreak", streak}, {"newWinStreak", next},
                     {"xpPool", call.player["xpPool"]}, {"clanPlayerData", call.player["alliancePlayerData"]}});
  call.database.run("INSERT INTO replies VALUES (?, ?, ?)", {call.playerId, battle, call.reply.dump()});
}

// ---- Heroes and gear

static void pickHero(Call& call) {
  const HeroesRow* row = heroTable().GetRow(call.form("heroId"));
  if (!row || row->Unlocked == 0) throw Refusal{NOT_VALID, "this hero isn't on offer: " + call.form("heroId")};
  json& heroes = call.player["heroes"];
  if (!textAt(heroes, "/startHero").empty()) throw Refusal{NOT_VALID, "a first hero has been picked before"};
  grant(call, reward(1, row->StartSkin, row->Id));
  heroes["startHero"] = heroes["selected"] = row->Id;
  call.reply["heroes"] = heroes;
}

static void purchaseWeapon(Call& call) {
  json& weapons = hero(call)["weapons"];
  const std::string& weapon = call.form("weaponId");
  for (const json& owned : weapons["own"])
    if (owned == weapon) throw Refusal{NOT_VALID, "the player has this weapon: " + weapon};
  json prices = json::parse(heroTable().GetRow(call.form("heroId"))->PremiumWeapons.text, nullptr, false);
  if (!prices.contains(weapon) || prices[weapon] != json::parse(call.form("cost"))) throw Refusal{NOT_VALID, "not the price of " + weapon};
  payCost(call);
  weapons["own"].push_back(weapon), weapons["slct"] = weapon;
}

static void changeSkin(Call& call) {
  json& owner = hero(call);
  if (!owner["skns"].contains(call.form("skin"))) throw Refusal{NOT_VALID, "the player doesn't have this skin"};
  owner["selected"] = call.number("skin");
}

// ---- Crates

static json& crateSlot(Call& call, const char* field) {
  json& slots = call.player["crates"]["slots"];
  int64_t index = call.number(field);
  if (index < 0 || index >= int64_t(slots.size()) || textAt(slots[size_t(index)], "/c").empty()) throw Refusal{NOT_VALID, "there is no crate"};
  return slots[size_t(index)];
}

static void startUnlocking(Call& call) {
  json& slot = crateSlot(call, "crateIndex");
  if (numberAt(slot, "o") <= 0) slot["o"] = call.now + 2 * 3600;
  call.reply["crateSlot"] = slot;
}

static void openCrate(Call& call) {
  json& slot = crateSlot(call, "crateIndex");
  int64_t end = numberAt(slot, "o");
  if (end <= 0 || end > call.now) {
    if (!call.has("gold")) throw Refusal{NOT_VALID, "the crate is still locked"};
    pay(call, "Gold", call.number("gold"));
  }
  slot = {{"t", 0}, {"o", -1}};
  add(call.player["crates"]["uo"], 1);
  grant(call, gold(100));
  call.reply["slots"] = call.player["crates"]["slots"];
}

// ---- Purchases and claims

static Handler purchase(const char* part = nullptr, const char* ofRecord = nullptr) {
  return [=](Call& call) {
    payCost(call);
    call.reply["rewards"] = json::array();
    if (part) call.reply[part] = ofRecord ? call.player[json::json_pointer(ofRecord)] : json::object();
  };
}

static Handler claim(std::initializer_list<const char*> fields, int amount, const char* part = nullptr, const char* ofRecord = nullptr) {
  return [fields = std::vector<const char*>(fields), amount, part, ofRecord](Call& call) {
    once(call, fields);
    grant(call, gold(amount));
    if (part) call.reply[part] = call.player[json::json_pointer(ofRecord)];
  };
}

static void levelUp(Call& call) {
  json& level = call.player["player"]["level"];
  if (call.number("level") != level) throw Refusal{NOT_VALID, "the player's level is " + level.dump()};
  add(level, 1);
  grant(call, gold(20));
}

// ---- All by name

static Handler part(const char* name, const char* ofRecord) {
  return [=](Call& call) { call.reply[name] = call.player[json::json_pointer(ofRecord)]; };
}
static Handler set(const char* ofRecord, const char* field) {
  return [=](Call& call) { call.player[json::json_pointer(ofRecord)] = call.form(field); };
}
static Handler setNumber(const char* ofRecord, const char* field) {
  return [=](Call& call) { call.player[json::json_pointer(ofRecord)] = call.number(field); };
}

const Handlers& playerHandlers() {
  static const Handlers HANDLERS{
      {"healthcheck", done}, {"processbuffer", done}, {"statusrefresh", done}, {"sessionEnd", done}, {"saveplayerdata", done},
      {"getplayerdata", getPlayerData},
      {"updateModeSlots", [](Call& call) { call.reply["slots"] = modeSlots(call.now); }},
      {"revealModeSlot", [](Call& call) { call.player["modeSlots"]["rvl"][call.form("slot")] = call.number("expire"); }},
      {"selectgamemode", setNumber("/modeSlots/slct", "mode")},
      {"pickstartmode", [](Call& call) { call.player["modeSlots"]["sm"] = call.form("mode") == "True" ? "pvp" : "pve"; }},
      {"claimeventmoderewards", claim({}, 50, "modeSlot", "/modeSlots")},
      {"finisheventmode", done},

      {"beforebattle", [](Call& call) { call.reply.update({{"gameMode", {{"mmv", 0}, {"rh", json::array()}}}, {"attachments", {{"lvl", 0}, {"q", 0}}}}); }},
      {"battlestart", [](Call& call) { hero(call); }},
      {"battleresult", battleResult}, {"failBattle", done},
      {"openBattleCrate", [](Call& call) { grant(call, gold(50)); }}, {"battlecrateshown", done}, {"getBattleBucks", done}, {"battleadshown", done},

      {"pickHero", pickHero},
      {"changehero", [](Call& call) { hero(call), call.player["heroes"]["selected"] = call.form("heroId"); }},
      {"changeheroskin", changeSkin},
      {"leveluphero", [](Call& call) { hero(call)["l"] = call.number("targetLevel"); }},
      {"claimheropath", [](Call& call) { hero(call), once(call, {"heroId", "level", "row", "node"}), payCost(call); }},
      {"claimMasteryPath", [](Call& call) {
         once(call, {"heroId", "level", "nodeIndex"});
         grant(call, gold(25));
         call.reply["addedRewards"] = call.reply["rewards"], call.reply["progress"] = call.player["masteryPathData"];
       }},
      {"buySkin", [](Call& call) { once(call, {"heroId", "skin"}), pay(call, "Shards", call.number("cost")), hero(call)["skns"][call.form("skin")]["unlck"] = true; }},
      {"selectweapon", [](Call& call) { hero(call)["weapons"]["slct"] = call.form("weaponId"); }},
      {"purchaseWeapon", purchaseWeapon},
      {"masteryLevelSeen", done}, {"heroUpgradeSeen", [](Call& call) { hero(call)["lvlShown"] = hero(call)["l"]; }},
      {"equipbooster", done}, {"convertbooster", [](Call& call) { pay(call, "Atoms", call.number("cost")); }},
      {"mergeAttachments", done}, {"mergeAllAttachments", [](Call& call) { call.reply.update({{"rewards", json::array()}, {"attachments", call.player["attachments"]}}); }},
      {"upgradeslot", done}, {"equipattachment", done},
      {"buyCosmetic", [](Call& call) { once(call, {"type", "cid"}), pay(call, "Shards", call.number("cost")); }},
      {"selectTrail", [](Call& call) { hero(call)["trail"] = call.form("trailId"); }},
      {"selectDroppod", [](Call& call) { hero(call)["dpad"] = call.form("podId"); }},
      {"selectflag", setNumber("/player/flg", "flg")}, {"selectplayerico", setNumber("/icons/s", "ico")}, {"changeplayertitle", setNumber("/titles/s", "title")},
      {"changeplayername", [](Call& call) {
         pay(call, "Gold", call.number("cost"));
         call.player["player"]["playerName"] = call.form("newName");
         add(call.player["player"]["changeNameCount"], 1);
       }},

      {"purchaseCrate", purchase("shopData")}, {"purchaseCurrency", purchase("shopData")}, {"purchaseDeal", purchase("deals")},
      {"purchasePass", purchase()}, {"purchaseOffer", purchase()}, {"purchasePiggy", purchase("piggyBank")}, {"refreshPiggy", part("piggyBank", "/shop")},
      {"purchaseVip", [](Call& call) { payCost(call), call.reply.update({{"rewards", json::array()}, {"vipData", call.player["vipData"]}, {"xpPool", call.player["xpPool"]}}); }},
      {"purchaseTowPass", purchase()}, {"purchaseHotwPass", purchase()}, {"purchaseHotwShop", purchase()}, {"purchaseScavenge", purchase()},
      {"purchaseClanShop", purchase("clanShop")},
      {"claimcalendar", [](Call& call) {
         once(call, {"calendarid", "slot"}), payCost(call), grant(call, gold(10));
         call.reply.update({{"calendarId", call.form("calendarid")}, {"calendarData", json::object()}});
       }},
      {"claimfreetier", [](Call& call) { once(call, {"slot"}), payCost(call), grant(call, gold(10)); }},
      {"claimfreecrate", [](Call& call) { grant(call, gold(10)); }},
      {"triggerOffer", [](Call&) { throw Refusal{4207, "nothing to offer"}; }},
      {"checkvip", [](Call& call) { call.reply.update({{"vipData", call.player["vipData"]}, {"xpPool", call.player["xpPool"]}}); }},
      {"openCrate", openCrate}, {"startUnlockingCrate", startUnlocking},
      {"crateshortenunlocking", [](Call& call) { add(crateSlot(call, "slot")["o"], -1800); }},
      {"crateignorereminder", setNumber("/crates/noRemind", "until")},
      {"piggyProcess", done}, {"offerShown", done}, {"dailyDealsShown", done}, {"shopCrateShown", done}, {"shopCurrencyShown", done}, {"legendaryPassShown", done},

      {"claimTrophyRoad", claim({"level"}, 50, "trophyRoad", "/trophyRoad")}, {"claimRank", claim({}, 50)},
      {"openTrophyCrate", [](Call& call) { grant(call, gold(50)); }},
      {"trophyLeaderboard", [](Call& call) { call.reply["leaderboard"] = json::object(); }},
      {"restoreTrophy", part("trophyData", "/trophies")},
      {"doLevelUp", levelUp},
      {"claimSeasonPass", claim({"tier", "legendary"}, 50)}, {"buyseasonpass", [](Call& call) { pay(call, "Gold", call.number("gold")), add(call.player["seasonPass"]["tier"], 1); }},
      {"claimTow", claim({"level", "pass"}, 50)}, {"claimHotw", claim({"level", "pass"}, 50)},
      {"refreshHotw", [](Call& call) { call.reply["localizations"] = json::object(); }},
      {"claimassignmentmilestone", claim({"group", "index"}, 50, "assignmentsMilestones", "/assignments")},
      {"skipassignment", [](Call& call) {
         if (call.has("gold")) pay(call, "Gold", call.number("gold"));
         call.reply["assignmentsData"] = call.player["assignments"];
       }},
      {"refreshAssignments", part("assignmentsData", "/assignments")},
      {"claimassignments", [](Call& call) { once(call, {"group", "aIndex"}); }}, {"assignmentsshown", done},
      {"rankUpShown", done}, {"setowseen", done}, {"sethotwseen", done}, {"sethotwshopseen", done}, {"scavengeseen", done}, {"calendarseen", done},
      {"eventinfoshown", done}, {"xppoolrefill", done},

      {"debugAddReward", [](Call& call) { grant(call, reward(int(call.number("type")), int(call.number("amount")), call.form("params"))); }},
      {"debugAddTrophy", [](Call& call) {
         add(call.player["trophies"]["trophies"][call.form("hero")]["tr"], call.number("trophies"));
         call.reply.update({{"addedTrophies", call.number("trophies")}, {"heroId", call.form("hero")}, {"rank", 1}});
       }},
      {"debugsetlevelexperience", [](Call& call) {
         call.player["player"]["level"] = call.number("level"), call.player["player"]["levelXp"] = call.number("xp");
         getPlayerData(call);
       }},
      {"debugsetseasonpasstier", [](Call& call) { call.player["seasonPass"]["tier"] = call.number("tier"), call.reply["seasonPass"] = call.player["seasonPass"]; }},
      {"debugunlockall", [](Call& call) {
         for (const HeroesRow& row : heroTable().rows)
           if (row.Used) grant(call, reward(1, row.StartSkin, row.Id));
       }},
      {"debugaddallplayercust", [](Call& call) { call.reply.update({{"playerIcons", call.player["icons"]}, {"playerTitles", call.player["titles"]}}); }},
      {"debugaddallboosters", part("heroBoosters", "/heroBoosters")}, {"debugmaxpath", part("heroes", "/heroes")},
      {"debugsetmasterylevel", part("progress", "/masteryPathData")}, {"debugSetAssignmentProgress", done}, {"debugSetAssignmentMilestoneProgress", done},
      {"debugstartalloffers", done}, {"debugstartoffer", done},

      {"registerPush", set("/deviceData/deviceToken", "push-token")},
      {"rateusshown", [](Call& call) { call.player["rateData"]["done"] = call.form("done") == "True", add(call.player["rateData"]["cnt"], 1); }},
      {"tutorialfinished", [](Call& call) { call.player["tutorial"]["tuts"][call.form("tutorialId")] = true; }},
  };
  return HANDLERS;
}

#include "servers/gameserver/PlayerRequests.h"

#include "framework/content/BoosterTiers.h"
#include "framework/content/HeroCards.h"
#include "framework/content/tables/CosmeticTables.h"
#include "framework/content/tables/HeroStatTables.h"
#include "framework/content/tables/ModeTables.h"
#include "servers/gameserver/Calendars.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/Leaderboards.h"
#include "servers/gameserver/LetterRequests.h"
#include "servers/gameserver/LiveEvents.h"

static void done(Call&) {}  // the reply only says that all went well; the request's commands were applied before

// ---- The session

// The client's tables that are out of date: they have changed since its copies were made, or differ in the variant that
// it gets now.
static json newerSheets(Call& call, const std::string& variant) {
  json sheets = json::array(), known = json::parse(call.form("sheetNames"), nullptr, false);
  if (!call.has("timestamp")) return sheets;
  const int64_t own = call.number("timestamp");
  const TableVariant &wanted = *TableVariant::find(variant), *loaded = TableVariant::find(call.form("variant"));
  const bool hasLatest = loaded && own == loaded->version();
  // The client gets all tables if its timestamp can't be compared with our versions: its tables were changed by hand,
  // or are newer than ours, as they come from an import that this server has taken back.
  const bool isUnknown =
      !TableVariant::isImported(own) || own > wanted.tables.GetConfigurationsData().includedConfigs.timestamp;
  auto isNewer = [&](const auto& table) { return !hasLatest && (isUnknown || wanted.versionOf(table) > own); };
  auto isOther = [&](const std::string& name) {
    return &wanted != loaded && (!loaded || loaded->hasOwn(name) || wanted.hasOwn(name));
  };
  for (const auto& table : wanted.tables.GetConfigurationsData().configurationList) {
    std::string error;
    if (!isNewer(table) && !isOther(table.name)) continue;
    if (std::find(known.begin(), known.end(), table.name) == known.end()) continue;
    if (auto sheet = readSheet(wanted.pathOf(table.name), error))
      sheets.push_back({{"sheetId", table.name}, {"data", *sheet}, {"timestamp", wanted.versionOf(table)}});
  }
  return sheets;
}

// The variant that the client asks for, else the one that it has.
static std::string variantFor(const Call& call) {
  for (const char* field : {"requestedVariant", "variant"})
    if (TableVariant::find(call.form(field))) return call.form(field);
  return "base";
}

// The mode that the event's slot shows, and until when; null: the event is switched off.
static json eventModeSlotAt(int64_t now) {
  const json event = eventOf("EventMode", now);
  if (event.is_null()) return nullptr;
  return {{"mode", liveContent("Events")["EventMode"]["mode"]}, {"end", event["e"]}};
}

static void getPlayerData(Call& call) {
  json& time = call.player["time"];
  time["timestamp"] = call.now;
  time["utcOffset"] = call.numberOr0("utcOffset");
  time["nextMidnight"] = midnightOf(call.player, call.now);
  passSeasonMidnight(call.database, call.playerId, call.player, call.now);
  renew(call.player, call.now);
  fillXpPool(call);
  call.player["server"]["language"] = call.form("language");
  const std::string variant = variantFor(call);
  answerWithTablesOf(variant);
  const ConfigurationsData& tables = designTables().GetConfigurationsData();
  json versions = json::object();
  if (call.has("timestamp"))  // only clients that send it load tables
    for (const auto& table : tables.configurationList)
      versions[table.name] = std::to_string(TableVariant::find(variant)->versionOf(table));
  call.reply.update({{"sheets", newerSheets(call, variant)},
                     {"configuration",
                      {{"variant", variant},
                       {"timestamp", TableVariant::find(variant)->version()},
                       {"sheetVersions", versions},
                       {"clientVersion", call.form("clientVersion")}}},
                     {"localizations", textsIn(call.form("language"))},
                     {"notifications", {{"calendar", calendarNotice(call.player, call.now)}}},
                     {"frenzies", frenziesAt(call.now)},
                     {"modeSlots", modeSlotsOf(call.now)},
                     {"seasson", seasonOf(call.now)},
                     {"eventModeSlot", eventModeSlotAt(call.now)},
                     {"towData", hasEvents(call.player) ? eventOf("TugOfWar", call.now) : json()},
                     {"heroOfTheWeekData", eventOf("HeroOfTheWeek", call.now)},
                     {"scavengeData", hasEvents(call.player) ? eventOf("ScavengerHunt", call.now) : json()}});
  tellFromOthers(call);
  call.reply["playerData"] = call.player;
  call.reply["playerData"].erase("server");
  call.reply["playerData"]["trophyRoad"] = trophyRoadOf(call.player);
}

// Each new mode in a slot brings a reward when the player first looks at it. This adds the reward to his record; his
// client has added it to its own copy without waiting for the reply.
static void revealModeSlot(Call& call) {
  const std::string& slot = call.form("slot");
  int64_t end = call.number("expire");
  const json slots = modeSlotsOf(call.now);
  auto isShown = [&](const char* part) { return slots[part].contains(slot) && slots[part][slot]["exp"] == end; };
  json& seen = call.player["modeSlots"]["rvl"][slot];
  if ((!isShown("c") && !isShown("p")) || (seen.is_number() && seen > end)) return;
  seen = end + 1;
  grant(call, json::parse(textConstant("RevealModeReward")));
}

// ---- Heroes

static void pickHero(Call& call) {
  const HeroesRow* row = heroTable().GetRow(call.form("heroId"));
  if (!row || row->Unlocked == 0) throw Refusal{NOT_VALID, "this hero isn't on offer: " + call.form("heroId")};
  json& heroes = call.player["heroes"];
  if (!textAt(heroes, "/startHero").empty()) throw Refusal{NOT_VALID, "a first hero has been picked before"};
  heroes["heroes"][row->Id] = newHero(*row, 1);
  // The other heroes on offer get level 0: the player has found them, and can activate them with their cards.
  for (const HeroesRow& other : heroTable().rows)
    if (other.Unlocked > 0 && !heroes["heroes"].contains(other.Id)) heroes["heroes"][other.Id] = newHero(other, 0);
  heroes["startHero"] = heroes["selected"] = row->Id;
  json& icons = call.player["icons"];  // his picture comes with him
  if (!has(icons["o"], row->Icon)) icons["o"].push_back(row->Icon);
  icons["s"] = row->Icon;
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

// Lets a hero wear a trail or a pod that everybody has, or that this player owns.
template <class Table> static Handler wear(const char* table, RewardType type, const char* field, const char* ofHero) {
  return [=](Call& call) {
    const std::string& id = call.form(field);
    if (!rowOf<Table>(table, id).Owned && !owns(call.player, reward(type, 1, id)))
      throw Refusal{NOT_VALID, "the player doesn't have " + id};
    heroOf(call)[ofHero] = id;
  };
}

// ---- The hero's path: levels from 1, in them rows, in each a main node with one to its left and one to its right

constexpr struct {
  const char *inTable, *inRecord;
} NODES[] = {{"mainNode", "m"}, {"leftNode", "l"}, {"rightNode", "r"}};

json heroPath(const std::string& hero) {
  const auto* table = designTables().GetConfig<HeroTable>("Hero" + hero);
  const HeroRow* row = table ? table->GetRow("HeroPath") : nullptr;
  return row ? json::parse(row->Value)["levels"] : json::array();
}

static bool isUnlocked(const json& marks, size_t level, size_t row, size_t node) {
  return marks.size() >= level && marks[level - 1].size() > row && marks[level - 1][row][NODES[node].inRecord] == true;
}

// A hero's next level or node needs all main nodes before it.
static void requireMainNodes(const json& path, const json& marks, size_t level, size_t row) {
  for (size_t l = 1; l <= level && l <= path.size(); l++)
    for (size_t r = 0; r < (l < level ? path[l - 1]["rows"].size() : row); r++)
      if (!isUnlocked(marks, l, r, 0)) throw Refusal{NOT_VALID, "another node of the path comes first"};
}

// Unlocks a node of the hero's path for its price. The first node that a player ever unlocks is free.
static void unlockNode(Call& call) {
  size_t level = size_t(call.number("level")), row = size_t(call.number("row")), node = size_t(call.number("node"));
  json &hero = heroOf(call), &marks = hero["path"];
  const json path = heroPath(call.form("heroId"));
  if (level < 1 || node >= std::size(NODES) || numberAt(hero, "l") < int64_t(level))
    throw Refusal{NOT_VALID, "there is no such node yet"};
  const json& wanted = path.at(level - 1).at("rows").at(row).at(NODES[node].inTable);
  requireMainNodes(path, marks, level, node > 0 ? row + 1 : row);
  if (isUnlocked(marks, level, row, node)) throw Refusal{NOT_VALID, "this node is unlocked"};
  json& taught = call.player["tutorial"]["tuts"]["HeroUpgradeFirstTime"];
  bool isGift = taught != true && level == 1 && row == 0 && node == 0;
  json price = isGift ? json{{"c", int(Currency::Free)}, {"a", 0}} : wanted["cost"];
  if (const int64_t percent = frenzyDiscount(call, call.form("frenzyId"), call.form("heroId")))
    add(price["a"], -numberAt(price, "a") * percent / 100);
  payPrice(call, price);
  taught = true;
  while (marks.size() < level) marks.push_back(json::array());
  while (marks[level - 1].size() <= row) marks[level - 1].push_back({{"m", false}, {"l", false}, {"r", false}});
  marks[level - 1][row][NODES[node].inRecord] = true;
  json& boosters = call.player["heroBoosters"];
  if (wanted["$type"] != "booster" || std::exchange(boosters["unl"], true) == true) return;
  json& first = boosters["own"][call.form("heroId")][rowOf<Heroes>("Heroes", call.form("heroId")).FtueBooster];
  if (first.is_null()) first = 1;  // a gift, so that the new booster slot can be filled
}

// For testers: all nodes that the hero's level allows.
void unlockWholePath(json& hero, const std::string& id) {
  const json path = heroPath(id);
  hero["path"] = json::array();
  for (size_t level = 0; level < path.size() && int64_t(level) < numberAt(hero, "l"); level++)
    hero["path"].push_back(json(path[level]["rows"].size(), {{"m", true}, {"l", true}, {"r", true}}));
}

// The first level is the hero's activation. The cards that a level costs bring the player experience.
static void levelUpHero(Call& call) {
  json& hero = heroOf(call);
  int64_t level = numberAt(hero, "l") + 1;
  const auto& levels = designTables().need<HeroLevels>().rows;
  if (call.number("targetLevel") != level || size_t(level) > levels.size())
    throw Refusal{NOT_VALID, "the hero's next level is " + std::to_string(level)};
  const int32_t cards = cardsFor(levels[size_t(level - 1)], heroTable().GetRow(call.form("heroId"))->Rarity);
  if (numberAt(hero, "c") < cards) throw Refusal{NOT_VALID, "not enough cards"};
  requireMainNodes(heroPath(call.form("heroId")), hero["path"], size_t(level), 0);
  add(hero["c"], -cards);
  hero["l"] = level;
  hero["lvlBatt"] = 0;
  add(call.player["player"]["levelXp"], cards * cardWorth(call.form("heroId")));
}

static void equipBooster(Call& call) {
  json &boosters = call.player["heroBoosters"], &equipped = boosters["equip"][call.form("heroId")];
  size_t slot = size_t(call.number("slot"));
  if (slot > 4 || !boosters["own"][call.form("heroId")].contains(call.form("booster")))
    throw Refusal{NOT_VALID, "the player doesn't have this booster"};
  while (equipped.size() <= slot) equipped.push_back(nullptr);
  for (json& other : equipped)
    if (other == call.form("booster")) other = nullptr;  // a booster is in one slot only
  equipped[slot] = call.form("booster");
}

static void convertBooster(Call& call) {
  const std::string& booster = call.form("booster");
  json& owned = call.player["heroBoosters"]["own"][call.form("hero")];
  const int64_t tier = numberAt(owned, booster.c_str());
  const auto price = atomsForNextTier(designTables(), rowOf<Boosters>("Boosters", booster).Rarity, tier);
  if (!price || call.number("targetTier") != tier + 1) throw Refusal{NOT_VALID, "this booster can't get that tier"};
  if (tier > std::max(seasonPart(call.now), seasonPart(commandedAt(call))))
    throw Refusal{NOT_VALID, "this tier comes later in the season"};
  if (call.number("cost") != *price) throw Refusal{NOT_VALID, "not the price of this tier"};
  pay(call, "Atoms", call.number("cost"));
  owned[booster] = tier + 1;
}

// ---- Requests by name

static Handler set(const char* ofRecord, const char* field) {
  return [=](Call& call) { call.player[json::json_pointer(ofRecord)] = call.form(field); };
}
static Handler setNumber(const char* ofRecord, const char* field) {
  return [=](Call& call) { call.player[json::json_pointer(ofRecord)] = call.number(field); };
}
// Chooses a picture or title that he owns.
static Handler choose(const char* ofRecord, const char* field) {
  return [=](Call& call) {
    json& choice = call.player[ofRecord];
    if (!has(choice["o"], call.number(field))) throw Refusal{NOT_VALID, call.id + ": the player doesn't have it"};
    choice["s"] = call.number(field);
  };
}

int64_t flagIn(const Call& call, const char* field) {
  const int64_t flag = call.number(field);
  const auto& flags = designTables().need<Flags>().rows;
  if (std::ranges::find(flags, flag, &FlagsRow::ID) == flags.end()) throw Refusal{NOT_VALID, "there is no such flag"};
  return flag;
}

static const Answers PLAYER_ANSWERS{
    {"healthcheck", done},
    {"processbuffer", done},
    {"statusrefresh", done},
    {"sessionEnd", countMenuTime},
    {"saveplayerdata", done},
    {"finisheventmode", [](Call& call) { renewEventMode(call.player, call.now); }},
    {"getplayerdata", getPlayerData},
    {"updateModeSlots", [](Call& call) { call.reply["slots"] = modeSlotsOf(call.now); }},
    {"revealModeSlot", revealModeSlot},
    {"selectgamemode", setNumber("/modeSlots/slct", "mode")},
    {"pickstartmode",
     [](Call& call) {
       bool isAgainstPlayers = call.form("mode") == "True";
       call.player["modeSlots"]["sm"] = isAgainstPlayers ? "pvp" : "pve";
       call.player["modeSlots"]["slct"] = isAgainstPlayers ? 2 : 1;
     }},

    {"pickHero", pickHero},
    {"changeheroskin", changeSkin},
    {"selectweapon", selectWeapon},
    {"leveluphero", levelUpHero},
    {"claimheropath", unlockNode},
    {"changehero",
     [](Call& call) {
       requireHero(call);
       call.player["heroes"]["selected"] = call.form("heroId");
     }},
    {"heroUpgradeSeen", [](Call& call) { heroOf(call)["lvlShown"] = numberAt(heroOf(call), "l") + 1; }},
    {"equipbooster", equipBooster},
    {"convertbooster", convertBooster},
    {"selectTrail", wear<Trails>("Trails", RewardType::Trail, "trailId", "trail")},
    {"selectDroppod", wear<DropPads>("DropPads", RewardType::DropPod, "podId", "dpad")},
    {"selectflag", [](Call& call) { call.player["player"]["flg"] = flagIn(call, "flg"); }},
    {"selectplayerico", choose("icons", "ico")},
    {"changeplayertitle", choose("titles", "title")},
    {"changeplayername",
     [](Call& call) {
       if (!isName(call.form("newName"), QV::Server::PLAYER_NAME)) throw Refusal{NOT_VALID, "not a name"};
       if (call.number("cost") != QV::Server::PLAYER_NAME_PRICE) throw Refusal{NOT_VALID, "not the price of a name"};
       call.player["player"]["playerName"] = call.form("newName");
       add(call.player["player"]["changeNameCount"], 1);
     }},
    {"xppoolrefill",
     [](Call& call) {
       json& pool = call.player["xpPool"];
       if (pool["ad"] >= generalNumber("XpPoolAdLimit")) throw Refusal{NOT_VALID, "no more refills today"};
       add(pool["ad"], 1);
       countAd(call);
       fillXpPool(call);
       pool["xp"] = std::min(numberAt(pool, "xp") + generalNumber("XpPoolAdFill"),
                             generalNumber(hasVip(call) ? "XpPoolSizeVIP" : "XpPoolSize"));
     }},

    {"registerPush", set("/deviceData/deviceToken", "push-token")},
    {"rateusshown",
     [](Call& call) {
       call.player["rateData"]["done"] = call.form("done") == "True";
       add(call.player["rateData"]["cnt"], 1);
       int64_t wins = 0;
       for (const auto& [mode, played] : call.player["battleAnalytics"]["gameModeAnalyticsMap"].items())
         if (mode != "Tutorial") wins += played.value("wins", int64_t(0));
       call.player["rateData"]["last"] = wins;
     }},
    {"tutorialfinished",
     [](Call& call) {
       // When the first booster slot opens, the client already sends this request, and names a hero in it. The lesson
       // about boosters is still to come then, so it doesn't count as finished yet.
       if (!call.form("hero").empty()) return;
       call.player["tutorial"]["tuts"][call.form("tutorialId")] = true;
     }},
};

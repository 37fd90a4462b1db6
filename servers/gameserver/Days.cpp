#include "servers/gameserver/Days.h"

#include <chrono>

#include "framework/content/tables/ConstantTables.h"
#include "framework/content/tables/ModeTables.h"
#include "framework/content/tables/ProgressTables.h"
#include "servers/gameserver/Assignments.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/Leaderboards.h"
#include "servers/gameserver/LetterRequests.h"
#include "servers/gameserver/LiveEvents.h"
#include "servers/gameserver/PlayerRequests.h"

// ---- What is the same for all players

// A season without parts is always in its first part.
int64_t seasonPart(int64_t now) {
  const int64_t duration = liveContent("Season")["partDuration"];
  return duration > 0 ? now % SEASON / duration + 1 : 1;
}

static std::chrono::year_month monthAt(int64_t time) {
  const std::chrono::year_month_day day{std::chrono::sys_days(std::chrono::days(time / DAY))};
  return day.year() / day.month();
}
static std::string monthOf(int64_t time) { return std::to_string(unsigned(monthAt(time).month())); }

// Content for several heroes has the word HERO in place of a hero's id, and ICON in place of his picture.
static json withHero(std::string text, const std::string& hero) {
  const std::pair<std::string, std::string> words[] = {
      {"\"HERO\"", "\"" + hero + "\""}, {"\"ICON\"", std::to_string(rowOf<Heroes>("Heroes", hero).Icon)}};
  for (const auto& [word, meaning] : words)
    for (size_t at; (at = text.find(word)) != text.npos;) text.replace(at, word.size(), meaning);
  return json::parse(text);
}

int64_t dayNamed(const std::string& text) {
  int year = 0;
  unsigned month = 0, day = 0;
  const bool isRead = std::sscanf(text.c_str(), "%d-%u-%u", &year, &month, &day) == 3;
  const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
  return isRead && date.ok() ? std::chrono::sys_days(date).time_since_epoch().count() * DAY : NEVER;
}

// Returns the row whose turn begins at `start`. The newest row, by its day `from`, has the first turn from that day on.
// The rows below it follow, and the first row comes after the last. A new row must not change past turns, from which
// players may still be owed rewards.
static const json& whoseTurn(const json& all, int64_t start, int64_t duration) {
  std::vector<std::pair<int64_t, const json*>> present;
  for (const json& one : all)
    if (const int64_t from = dayNamed(textAt(one, "/from")); from <= start) present.emplace_back(from, &one);
  if (present.empty()) return all.at(0);
  const auto newest = std::ranges::max_element(present, {}, [](const auto& one) { return one.first; });
  const int64_t turnsSince = (start - newest->first) / duration;
  return *present[size_t(newest - present.begin() + turnsSince) % present.size()].second;
}

static const json& seasonNumbered(int64_t number) {
  return whoseTurn(liveContent("Season")["seasons"], number * SEASON, SEASON);
}
json passOf(int64_t season) { return withHero(liveContent("Season")["pass"].dump(), seasonNumbered(season)["hero"]); }

// The season that runs now. Each has its own name and look; in some months, the look changes for a festival.
json seasonOf(int64_t now) {
  const int64_t number = now / SEASON;
  const json& own = seasonNumbered(number);
  json season = liveContent("Season");
  const json looks = season["looks"];
  for (const char* part : {"looks", "seasons"}) season.erase(part);
  season["locId"] = own["locId"];
  season["ssnUi"] = own["ssnUi"];
  season["battleModifiers"].update(own["battleModifiers"]);
  if (const auto look = looks.find(monthOf(now)); look != looks.end()) season["ssnUi"].update(*look);
  season.update({{"pass", passOf(number)},
                 {"seasonNumber", number},
                 {"visibleNumber", number % 100},
                 {"startTimestamp", number * SEASON},
                 {"endTimestamp", (number + 1) * SEASON}});
  const std::string path = season["mastery"]["nodes"].dump();
  json& paths = season["mastery"]["hp"];
  for (const HeroesRow& row : heroTable().rows)
    if (row.Used) paths[row.Id]["nodes"] = withHero(path, row.Id);
  season["mastery"].erase("nodes");
  return season;
}

int64_t rankWith(int64_t trophies) {
  const json& ranks = liveContent("Season")["ranks"]["base"];
  int64_t rank = 0;
  while (size_t(rank) + 1 < ranks.size() && trophies >= ranks[size_t(rank) + 1]["l"]) rank++;
  return rank;
}

// The event's heroes, without those that aren't in the game.
static json eventHeroes(const json& rules) {
  json heroes = json::array();
  for (const json& one : rules["heroes"])
    if (const HeroesRow* row = heroTable().GetRow(textAt(one, "/hero")); row && row->Used) heroes.push_back(one);
  return heroes;
}

// Days from one start of the event to its next start.
static int64_t daysBetween(const json& rules) { return rules.value("every", WEEK / DAY); }

// An event with several heroes or themes shows the next of them in each turn.
json eventRules(const char* event, int64_t now) {
  json rules = liveContent("Events")[event];
  const EventTurn turn = eventTurn(event, now);
  const int64_t every = daysBetween(rules) * DAY;
  if (const json themes = rules.value("themes", json::array()); !themes.empty() && turn.start != NEVER)
    rules.update(whoseTurn(themes, turn.start, every));
  for (const char* part : {"from", "days", "every", "themes"}) rules.erase(part);
  if (!rules.contains("heroes")) return rules;
  const json heroes = eventHeroes(rules);
  rules.erase("heroes");
  if (turn.start == NEVER) return rules;
  rules["xp"] =
      rowOf<DecimalNumbers>("DecimalNumbers", "HeroOfTheWeekXpMultiplier").Value;  // for battles with this hero
  return withHero(rules.dump(), whoseTurn(heroes, turn.start, every)["hero"]);
}

// An event begins on the day `from`, lasts so many `days`, and comes again `every` so many days; without these numbers
// it lasts a week and has no pause.
static EventTurn eventTurnNumbered(const char* event, int64_t number) {
  const json& rules = liveContent("Events")[event];
  const int64_t every = daysBetween(rules), days = rules.value("days", every),
                start = (number * every + rules.value("from", 0)) * DAY;
  return {number, start, start + days * DAY};
}
EventTurn eventTurn(const char* event, int64_t now) {
  const json& rules = liveContent("Events")[event];
  const bool isOff = daysBetween(rules) <= 0 || (rules.contains("heroes") && eventHeroes(rules).empty());
  if (isOff) return {0, NEVER, NEVER};
  const int64_t number = (now / DAY - rules.value("from", 0)) / daysBetween(rules);
  const EventTurn last = eventTurnNumbered(event, number);
  return now < last.end ? last : eventTurnNumbered(event, number + 1);
}
json eventOf(const char* name, int64_t now) {
  const EventTurn turn = eventTurn(name, now);
  if (turn.start == NEVER) return nullptr;
  return {{"s", turn.start}, {"e", turn.end}, {"def", eventRules(name, turn.start)}};
}

// The slot's modes, without names that no mode has. Survival has no row among the modes: its rules and its map are
// built into the game.
static std::vector<std::string> modesOf(const ModeSlotsRow& slot) {
  std::vector<std::string> names = slot.modes();
  std::erase_if(names, [](const std::string& name) {
    return name != "survival" && !designTables().need<GameModes>().GetRow(name);
  });
  return names;
}

// Seconds for which a slot shows a mode, until another one has its turn.
static constexpr int64_t TURN = 5 * 3600;  // a divisor of the day would bring the same modes at the same hour for ever

// A mode's map changes with the day, not with the turn. Otherwise, in a slot of two modes with two maps each, each mode
// would always be played on the same map.
static std::string fieldOf(const std::string& mode, int64_t turn) {
  const GameModesRow* known = designTables().need<GameModes>().GetRow(mode);
  return known && !known->Maps.empty() ? known->Maps[size_t(turn * TURN / DAY) % known->Maps.size()] : "";
}

// The mode and the map that a slot shows. If the event's own slot has the same mode on the same map, the next one of
// `modes` is taken.
static std::pair<std::string, std::string> modeAndField(const std::vector<std::string>& modes, int64_t turn) {
  const std::string& mode = modes[size_t(turn) % modes.size()];
  const std::string field = fieldOf(mode, turn);
  const GameModesRow* ofEvent =
      designTables().need<GameModes>().GetRow(textAt(liveContent("Events"), "/EventMode/mode"));
  const bool isInEvent = ofEvent && ofEvent->Name == mode && !ofEvent->Maps.empty() && ofEvent->Maps[0] == field &&
                         eventTurn("EventMode", turn * TURN).start <= turn * TURN;
  if (!isInEvent) return {mode, field};
  const std::string& next = modes[size_t(turn + 1) % modes.size()];
  return {next, fieldOf(next, turn)};
}

// The mode and the map of each slot: `c` has the current ones, `p` those of the next turn.
json modeSlotsOf(int64_t now) {
  json slots{{"c", json::object()}, {"p", json::object()}};
  for (const ModeSlotsRow& row : designTables().need<ModeSlots>().rows) {
    const std::vector<std::string> modes = modesOf(row);
    if (modes.empty()) continue;
    for (auto [part, turn] : {std::pair("c", now / TURN), std::pair("p", now / TURN + 1)}) {
      const auto [mode, field] = modeAndField(modes, turn);
      slots[part][std::to_string(row.SlotID)] = {{"mode", mode}, {"map", field}, {"exp", (turn + 1) * TURN}};
    }
  }
  return slots;
}

// ---- A player's part

// Days are those of the player: they begin at midnight in the time zone that his client named when it last loaded his
// record.
static int64_t offsetOf(const json& player) {
  return std::clamp<int64_t>(numberAt(player["time"], "utcOffset"), -DAY / 2, DAY * 14 / 24);
}
static int64_t dayOf(const json& player, int64_t now) { return (now + offsetOf(player)) / DAY; }
int64_t midnightOf(const json& player, int64_t now) { return (dayOf(player, now) + 1) * DAY - offsetOf(player); }

// Takes `count` things of a list. Each turn goes on in the list where the turn before it ended.
static json someOf(const json& all, size_t count, int64_t turn) {
  json some = json::array();
  for (size_t i = 0; i < std::min(count, all.size()); i++) some.push_back(all[(size_t(turn) * count + i) % all.size()]);
  return some;
}

// Whether the hero's path has a slot for the booster, up to his level.
static bool hasSlotFor(const json& player, const json& booster) {
  const std::string hero = textAt(booster, "/h");
  const char* type = rowOf<Boosters>("Boosters", textAt(booster, "/id")).Type == 0 ? "Offensive" : "Defensive";
  const auto level = player.value(json::json_pointer("/heroes/heroes/" + hero + "/l"), size_t(0));
  const json path = heroPath(hero);
  for (size_t i = 0; i < std::min(path.size(), level); i++)
    for (const json& row : path[i]["rows"])
      for (const json& node : row)
        if (node["$type"] == "booster" && (node["type"] == "Any" || node["type"] == type)) return true;
  return false;
}

// Boosters are offered only to players who can use them. A deal for something that the player has already, or for a
// booster that no slot takes yet, is replaced, as long as there is something else.
static json dealsFor(const json& player, json deals) {
  constexpr int TRIES = 50;  // with 20, some boosters would still find no slot
  const auto isUseful = [&](const json& reward) {
    const bool isBooster = numberAt(reward, "type") == int64_t(RewardType::BoosterCard);
    return !owns(player, reward) && (!isBooster || hasSlotFor(player, json::parse(textAt(reward, "/param"))));
  };
  if (!player.value("/heroBoosters/unl"_json_pointer, false))
    std::erase_if(deals.get_ref<json::array_t&>(),
                  [](const json& deal) { return numberAt(deal["r"], "type") == int64_t(RewardType::BoosterCard); });
  for (json& deal : deals) {
    const json wish = deal["r"];
    deal["r"] = certain(player, wish);
    for (int i = 1; i < TRIES && !isUseful(deal["r"]); i++) deal["r"] = certain(player, wish);
  }
  return deals;
}

json piggyBank(int64_t level, int64_t now) {
  const json& banks = liveContent("Offers")["piggyBanks"];
  if (banks.empty()) return json::object();
  json bank = banks[size_t(std::clamp<int64_t>(level, 1, int64_t(banks.size())) - 1)];
  bank.update({{"from", now}, {"expire", 0}, {"pp", 0}, {"lvl", level}, {"ac", level}});
  return bank;
}

static void startDay(json& player, int64_t now) {
  const json& offers = liveContent("Offers");
  json& shop = player["shop"];
  shop["daily"] = {{"dd", dealsFor(player, someOf(offers["deals"], offers["dealsADay"], dayOf(player, now)))},
                   {"shown", false}};
  shop["cr"]["use"] = shop["cd"]["use"] = json::object();
  if (shop["pb"].empty()) shop["pb"] = piggyBank(1, now);
  player["alliancePlayerData"]["shop"] = {{"wasShown", false}, {"slots", dealsFor(player, offers["clanShop"])}};
  player["alliancePlayerData"]["requestCount"] = 0;
  player["freeRewards"]["tr"] = {{"t", offers["free"]}, {"cl", 0}};
  player["freeRewards"]["claimed"] = player["crates"]["ads"] = player["trophies"]["crateClaimed"] =
      player["xpPool"]["ad"] = player["trophies"]["vipProt"] = player["trophies"]["adProt"] = 0;
  player["battleCrate"]["today"] = player["battleCrate"]["buckShow"] = 0;
  for (const char* event : {"sch", "hotw"}) player["eventsData"][event]["day"] = 0;
  player["server"]["untold"] = 0;
}

static json purchaseCounts(const char* event) {
  json counts = json::array();
  for (const json& group : liveContent("Events")[event]["shop"]) counts.push_back(json(group["items"].size(), 0));
  return counts;
}

// The event has a slot for each reward. Each battle in the event's mode fills the next slot, and the player can claim
// the rewards once all slots are filled.
json eventModeFor(const std::string& id) {
  json slots = json::array();
  for (const json& reward : liveContent("Events")["EventMode"]["rewards"])
    slots.push_back({{"fs", SLOT_NOT_FILLED}, {"r", reward}, {"vip", reward.value("vip", false)}, {"lp", false}});
  return {{"id", id}, {"ct", 0}, {"s", slots}};
}

json eventModeRewards(const json& player, int64_t now) {
  json rewards = json::array();
  const json slots = player.value("/modeSlots/es/s"_json_pointer, json::array());
  for (const json& slot : slots)
    if (slot["fs"] == SLOT_NOT_FILLED) return json::array();
    else if (slot["vip"] != true || hasVip(player, now)) rewards.push_back(slot["r"]);
  return rewards;
}

// A player's progress in an event ends with the event: he begins the next one anew.
static void startEvent(json& player, const std::string& event, int64_t turn) {
  const std::string id = std::to_string(turn);
  const json none = json::array();
  json& all = player["eventsData"];
  if (event == "TugOfWar")
    all["tow"] = {{"id", "tow" + id}, {"s", false}, {"p", 0}, {"cl", none}, {"pass", false}, {"pcl", none}};
  if (event == "ScavengerHunt")
    all["sch"] = {{"id", "sch" + id}, {"s", false}, {"day", 0}, {"p", purchaseCounts("ScavengerHunt")}};
  if (event == "HeroOfTheWeek")
    all["hotw"] = {{"id", "hotw" + id}, {"s", false},     {"pt", 0},
                   {"ncl", none},       {"pass", false},  {"pcl", none},
                   {"day", 0},          {"shops", false}, {"p", purchaseCounts("HeroOfTheWeek")}};
}

// The player may have reached a step of the trophy road without claiming its reward. If he now has too few trophies
// left to claim it, the reward is owed to him.
static void oweTrophyRoad(json& player, int64_t before, int64_t after) {
  json& claimed = player["trophyRoad"]["cl"];
  for (const TrophyRoadRow& step : designTables().need<TrophyRoad>().rows) {
    if (step.Trophies <= after || step.Trophies > before || has(claimed, step.Number)) continue;
    owe(player, json::parse(step.Reward.text));
    claimed.push_back(step.Number);
  }
}

// All heroes lose the same share of their trophies, so that no more than MaxTrophiesCarriedOver are left in all.
// Returns how many are left.
static int64_t carryTrophiesOver(json& player) {
  const int64_t before = trophiesOf(player), most = generalNumber("MaxTrophiesCarriedOver");
  for (json& hero : player["trophies"]["trophies"]) {
    const int64_t trophies = numberAt(hero, "tr");
    hero["lt"] = trophies;
    if (before > most) hero["tr"] = trophies * most / before;
  }
  const int64_t after = trophiesOf(player);
  oweTrophyRoad(player, before, after);
  return after;
}

static void startStatistics(json& player) {
  json& statistics = player["battleAnalytics"];
  statistics["bds"] = json::object();
  statistics["gt"].update({{"bs", 0}, {"ms", 0}});
  // The new season's longest winning streak ("s") starts with the current one ("c").
  statistics["ws"]["s"] = numberAt(statistics["ws"], "c");
  for (json& mode : statistics["gameModeAnalyticsMap"]) mode.update({{"sp", 0}, {"sw", 0}});
  for (json& hero : player["heroes"]["heroes"]) {
    if (!hero.contains("/weapons/bat"_json_pointer)) continue;
    for (json& weapon : hero["weapons"]["bat"]) weapon["bs"] = 0;
  }
}

// Ends a season: the player may claim the reward for his rank, once, and keeps some of his trophies.
static void endSeason(json& player, int64_t season) {
  json &trophies = player["trophies"], &known = player["server"];
  known.erase("lost");  // trophies of the last season can't be won back in this one
  known["rewardOf"] = season;
  trophies["lastRank"] = trophies["rank"];
  trophies["lastvisnum"] = season % 100;
  const bool isPaid = has(known["rewarded"], season);
  trophies["rankReward"] = trophies["trophies"].empty() || isPaid ? json::array() : seasonRewards(trophies);
  trophies["rank"] = trophies["bestRank"] = rankWith(carryTrophiesOver(player));
  trophies["showRankUp"] = false;
  startStatistics(player);
}

static void startSeason(json& player) {
  const json none = json::array();
  player["seasonPass"] = {{"lp", 0}, {"lps", false}, {"xp", 0}, {"tier", 0}, {"cr", none}, {"cl", none}, {"cp", none}};
  player["masteryPathData"] = {{"data", json::object()}};
}

// The server's clock may have been wrong until it was set right. So when another season or event begins, the state of
// the former one is put away under its number. If the clock goes back to that one, its state comes back.
static void putAway(json& player, const char* what, const std::vector<const char*>& parts) {
  constexpr size_t MOST = 3;
  json& kept = player["server"]["kept"][what];
  json state{{"number", player["server"]["turns"][what]}};
  for (const char* part : parts) state[part] = player[json::json_pointer(part)];
  kept.push_back(std::move(state));
  if (kept.size() > MOST) kept.erase(0);
}
json* keptOf(json& player, const char* what, int64_t number) {
  for (json& state : player["server"]["kept"][what])
    if (state["number"] == number) return &state;
  return nullptr;
}
static bool comesBack(json& player, const char* what, const std::vector<const char*>& parts) {
  json &kept = player["server"]["kept"][what], &number = player["server"]["turns"][what];
  const auto own = std::ranges::find_if(kept, [&](const json& state) { return state["number"] == number; });
  if (own == kept.end()) return false;
  for (const char* part : parts) player[json::json_pointer(part)] = (*own)[part];
  kept.erase(own);
  return true;
}
// Puts away the player's state in the former season or event. Returns true if a state for the new `number` was kept,
// and is restored now. False: the caller must make a new state.
static bool swapState(json& player, const char* what, int64_t number, const std::vector<const char*>& parts) {
  json& turns = player["server"]["turns"];
  const bool isFirst = !turns.contains(what), isLater = numberAt(turns, what) < number;
  if (!isFirst) putAway(player, what, parts);
  turns[what] = number;
  if (comesBack(player, what, parts)) return true;
  // Deletes the states of future seasons or events: they were made while the clock was ahead.
  if (!isFirst && isLater)
    std::erase_if(player["server"]["kept"][what].get_ref<json::array_t&>(),
                  [&](const json& state) { return state["number"] > number; });
  return false;
}

static void renewSeason(json& player, int64_t now) {
  const json& turns = player["server"]["turns"];
  const bool isFirst = !turns.contains("season");
  const int64_t season = now / SEASON, former = isFirst ? season - 1 : numberAt(turns, "season");
  if (former == season) return;
  if (!isFirst && former < season) {
    // The pass ends now, and its assignments can't be claimed without it: the finished ones are claimed for the player.
    claimAssignmentsOfPass(player);
    oweSeason(player, former * SEASON);
  }
  const json own = player["trophies"];
  const bool isAnew = !swapState(player, "season", season,
                                 {"/seasonPass", "/masteryPathData", "/trophies", "/server/rewardOf"}),
             hasWonSince = former < season && numberAt(own, "overall") > numberAt(player["trophies"], "overall");
  // swapState() may have restored outdated trophies: if the player has won more since, `own` replaces them.
  if (hasWonSince) player["trophies"] = own;
  if (former < season && (isAnew || hasWonSince)) endSeason(player, former);
  if (isAnew) startSeason(player);
  // The state that came back may still offer a reward which he has claimed since.
  const json &rewardOf = player["server"]["rewardOf"], &rewarded = player["server"]["rewarded"];
  if (!rewardOf.is_null() && has(rewarded, rewardOf)) player["trophies"]["rankReward"] = json::array();
}

// Offers a calendar that can bring the hero of the week, to players who have access to events but lack this hero.
static void offerHeroOfWeek(json& player, int64_t now) {
  json& state = player["eventsData"]["hotw"];
  const json rules = eventRules("HeroOfTheWeek", now);
  if (!hasEvents(player) || state.value("offered", false) || hasHero(player, rules["hero"])) return;
  state["offered"] = true;
  json tiers = rules["calendar"];
  for (size_t i = 0; i < tiers.size(); i++) tiers[i]["t"] = now + int64_t(i) * DAY;
  const int64_t end = eventTurn("HeroOfTheWeek", now).end, last = now + int64_t(tiers.size()) * DAY;
  state["cal"] = {{"tp", 0},          {"ndt", 2}, {"t", tiers}, {"cl", 0}, {"eo", std::max(end, last)},
                  {"ea", end + WEEK}, {"st", 0}};
}

void keepCalendarOfWeek(json& player) {
  json& week = player["eventsData"]["hotw"];
  if (!week.contains("cal")) return;
  player["calendars"]["data"][std::string(week["id"])]["c"] = week["cal"];
  week.erase("cal");
}

static void welcome(json& player, int64_t now) {
  json tiers = liveContent("Offers")["welcome"];
  for (size_t i = 0; i < tiers.size(); i++) tiers[i]["t"] = now + int64_t(i) * DAY;
  player["calendars"]["data"]["welcome"]["c"] = {
      {"tp", 0}, {"ndt", 2}, {"t", tiers}, {"cl", 0}, {"eo", now + 4 * WEEK}, {"ea", now + 4 * WEEK}, {"st", 0}};
}

// Whether a new day, week or other turn begins for the player. If he has travelled west, it may be yesterday again for
// him: a day that he has had doesn't begin a second time. So his last turn may lie up to `ahead` turns in the future.
// If it lies further ahead, it was noted while the clock was wrong, and doesn't count.
static bool isNew(json& player, const char* what, int64_t turn, int ahead = 1) {
  json& turns = player["server"]["turns"];
  if (turns.contains(what) && turns[what] >= turn && turns[what] <= turn + ahead) return false;
  turns[what] = turn;
  return true;
}

// Some months have a calendar with gifts that come only then. A newcomer doesn't get it in his first week, as he has a
// calendar for newcomers. Whoever gets the month's calendar late keeps it until each gift has had its day; only then
// does he get the next month's.
static void celebrate(json& player, int64_t now) {
  const auto month = monthAt(now);
  const int64_t number = int(month.year()) * 12 + int(unsigned(month.month()));
  const json& feasts = liveContent("Offers")["feasts"];
  const auto feast = feasts.find(monthOf(now));
  const bool isNewcomer = now < numberAt(player["time"], "install") + WEEK;
  const bool hasLastMonths = numberAt(player["server"]["turns"], "feast") == number - 1 &&
                             now < numberAt(player.value("/calendars/data/feast/c"_json_pointer, json()), "ea");
  if (isNewcomer || hasLastMonths || feast == feasts.end() || !isNew(player, "feast", number)) return;
  const json& gifts = (*feast)["gifts"];
  const json look{{"calendarName", (*feast)["name"]},
                  {"calendarNameShort", "ID_Calendar"},
                  {"extraText", "ID_FeastCalendarDesc"},
                  {"mainTierIndex", gifts.size() - 1}};
  json tiers = json::array();
  for (const json& gift : gifts)
    tiers.push_back({{"c", {{"c", int(Currency::Free)}, {"a", 0}}},
                     {"r", json::array({gift})},
                     {"t", now + int64_t(tiers.size()) * DAY},
                     {"ui", look}});
  const auto next = std::chrono::sys_days((month + std::chrono::months(1)) / 1).time_since_epoch();
  const int64_t end = std::max(next.count() * DAY, now + int64_t(tiers.size()) * DAY);
  player["calendars"]["data"]["feast"]["c"] = {{"tp", 0},   {"ndt", 2},  {"t", tiers}, {"cl", 0},
                                               {"eo", end}, {"ea", end}, {"st", 0}};
}

static json assignmentsOf(const json& player, const json& rules, int64_t turn) {
  json group{{"a", someOf(rules["all"], rules["slots"], turn)},
             {"lIndex", rules["lIndex"]},
             {"skipCnt", 0},
             {"skipAd", 0},
             {"shown", false},
             {"goal", {{"m", rules["goal"]}, {"p", 0}}}};
  for (json& one : group["a"]) {
    if (!hasHeroFor(player, one)) replaceAssignment(one, group, rules["all"], player);
    one["p"] = one["b"] = 0;
  }
  group["had"] = group["a"];
  return group;
}

// Gives the player new assignments in each group whose days are over. Clients may ask for this alone, before renew()
// begins the player's day.
void renewAssignments(json& player, int64_t now) {
  for (const auto& [group, rules] : liveContent("Assignments").items()) {
    const int64_t days = rules["days"], turn = dayOf(player, now) / days;
    json& present = player["assignments"][group];
    if (isNew(player, group.c_str(), turn, days == 1 ? 2 : 1)) {
      oweAssignments(player, present);
      present = assignmentsOf(player, rules, turn);
    }
    present["refresh"] = (turn + 1) * days * DAY - offsetOf(player);
  }
}

void renewEvent(json& player, const char* event, int64_t now) {
  static const std::map<std::string, const char*> STATES{
      {"TugOfWar", "/eventsData/tow"}, {"ScavengerHunt", "/eventsData/sch"}, {"HeroOfTheWeek", "/eventsData/hotw"}};
  const json& turns = player["server"]["turns"];
  const auto [turn, start, end] = eventTurn(event, now);
  if (start == NEVER) return;  // the event is switched off: his progress is kept
  const int64_t former = numberAt(turns, event);
  if (!turns.contains(event) || former != turn) {
    if (former < turn) oweTiers(player, event, eventTurnNumbered(event, former).start);
    // A calendar that was offered late in the week stays until its last day is over.
    const bool isOfWeek = event == std::string_view("HeroOfTheWeek");
    if (isOfWeek && now < numberAt(player.value("/eventsData/hotw/cal"_json_pointer, json()), "eo"))
      keepCalendarOfWeek(player);
    if (!swapState(player, event, turn, {STATES.at(event)})) startEvent(player, event, turn);
  }
  if (event == std::string_view("HeroOfTheWeek")) offerHeroOfWeek(player, now);
}

// Each week, the event's mode begins anew, and unclaimed rewards of the last week are owed to the player. A reward for
// VIP is owed only if he had VIP at his previous request.
void renewEventMode(json& player, int64_t now) {
  if (!isNew(player, "week", now / WEEK)) return;
  for (const json& reward : eventModeRewards(player, numberAt(player["server"], "heard"))) owe(player, reward);
  player["modeSlots"]["es"] = eventModeFor("mode" + std::to_string(now / WEEK));
}

void renew(json& player, int64_t now) {
  if (player["server"]["turns"].is_null()) welcome(player, now);
  forgetWrongClock(player, now);
  takeBackBoosters(player);
  renewAssignments(player, now);  // before the season: some belong to its pass, which may end now
  renewSeason(player, now);
  if (isNew(player, "day", dayOf(player, now), 2)) startDay(player, now);
  celebrate(player, now);
  renewEventMode(player, now);
  for (const char* event : {"TugOfWar", "ScavengerHunt", "HeroOfTheWeek"}) renewEvent(player, event, now);
}

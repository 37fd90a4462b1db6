/*
 * Turns a row of the mode table, or a row built in code, into a playable mode and writes that
 * mode's settings into a match's configuration. The constructors settle the game type and the map,
 * on which the later choices depend. PrepareRuntimeConfig copies the plain columns, then parses
 * the JSON in SpecificData with small readers that fall back to usual values instead of throwing.
 * It resets the mode data, so PrepareFirstBattle has to run after it. PrepareBattleModifiers sets
 * only the two battle effects and depends on neither.
 */
#include "game/match/builders/GameModeSetting.h"

#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/content/tables/NpcTables.h"
#include "game/match/builders/NpcsAssetCreator.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/RuntimeConfig.h"
#include "tools/json/json.h"

using nlohmann::json;

// "Deathmatch" is decided by team size: 1 gives Deathmatch, 2 or more TeamDeathmatch. Other words
// must equal the name of one of the listed types. To make a new type available to table rows, add
// it to this list.
static GameType typeOf(const GameModesRow& row) {
  if (row.BaseMode == "Deathmatch") return row.TeamSize > 1 ? GameType::TeamDeathmatch : GameType::Deathmatch;
  for (GameType type : {GameType::HeadHunter, GameType::Teambattle, GameType::TeamDominance, GameType::Tournament,
                        GameType::Plunder, GameType::Tutorial2, GameType::Payload})
    if (row.BaseMode == nameOf(type)) return type;
  contentlog::error("Failed parse base game mode type " + row.BaseMode);
  return GameType::Deathmatch;
}

// typeOf must read `config`, as `row` is already moved from. This relies on `config` being
// declared before simulationModeType in the class, since members are initialized in that order.
// Without a map, the mode is reported and pickedMapName stays empty.
GameModeSetting::GameModeSetting(GameModesRow row) : config(std::move(row)), simulationModeType(typeOf(config)) {
  if (config.Maps.empty()) contentlog::error("GameModes, row " + config.Name + ": a mode has a map");
  else pickedMapName = config.Maps.front();
}

// For the modes whose row stands in the code. The row must have a map, because front() of an empty
// list is undefined.
GameModeSetting::GameModeSetting(GameModesRow row, GameType type)
    : config(std::move(row)),
      simulationModeType(type),
      pickedMapName(config.Maps.front()),
      isFtue(true),
      m_IsLocal(true) {}

std::optional<GameModeSetting> GameModeSetting::named(ConfigurationsModule& tables, std::string_view name) {
  // A table row called "survival" takes precedence over the one built in code.
  if (const GameModesRow* row = tables.need<GameModes>().GetRow(name)) return GameModeSetting(*row);
  return name == "survival" ? std::optional(Survival()) : std::nullopt;
}

GameModeSetting GameModeSetting::Survival() {
  GameModesRow row;
  row.Name = "survival";
  row.Teams = 1;
  row.TeamSize = 5;
  row.Offline = INT32_MAX;
  row.Maps = {"2v2_Map_2"};
  // The horde comes after 12 seconds, so that a player who has just landed can look around first.
  row.SpawnData.text = R"([{"t": 12,
    "zomb": {"max": 40, "poinChance": 0, "nearPlayer": "possible", "spawn": {"Green": 5, "Green-Boss": 2, "Red": 3, "Red-Boss": 1, "Blue": 3, "Blue-Boss": 1}},
    "npc": {"max": 10, "poinChance": 0, "nearPlayer": "possible", "spawn": {"Assaulter-Base": 10, "Assaulter-Elite": 3, "Sniper-Base": 6, "Sniper-Elite": 1}}}])";
  row.ShootPlayers = row.ShowEnemyHp = true;
  row.PlayerSpawnTimer = {0, 5};
  row.BigCrate = 4;
  row.SmallCrate = 1;
  row.TakeItemTimeReduction = 1;
  // PrepareRuntimeConfig reads these by position: an item every 4 seconds, a full area every 2.5
  // seconds, and 16 full areas at the start.
  row.ItemSpawning = {4, Fixed::ratio(5, 2), 16};
  row.ItemChanceSuffix = "BattleRoyal";
  row.NameLoc = "ID_ModeSurvival";
  row.TextureName = "survival";
  row.GuiColor = "7fb23a";
  return {std::move(row), GameType::Survival};
}

GameModeSetting GameModeSetting::Tutorial(const GameModes& table) {
  GameModesRow row;
  row.Name = "Tutorial";
  row.Teams = row.TeamSize = 2;
  row.Offline = INT32_MAX;
  row.Maps = {"FTUE_Map"};
  row.SpawnData.text = "[]";
  row.ShootPlayers = true;
  // Follows the first row of the table, so that the tutorial shows health as that mode does. An
  // empty table gives false.
  row.ShowEnemyHp = !table.rows.empty() && table.rows.front().ShowEnemyHp;
  // A negative BigCrate makes canCrate() false, which sets both crate intervals of the match to
  // -1.
  row.BigCrate = row.SmallCrate = -1;
  row.TakeItemTimeReduction = 1;
  row.ItemSpawning = {10000, 10000, 0};
  // The tutorial is read by readPlunder, where a missing duration would mean 300, so the 0 has to
  // be written out.
  row.SpecificData.text = R"({"duration": 0})";
  return {std::move(row), GameType::Tutorial};
}

// Cuts a name at its "#", unless that is the first character: a name may begin with one.
static std::string withoutVariant(const std::string& name) { return name.substr(0, name.find('#', 1)); }
std::string GameModeSetting::analyticName() const { return withoutVariant(modeName()); }
std::string GameModeSetting::levelName() const { return withoutVariant(pickedMapName); }

// Splits a version at its dots and ignores all characters that are neither digit nor dot, so
// brackets and spaces may stay in the text: " 1.10.3 ]" gives {1, 10, 3}. A text without digits
// gives {0}.
static std::vector<int> versionOf(std::string_view text) {
  std::vector<int> parts{0};
  for (char each : text)
    if (each == '.') parts.push_back(0);
    else if (std::isdigit(static_cast<unsigned char>(each))) parts.back() = parts.back() * 10 + (each - '0');
  return parts;
}

// Versions are compared part by part as numbers, so 1.10 is later than 1.2. If one is the
// beginning of the other, the shorter is lower: 1.2 comes before 1.2.0. For "[1.2-2.0)", the
// client 1.2 equals the lower end and fits because of the "[", while 2.0 equals the upper end and
// fails because the last character is not "]".
bool GameModeSetting::FitVersion(std::string_view versionLimit, std::string_view clientVersion) {
  const std::vector<int> version = versionOf(clientVersion);
  // The search starts at 1 to pass the opening bracket. A "+" counts only if there is no "-".
  const size_t between = versionLimit.find('-', 1),
               end = between == versionLimit.npos ? versionLimit.find('+', 1) : between;
  // This must come before substr(1) and front(), which an empty limit would not survive.
  if (end == versionLimit.npos) return false;
  const std::vector<int> lowest = versionOf(versionLimit.substr(1, end - 1));
  if (version < lowest || (version == lowest && versionLimit.front() != '[')) return false;
  // With "+" there is no upper end, so passing the lower one is enough.
  if (between == versionLimit.npos) return true;
  const std::vector<int> highest = versionOf(versionLimit.substr(end + 1));
  return version < highest || (version == highest && versionLimit.back() == ']');
}

// The tutorial stays at index 0 however many battles were played. Survival gives the largest int,
// so whoever uses the result as an index must first limit it to the length of the list.
int GameModeSetting::GetDamageReductionIndex(int battles) const {
  if (isTutorial()) return 0;
  return simulationModeType == GameType::Survival ? INT32_MAX : battles;
}

std::string_view GameModeSetting::botHFSM() const {
  switch (simulationModeType) {
    case GameType::Tutorial: return "tutorialBot";
    case GameType::TeamDominance: return "playerDominanceBot";
    case GameType::Payload: return "payloadbotai";
    case GameType::Survival: return "surviveHero";
    default: return "playerbotai";
  }
}

// The lowest and the highest value of a range. A range that Survival() or Tutorial() leaves empty counts as 0 to 0.
template <class Number> static std::pair<Number, Number> rangeOf(const std::vector<Number>& range) {
  return range.size() < 2 ? std::pair<Number, Number>() : std::pair(range[0], range[1]);
}
// Draws one of 1001 evenly spaced steps, both ends included, because nextInt excludes its upper
// bound. With a range of 2 to 6 and a draw of 250, the result is 2 + 4 * 250 / 1000 = 3 seconds.
// An empty range gives 0 but still uses up one draw.
float GameModeSetting::botAddTime(Bots bots, Pace pace, RandomSession& random) const {
  auto [least, most] =
      rangeOf(bots == Bots::Friends ? pace == Pace::Fast ? config.BotInTeamFastTime : config.BotInTeamSlowTime
              : pace == Pace::Fast  ? config.EnemyFastTime
                                    : config.EnemySlowTime);
  return least + (most - least) * float(random.nextInt(0, 1001)) / 1000;
}
// Takes the upper ends of the same four ranges that botAddTime chooses from. A range added there
// must be added here too.
float GameModeSetting::longestBotAddTime() const {
  return std::max({rangeOf(config.BotInTeamFastTime).second, rangeOf(config.BotInTeamSlowTime).second,
                   rangeOf(config.EnemyFastTime).second, rangeOf(config.EnemySlowTime).second});
}
int GameModeSetting::botAddCount(Bots bots, Pace pace, RandomSession& random) const {
  auto [least, most] =
      rangeOf(bots == Bots::Friends ? pace == Pace::Fast ? config.BotInTeamFastCount : config.BotInTeamSlowCount
              : pace == Pace::Fast  ? config.EnemyFastCount
                                    : config.EnemySlowCount);
  // The + 1 makes the highest count possible: 3 to 5 draws 3, 4 or 5. An empty range becomes
  // nextInt(0, 1), which is 0.
  return random.nextInt(least, most + 1);
}

// Modes with their row in the code leave the streak as it was, whatever the place.
int GameModeSetting::ComputeWinStreak(int position, int inteamPosition, int old) const {
  return m_IsLocal ? old : int(streakAfter(config, position, inteamPosition, old));
}

// Falls from 1 at the first place to 0.5 at the last place that counts as a win, and is 0 after
// it. If the first five places win, place 3 gets 1 - 0.5 * 2 / 4 = 0.75. With one winning place
// the formula would divide by zero, so that case returns 1 directly.
float GameModeSetting::GetParticlesWinIntensity(int place) const {
  if (config.WinLosePlace.empty()) return 1;
  int last = config.WinLosePlace[0];
  if (place > last) return 0;
  return last <= 1 ? 1 : 1 - 0.5f * float(place - 1) / float(last - 1);
}

// ---- the match's configuration

namespace {
// The key's value; `otherwise`, if the key is missing or its value is of another kind.
template <class T> T get(const json& from, const char* key, T otherwise) {
  // `from` may be any kind of JSON value. Callers rely on this when they pass a round or a limit
  // without checking that it is an object.
  auto found = from.is_object() ? from.find(key) : from.end();
  if (!from.is_object() || found == from.end()) return otherwise;
  // Apart from bool, whole numbers alone fit: 2.5 and "3" both give `otherwise`, without a report.
  bool fits = std::is_same_v<T, bool> ? found->is_boolean() : found->is_number_integer();
  return fits ? found->get<T>() : otherwise;
}
bool has(const json& from, const char* key, json::value_t kind) {
  if (!from.is_object() || !from.contains(key)) return false;
  json::value_t found = from[key].type();
  // The parser stores 5 as unsigned and -5 as signed, so a search for integers has to accept both.
  return found == kind || (kind == json::value_t::number_integer && found == json::value_t::number_unsigned);
}

// Returns an empty object if `text` is empty or broken. Broken JSON was already reported when the table was read.
json readObject(const std::string& text, const std::string& place) {
  json cell = json::parse(text, nullptr, false);
  if (cell.is_object()) return cell;
  // Reached by valid JSON of another kind, such as [] or 5. It is reported and replaced by an
  // empty object, so callers can look up keys without a further check.
  if (!cell.is_discarded()) contentlog::error(place + ": " + text + " is no object");
  return json::object();
}

// Missing or fractional values count as 0, so an empty object gives a circle whose settings are
// all 0.
ReducingSettings readCircle(const json& from) {
  auto whole = [&](const char* key) { return Fixed(get(from, key, 0)); };
  return {whole("lastscaleduration"), whole("scaleduration"), whole("between"), whole("steps"), whole("firstafter")};
}

// Chooses between one circle for the whole match, a list of rounds, and neither. The limit comes
// last because it is stored inside whichever of the two was chosen.
MapSettings readMapSettings(const json& specific) {
  MapSettings settings;
  // The key has to be spelled exactly so in the table. If it is there, "rounds" is not looked at.
  if (specific.contains("cricle")) {
    settings.kind = MapReducing{0, readCircle(specific["cricle"])};
  } else if (has(specific, "rounds", json::value_t::array)) {
    MapReducingMultiround rounds;
    // An entry that is no object still becomes a round, with zeros, so the number and order of the
    // rounds match the table.
    for (const json& round : specific["rounds"]) {
      const json circle = has(round, "circle", json::value_t::object) ? round["circle"] : json::object();
      // useArea is a percentage: 35 becomes 35 / 100, a Fixed whose raw number is 22937.
      rounds.roundData.push_back(
          {readCircle(circle), Fixed::ratio(get(circle, "useArea", 0), 100), get(round, "players", 0)});
    }
    settings.kind = std::move(rounds);
  }
  if (!specific.contains("circlelimit")) return settings;
  // An empty "circlelimit" object still sets a limit, which is then 10.
  Fixed limit = get(specific["circlelimit"], "minsize", 10);
  if (auto* one = std::get_if<MapReducing>(&settings.kind)) one->minMapCircleSize = limit;
  else if (auto* rounds = std::get_if<MapReducingMultiround>(&settings.kind)) rounds->minMapCircleSize = limit;
  else contentlog::error("configured circle limits for map without circle");
  return settings;
}

// Reads a list of places, such as [[0, -24], [2.5, 3]].
std::vector<Vec2> readPlaces(const json& specific, const char* key) {
  std::vector<Vec2> places;
  if (!has(specific, key, json::value_t::array)) return places;
  // Coordinates are kept to a tenth and cut towards zero: 2.57 becomes 25 / 10 = 2.5, and -0.19
  // becomes -0.1. An entry that is not a pair of numbers is left out without a report.
  for (const json& place : specific[key])
    if (place.is_array() && place.size() == 2 && place[0].is_number() && place[1].is_number())
      places.push_back(
          {Fixed::ratio(int(place[0].get<double>() * 10), 10), Fixed::ratio(int(place[1].get<double>() * 10), 10)});
  return places;
}

// Combines two sources: the mode's own JSON decides revival, coins and duration, while limits and
// drop counts come from the constants shared by all modes.
PlunderingGameModeConstants readPlunder(const json& specific, const GameplayConstants& constants) {
  using Ids = GameplayConstants::Ids;
  PlunderingGameModeConstants plunder;
  plunder.reviveAllowed = get(specific, "revive", false);
  // deadDrop must lie between 0 and 255, because the cast keeps the low eight bits: 300 would
  // become 44. The duration has the same rule with 65535.
  plunder.playerCoins = uint8_t(get(specific, "deadDrop", 0));
  plunder.duration = uint16_t(get(specific, "duration", 300));
  constants.read(Ids::PlunderingBigCoinLimitMin, plunder.bigCoinValueMin)
      .read(Ids::PlunderingBigCoinLimitMax, plunder.bigCoinValueMax);
  constants.read(Ids::PlunderingRespawnCoinInterval, plunder.coinRespawnInterval)
      .read(Ids::PlunderingDropCoinsPlayerOver, plunder.playerOverCoins);
  // Index 0 belongs to small crates and index 1 to big ones.
  constants.read(Ids::PlunderingDropCoinsSmallCrate, plunder.indexedCoinCount[0])
      .read(Ids::PlunderingDropCoinsBigCrate, plunder.indexedCoinCount[1]);
  return plunder;
}

// Starts from usual values and replaces those that the row gives in the right kind. A key that is
// missing or of the wrong kind is reported and keeps its usual value.
PayloadGameModeData readPayload(const json& specific) {
  constexpr int64_t DEGREE = 1143;  // one degree in radians, as a Fixed's raw number
  PayloadGameModeData payload{180, 2, Fixed::fromRaw(360 * DEGREE), 5};
  auto wanted = [&](const char* key, json::value_t kind) {
    bool found = has(specific, key, kind);
    if (!found) contentlog::error(std::string("Misconfigured payload, wrong ") + key);
    return found;
  };
  // Speed and radius are written as strings, so that they become Fixed without passing through a
  // double.
  if (wanted("move", json::value_t::string))
    payload.moveSpeed = TypeExtensions::FPFromStringExact(specific["move"].get<std::string>());
  // Whole degrees become radians in integer arithmetic: 90 gives the raw number 90 * 1143 =
  // 102870.
  if (wanted("rotate", json::value_t::number_integer))
    payload.rotateSpeed = Fixed::fromRaw(specific["rotate"].get<int>() * DEGREE);
  if (wanted("radius", json::value_t::string))
    payload.controlRadius = TypeExtensions::FPFromStringExact(specific["radius"].get<std::string>());
  if (wanted("duration", json::value_t::number_integer)) payload.duration = specific["duration"].get<uint16_t>();
  return payload;
}

TeamBattleModeData readTeamBattle(const json& specific) {
  // Both keys are demanded, but a mistake is just reported: the match goes on with 2 wins and
  // revival allowed.
  if (!has(specific, "wins", json::value_t::number_integer)) contentlog::error("Misconfigured team battle, wrong wins");
  if (!has(specific, "revive", json::value_t::boolean)) contentlog::error("Misconfigured team battle, wrong revive");
  return {get(specific, "wins", 2), get(specific, "revive", true)};
}

HeroBossSettings readHeroBoss(const std::string& text, const std::string& place) {
  constexpr float FRAMES_PER_SECOND = 60;
  const json boss = readObject(text, place);
  // Unlike get(), this accepts fractions and reports a value of the wrong kind. A missing key
  // means the usual value and is no mistake.
  const auto number = [&]<class T>(const char* key, T usual) {
    if (!boss.contains(key)) return usual;
    if (boss[key].is_number()) return boss[key].get<T>();
    contentlog::error(place + ": " + key + " is " + boss[key].dump() + ", not a number");
    return usual;
  };
  // Times are given in seconds and stored in frames. An object without these keys gives 1, 5, 5 *
  // 60 = 300 and 2.5 * 60 = 150.
  return {uint8_t(number("c", 1)), uint8_t(number("tot", 5)), int32_t(number("start", 5.f) * FRAMES_PER_SECOND),
          int32_t(number("respawn", 2.5f) * FRAMES_PER_SECOND)};
}

AmbushEvent::SpawnDefinition readWave(const AmbushZombiesRow& row, NpcsAssetCreator& npcs) {
  AmbushEvent::SpawnDefinition wave;
  // The zombies come in the order of the text.
  auto zombies = nlohmann::ordered_json::parse(row.Zombies.text, nullptr, false);
  if (zombies.is_object()) {
    for (const auto& [name, count] : zombies.items()) {
      uint8_t skin = npcs.GetAndRegisterZombieSkin(name);
      // One unknown name discards the whole wave, including the zombies read before it. readAmbush
      // then leaves out the empty wave.
      if (skin == NpcsAssetCreator::NO_SKIN) {
        contentlog::error("#AMBUSH# zombie " + name + " not exist");
        return {};
      }
      // Zero, negative and fractional counts are passed over. A count must not exceed 255, because
      // it is stored in eight bits.
      if (count.is_number_integer() && count > 0) wave.zombies.push_back({skin, count.get<uint8_t>()});
    }
  }
  if (wave.zombies.empty()) contentlog::error("#AMBUSH# wrong zombes data for " + row.Zombies.text);
  return wave;
}

// Returns none unless the mode has an "ambush" object with a "tags" array. With both, it returns
// an event even if no row matches, and then toSpawn is empty.
std::optional<AmbushEvent> readAmbush(const json& specific, ConfigurationsModule& tables, NpcsAssetCreator& npcs,
                                      int difficulty, RandomSession& random) {
  if (!has(specific, "ambush", json::value_t::object) || !has(specific["ambush"], "tags", json::value_t::array))
    return {};
  const json& ambush = specific["ambush"];
  AmbushEvent event;
  event.firstDuration = uint16_t(get(ambush, "first", 0));
  event.minBetween = uint16_t(get(ambush, "min", 0));
  event.maxBetween = uint16_t(get(ambush, "max", 0));
  // Rows count difficulty from one lower than the caller does: 3 admits rows up to 2, while 0 and
  // 1 both admit rows of 0.
  if (difficulty > 0) difficulty--;
  // Collects the waves for ambush 1, then 2, and so on, and ends at the first number without a
  // usable wave. A gap in the numbers therefore hides all later ambushes.
  for (int32_t number = 1;; number++) {
    std::vector<AmbushEvent::SpawnDefinition> possible;
    for (const AmbushZombiesRow& row : tables.need<AmbushZombies>().rows) {
      // Checked before readWave, because reading a wave registers the skins of its zombies.
      if (row.Difficulty > difficulty || row.Ambush != number) continue;
      if (std::find(ambush["tags"].begin(), ambush["tags"].end(), row.Tags) == ambush["tags"].end()) continue;
      auto wave = readWave(row, npcs);
      if (!wave.zombies.empty()) possible.push_back(std::move(wave));
    }
    if (possible.empty()) return event;
    // One draw for each ambush, by position in table order. `possible` is not empty here, so the
    // range of the draw is valid.
    event.toSpawn.push_back(possible[size_t(random.nextInt(0, int(possible.size())))]);
  }
}
}  // namespace

// The row needs two values in PlayerSpawnTimer and three in ItemSpawning, as they are read by
// position.
std::optional<AmbushEvent> GameModeSetting::PrepareRuntimeConfig(RuntimeConfig& match, ConfigurationsModule& tables,
                                                                 NpcsAssetCreator& npcs, int modifiersDifficulty,
                                                                 RandomSession& random) const {
  const std::string place = "GameModes, " + modeName() + ", ";
  const auto& constants = tables.need<GameplayConstants>();
  match.gameType = simulationModeType;
  match.prespawnInterval = config.PlayerSpawnTimer[0];
  match.spawnWaitInterval = config.PlayerSpawnTimer[1];
  match.takeItemGameMode = config.TakeItemTimeReduction;
  match.itemSpawnEverySecond = config.ItemSpawning[0];
  match.fullAreaSpawnEverySecond = config.ItemSpawning[1];
  match.prespawnedFullArea = uint8_t(config.ItemSpawning[2].floor());
  match.canShootOtherPlayers = config.ShootPlayers;
  match.heroBossSettings = readHeroBoss(config.HeroBossSpawn.text, place + "HeroBossSpawn");
  match.bigCrateItems = config.BigCrate;
  match.smallCrateItems = config.SmallCrate;
  Minmax crates = constants.value<Minmax>(GameplayConstants::Ids::CrateSpawnAfter);
  match.crateSpawnIntervalMin = canCrate() ? crates.min : Fixed(-1);
  match.crateSpawnIntervalMax = canCrate() ? crates.max : Fixed(-1);

  const json specific = readObject(config.SpecificData.text, place + "SpecificData");
  match.mapSettings = readMapSettings(specific);
  // Clears what an earlier preparation left in `match`. Whatever belongs to modeData, such as the
  // team size or the places of a first battle, must be set after this line.
  match.modeData = {};
  // Both tutorials use the plunder data. Types that are not listed keep the mode data as just
  // reset.
  switch (simulationModeType) {
    case GameType::HeadHunter:
      match.modeData.mode =
          HeadHunterModeData{uint8_t(get(specific, "kills", 20)), uint16_t(get(specific, "duration", 300)),
                             get(specific, "revive", false)};
      break;
    case GameType::Teambattle: match.modeData.mode = readTeamBattle(specific); break;
    case GameType::Plunder:
    case GameType::Tutorial:
    case GameType::Tutorial2: match.modeData.mode = readPlunder(specific, constants); break;
    case GameType::Payload: match.modeData.mode = readPayload(specific); break;
    default: break;
  }
  match.modeData.teamSize = uint8_t(config.TeamSize);
  match.modeData.playerImortality = get(specific, "immortal", false);
  return readAmbush(specific, tables, npcs, modifiersDifficulty, random);
}

// Needs the plunder data that PrepareRuntimeConfig stores, and does nothing for other modes.
// Missing or unreadable lists leave the positions empty.
void GameModeSetting::PrepareFirstBattle(RuntimeConfig& match) const {
  auto* plunder = std::get_if<PlunderingGameModeConstants>(&match.modeData.mode);
  if (!plunder) return;
  const json specific = json::parse(config.SpecificData.text, nullptr, false);
  match.modeData.playerPrespawnsPositions = readPlaces(specific, "starts");
  plunder->coinPrespawnsPositions = readPlaces(specific, "coins");
}

void GameModeSetting::PrepareBattleModifiers(RuntimeConfig& match) const {
  constexpr BattleEffect TO_BE_DRAWN = BattleEffect(255);
  match.effect1 = match.effect2 = m_IsLocal ? BattleEffect::None : TO_BE_DRAWN;
  // Modes with their row in the code play without effects, whatever their SpecificData says.
  if (m_IsLocal) return;
  json specific = json::parse(config.SpecificData.text, nullptr, false);
  auto effect = [&](const char* key) {
    // The :: is needed, since a plain `named` would find GameModeSetting::named here. An unknown
    // effect name counts as if the key were missing.
    return has(specific, key, json::value_t::string) ? ::named<BattleEffect>(specific[key].get<std::string>())
                                                     : std::nullopt;
  };
  auto first = effect("m1"), second = effect("m2");
  // Both effects stay open only if the mode names neither. As soon as it names one, the other
  // becomes None: {"m2": "Car"} gives None and Car.
  if (!first && !second) return;
  match.effect1 = first.value_or(BattleEffect::None);
  match.effect2 = second.value_or(BattleEffect::None);
}

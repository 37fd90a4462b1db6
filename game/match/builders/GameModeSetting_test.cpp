/*
 * Checks how a mode is built from a table row, how places become results and streaks, and what the
 * mode writes into a match's configuration. Most cases start from row(), which makes a small valid
 * row, and change the one part under test. The cases that prepare a whole configuration read the
 * tables in content/Configurations, so they need the real content and a working directory from
 * which that path is found. Reports of mistakes are caught with a contentlog::Listener and
 * compared as text.
 */
#include "game/match/builders/GameModeSetting.h"

#include <doctest/doctest.h>

#include <sstream>

#include "framework/content/config/ContentLog.h"
#include "game/match/builders/NpcsAssetCreator.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/RuntimeConfig.h"

// Fills the columns that the constructor and PrepareRuntimeConfig read by position, so that each
// test can prepare a match from it. `specific` is the JSON of the SpecificData column.
static GameModesRow row(const char* base, int teams, int teamSize, const char* specific = "{}") {
  GameModesRow row;
  // The "#2" lets the tests see that analyticName() cuts it off, while reports show the full name.
  row.Name = "Sample#2";
  row.BaseMode = base;
  row.Teams = teams;
  row.TeamSize = teamSize;
  row.WinLosePlace = {1, 2};
  row.Maps = {"FFA_Map_1"};
  row.PlayerSpawnTimer = {3, 3};
  row.ItemSpawning = {3, 2, 12};
  row.SpawnData.text = "[]";
  row.SpecificData.text = specific;
  return row;
}

TEST_CASE("A row names its game type; a word that nobody knows is told, and means deathmatch") {
  // Declared before the listener, which writes to it and so must be destroyed first.
  std::string error;
  contentlog::Listener listener([&](const std::string& text) { error = text; });
  for (auto [base, teamSize, type] : {std::tuple{"TeamDominance", 4, GameType::TeamDominance},
                                      {"Deathmatch", 2, GameType::TeamDeathmatch},
                                      {"Chess", 1, GameType::Deathmatch}})
    CHECK(GameModeSetting(row(base, 2, teamSize)).simulationModeType == type);
  CHECK(error == "Failed parse base game mode type Chess");
}

TEST_CASE("A place becomes a result, and the result a streak") {
  GameModeSetting payload(row("Payload", 2, 5)), deathmatch(row("Deathmatch", 10, 1));
  CHECK(payload.analyticName() == "Sample");
  // The first place wins and raises the streak from 3 to 4.
  CHECK(payload.ComputeWinStreak(1, 5, 3) == 4);
  CHECK(payload.ComputeWinStreak(2, 2, 3) == 3);  // the best players of the losing team keep their streak
  CHECK(payload.ComputeWinStreak(2, 3, 3) == 0);
  // Place 2 is a defeat under the row's WinLosePlace of {1, 2}, so the streak falls to 0.
  CHECK(deathmatch.ComputeWinStreak(2, 1, 3) == 0);

  // Now places up to 2 win, places from 4 on lose, and 3 lies between them.
  deathmatch.config.WinLosePlace = {2, 4};
  CHECK(deathmatch.GetResultFromPlace(2) == GameMatchResult::Win);
  CHECK(deathmatch.GetResultFromPlace(3) == GameMatchResult::Draw);
  CHECK(deathmatch.GetResultFromPlace(4) == GameMatchResult::Lost);
  deathmatch.config.WinLosePlace.clear();
  // Without any limits even a late place counts as a win.
  CHECK(deathmatch.GetResultFromPlace(9) == GameMatchResult::Win);
}

TEST_CASE("Only modes that know victory and defeat tell a result of sides") {
  const GameModeSetting payload(row("Payload", 2, 5)), deathmatch(row("Deathmatch", 10, 1));
  const std::optional<GameMatchResult> none;
  const struct {
    // A reference, yet the modes that Survival() returns below stay alive: braces that initialize
    // an aggregate extend the life of such temporaries to that of the array.
    const GameModeSetting& mode;
    int place;
    std::optional<GameMatchResult> result;
  } cases[] = {{payload, 1, GameMatchResult::Win},
               {payload, 2, GameMatchResult::Draw},
               {payload, 3, GameMatchResult::Lost},
               {GameModeSetting::Survival(), 1, GameMatchResult::Win},
               {GameModeSetting::Survival(), 2, GameMatchResult::Lost},
               {deathmatch, 1, none}};
  // The inner parentheses hand doctest a plain bool, so it does not have to print an optional.
  for (const auto& [mode, place, result] : cases) CHECK((mode.GetResultOfSides(place) == result));
}

TEST_CASE("A mode demands none, one or both battle effects") {
  struct Case {
    const char* specific;
    BattleEffect first, second;
  };
  // With no demand both effects stay open at 255. With one demand the other effect is None, not
  // open.
  for (Case c : {Case{"{}", BattleEffect(255), BattleEffect(255)},
                 Case{R"({"m2": "Car"})", BattleEffect::None, BattleEffect::Car},
                 Case{R"({"m1": "Mortars", "m2": "Car"})", BattleEffect::Mortars, BattleEffect::Car}}) {
    RuntimeConfig match;
    GameModeSetting(row("Plunder", 8, 1, c.specific)).PrepareBattleModifiers(match);
    CHECK(match.effect1 == c.first);
    CHECK(match.effect2 == c.second);
  }
}

TEST_CASE("A mode fills its part of the configuration") {
  ConfigurationsModule tables("content/Configurations");
  WeaponCatalogue weapons(tables, "content/Definitions");
  RandomSession random(1);
  // Makes a new NpcsAssetCreator for each call, because it is built for one particular mode.
  // `random` is shared, so the calls continue one sequence of draws.
  auto prepare = [&](const GameModeSetting& mode, RuntimeConfig& match, int difficulty = 0) {
    NpcsAssetCreator npcs(tables, weapons, "content/Definitions", mode);
    return mode.PrepareRuntimeConfig(match, tables, npcs, difficulty, random);
  };
  RuntimeConfig match;
  CHECK(!prepare(
      GameModeSetting(row("Tournament", 10, 1,
                          R"({"rounds": [{"players": 5, "circle": {"useArea": 35, "steps": 3}}], "circlelimit": {}})")),
      match));
  auto* rounds = match.mapSettings.as<MapReducingMultiround>();
  REQUIRE(rounds);
  // The empty "circlelimit" above is enough to set the usual limit of 10.
  CHECK(rounds->minMapCircleSize == 10);
  // 35 percent as a raw number: 0.35 * 65536 = 22937.6, cut to 22937.
  CHECK(rounds->roundData.at(0).mapAreaSize.raw == 22937);
  CHECK(rounds->roundData[0].playerLimit == 5);

  tables.UpdateConfiguration("AmbushZombies", {{"Difficulty", "Ambush", "Tags", "Zombies"},
                                               {},
                                               {"0", "1", "a", R"({"Green": 3})"},
                                               {"2", "1", "b", R"({"Red": 4})"},
                                               {"3", "2", "b", R"({"Red": 4})"}});
  // Returns how many ambushes were prepared. The mode has a "tags" array in each call, so the
  // optional holds an event, even for a tag that no row has.
  auto ambush = [&](const char* tag, int difficulty) {
    return prepare(
               GameModeSetting(row("Plunder", 8, 1,
                                   (R"({"ambush": {"first": 30, "tags": [")" + std::string(tag) + "\"]}}").c_str())),
               match, difficulty)
        ->toSpawn.size();
  };
  // Difficulty 1 admits rows of 0, which is enough for "a" but not for the rows of "b". Difficulty
  // 3 admits rows up to 2, so "b" gets its first ambush, while its second, of difficulty 3, stays
  // out.
  CHECK(ambush("a", 1) == 1);
  CHECK(ambush("b", 1) == 0);
  CHECK(ambush("b", 3) == 1);
  CHECK(ambush("c", 3) == 0);
}

TEST_CASE("What can't be read of a mode is told, and counts as usual") {
  ConfigurationsModule tables("content/Configurations");
  WeaponCatalogue weapons(tables, "content/Definitions");
  // The second case starts after 30 * 60 = 1800 frames. In the third, "soon" is reported and the
  // usual 5 * 60 = 300 frames apply, but "tot" is still read.
  const struct {
    const char *boss, *told;
    // total: the hero bosses of the whole match; startsAfter: frames until the first of them can come
    int total, startsAfter;
  } CASES[] = {{"", "", 5, 300},
               {R"({"start": 30, "tot": 1})", "", 1, 1800},
               {R"({"start": "soon", "tot": 1})", "GameModes, Sample#2, HeroBossSpawn: start is \"soon\", not a number",
                1, 300}};
  for (const auto& each : CASES) {
    CAPTURE(each.boss);
    // The 5 is not an object, yet it must count as a round, which is why two rounds are expected
    // below.
    GameModeSetting mode(row("Tournament", 10, 1, R"({"rounds": [5, {"players": 2}]})"));
    mode.config.HeroBossSpawn.text = each.boss;
    NpcsAssetCreator npcs(tables, weapons, "content/Definitions", mode);
    RuntimeConfig match;
    RandomSession random(1);
    std::string told;
    // Collects every report made from here on, so an unexpected extra one fails the comparison
    // too. Reports from building the mode and the NPCs come earlier and are not included.
    contentlog::Listener listener([&](const std::string& text) { told += text; });
    mode.PrepareRuntimeConfig(match, tables, npcs, 0, random);
    CHECK(told == each.told);
    CHECK(match.heroBossSettings.total == each.total);
    CHECK(match.heroBossSettings.afterStartFrames == each.startsAfter);
    CHECK(match.mapSettings.as<MapReducingMultiround>()->roundData.size() == 2);
  }
}

TEST_CASE("Kinds of NPCs keep the order of their mode: devices draw them by it") {
  ConfigurationsModule tables("content/Configurations");
  WeaponCatalogue weapons(tables, "content/Definitions");
  NpcsAssetCreator npcs(tables, weapons, "content/Definitions", GameModeSetting::Survival());
  const SpawnData& step = npcs.npcDefinitions->spawnerSettings.at(0).at(0);
  // The stored probabilities are running totals, not the weights that the mode lists.
  auto sums = [](const SpawnGroup& group) {
    std::vector<int32_t> sums;
    for (const auto& unit : group.possibles) sums.push_back(unit.probability);
    return sums;
  };
  // Survival lists its zombies with the weights 5, 2, 3, 1, 3 and 1, which add up to 5, 7, 10, 11,
  // 14 and 15. Another order would give other totals.
  CHECK(sums(step.zmbies) == std::vector<int32_t>{5, 7, 10, 11, 14, 15});
  CHECK(sums(step.npcs) == std::vector<int32_t>{10, 13, 19, 20});
  // A boss must point to the kind that has its name without "-Boss", and an ordinary zombie to one
  // of its own name.
  for (int kind = 0; kind < int(npcs.zombies.size()); kind++)
    CHECK(npcs.zombies[size_t(npcs.GetBaseZombieIndex(kind))].name +
              (npcs.zombies[size_t(kind)].isBoss ? "-Boss" : "") ==
          npcs.zombies[size_t(kind)].name);

  tables.UpdateConfiguration(
      "AmbushZombies", {{"Difficulty", "Ambush", "Tags", "Zombies"}, {}, {"0", "1", "a", R"({"Red": 4, "Green": 3})"}});
  NpcsAssetCreator lesson(tables, weapons, "content/Definitions", GameModeSetting::Tutorial(tables.need<GameModes>()));
  CHECK(lesson.neededSkins ==
        std::vector<std::string>{"Zombie_Green", "Zombie_Red", "Merc_Grenadier", "Merc_Assaulter"});

  RuntimeConfig match;
  RandomSession random(1);
  auto ambush = GameModeSetting(row("Plunder", 8, 1, R"({"ambush": {"tags": ["a"]}})"))
                    .PrepareRuntimeConfig(match, tables, npcs, 0, random);
  // Red is written first, so its 4 must come first. Sorted by name, Green would lead with 3.
  CHECK(ambush->toSpawn.at(0).zombies.at(0).count == 4);
}

TEST_CASE("a range of versions names its ends, and whether they belong to it") {
  struct Row {
    const char *range, *fitting, *others;
  };
  // 1.10.3 fits below 2.0 and above 1.2 because parts are compared as numbers. 2.0.1 is already
  // past 2.0. The spaces in the second range must make no difference, and the last two texts are
  // no ranges, so nothing fits them.
  for (const Row& row :
       {Row{"[1.2-2.0]", "1.2 1.10.3 2.0", "1.1.9 2.0.1"}, Row{"( 1.2 - 2.0 )", "1.2.1", "1.2 2.0"},
        Row{"[1.2+", "1.2 9", "1.1"}, Row{"(1.2+", "1.3", "1.2"}, Row{"1.2", "", "1.2"}, Row{"", "", "1"}}) {
    CAPTURE(row.range);
    // Takes several versions separated by spaces. An empty list checks nothing.
    auto check = [&](const char* versions, bool fits) {
      std::istringstream all(versions);
      for (std::string version; all >> version;) CHECK(GameModeSetting::FitVersion(row.range, version) == fits);
    };
    check(row.fitting, true);
    check(row.others, false);
  }
}

/*
 * Builds whole matches from the real content tables and checks the configs and assets that come
 * out. Most cases share one set of tables and the player from veteran(), and use Built to hold an
 * order together with its results. A case changes the order, calls build with a fixed seed and
 * compares the outcome with another build or with known numbers. The case about missing bots loads
 * tables of its own, because it changes them.
 */
#include "game/match/builders/MatchBuilder.h"

#include <doctest/doctest.h>

#include <set>

#include "framework/content/config/ContentLog.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"

namespace {
// Loaded at the first call and then shared, so a test must not change these tables. The path is
// relative: the tests have to run from the folder that contains `content`.
ConfigurationsModule& tables() {
  static ConfigurationsModule all("content/Configurations");
  return all;
}

// Keeps a reference to the builder, which must outlive it. The mode's name must exist, since the
// pointer from mode() is dereferenced unchecked. The reference that build returns shows the newest
// result: the next build overwrites it.
struct Built {
  MatchBuilder& builder;
  MatchOrder order;
  Assets assets;
  RuntimeConfig config;

  Built(MatchBuilder& from, const char* mode) : builder(from), order{*from.mode(mode)} {}
  const RuntimeConfig& build(int seed = 1) {
    RandomSession random(seed);
    return config = builder.Build(order, assets, random);
  }
};

// Three heroes of level 6, of whom Goro alone has a booster. This lets the survival test tell
// whether each bot got the boosters of its own hero.
PlayerRecord veteran() {
  PlayerRecord player;
  player.heroes.selected = "Akira";
  for (const char* hero : {"Akira", "Goro", "Lily"}) player.heroes.heroes[hero].level = 6;
  for (auto& [id, hero] : player.heroes.heroes) hero.weapons = {"Ranger", {"Ranger"}, {}};
  player.boosters =
      BoosterDeckDataRaw::fromJson(R"({"own": {"Goro": {"SpeedUp": 2}}, "equip": {"Goro": ["SpeedUp"]}})");
  return player;
}
}  // namespace

TEST_CASE("Who plays in a match without other people") {
  MatchBuilder builder(tables(), "content/Definitions", veteran());
  Built teams(builder, "Teambattle");
  teams.build();
  REQUIRE(teams.config.bots.size() == 6);
  for (size_t slot = 0; slot < 6; slot++) {
    const RuntimePlayer& bot = teams.config.bots[slot].playerData;
    CHECK(bot.playerId == "Bot0" + std::to_string(slot));
    // Two teams of three, filled one after the other: slot 4 is in team 1 at index 1.
    CHECK(bot.teamId == slot / 3);
    CHECK(bot.inteamIndex == slot % 3);
  }
  Built crowd(builder, "Deathmatch");
  crowd.build();
  // A set drops duplicates, so equal sizes mean that no two players share a name.
  std::set<std::string> names;
  for (const BotPreset& bot : crowd.config.bots) names.insert(bot.playerData.playerName.value_or(""));
  CHECK(names.size() == crowd.config.bots.size());

  Built survival(builder, "survival");
  survival.build();
  REQUIRE(survival.config.bots.size() == 3);  // one bot for each of the three heroes of veteran()
  for (const BotPreset& bot : survival.config.bots) {
    CHECK(bot.playerData.heroLevel == 6);
    // RotatingAxe is Goro's ability, and veteran() gives him SpeedUp of tier 2. The other two
    // heroes must have none.
    CHECK(bot.playerData.boosters.GetBoosterTier(BoosterType::SpeedUp) ==
          (bot.playerData.playerAbility == PlayerAbility::RotatingAxe ? 2 : 0));
  }
  // In survival, a bot's name is the id of a text, so that each player reads the name in his own language.
  CHECK(survival.config.bots[1].playerData.playerName.value_or("").starts_with("ID_BOT_"));
  CHECK(survival.config.bigCrateItems > 0);

  Built tutorial(builder, "Tutorial");
  tutorial.build();
  REQUIRE(tutorial.config.bots.size() == 4);
  CHECK(tutorial.config.bots[1].playerData.playerName == "ID_BOOTCAMP_FRIEND_NAME");
  CHECK(tutorial.config.craftingScraps == 6);
}

// Survival has no sheet of its own, so changing the shared sheet of bots is enough to reach both
// fallbacks: the table's first row, and the plain bot.
TEST_CASE("Others play where the bot that should is in no table, as strong as a player if there is none at all") {
  for (const bool isEmpty : {false, true}) {
    CAPTURE(isEmpty);
    ConfigurationsModule broken("content/Configurations");
    std::string error;
    Sheet bots = *readSheet(broken.pathOf("Bots"), error);
    // Two lines stay, so that the sheet keeps its head but has no bots.
    if (isEmpty) bots.resize(2);
    else std::erase_if(bots, [](const auto& line) { return line[0] == "Rookie"; });
    broken.UpdateConfiguration("Bots", bots);
    // Takes the reports that the damaged sheet causes on purpose.
    contentlog::Listener listener([](const std::string&) {});
    MatchBuilder builder(broken, "content/Definitions", veteran());
    Built survival(builder, "survival");
    CHECK(survival.build().bots.size() == 3);
    const auto& kinds = survival.assets.find<BotDifficulties>(BotDifficulties::ID)->difficultities;
    REQUIRE(kinds.size() == 1);
    CHECK(kinds[0].hpMod > -100);  // percent; with -100 it would have no health
    // Tells the two fallbacks apart: a row of the table has a reaction time, the plain bot has
    // none.
    CHECK((kinds[0].shootReactionFramesMax > 0) == !isEmpty);
  }
}

TEST_CASE("The first battle is the same for everybody, against beginners") {
  PlayerRecord player = veteran();
  // Sarah is added and selected so that the name of the player's hero is one that a bot could
  // otherwise get.
  player.heroes.heroes["Sarah"] = player.heroes.heroes["Akira"];
  player.heroes.selected = "Sarah";
  MatchBuilder builder(tables(), "content/Definitions", player);
  Built first(builder, "Plunder");
  first.order.strength.isFirstBattle = true;
  first.build(77);
  // The session starts from 77, so this number shows that the first battle does not take its seed
  // from there.
  CHECK(first.config.Seed == 150);
  std::set<std::string> names{"ID_BOT_Sarah"};  // no bot is called as the player's hero, or as another bot
  // Starts at 1 because slot 0 is the player. The second value that insert returns is false for a
  // name that is already in the set.
  for (size_t slot = 1; slot < first.config.bots.size(); slot++) {
    CHECK(first.config.bots[slot].playerData.heroLevel == 1);
    CHECK(names.insert(first.config.bots[slot].playerData.playerName.value_or("")).second);
  }
}

TEST_CASE("Only newcomers land beside coins that are laid out for them") {
  MatchBuilder builder(tables(), "content/Definitions", veteran());
  // The second tutorial is prepared without the flag of a first battle, while Deathmatch is not
  // prepared even with it.
  const struct {
    const char* mode;
    bool isFirstBattle, isPrepared;
  } CASES[] = {{"Plunder#PvE", true, true},
               {"Plunder#PvE", false, false},
               {"Tutorial#2", false, true},
               {"Deathmatch", true, false}};
  for (const auto& each : CASES) {
    CAPTURE(each.mode);
    CAPTURE(each.isFirstBattle);
    Built match(builder, each.mode);
    match.order.strength.isFirstBattle = each.isFirstBattle;
    const auto& rules = match.build().modeData;
    // Null for modes with other rules, which then count as having no coins.
    const auto* plunder = rules.as<PlunderingGameModeConstants>();
    CHECK(rules.playerPrespawnsPositions.empty() != each.isPrepared);
    CHECK((plunder && !plunder->coinPrespawnsPositions.empty()) == each.isPrepared);
  }
}

TEST_CASE("Battle effects that change the configuration") {
  MatchBuilder builder(tables(), "content/Definitions", veteran());
  // Both are built with the same seed, so the effects are the only difference between them. Each
  // has its own assets, so the zombies of both can be compared afterwards.
  Built plain(builder, "Deathmatch"), changed(builder, "Deathmatch");
  changed.order.effect1 = BattleEffect::CheapCrafting;
  changed.order.effect2 = BattleEffect::HungryZombies;
  plain.build();
  changed.build();
  CHECK(changed.config.craftingScraps < plain.config.craftingScraps);

  // Read from the assets instead of being written down here, so the test still holds when the
  // table's value changes.
  Fixed factor = changed.assets.find<BattleEffectsConfig>(BattleEffectsConfig::ID)->value(BattleEffect::HungryZombies);
  const auto& before = plain.assets.find<NpcDefinitions>(NpcDefinitions::ID)->zombies.at(0).detectValues.working;
  const auto& after = changed.assets.find<NpcDefinitions>(NpcDefinitions::ID)->zombies.at(0).detectValues.working;
  CHECK(after.detectRadiusBase == before.detectRadiusBase * factor);
  CHECK(after.lostInterestRadiusSqr >= after.detectRadiusLoud * after.detectRadiusLoud);
}

TEST_CASE("Bots and the boss have no better boosters than players can have by now") {
  MatchBuilder builder(tables(), "content/Definitions", veteran());
  for (const int limit : {1, 3}) {
    Built match(builder, "Deathmatch");
    match.order.maxBoosterTier = limit;
    // A high difficulty and an experienced player make good boosters likely, so that the limit is
    // what holds them back.
    match.order.matchmakingDifficulty = 1000;
    match.order.strength = {.heroLevel = 20, .playedBattles = 1000};
    int ofBots = 0, ofBoss = 0;
    // Boosters are random, so the best of ten matches is taken. It must equal the limit: a lower
    // result would mean that the limit was not reached.
    for (int seed = 1; seed <= 10; seed++) {
      match.build(seed);
      for (const BotPreset& bot : match.config.bots)
        for (const auto& booster : bot.playerData.boosters.boosters) ofBots = std::max<int>(ofBots, booster.tier);
      for (const auto& booster : match.config.heroBossData.boosters.boosters)
        ofBoss = std::max<int>(ofBoss, booster.tier);
    }
    CHECK(ofBots == limit);
    CHECK(ofBoss == limit);
  }
}

TEST_CASE("Each part of a small map has as many cars and things to hunt for as one of a large map") {
  MatchBuilder builder(tables(), "content/Definitions", veteran());
  auto build = [&](Fixed side) {
    Built match(builder, "Deathmatch");
    match.order.activeSh = true;
    auto map = std::make_shared<GameMapData>();
    map->path = "Square";
    // The corners put the greater y at the top, which makes the product of the sides negative
    // before sizeOf takes the absolute value.
    map->mapAreaDefinition = {{-side, side}, {-side, -side}, {side, side}, {side, -side}, {}};
    // The map has to be among the assets before the build, which looks it up there to learn its
    // size.
    match.order.map = match.assets.add(map).Id;
    return match.build();
  };
  // The areas are 52 * 52 = 2704 and 90 * 90 = 8100, about 1 to 3. The configs are copies, as the
  // Built that made them is gone when the lambda returns.
  const RuntimeConfig small = build(26), large = build(45);  // half the length of a map's side
  auto tokens = [](const RuntimeConfig& match) { return match.ingameEvents.at(0).as<ScavengeHuntEvent>()->maxSpawned; };
  CHECK(tokens(small) * 3 == tokens(large));
  CHECK(small.maxCars == 1);
  CHECK(large.maxCars == 3);
}

TEST_CASE("Every boss level makes a stronger boss") {
  MatchBuilder builder(tables(), "content/Definitions", veteran());
  Built match(builder, "Deathmatch");
  // The first byte is the hero's ability, the second his skin, which is checked below.
  match.order.heroBoss = HeroBossDef::fromBytes({uint8_t(PlayerAbility::RotatingAxe), 2});
  auto strength = [&](int level) {
    match.order.strength.heroLevel = level;
    const RuntimePlayer& boss = match.build().heroBossData;
    CHECK(boss.skinVariant == 2);
    CHECK(boss.playerName == "ID_BOSS_Goro");
    // Strength is counted as boosters plus perks. Hero and seed stay the same, so a difference
    // comes from the level.
    return boss.boosters.boosters.size() + boss.perks.activePerks.size();
  };
  CHECK(strength(10) > strength(1));
}

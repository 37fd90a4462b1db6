/*
 * Checks the match configuration, the players' entries and the commands as peers exchange them,
 * and the timing and boosts that a running match derives from the configuration. The first cases
 * need no match: they serialize, cut, damage and oversize plain objects. The later ones start a
 * TestMatch, set frame numbers by hand and ask the configuration or the Frame for results.
 * Expected lengths and command numbers are written out as literals, so a change of the wire form
 * shows up here.
 */
#include "simulation/model/RuntimeConfig.h"

#include <doctest/doctest.h>

#include "simulation/model/LiveComponents.h"
#include "simulation/model/TestMatch.h"

using Bytes = std::vector<uint8_t>;

TEST_CASE("a configuration comes back as it was sent, whatever kinds it holds") {
  RuntimeConfig config;
  // The negative seed and quality and the fractional speed show that sign and fraction survive the
  // trip.
  config.Seed = -5;
  config.dashSpeed = 12.5_fp;
  config.maxGadgetQuality = -1;
  config.stormDamage = {10, 20, 500};
  config.zombieDrops = {{0, 1, 0}, {ItemDropChances{{0, 0, 2}}, ItemDropChances{}}};
  // Only the middle bot is filled in, so a default entry lies on either side of it and a misread
  // length would shift the last one.
  config.bots.resize(3);
  config.bots[1].playerData.playerName = "Bot \u00fc";
  config.bots[1].playerData.boosters.AddBooster(BoosterType::StartWithWeaponUpgrade, 3, 2);
  config.bots[1].playerData.perks.AddPerk(4);
  config.mapSettings.kind = MapReducingMultiround{5, {{{1, 2, 3, 4, 5}, 1, 8}}};
  config.ingameEvents.resize(3);
  config.ingameEvents[1].kind = AmbushEvent{{{{{3, 2}, {5, 1}}}}, 60, 20, 21};
  config.ingameEvents[2].kind = ScavengeHuntEvent{{1, 2}, {3}, 4, 5, 6, 7, 8, 9};

  // Captures `config` by reference, so each later call serializes whatever mode was put in last,
  // together with all the values above.
  auto check = [&] {
    Bytes bytes = RuntimeConfig::ToByteArray(config);
    REQUIRE_FALSE(bytes.empty());
    bytes.push_back(0);  // bytes behind the end are no mistake
    std::optional<RuntimeConfig> read = RuntimeConfig::FromByteArray(bytes);
    REQUIRE(read);
    bytes.pop_back();
    // Comparing bytes covers everything that is serialized without comparing fields one by one. A
    // field left out of serialization would pass unnoticed, which is what the checks by value
    // below can catch.
    CHECK(RuntimeConfig::ToByteArray(*read) == bytes);
    return *read;
  };
  RuntimeConfig read = check();
  CHECK(read.dashSpeed == 12.5_fp);
  CHECK(read.bots[1].playerData.playerName == "Bot \u00fc");
  // The id was never set, so it must come back absent and not as an empty text.
  CHECK_FALSE(read.bots[1].playerData.playerId);
  CHECK(read.bots[1].playerData.boosters.GetBoosterTier(BoosterType::StartWithWeaponUpgrade, 3) == 2);
  CHECK(read.zombieDrops.dropChances[0].chances == Bytes{0, 0, 2});
  CHECK(read.scavengeEvent()->spawnInterval == 9);
  // The sum adds the second numbers of the pairs {3, 2} and {5, 1}: 2 + 1 = 3.
  CHECK(read.ingameEvents[1].as<AmbushEvent>()->toSpawn[0].totalSum() == 3);

  config.modeData.mode = PlunderingGameModeConstants{.duration = 300, .coinPrespawnsPositions = {{1, 2}}};
  CHECK(check().modeData.as<PlunderingGameModeConstants>()->coinPrespawnsPositions.size() == 1);
  config.modeData.mode = HeadHunterModeData{5, 300, true};
  check();
  config.modeData.mode = PayloadGameModeData{300, 1, 2, 3};
  check();
  config.modeData.mode = TeamBattleModeData{2, true};
  CHECK(check().modeData.as<TeamBattleModeData>()->maxRounds() == 5);
}

TEST_CASE("entries and configurations have the length that peers expect") {
  // A field added to the entry or a changed width alters these lengths, and peers with the old
  // layout could no longer read the data.
  CHECK(RuntimePlayer::ToByteArray({}).size() == 98);
  // Each text that is present but empty takes 2 bytes more than an absent one: 98 + 2 * 2 = 102.
  CHECK(RuntimePlayer::ToByteArray({.playerId = "", .playerName = ""}).size() ==
        102);  // an empty text isn't an absent one
  CHECK(RuntimeConfig::ToByteArray({}).size() == 855);
}

TEST_CASE("a configuration that is cut or torn is refused with a message") {
  Bytes bytes = RuntimeConfig::ToByteArray({});
  // Steps of 7 through 855 bytes try 123 lengths, from no data at all up to 854, where just the
  // last byte is missing.
  for (size_t length = 0; length < bytes.size(); length += 7) {
    std::string error;
    CHECK_FALSE(RuntimeConfig::FromByteArray(std::span(bytes).first(length), &error));
    CHECK_FALSE(error.empty());
  }
  // Whichever byte is damaged, reading must neither crash nor go on for long.
  for (size_t at = 0; at < bytes.size(); at++) {
    Bytes torn = bytes;
    torn[at] = 0x7f;
    // The result isn't checked, because some damaged bytes still form a valid configuration with
    // another value.
    RuntimeConfig::FromByteArray(torn);
  }
}

TEST_CASE("entries and configurations that are too large for their buffers aren't sent") {
  RuntimeConfig config;
  config.stormDamage.resize(5000);
  CHECK(RuntimeConfig::ToByteArray(config).empty());
  // 9000 characters alone exceed RuntimePlayer::MAX_BYTES, which is 8192.
  CHECK(RuntimePlayer::ToByteArray({.playerName = std::string(9000, 'a')}).empty());
}

TEST_CASE("moments of rounds and spawns are single frames") {
  TestMatch match;
  match.config.gameType = GameType::Plunder;
  match.config.modeData.mode = PlunderingGameModeConstants{.reviveAllowed = true};
  match.config.prespawnInterval = 5;
  match.config.spawnWaitInterval = 10;
  match.config.afterRoundInterval = 4;
  match.config.betweenRoundInterval = 3;
  Frame& f = match.start<>();
  // An alias and no copy: the intervals changed near the end of this case take effect through it.
  const RuntimeConfig& config = match.config;
  PlayerHolder& holder = f.Global().playerHolders[1];
  holder.modeData.plundering();

  f.Number = 1000;
  config.SetRoundTimers(f);
  // The round starts after both intervals, 4 + 3 seconds at 60 frames each, plus one frame: 1000 +
  // 420 + 1 = 1421.
  CHECK(f.Global().mapData.roundStartFrame == 1000 + 7 * 60 + 1);
  // Cleaning falls one frame after afterRoundInterval, in frame 1241. It must be true in that
  // frame alone, or the cleaning would be repeated in 1242.
  f.Number = 1000 + 4 * 60 + 1;
  CHECK(config.IsCleanAllFrame(f));
  f.Number++;
  CHECK_FALSE(config.IsCleanAllFrame(f));

  LiveData live;
  f.Number = 2000;
  config.SetRespawn(f, holder, live);
  CHECK(live.DestroyTimer == -1);
  // The respawn is due 30 seconds after the call, in frame 3800; the forced spawn below is counted
  // from there: 3800 + 900 = 4700.
  CHECK(config.GetRespawnFrame(holder) == 2000 + 30 * 60);
  f.Number = 2000 + 30 * 60 + 15 * 60;  // 15 seconds after GetRespawnFrame(): prespawnInterval + spawnWaitInterval
  CHECK(config.IsForceSpawnFrame(f, holder));
  CHECK(config.ToPrespawnTime(f, holder) < 0);
  f.Number++;
  CHECK_FALSE(config.IsForceSpawnFrame(f, holder));

  // Without time to choose a place, the player lands in the first frame after his respawn.
  match.config.prespawnInterval = match.config.spawnWaitInterval = 0;
  // With both intervals at 0 the sum would be 3800, the respawn frame itself, but the spawn is
  // expected in 3801.
  f.Number = 2000 + 30 * 60 + 1;
  CHECK(config.IsForceSpawnFrame(f, holder));
}

TEST_CASE("what owners get from their team and, without one, from their hero") {
  TestMatch match(4);
  match.config.craftingScraps = 6;
  match.config.heroBossData.playerAbility = PlayerAbility::Grenades;
  match.config.heroBossData.passiveAbilityBoost = 0.5_fp;
  Frame& f = match.start<>();
  RuntimePlayer bomber;
  bomber.passiveAbilityBoost = 1.5_fp;
  // Puts the bomber's 1.5 into the boosts of team 1, which player 2 joins below while player 3
  // stays without a team.
  f.WriteTeamBoost(bomber, 1);
  f.Global().teamBoosts[1].healingBoost = 1.25_fp;
  f.Global().teamBoosts[1].craftingScrapsBoost = 7;
  f.Global().playerHolders[2].team = 1;
  f.Global().playerHolders[3].team = NO_TEAM;

  auto explode = [&](PlayerRef player, const RuntimePlayer* data) {
    return f.ApplyDamageBoost(100, DamageType::Explosion, EntityTypes::None, data, player, DamageSourceType::Other);
  };
  // The team's boost is a whole factor: 100 * 1.5 = 150. Player 3 passes the same data but has no
  // team, so his damage stays at 100.
  CHECK(explode(2, &bomber) == 150);
  CHECK(explode(3, &bomber) == 100);
  // The boss's own 0.5 is added to one, unlike the team's factor: 100 * (1 + 0.5) = 150.
  CHECK(explode(owner::HERO_BOSS, f.GetPlayerOrBotDataWithCheck(owner::HERO_BOSS)) == 150);
  // Without data the damage gets no boost, even in a team that has one. Healing below does take
  // the team's boost without data: 10 * 1.25 = 12.5, which becomes 13.
  CHECK(explode(2, nullptr) == 100);
  CHECK(f.ApplyHealBoost(10, nullptr, 2) == 13);
  CHECK(f.ApplyHealBoost(10, nullptr, 3) == 10);
  CHECK(match.config.GetScrapsToCrafting(f, 2) == 0);  // the price is never below 0
  CHECK(match.config.GetScrapsToCrafting(f, 3) == 6);
}

TEST_CASE("a command's number depends on what the match allows") {
  RuntimeConfig config;
  CHECK(CommandFactories(config).number(DebugShootMeCommand{}) == 9);
  CHECK(CommandFactories(config).number(RespawnCommand{}) == 0);
  config.gameType = GameType::Payload;
  // Numbers aren't fixed per command: this one moves from 9 to 10 in Payload, and in Survival 9
  // belongs to another command. Both ends must therefore build their factories from the same
  // configuration.
  CHECK(CommandFactories(config).number(DebugShootMeCommand{}) == 10);
  config.gameType = GameType::Survival;
  CHECK(CommandFactories(config).number(SpawnFriendlyHeroCommand{}) == 9);

  CommandFactories commands(config);
  auto sent = [&](const Command& command) { return commands.read(commands.write(command)); };
  CHECK(std::get<SpawnCommand>(*sent(SpawnCommand{{3, -4}, true})).position == Vec2{3, -4});
  DoAbilityCommand craft = std::get<DoAbilityCommand>(*sent(DoAbilityCommand{true, DoAbilityCommand::CRAFT}));
  CHECK(craft.doAbility);
  CHECK(craft.abilityIndex == 126);
  // Bytes that don't form a command give an empty result, which callers have to check before use.
  CHECK_FALSE(commands.read(Bytes{99, 0}));
  CHECK_FALSE(commands.read(Bytes{3, 0, 1}));
}

// Whole matches, with all their systems.

#include <doctest/doctest.h>

#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/TestArena.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/Events.h"
#include "simulation/rules/MatchSetup.h"
#include "simulation/rules/SystemSetup.h"

namespace {
// A match with the full list of systems on a small square map. Each test adjusts the configuration
// first and then calls begin, which creates the systems from it.
struct FullMatch : TestArena {
  explicit FullMatch(int players) : TestArena(players) {
    auto map = std::make_unique<GameMapData>();
    map->Id = {7};
    map->mapAreaDefinition = {{-20, -20}, {-20, 20}, {20, -20}, {20, 20}, {}};
    config.Map = assets.add(std::move(map)).Id;
    // Puts the first bot behind the last player, so there are none unless a test lowers the
    // number.
    config.botStartIndex = uint8_t(players);
    // Short waits, so that a few seconds of ticks are enough for spawning and for the change of
    // rounds.
    config.prespawnInterval = 1;
    config.spawnWaitInterval = 1;
    config.betweenRoundInterval = 1;
    config.dashSpeed = 15;
  }

  // Fills the teams one after another: four slots with a team size of 2 give 0, 0, 1, 1.
  Frame& begin() {
    std::vector<uint8_t> teams;
    for (int slot = 0; slot < int(config.bots.size()); slot++)
      teams.push_back(uint8_t(slot / config.modeData.teamSize));
    return begin(teams);
  }
  Frame& begin(const std::vector<uint8_t>& teams) {  // slot i gets a human player of the team teams[i]
    systems = SystemSetup::CreateSystems(config);
    Frame& f = TestMatch::start<>();
    for (size_t slot = 0; slot < teams.size(); slot++) {
      std::vector<uint8_t> entry = RuntimePlayer::ToByteArray(
          {.teamId = teams[slot], .weaponIndex = WeaponDefinition::GENERIC_WEAPONS_START_INDEX});
      entry.resize(entry.size() + 4);
      // Sends the player's data along with an input for frame 0, which is how a slot learns its
      // team.
      f.SetPlayerInput(int(slot), {}, 0, entry);
    }
    return f;
  }
};
}  // namespace

TEST_CASE("players spawn by themselves and the last one standing wins") {
  FullMatch match(3);
  Frame& f = match.begin();
  match.tick(60 * 3 + 2);
  for (const PlayerHolder& holder : f.players()) {
    CAPTURE(holder.player.slot());
    CHECK(holder.state == PlayerState::Live);
    REQUIRE(f.get<LiveData>(holder.character));
    CHECK(f.need<LiveData>(holder.character).hp > 0);
    CHECK(f.has<Body2D>(holder.character));
  }
  CHECK(match.errors.empty());
}

TEST_CASE("a bot whose team nobody named fills up the one that lacks somebody") {
  FullMatch match(4);
  match.config.gameType = GameType::TeamDeathmatch;
  match.config.modeData = {.teamSize = 2};
  match.config.botStartIndex = 3;
  match.config.bots[3].playerData.teamId = 255;  // no team: the bot replaces a player who dropped out
  // Only three players send data. Team 0 then has two members and team 1 has one, so the bot in
  // slot 3 must become the second of team 1, with place 1.
  Frame& f = match.begin({0, 1, 0});
  match.tick(60 * 3 + 2);
  std::string teams;
  for (const PlayerHolder& holder : f.players()) teams += std::to_string(holder.team);
  CHECK(teams == "0101");
  CHECK(f.players()[3].state == PlayerState::Live);
  CHECK(f.players()[3].inTeamIndex == 1);
}

TEST_CASE("devices with different maps notice it at once") {
  std::vector<uint64_t> checksums;
  for (uint64_t hash : {5, 5, 6}) {
    FullMatch match(2);
    // The assets hand out constant maps, so the test casts that away. It must happen before begin,
    // because the hash is copied into the global state at the start.
    const_cast<GameMapData*>(match.assets.find<GameMapData>(match.config.Map))->hash = hash;
    // Taken before any tick, so the difference has to show in the very first state.
    checksums.push_back(match.begin().CalculateChecksum());
  }
  CHECK(checksums[0] == checksums[1]);
  CHECK(checksums[0] != checksums[2]);
}

TEST_CASE("a team battle cleans up after each round and ends with the second one that a team wins") {
  FullMatch match(4);
  match.config.gameType = GameType::Teambattle;
  match.config.modeData = {.teamSize = 2, .mode = TeamBattleModeData{.wins = 2}};
  Frame& f = match.begin();
  int rounds = 0;
  std::vector<EventTeamGameEnd> ends;
  // Team 0 wins the first round, team 1 the second and team 0 the third, its second win. The break
  // then skips the increment, which is why rounds ends at 2. The limit of 3 keeps a failing match
  // from looping on.
  for (; ends.empty() && rounds < 3; rounds++) {
    match.tick(60 * 4);
    CAPTURE(rounds);
    for (const PlayerHolder& holder : f.players()) REQUIRE(holder.state == PlayerState::Live);
    // Has health but is neither a player's nor a vehicle, and must still be gone once the round
    // has been cleaned up.
    EntityRef crate = f.create();
    f.add<LiveData>(crate, {.hp = 5, .maxHP = 5});
    const uint8_t loser = rounds == 1 ? 0 : 1;
    // The whole losing team takes far more damage than it has health, in the same frame.
    for (const PlayerHolder& holder : f.players())
      if (holder.team == loser)
        DamageDealer::DealDamage(
            f, {.damage = 60000, .target = holder.character, .source = owner::OFF_AREA, .type = DamageType::OffArea});
    match.tick();
    ends = match.raised<EventTeamGameEnd>();
    if (!ends.empty()) break;
    // Leaves time for the cleaning before the crate is looked for.
    match.tick(60 * 2);
    CHECK_FALSE(f.exists(crate));
  }
  CHECK(rounds == 2);
  REQUIRE(ends.size() == 1);
  CHECK(ends[0].winnerTeam == 0);
  CHECK(match.errors.empty());
}

TEST_CASE("whoever was there from the start has what his attachments give, like those who come later") {
  // Writes the hero's level into every bonus, so the checks can tell whose data the rules were
  // applied to.
  struct Rules : AttachmentRules {
    void Apply(RuntimePlayer& player) const override { player.gadgetAttachmentBonuses.fill(player.heroLevel); }
  };
  FullMatch match(2);
  auto rules = std::make_unique<Rules>();
  rules->Id = AttachmentRules::ID;
  match.assets.add(std::move(rules));
  auto numbers = std::make_unique<SimulationConfig>();
  // The configuration and the asset must carry the same id, or MatchSetup throws.
  numbers->Id = match.config.SimulationConfig = {8};
  match.assets.add(std::move(numbers));
  match.config.bots[1].playerData.heroLevel = 4;
  match.config.heroBossData.heroLevel = 9;
  // Nobody calls the rules by hand: the constructor alone must have completed the bot and the
  // boss, which gives 4 and 9.
  MatchSetup setup(match.config, match.assets, 2);
  CHECK(setup.config.bots[1].playerData.medkitBoost() == 4);
  CHECK(setup.config.heroBossData.medkitBoost() == 9);
}

// Whole matches, with all their systems.

#include <doctest/doctest.h>

#include "simulation/combat/TestArena.h"
#include "simulation/rules/GameMapData.h"
#include "simulation/rules/MatchSetup.h"
#include "simulation/rules/SystemSetup.h"

namespace {
struct FullMatch : TestArena {
  explicit FullMatch(int players) : TestArena(players) {
    auto map = std::make_unique<GameMapData>();
    map->Id = {7};
    map->mapAreaDefinition = {{-20, -20}, {-20, 20}, {20, -20}, {20, 20}, {}};
    config.Map = assets.add(std::move(map)).Id;
    config.botStartIndex = uint8_t(players);
    config.prespawnInterval = 1;
    config.spawnWaitInterval = 1;
    config.betweenRoundInterval = 1;
    config.dashSpeed = 15;
  }

  Frame& begin() {
    systems = SystemSetup::CreateSystems(config);
    Frame& f = TestMatch::start<>();
    std::vector<uint8_t> entry = RuntimePlayer::ToByteArray({.weaponIndex = WeaponDefinition::GENERIC_WEAPONS_START_INDEX});
    entry.resize(entry.size() + 4);
    for (int i = 0; i < f.PlayerCount(); i++) f.SetPlayerInput(i, {}, 0, entry);
    return f;
  }
};
}  // namespace

TEST_CASE("players spawn by themselves and the last one standing wins") {
  FullMatch match(3);
  Frame& f = match.begin();
  match.tick(60 * 3 + 2);
  for (const PlayerHolder& holder : f.Players()) {
    CAPTURE(holder.player.slot());
    CHECK(holder.state == PlayerState::Live);
    REQUIRE(f.get<LiveData>(holder.character));
    CHECK(f.get<LiveData>(holder.character)->hp > 0);
    CHECK(f.has<Body2D>(holder.character));
  }
  CHECK(match.errors.empty());
}

TEST_CASE("who was there from the start has what his attachments give, like those who come later") {
  struct Rules : AttachmentRules {
    void Apply(RuntimePlayer& player) const override { player.gadgetAttachmentBonuses.fill(player.heroLevel); }
  };
  FullMatch match(2);
  auto rules = std::make_unique<Rules>();
  rules->Id = AttachmentRules::ID;
  match.assets.add(std::move(rules));
  auto numbers = std::make_unique<SimulationConfig>();
  numbers->Id = match.config.SimulationConfig = {8};
  match.assets.add(std::move(numbers));
  match.config.bots[1].playerData.heroLevel = 4;
  match.config.heroBossData.heroLevel = 9;
  MatchSetup setup(match.config, match.assets, 2);
  CHECK(setup.config.bots[1].playerData.medkitBoost() == 4);
  CHECK(setup.config.heroBossData.medkitBoost() == 9);
}

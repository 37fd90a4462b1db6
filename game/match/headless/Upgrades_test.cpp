#include "game/match/headless/Upgrades.h"

#include <doctest/doctest.h>

TEST_CASE("an upgrade is tried alone, on either side, and by those who can have it") {
  const Upgrades upgrades("content");
  const struct {
    const char* name;
    bool changes;  // whether it changes team battles
  } CASES[] = {{"MaxHPBoost", true}, {"ZombieShield", false}, {"Plate", true}, {"Sarah.HideingDrone", true}};
  for (const auto& [name, changes] : CASES) {
    CAPTURE(std::string(name));
    const auto found = std::ranges::find(upgrades.all, std::string(name), &Upgrade::name);
    REQUIRE(found != upgrades.all.end());
    const UpgradeWorth worth = upgrades.worthOf(*found, {.repeat = 3});
    CHECK(worth.all == 6);
    CHECK((worth.changed > 0) == changes);
    // Without any effect, the same side wins both matches of a seed, and it has the upgrade in one of them.
    if (!changes) CHECK(worth.share() == 0.5);
  }
}

TEST_CASE("an upgrade isn't tried where no side can win, nor one of six") {
  const Upgrades upgrades("content");
  for (const char* mode : {"Deathmatch", "Plunder", "TeamDeathmatch", "survival"})
    CHECK_THROWS_WITH(upgrades.worthOf(upgrades.all.front(), {.mode = mode, .repeat = 1}),
                      ("An upgrade is tried in a mode with two sides, and " + std::string(mode) + " is none.").c_str());
}

/*
 * Compiles small maps from text and compares the refuges found on them with what is expected, then
 * demands that the maps in content/maps have none.
 */
#include "simulation/maps/Refuges.h"

#include <doctest/doctest.h>

#include "simulation/maps/MapCompiler.h"

static std::vector<Refuge> refugesOf(const std::string& line) {
  CompiledMap map = compileMap("Yard", "piece block 4x4 high 2 top\npiece wall 4x1 high 4\n", "area 30x30\n" + line);
  REQUIRE(map.mistakes.empty());
  Assets assets;
  // refugesOn looks up the walking meshes here. Without them it would find no place for a shooter,
  // and raised floors would count as refuges.
  for (auto& part : map.parts) assets.add(part);
  return refugesOn(assets, *map.data);
}

TEST_CASE("nobody can be hit who stands higher than shots fly, unless others get there, too") {
  // Shots fly 0.75 to 1.2 above the shooter's feet. From the ground they pass below the feet of
  // somebody on a block of height 2, but not on one of 0.7. A ramp lets shooters come up to the
  // same height.
  struct {
    const char* line;
    bool isRefuge;
  } cases[] = {{"", false},
               {"block 0,0", true},
               {"block 0,0 high 0.7", false},
               {"wall 0,0", false},
               {"platform 0,0 8x8 high 0.48\nramp -6,0 4x4 high 0.48", false},
               {"platform 0,0 8x8 high 0.48\nramp -6,0 4x4 high 0.48\nblock 0,0 high 0.48", false},
               {"platform 0,0 8x8 high 3\nramp -8,0 8x4 high 3", false},
               {"deck 0,0 8x4 high 3\nramp -8,0 8x4 high 3", false}};
  for (const auto& [line, isRefuge] : cases) {
    CAPTURE(line);
    const std::vector<Refuge> refuges = refugesOf(line);
    CHECK(refuges.empty() != isRefuge);
    for (const Refuge& refuge : refuges) {
      CHECK(refuge.high == 2);
      // The block reaches 2 to each side, so its corner at 2,2 has the squared length 4 + 4 = 8.
      CHECK(refuge.at.sqrLength() <= 8);
    }
  }
}

TEST_CASE("on the fields that we ship, everybody can be hit wherever he stands") {
  for (const std::string& name : mapNames("content/maps")) {
    Assets assets;
    loadMap(assets, "content/maps", name);
    for (const Refuge& refuge : refugesOn(assets, *assets.find<GameMapData>("Maps/" + name)))
      FAIL_CHECK(name << ": " << refuge.at.x.text() << "," << refuge.at.y.text() << ", " << refuge.high.text()
                      << " high");
  }
}

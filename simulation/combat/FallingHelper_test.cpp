/*
 * Puts a body at one place after another by hand, calls FallUpdate for each and checks only the
 * height and fall speed that come out.
 */
#include "simulation/combat/FallingHelper.h"

#include <doctest/doctest.h>

#include "simulation/field/TestTerrain.h"
#include "simulation/model/TestMatch.h"

TEST_CASE("a body walks up a ramp, falls off a platform and is stopped by a roof") {
  TestMatch match;
  match.config.Map = match.assets.add(TestTerrain::make()).Id;
  match.simulation.fallSpeedUp = 20;
  Frame& f = match.start<>();
  EntityRef body = f.create();
  Transform2D& transform = f.add<Transform2D>(body);
  TransformVertical& vertical = f.add<TransformVertical>(body, {.Height = 2});
  FallData& fall = f.add<FallData>(body);
  // Stops short of `to`: the last position that gets a fall step lies one step before it.
  auto go = [&](Fixed from, Fixed to) {
    for (Fixed x = from; x != to; x = fixed::moveTowards(x, to, 0.1_fp)) {
      transform.Position = {x, 0};
      FallingHelper::FallUpdate(f, body, transform, vertical, fall, 0.5_fp);
    }
  };
  go(-2, 10);
  CHECK(vertical.Position == 3);
  go(10, 13);
  CHECK(vertical.Position > 2);  // in the air
  for (int i = 0; i < 60; i++) FallingHelper::FallUpdate(f, body, transform, vertical, fall, 0.5_fp);
  CHECK(vertical.Position == 0);
  CHECK(fall.fallSpeed == 0);

  transform.Position = {-10, 5};
  // Unhindered, a rise at 12 against a pull of 20 would climb 12 * 12 / 40 = 3.6, so a peak of 2
  // shows that the roof cut it short.
  fall.fallSpeed = -12;
  Fixed highest = 0;
  for (int i = 0; i < 60; i++) {
    FallingHelper::FallUpdate(f, body, transform, vertical, fall, 0.5_fp);
    highest = fixed::max(highest, vertical.Position);
  }
  CHECK(highest == 2);
}

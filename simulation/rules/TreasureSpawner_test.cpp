/*
 * Runs the treasure rules frame by frame on a small text map and checks what a player would
 * notice: gifts landing and coming back, and the hurt spider's run. Field puts one battle effect
 * into the config, and must be set up before start() creates the spawner. Each test then ticks a
 * number of frames and looks at live data, places and raised events. The frame counts build on
 * each other within a test, so changing one shifts every later check.
 */
#include "simulation/rules/TreasureSpawner.h"

#include <doctest/doctest.h>

#include "simulation/ai/NpcField.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/Events.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/WorldComponents.h"

namespace {
struct Field : NpcField {
  Field(BattleEffect effect, int count, const char* map = "area 60x60\n") : NpcField(map) {
    own<BattleEffectsConfig>().SetData(effect, {count, 1, 0.5_fp, 4, 100, 2, 8});
    config.effect1 = effect;
    config.npcBoost = 1500;
  }
  std::vector<EntityRef> treasures() {
    std::vector<EntityRef> all;
    for (auto [entity, treasure] : frame->each<Treasure>()) all.push_back(entity);
    return all;
  }
  const LiveData& live(EntityRef entity) { return frame->need<LiveData>(entity); }
  void hit(EntityRef entity, uint16_t damage) {
    DamageDealer::DealDamage(*frame, {.damage = damage,
                                      .position = place(entity),
                                      .force = Vec2::up(),
                                      .target = entity,
                                      .source = 0,
                                      .type = DamageType::Explosion});
  }
};
}  // namespace

TEST_CASE("gifts fall from the sky, far apart, and again when they are destroyed") {
  Field field(BattleEffect::CoinGift, 2);
  Frame& f = field.start<TreasureSpawner>();
  field.tick(240);
  auto gifts = field.treasures();
  REQUIRE(gifts.size() == 2);
  CHECK(field.raised<EventTreasureLanded>().size() == 2);
  CHECK(distance(field.place(gifts[0]), field.place(gifts[1])) >= 20);
  CHECK(field.live(gifts[0]).hp == 150);

  field.hit(gifts[0], 1000);
  // The gift must still be gone 119 frames after the hit, and be back within the next 240.
  field.tick(119);
  CHECK(field.live(gifts[0]).hp == 0);
  field.tick(240);
  CHECK(field.live(gifts[0]).hp == 150);
  // One landing, not three: the two from the first 240 frames are no longer in the list.
  CHECK(field.raised<EventTreasureLanded>().size() == 1);

  for (EntityRef gift : gifts) f.destroy(gift);  // as the clean-up between rounds does
  f.signal(&ISignalOnPrepareNextRound::OnPrepareNextRound);
  CHECK(field.treasures().size() == 2);
}

TEST_CASE("no gift falls through a roof") {
  // By the sizes in the map, the hall covers 56 * 48 = 2688 of 3600, so a gift dropped without
  // regard to roofs would mostly end up under it.
  Field field(BattleEffect::CoinGift, 1, "piece hall 4x4 high 3\narea 60x60\nhall 0,-4 56x48 front 0\n");
  Frame& f = field.start<TreasureSpawner>();
  field.tick(600);
  REQUIRE(field.raised<EventTreasureLanded>().size() == 1);
  CHECK(mapData(f).isOpenToSky(field.place(field.treasures().at(0))));
}

TEST_CASE("a spider comes out of the ground, runs when it is hit, rests and strolls on") {
  Field field(BattleEffect::CoinSpider, 1);
  field.start<TreasureSpawner>();
  field.tick(30);
  EntityRef spider = field.treasures().at(0);
  CHECK(field.live(spider).hp == 0);
  field.tick(90);
  REQUIRE(field.live(spider).hp == 150);
  // Measures the straight distance between start and end, not the length of the path.
  auto way = [&](int frames) {
    Vec2 from = field.place(spider);
    field.tick(frames);
    return distance(from, field.place(spider));
  };
  CHECK(way(30) > 0);
  field.hit(spider, 10);
  Fixed ran = way(60);
  CHECK(ran > 4);
  // The rest is checked from 60 + 125 = 185 to 285 frames after the hit.
  field.tick(125);
  CHECK(way(100) == 0);
  CHECK(way(120) > 0);
}

/*
 * Tests healing in peace, harm outside the play area, barrels and reviving, each with the system
 * that does it. Whoever stands at x = 20 is outside the play area, and the map's barrel is at x =
 * -20; the middle is harmless. Times are checked to the tick, 60 to the second.
 */
#include "simulation/rules/LiveObjectsSystem.h"

#include <doctest/doctest.h>

#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/TestArena.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/Events.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/MainGameSystem.h"
#include "simulation/rules/ReviveSystem.h"

namespace {
struct Field : TestArena {
  Field() {
    auto map = std::make_unique<GameMapData>();
    map->Id = config.Map = {7};
    map->mapAreaDefinition = {{-50, -50}, {-50, 50}, {50, -50}, {50, 50}, {}};
    map->offMapAreas = {{.center = {20, 0}, .size = {5, 5}}};
    map->barrels = {{.barrelPosition = {-20, 0}, .regionIndex = 9}};
    assets.add(std::move(map));
    config.botStartIndex = 4;
  }
};
}  // namespace

TEST_CASE("whoever is left in peace heals, up to his limit, and forgets who hurt him") {
  Field field;
  field.config.autoHealAfter = 2;
  field.config.autohealTimes = 2;
  field.config.autohealPer = 1;
  field.config.autohealPercent = 10;
  Frame& f = field.start<LiveObjectsSystem>();
  EntityRef hero = field.character(0, {0, 0});
  LiveData& live = f.need<LiveData>(hero);
  live.hp = 500;
  // The last heal is set far back, so at first just the time since the last damage counts.
  f.add<AutoHeal>(hero, {.maxFract = 80, .lastDamageFrame = f.Number, .lastHealFrame = -100});
  f.add<AssitingToKill>(hero).AddAssist(f, 1, 500);
  field.tick(120);
  CHECK(live.hp == 500);
  // After 2 seconds, 120 ticks, equality still waits, so the first heal comes on tick 121. The
  // limit is 80 percent of 1000, and 10 percent of that is 80.
  field.tick(1);
  CHECK(live.hp == 580);
  CHECK(f.list(f.need<AssitingToKill>(hero).assists).size() == 0);
  field.tick(30);
  CHECK(live.hp == 580);
  // Time for three more heals, 31 ticks apart: 660, 740, and then just 60 more, because 800 is the
  // limit.
  field.tick(90);
  CHECK(live.hp == 800);
}

TEST_CASE("outside the play area it hurts each second, and more from one to the next") {
  Field field;
  field.config.stormDamage = {10, 20, 40};
  Frame& f = field.start<MainGameSystem>();
  EntityRef hero = field.character(0, {20, 0});
  f.add<OffAreaDamager>(hero);
  std::vector<int> hp;
  for (int second = 0; second < 4; second++) {
    field.tick(60);
    hp.push_back(f.need<LiveData>(hero).hp);
  }
  // The steps are 10, 20 and 40, and the last one repeats when the list is at its end.
  CHECK(hp == std::vector{990, 970, 930, 890});
  f.need<Transform2D>(hero).Position = {0, 0};
  // A single tick inside is enough to start over: the next second costs 10 again, not 40.
  field.tick(1);
  f.need<Transform2D>(hero).Position = {20, 0};
  field.tick(60);
  CHECK(f.need<LiveData>(hero).hp == 880);
}

TEST_CASE("of the last two outside the play area, whoever has more left wins") {
  // Each slot wins once, so the result can't come from the order of the slots.
  for (int winner : {0, 1}) {
    Field field;
    field.config.stormDamage = {50};
    Frame& f = field.start<MainGameSystem>();
    // Nobody counts as alive at first, so the two placed below are the last two.
    for (PlayerHolder& holder : f.players()) holder.state = PlayerState::Dead;
    for (int slot : {0, 1}) {
      EntityRef hero = field.character(slot, {20, 2 * slot});
      f.add<OffAreaDamager>(hero);
      f.need<LiveData>(hero).hp = slot == winner ? 40 : 20;
    }
    // The 50 damage is more than either has left, so both would die in the same tick. The 40
    // against 20 from before must decide.
    field.tick(60);
    auto ends = field.raised<EventGameEnd>();
    REQUIRE(ends.size() == 1);
    CHECK(ends[0].winner == PlayerRef(winner));
  }
}

TEST_CASE("a barrel that explodes hurts and opens the way") {
  Field field;
  field.config.barrelHp = 50;
  field.config.barrelDamage = 100;
  field.simulation.barrelExplodeRadius = 4;
  Frame& f = field.start<MainGameSystem>();
  // Bit 9 stands for the region that the map gives the barrel. It is set once the way is open.
  auto isOpen = [&f] { return bool(f.Global().NavMeshRegions >> 9 & 1); };
  // Two units from the barrel, within the explosion radius of 4.
  EntityRef barrel, bystander = field.target(owner::ZOMBIES, {-18, 0});
  for (auto [entity, data] : f.each<Barrel>()) barrel = entity;
  CHECK_FALSE(isOpen());
  // 60 damage is more than the barrel's 50, so one hit sets it off.
  DamageDealer::DealDamage(
      f, {.damage = 60, .position = {-20, 0}, .target = barrel, .source = 0, .type = DamageType::Bullet});
  field.tick();
  CHECK(isOpen());
  CHECK(f.need<LiveData>(bystander).hp < 1000);
}

TEST_CASE("a team mate who stays at the place of the fallen brings him back") {
  Field field;
  field.config.gameType = GameType::TeamDeathmatch;
  field.config.modeData.teamSize = 2;
  field.config.reviveTime = 1;
  field.config.playerRevivedHpPercent = 40;
  Frame& f = field.start<ReviveSystem>();
  EntityRef mate = field.character(1, {0, 0});
  PlayerHolder& fallen = f.Global().playerHolders[0];
  f.Global().playerHolders[1].team = fallen.team;
  fallen.bot = f.create();
  fallen.state = PlayerState::Dead;
  fallen.diePosition = {0, 1};
  // Reviving is allowed from now on, so just the time spent at the place counts.
  fallen.modeData.teamDeathmatch().canReviveAfter = f.Number;
  field.tick(40);
  f.need<Transform2D>(mate).Position = {5, 0};  // the team mate leaves: the time so far is lost
  field.tick();
  f.need<Transform2D>(mate).Position = {0, 0};
  // Counted anew after the return: still dead after 59 ticks, alive on the 60th. Had the first 40
  // been kept, 20 would have been enough.
  field.tick(59);
  CHECK(fallen.state == PlayerState::Dead);
  field.tick();
  REQUIRE(fallen.state == PlayerState::Live);
  const LiveData& live = f.need<LiveData>(fallen.character);
  CHECK(live.hp == live.maxHP * 40 / 100);
  CHECK(f.has<Body2D>(fallen.character));
  // The event names the team mate who brought him back.
  CHECK(field.raised<EventPlayerSpawnFinished>().at(0).aliveBy == PlayerRef(1));
}

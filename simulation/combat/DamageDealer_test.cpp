/*
 * Puts single hits and blasts through the damage functions and compares the health, events and
 * status components they leave behind. Each test builds its own arena, fills in the configuration
 * it needs, starts a frame without any systems, places characters or plain targets and then calls
 * DamageDealer directly. No tick runs in between, so everything checked is the immediate result of
 * the call. Where a test needs time to pass, it moves the frame number by hand.
 */
#include "simulation/combat/DamageDealer.h"

#include <doctest/doctest.h>

#include "simulation/combat/NpcDefinitions.h"
#include "simulation/combat/TestArena.h"
#include "simulation/combat/heroes/Goro.h"
#include "simulation/combat/heroes/Murphy.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/BotDifficulties.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
// Counts random draws by advancing a copy of the old generator until it equals the current one.
// The limit of 100 ends the loop when the two states don't meet, so a result of 100 can also mean
// that they are unrelated.
int drawsSince(RandomSession before, const RandomSession& now) {
  int draws = 0;
  for (; !(before == now) && draws < 100; draws++) before.nextRaw();
  return draws;
}

// A hit by the first player's own bullet.
Hit bulletHit(Frame& f, EntityRef shooter, EntityRef target, uint16_t damage) {
  // Every call creates a new bullet entity. A test can therefore attach effects to
  // hit.sourceEntity before it deals the damage, without touching the bullets of other hits.
  EntityRef bullet = f.create();
  f.add<Bullet>(bullet,
                {.sourceEntityType = EntityTypes::PlayerCharacter, .weaponSpecific = 3, .owner = 0, .source = shooter});
  return {.damage = damage,
          .force = Vec2::up(),
          .target = target,
          .source = 0,
          .sourceEntity = bullet,
          .type = DamageType::Bullet,
          .sound = DamageSound::ByPlayerBullet};
}
}  // namespace

// The configured values differ in size and place, so a wrong order or a modifier applied to the
// wrong base tends to show in the rounded result. The steps are 1000, 1100, 1320, 1188, 594 and
// 742.
TEST_CASE("one hit goes through all modifiers, each on what the one before it left") {
  TestArena arena;
  auto& levels = arena.own<BotDifficulties>();
  levels.difficultities = {{.damageMod = 10}};
  arena.boosters.SetData(BoosterType::Executor, 0, {std::vector<Fixed>{10, 5}});
  arena.boosters.SetData(BoosterType::Vampirism, 0, {std::vector<Fixed>{10}});
  arena.player(0).boosters.AddBooster(BoosterType::Executor, 0, 1);
  arena.player(0).boosters.AddBooster(BoosterType::Vampirism, 0, 1);
  arena.player(1).playerAbility = GoroConfig::ABILITY;
  arena.player(1).perks.activePerks = {{uint8_t(GoroPerks::WoundedArmor), 1}};
  auto& goro = static_cast<GoroConfig&>(*arena.heroes.allConfigs[size_t(GoroConfig::ABILITY)]);
  goro.SetLevelData({60}, size_t(GoroPerks::WoundedArmor));
  goro.woundedArmor = {10};

  Frame& f = arena.start<>();
  EntityRef attacker = arena.character(0, {0, 0}), victim = arena.character(1, {0, 5});
  f.add<PlayerBot>(f.Global().playerHolders[0].bot);
  f.need<LiveData>(attacker).hp = 500;
  // With 500 of 1000 hit points the victim sits at exactly the targetLiveLimit of 50 used below,
  // and the expected damage includes that bonus. The same half missing gives Executor five tenths,
  // which makes 25 %.
  f.need<LiveData>(victim) = {.hp = 500, .kevlar = 30, .maxHP = 1000, .maxKevlar = 100, .myOwner = 1};
  f.add<DamageReduction>(victim, {.percent = 50, .type = SourceTypeFlag::playerWeapon});

  Hit hit = bulletHit(f, attacker, victim, 1000);
  // These three effects belong to the bullet, not to the attacker, so they count for this one hit.
  f.add<DamageIncreaseLimitted>(hit.sourceEntity, {.percentIncrease = 20, .targetLiveLimit = 50});
  f.add<KnocBackEnemies>(hit.sourceEntity, {.chance = 100, .distance = 2});
  f.add<SlowDownEffect>(hit.sourceEntity, {.percent = 30, .duration = 60});
  // This has to be a copy, taken before the hit: drawsSince advances it while it searches for the
  // generator's present state.
  RandomSession before = f.RNG();
  DamageDealer::DealDamage(f, hit);

  // 1000 + 10 % (attacker is a bot) + 20 % (DamageIncreaseLimitted) - 10 % (perk WoundedArmor) = 1188. DamageReduction
  // halves it to 594. + 25 % (booster Executor: 5 % for each tenth of health that the victim lacks) = 742. That kills,
  // so the victim isn't slowed.
  auto events = arena.raised<EventDamageDealed>();
  // REQUIRE stops the test here if the event is missing, because the next lines read events[0].
  REQUIRE(events.size() == 1);
  CHECK(events[0].damage == 742);
  // The 30 points of kevlar existed before the hit and are used up by it. The remaining 712 are
  // more than the 500 hit points.
  CHECK(events[0].hadKevlar);
  CHECK_FALSE(events[0].haveKevlar);
  CHECK(f.need<LiveData>(victim).hp == 0);
  // Vampirism gives 10 % of the 742 damage dealt, rounded down to 74, and not 10 % of the 500 hit
  // points that were really there to lose.
  CHECK(f.need<LiveData>(attacker).hp == 574);
  // The push is applied although the hit kills, unlike the slowdown checked next.
  CHECK(f.need<KnockingBack>(victim).remainingUpdates == 8);
  CHECK_FALSE(f.has<SlowDown>(victim));
  CHECK(drawsSince(before, f.RNG()) == 3);  // one each for knocking back, ignored damage and more items
}

// doctest runs the body again from the top for each SUBCASE, so each one starts with a new arena
// and a victim at its full 1000 hit points.
TEST_CASE("what saves a life") {
  TestArena arena;
  Frame& f = arena.start<>();
  EntityRef attacker = arena.character(0, {0, 0}), victim = arena.character(1, {0, 5});
  auto& live = f.need<LiveData>(victim);

  SUBCASE("kevlar takes the first part") {
    live.kevlar = 30;
    DamageDealer::DealDamage(f, bulletHit(f, attacker, victim, 50));
    CHECK(live.kevlar == 0);
    // Of the 50 damage, 30 go to the kevlar and the other 20 to the health.
    CHECK(live.hp == 980);
  }
  SUBCASE("undying leaves one hit point while it lasts, and then recharges") {
    // The endFrame lies much further back than the 100 frames of recharging, so the effect is
    // ready for the first hit.
    f.add<Undying>(victim, {.durationFrames = 10, .rechargeFrames = 100, .endFrame = -1000});
    DamageDealer::DealDamage(f, bulletHit(f, attacker, victim, 5000));
    CHECK(live.hp == 1);
    // Ten frames are exactly the duration: the protection has just ended and the recharge is still
    // running, so the same hit now kills.
    f.Number += 10;
    DamageDealer::DealDamage(f, bulletHit(f, attacker, victim, 5000));
    CHECK(live.hp == 0);
  }
  SUBCASE("a developer's immortality is shown as a hit, but takes nothing") {
    f.Global().playerHolders[1].debugFlags = 1;
    DamageDealer::DealDamage(f, bulletHit(f, attacker, victim, 5000));
    CHECK(live.hp == 1000);
    CHECK(arena.raised<EventDamageDealed>().size() == 1);
  }
}

TEST_CASE("each kind of dead is told as what it was") {
  TestArena arena;
  // The deaths of zombies, mercenaries and hero bosses read this asset, so it has to exist even
  // though no kind is defined here.
  arena.own<NpcDefinitions>();
  Frame& f = arena.start<>();
  EntityRef attacker = arena.character(0, {0, 0});
  // Makes a new victim with 10 hit points, marks it with the given component and kills it with
  // exactly 10 damage. This relies on raised not returning the events of earlier kills, or
  // killed[0] would stay the first zombie. No event at all is told as None, yet the collider must
  // be gone in that case too.
  auto kill = [&](auto component) {
    EntityRef victim = arena.target(owner::WORLD, {0, 5}, Layers::NPC, 10);
    f.add<decltype(component)>(victim, component);
    DamageDealer::DealDamage(f, bulletHit(f, attacker, victim, 10));
    CHECK_FALSE(f.has<Collider2D>(victim));
    auto killed = arena.raised<EventKilled>();
    return killed.empty() ? EntityTypes::None : killed[0].killedType;
  };
  CHECK(kill(Zombie{}) == EntityTypes::Zombie);
  CHECK(kill(SimpleNPC{}) == EntityTypes::SimpleNPC);
  CHECK(kill(HeroBoss{}) == EntityTypes::HeroBoss);
  CHECK(kill(Barrel{}) == EntityTypes::Barrel);
  CHECK(kill(BonusCrate{}) == EntityTypes::BonusCrate);
  CHECK(kill(Turret{}) == EntityTypes::Turret);
  CHECK(kill(Vehicle{}) == EntityTypes::Vehicle);
  CHECK(kill(Treasure{}) == EntityTypes::CoinTreasure);
  CHECK(kill(WraithDrone{}) == EntityTypes::None);  // the drone's explosion signals the death later

  EntityRef rival = arena.character(1, {0, 5});
  DamageDealer::DealDamage(f, bulletHit(f, attacker, rival, 2000));
  CHECK(f.Global().playerHolders[1].state == PlayerState::Dead);
  CHECK(int(f.Global().playerHolders[0].killed) == 1);
  // The body stays for three seconds, which is 180 frames at 60 updates a second.
  CHECK(f.need<LiveData>(rival).DestroyTimer == f.Number + 180);
}

TEST_CASE("a blast hurts enemies that no wall, shield or dome protects") {
  TestArena arena;
  auto map = std::make_unique<StaticColliders>();
  // The map and the configuration get the same id in one assignment, so that the arena's
  // configuration refers to this map.
  map->Id = arena.config.Map = {77};
  // The blast goes off at height 1. The first wall reaches up to 9 and stands in its way, the
  // second ends at 0.5 and is passed over.
  map->setColliders(
      {{.shape = Shape2D::box({1, 0.1_fp}), .position = {0, 2}, .layer = Layers::LOW_WALL, .heights = {0, 9}},
       {.shape = Shape2D::box({1, 0.1_fp}), .position = {0, -2}, .layer = Layers::LOW_WALL, .heights = {0, 0.5_fp}}});
  arena.assets.add(std::move(map));
  Frame& f = arena.start<>();
  EntityRef thrower = arena.target(0, {1, 1});
  // These four all stand 4 away from a blast with radius 6, so distance can't explain why some are
  // hurt and others aren't.
  EntityRef behindWall = arena.target(1, {0, 4}), behindKerb = arena.target(1, {0, -4}),
            free = arena.target(owner::ZOMBIES, {4, 0}), inDome = arena.target(1, {-4, 0});
  f.add<ShieldSphere>(f.create(), {.owner = 1, .hPos = 1, .position = {-5, 0}});

  int count = DamageDealer::Explode(f, {.position = {0, 0},
                                        .h = 1,
                                        .radius = 6,
                                        .damage = 100,
                                        .source = 0,
                                        .sourceEntity = f.create(),
                                        .ownerEntity = thrower});
  CHECK(count == 2);
  std::vector<int> hp;
  for (EntityRef entity : {thrower, behindWall, behindKerb, free, inDome}) hp.push_back(f.need<LiveData>(entity).hp);
  // The order is that of the loop above. Those hit lose the full 100 at a distance of 4, so the
  // damage doesn't fall off on the way.
  CHECK(hp == std::vector<int>{1000, 1000, 900, 900, 1000});
}

TEST_CASE("Murphy aims better with each hit, from the perk's first level on") {
  TestArena arena;
  arena.player(0).playerAbility = MurphyConfig::ABILITY;
  arena.player(0).perks.AddPerk(uint8_t(MurphyPerks::AimedDamage));
  auto& murphy = static_cast<MurphyConfig&>(*arena.heroes.allConfigs[size_t(MurphyConfig::ABILITY)]);
  murphy.SetLevelData({2}, size_t(MurphyPerks::AimedDamage));
  murphy.aimedDamageBoost = {2};
  murphy.aimedDamageMax = {3};

  Frame& f = arena.start<>();
  EntityRef attacker = arena.character(0, {0, 0}), victim = arena.character(1, {0, 5});
  // The boost is configured in percent and stored in thousandths. The first hit gives 2 %, or 20;
  // the second would give 40, but the maximum of 3 % holds it at 30.
  for (int promile : {20, 30}) {
    DamageDealer::DealDamage(f, bulletHit(f, attacker, victim, 10));
    CHECK(f.need<ShootingDamageBoost>(attacker).promileBoost == promile);
  }
}

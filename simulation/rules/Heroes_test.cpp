/*
 * Plays small matches in a HeroArena and checks what the heroes' abilities leave behind in the
 * frame. A typical test teaches a hero his config and perks, calls begin with the places of all
 * players, uses the ability, lets ticks pass and then looks at components, events or lost health.
 * Slot 0 is the hero under test, and the other slots are opponents unless befriend is called.
 * Configs are filled in before begin. Sixty ticks make a second, so many tick counts lie just
 * before or after a whole or half second.
 */
#include <doctest/doctest.h>

#include "simulation/combat/AutoaimSystem.h"
#include "simulation/combat/GadgetConfig.h"
#include "simulation/combat/heroes/AllHeroes.h"
#include "simulation/model/BotDifficulties.h"
#include "simulation/rules/HeroArena.h"

// Runs one pattern over many heroes: nothing is there before the command, the expected number one
// tick after it, and nothing 150 ticks later. `learn` prepares the config and `seen` points to the
// HeroArena method that counts, so a new ability needs just one more row.
TEST_CASE("what an ability makes is there from its command to its end") {
  struct {
    const char* name;
    void (*learn)(HeroArena&);
    int (HeroArena::*seen)();
    int count;
  } cases[] = {
      {"BigBob", [](HeroArena& a) { a.learn<BigBobConfig>().grenadeCount = 5; }, &HeroArena::count<Grenade>, 5},
      {"Akira", [](HeroArena& a) { a.learn<AkiraConfig>(); }, &HeroArena::hidden, 1},
      {"Dolph", [](HeroArena& a) { a.learn<DolphConfig>().spiderlingCount = 4; }, &HeroArena::count<Spiderling>, 4},
      {"Lily",
       [](HeroArena& a) {
         auto& lily = a.learn<LilyConfig>();
         lily.clonesCount = 3;
         lily.cloneHp = 100;
       },
       &HeroArena::count<PlayerClone>, 3},
      {"Fitz", [](HeroArena& a) { a.learn<FitzConfig>(); }, &HeroArena::hidden, 1},
      {"Sarah", [](HeroArena& a) { a.learn<SarahConfig>().droneHP = 100; }, &HeroArena::count<Drone>, 1},
      {"Murphy", [](HeroArena& a) { a.learn<MurphyConfig>(); }, &HeroArena::count<ShieldSphere>, 1},
      {"Goro",
       [](HeroArena& a) {
         auto& goro = a.learn<GoroConfig>();
         // The number of axes is what the row expects to see. Start, speed and end of the radius
         // let the axes finish their way within the 150 ticks.
         goro.axeCount = 3;
         goro.axeHits = 2;
         goro.axeStartRadius = goro.axeRadiusSpeed = 1;
         goro.axeEndRadius = 3;
       },
       &HeroArena::count<RotatingAxe>, 3},
      {"JackO", [](HeroArena& a) { a.learn<JackOConfig>().explodeTime = 1; }, &HeroArena::count<Grenade>, 1},
      {"Tommy", [](HeroArena& a) { a.learn<TommyConfig>().turretHp = 100; }, &HeroArena::count<Turret>, 1},
      {"Smoke", [](HeroArena& a) { a.learn<SmokeConfig>(); }, &HeroArena::count<DamagePathSpawner>, 1},
      {"Lockheart",
       [](HeroArena& a) {
         a.learn<LockheartConfig>({{LockheartPerks::Tracking, 100}});
       },
       &HeroArena::count<DamagePathSpawner>, 1},
      {"Maverick", [](HeroArena& a) { a.learn<MaverickConfig>().tauntBaseHp = 100; },
       &HeroArena::count<TauntStationPole>, 1},
      {"Zoe", [](HeroArena& a) { a.learn<ZoeConfig>().droneHealth = 100; }, &HeroArena::count<WraithDrone>, 1},
  };
  for (auto& c : cases) {
    CAPTURE(c.name);
    // A new arena for each row, so that no hero inherits objects or events from the one before.
    HeroArena arena;
    c.learn(arena);
    arena.begin({{0, 0}});
    // Shows that the later count comes from the ability and not from the setup.
    CHECK((arena.*c.seen)() == 0);
    arena.use();
    arena.tick();
    CHECK((arena.*c.seen)() == c.count);
    // One command must raise one event, even if the ability makes several objects.
    CHECK(arena.raised<EventUsedPlayerAbility>().size() == 1);
    arena.tick(150);
    CHECK((arena.*c.seen)() == 0);
    CHECK(arena.manager().playerAbilityRemainingDuration <= 0);
    CHECK(arena.errors.empty());
  }
}

// Counts the shots by the index of the gun that fired them, which proves that the replacement was
// really in use. All three configs are learned, and playerAbility picks the one that the row
// tests.
TEST_CASE("some abilities put another gun into the hero's hands") {
  struct {
    PlayerAbility hero;
    int weapon, shots;
  } cases[] = {{PlayerAbility::Minigun, WeaponDefinition::MINIGUN_ABILITY_REPLACE_INDEX, 4},
               {PlayerAbility::MakeItRain, WeaponDefinition::MAKEITRAIN_ABILITY_REPLACE_INDEX, 3},
               {PlayerAbility::Wunderwaffe, WeaponDefinition::CHAINGUN_ABILITY_REPLACE_INDEX, 4}};
  for (auto& c : cases) {
    CAPTURE(nameOf(c.hero));
    HeroArena arena;
    arena.learn<DutchConfig>();
    arena.learn<RikoConfig>();
    // The 3 volleys correspond to the 3 shots expected for MakeItRain.
    arena.learn<JennConfig>().defaultNumOfVolleys = 3;
    arena.player(0).playerAbility = c.hero;
    // The time between shots is fixed here, because the expected counts depend on it.
    arena.weapons.weaponAttacks[size_t(c.weapon)]->timeToShoot = 0.5_fp;
    Frame& f = arena.begin({{0, 0}});
    f.need<AimData>(arena.hero()).aimDirection = Vec2::up();
    arena.bot().set(PlayerBot::SHOOTING, true);
    arena.raised<EventShoot>();
    arena.use();
    arena.tick(150);
    int shots = 0;
    // Adds 1 for each shot of the replacement gun. Shots that the hero fires with his own gun,
    // before or after the ability, add 0.
    for (const EventShoot& shot : arena.raised<EventShoot>()) shots += shot.weaponIndex == c.weapon;
    CHECK(shots == c.shots);
  }
}

// The clone takes the hero's old place while he is moved two units back. This is checked before
// any tick, so the exchange must happen within the command itself.
TEST_CASE("Akira leaves an illusion, stands behind it and is stronger while nobody sees him") {
  HeroArena arena;
  arena
      .learn<AkiraConfig>(
          {{AkiraPerks::Illusion, 1}, {AkiraPerks::InvisibleResistence, 70}, {AkiraPerks::BoostedShot, 50}})
      .cloneHp = {120};
  Frame& f = arena.begin({{0, 0}});
  arena.use();
  CHECK(arena.place() == Vec2{0, -2});
  for (auto [clone, data, transform, live] : f.each<PlayerClone, Transform2D, LiveData>()) {
    CHECK(transform.Position == Vec2{0, 0});
    // cloneHp is a list by perk level; Illusion has level 1 and so gets the first entry, 120.
    CHECK(live.hp == 120);
  }
  CHECK(f.need<DamageReduction>(arena.hero()).percent == 70);
  CHECK(f.need<ShotBoostDamage>(arena.hero()).percent == 50);
  // The two waits end just after one and two seconds. The illusion must be gone after the first,
  // the protection and the stronger shot after the second.
  arena.tick(61);
  CHECK(arena.count<PlayerClone>() == 0);
  arena.tick(60);
  CHECK_FALSE(f.has<DamageReduction>(arena.hero()));
  CHECK_FALSE(f.has<ShotBoostDamage>(arena.hero()));
}

// The first elimination adds a full second. The second adds just half a second, because the limit
// of 3.5 leaves no room for more.
TEST_CASE("Lockheart runs on with each elimination, up to a limit") {
  HeroArena arena;
  arena.learn<LockheartConfig>({{LockheartPerks::KillProlong, 1}}).prolongedDurationLimit = {3.5_fp};
  Frame& f = arena.begin({{0, 0}, {0, 5}, {0, 10}, {0, 15}});
  arena.use();
  arena.tick(60);
  for (Fixed gained : {Fixed(1), 0.5_fp}) {
    // Read anew before each hit. No tick passes until the check, so the difference is exactly what
    // the elimination gained.
    const Fixed left = arena.manager().playerAbilityRemainingDuration;
    // Slot 1 dies for the gain of 1 and slot 2 for the gain of 0.5. Slot 3 stays alive throughout.
    const int victim = gained == 1 ? 1 : 2;
    DamageDealer::DealDamage(f, {.damage = 9999, .target = arena.hero(victim), .source = 0});
    CHECK(arena.live(victim).hp == 0);
    CHECK(arena.manager().playerAbilityRemainingDuration == left + gained);
  }
}

// The perk's value, 300, is the damage of the burst, and the enemy at distance 2 is inside its
// radius of 3. In the second round the hero dies after the button is pressed but before the tick
// that handles it, and then nothing may explode.
TEST_CASE("Fitz bursts out of his bush, unless he died in it") {
  for (bool dies : {false, true}) {
    HeroArena arena;
    arena.learn<FitzConfig>({{FitzPerks::UnmaskExplosion, 300}}).endExplosionRadius = 3;
    arena.begin({{0, 0}, {0, 2}});
    arena.use();
    arena.tick();
    arena.press();  // pressed again, the ability ends early
    if (dies) arena.live().hp = 0;
    arena.tick();
    CHECK(arena.lost(1) == (dies ? 0 : 300));
  }
}

// Three spiderlings and one from the perk make four, and they must share the whole circle evenly
// instead of leaving the extra one outside the pattern.
TEST_CASE("Dolph's extra spiderlings complete the ring") {
  HeroArena arena;
  auto& dolph = arena.learn<DolphConfig>(
      {{DolphPerks::MoreSpiders, 100}, {DolphPerks::DamageBoost, 80}, {DolphPerks::FasterSpiders, 50}});
  dolph.spiderlingCount = 3;
  dolph.bonusSpiders = {1};
  dolph.spiderlingSpeed = 4;
  Frame& f = arena.begin({{0, 0}});
  // The boost applies to the perk's damage: 80 * 150 / 100 = 120, as checked below.
  arena.manager().damageBoost = 150;
  arena.use();
  Fixed rotation;
  for (auto [entity, spiderling, transform, targeting] : f.each<Spiderling, Transform2D, AiTargeting>()) {
    CHECK(spiderling.damage == 120);
    // The base speed of 4 is raised by the perk's 50 percent to 6.
    CHECK(targeting.moveSpeed == 6);
    CHECK(transform.Rotation == rotation);
    // Four spiderlings in a full circle are a quarter turn apart. The exact comparison relies on
    // the loop visiting them in the order of their angles, starting at 0.
    rotation += Fixed::fromRaw(102943);
  }
  CHECK(arena.manager().playerAbilityCustomCounter == 4);
}

// Each perk leaves its trace in another component of the turret, so the test reads them one by
// one. No tick is needed: everything must be in place when the command returns.
TEST_CASE("Tommy's turret carries all his improvements") {
  HeroArena arena;
  auto& tommy = arena.learn<TommyConfig>({{TommyPerks::FastShootTurret, 1},
                                          {TommyPerks::VampiricTurret, 20},
                                          {TommyPerks::MultiRocketTurret, 2},
                                          {TommyPerks::BurningRocketTurret, 3}});
  tommy.turretDamage = 200;
  tommy.blidnDamage = {50};
  tommy.burnDamage = {300};
  Frame& f = arena.begin({{0, 0}});
  InterestItem turret = arena.use();
  CHECK(turret.type == EntityTypes::Turret);
  CHECK(f.need<AttackData>(turret.entity).damage == 200);
  CHECK(f.need<AttackData>(turret.entity).timeToShoot == 1);
  // The healing goes to Tommy himself, not to the turret.
  CHECK(f.need<AddHPEffect>(turret.entity).toHeal == arena.hero());
  CHECK(f.need<MultiShooting>(turret.entity).damage == 50);
  // The burn damage of 300 arrives here as a tenth, 30.
  CHECK(f.need<ElementExplosion>(turret.entity).damage == 30);
}

TEST_CASE("JackO's jump may end with a second present") {
  HeroArena arena;
  // A fuse of 5 seconds outlasts the 100 ticks of the test, so the first grenade is still there to
  // be counted together with the second.
  arena.learn<JackOConfig>({{JackOPerks::LandingGrenade, 100}}).explodeTime = 5;
  Frame& f = arena.begin({{0, 0}});
  arena.use();
  arena.tick(10);
  // After 10 ticks he is still in the air, and only the grenade of the take-off exists. The second
  // belongs to the landing.
  CHECK(f.need<TransformVertical>(arena.hero()).Position > 0);
  CHECK(arena.count<Grenade>() == 1);
  arena.tick(90);
  CHECK(f.need<TransformVertical>(arena.hero()).Position == 0);
  CHECK(arena.count<Grenade>() == 2);
}

// Slot 1 is made a friend and slot 2 stays an enemy, both at the same distance from Murphy, so the
// difference in armour can't come from their places.
TEST_CASE("Murphy's dome follows him and arms his friends") {
  HeroArena arena;
  arena.config.modeData.teamSize = 2;
  arena.learn<MurphyConfig>({{MurphyPerks::MovingShield, 1}, {MurphyPerks::KevlarShield, 100}});
  arena.begin({{0, 0}, {1, 0}, {-1, 0}});
  arena.befriend(1);
  arena.use();
  // Moves him by hand. The dome gets a second to catch up and may stay about half a unit behind.
  arena.place() = {0, 1};
  arena.tick(60);
  for (auto [dome, sphere] : arena.frame->each<ShieldSphere>()) CHECK(distance(sphere.position, {0, 1}) <= 0.51_fp);
  CHECK(arena.live(1).kevlar == 100);
  CHECK(arena.live(2).kevlar == 0);
}

// The three enemies stand before the hero, behind him and off to the side; of these, only the
// first lies in the hammer's area. doctest runs the test anew for each SUBCASE, so each gets its
// own arena and the setup above.
TEST_CASE("Ares is ready by fighting; his hammer hits what lies before him") {
  HeroArena arena;
  auto& ares = arena.learn<AresConfig>(
      {{AresPerks::SlowingHammer, 40}, {AresPerks::RageRemain, 5}, {AresPerks::BurningGround, 1}});
  ares.abilityCooldown = 20;
  ares.damage = 500;
  ares.areaWidth = 1;
  ares.areaHeight = 2;
  ares.slowDuration = 1;
  ares.rageDecrease = 4;
  ares.burningDamage = {100};
  arena.player(0).passiveAbilityBoost = 2;
  Frame& f = arena.begin({{0, 0}, {0, 3}, {0, -2}, {2, 2}});

  SUBCASE("half a second later") {
    arena.use();
    // The timer holds what is still missing. A use would set it to the full 20, but RageRemain
    // keeps 5 of that.
    CHECK(arena.manager().playerAbilityTimer == 15);
    // After 29 ticks the blow must not have fallen, and after 31 it must have: the delay is 30
    // ticks, half a second.
    arena.tick(29);
    CHECK(arena.lost(1) == 0);
    arena.tick(2);
    CHECK(arena.lost(1) == 500);
    // The limit of 100 is far above the perk's 40, so it doesn't hide a wrong value.
    CHECK(SlowDown::UpdateAndCount(f, arena.hero(1), 100) == 40);
    CHECK(arena.lost(2) == 0);
    CHECK(arena.lost(3) == 0);
    CHECK(arena.count<DamageArea>() == 1);
  }
  SUBCASE("not when he died meanwhile") {
    arena.use();
    // He dies after the command but before the blow, which must then be dropped.
    arena.live().hp = 0;
    arena.tick(60);
    CHECK(arena.lost(1) == 0);
  }
  SUBCASE("in peace his rage goes, after a while") {
    // He starts with 10 missing out of 20. For two seconds nothing changes. Then he loses 4 a
    // second, so at tick 179 about 14 are missing, and in the end the value stops at the cooldown
    // of 20.
    arena.manager().playerAbilityTimer = 10;
    arena.manager().playerAbilityCustomCounter = 0;
    arena.tick(119);
    CHECK(arena.manager().playerAbilityTimer == 10);
    arena.tick(60);
    CHECK(arena.manager().playerAbilityTimer.round() == 14);
    arena.tick(600);
    CHECK(arena.manager().playerAbilityTimer == 20);
  }
}

// Follows one charge from start to end. The damage rises with the speed, so a hit after a run of
// almost 6 units must come close to the full 400 without reaching it.
TEST_CASE("Leon charges until he meets somebody, and kicks harder the faster he is") {
  HeroArena arena;
  auto& leon = arena.learn<LeonConfig>({{LeonPerks::BattleHardened, 60}, {LeonPerks::AerialLockdown, 101}});
  leon.accleration = 1;
  leon.maxSpeed = 2;
  leon.hitDamage = 400;
  leon.minHitDamageFrac = 0.5_fp;
  // A long reload keeps the victim's gun empty until the last check, which would otherwise find it
  // filled again.
  arena.weapons.weaponAttacks[WeaponDefinition::GENERIC_WEAPONS_START_INDEX]->reloadTime = 5;
  Frame& f = arena.begin({{0, 0}, {0, 6}});
  arena.use();
  CHECK(f.has<DamageReduction>(arena.hero()));
  int ticks = 0;
  // Ticks until the hit, whenever it comes. The bound of 120 keeps a charge that misses from
  // looping forever.
  while (arena.lost(1) == 0 && ticks < 120) {
    arena.tick();
    ticks++;
  }
  CHECK(ticks < 75);  // without the charge, he would have walked for 75 ticks
  CHECK(arena.lost(1) > 350);
  CHECK(arena.lost(1) < 400);
  // The charge and its protection may take two ticks to end after the kick.
  arena.tick(2);
  CHECK_FALSE(arena.manager().HaveActive(PlayerAbility::Charge));
  CHECK_FALSE(f.has<DamageReduction>(arena.hero()));
  CHECK(f.need<TransformVertical>(arena.hero(1)).Position > 0);
  // The ammo is still complete while the victim is in the air, and gone two seconds later.
  CHECK(f.need<Weapon>(arena.hero(1)).ammo == 30);
  arena.tick(120);
  CHECK(f.need<Weapon>(arena.hero(1)).ammo == 0);
}

// Both enemies are equally near, 0.9 before or behind him, so direction alone decides. The
// expected 300 lies midway between the least damage, half of 400, and the full 400. A second kick
// would raise the sum and fail the check.
TEST_CASE("Leon kicks once, and at once, whoever stands in his way as he sets off, but not whoever is at his back") {
  struct {
    Fixed place;
    int lost;
  } cases[] = {{0.9_fp, 300}, {-0.9_fp, 0}};
  for (auto& c : cases) {
    HeroArena arena;
    auto& leon = arena.learn<LeonConfig>({});
    leon.maxSpeed = 2;
    leon.hitDamage = 400;
    leon.minHitDamageFrac = 0.5_fp;
    arena.begin({{0, 0}, {0, c.place}});
    arena.tick(10);
    arena.use();
    arena.tick(10);
    CAPTURE(c.place.floor());
    CHECK(arena.lost(1) == c.lost);
    // Meeting somebody ends the charge; with nobody before him, he is still running.
    CHECK(arena.manager().HaveActive(PlayerAbility::Charge) == (c.lost == 0));
  }
}

// Each friend within 5 units is worth 15 percent, so two would give 30, which the limit cuts to
// 20. The friend at distance 6 is too far away to give or get anything.
TEST_CASE("Leon's friends run with him") {
  HeroArena arena;
  auto& leon = arena.learn<LeonConfig>({{LeonPerks::BlitzFormation, 15}});
  leon.blitzFormationMetersByPerkLevel = {5};
  leon.blitzFormationMaxBonusMovementSpeedByPerkLevel = {20};
  Frame& f = arena.begin({{0, 0}, {0, 2}, {0, -2}, {0, 6}});
  auto speed = [&](int slot) { return int(SpeedUp::Count(f, arena.hero(slot))); };
  arena.tick(60);
  // Before anybody is befriended, the same neighbours must give nothing.
  CHECK(speed(0) == 0);
  for (int slot = 1; slot < 4; slot++) arena.befriend(slot);
  arena.tick(60);
  CHECK(speed(0) == 20);  // two friends are near, but 20 is the limit
  CHECK(speed(1) == 20);
  CHECK(speed(3) == 0);
}

// Together, the first two rows enclose the weight of a player: more than two zombies, less than
// three. The third row checks that the weights of those standing together are added and not
// compared singly.
TEST_CASE("Breach aims at crowds, and a player is worth more than two others") {
  struct {
    std::vector<Vec2> others;
    Vec2 aim;
  } cases[] = {{{{4, 0}, {4, 1}}, {0, 5}},          // the player counts for more than two zombies
               {{{4, 0}, {4, 1}, {5, 0}}, {4, 0}},  // three zombies count for more than the player
               {{{0, 4}, {1, 5}}, {0, 5}}};         // the player and both zombies stand together
  for (auto& c : cases) {
    HeroArena arena;
    auto& breach = arena.learn<BreachConfig>({{BreachPerks::FullSalvo, 2}});
    // With this radius, one blast covers zombies that stand a unit apart, so they count as one
    // crowd.
    breach.explosionRadius = 2;
    breach.aimRadius = 10;
    breach.launchDelay = 0.5_fp;
    breach.rocketFlyTime = 5;
    Frame& f = arena.begin({{0, 0}, {0, 5}});
    for (Vec2 other : c.others) arena.target(owner::ZOMBIES, other);
    arena.use();
    arena.tick();
    REQUIRE(arena.count<FlyingRocket>() == 1);
    for (auto [entity, rocket] : f.each<FlyingRocket>()) {
      CHECK(rocket.rocketNumber == 1);
      // The possible targets lie more than 6 units apart, so this tolerance can't confuse them.
      CHECK(distance(rocket.aimPosition, c.aim) < 1.6_fp);  // its spread included
    }
    // The second rocket starts half a second after the first, and by now both are in the air.
    arena.tick(31);
    CHECK(arena.count<FlyingRocket>() == 2);
    // With a flight of 300 ticks, the second rocket is down too: 332 ticks have passed, and it
    // started at about tick 31.
    arena.tick(300);
    CHECK(arena.count<FlyingRocket>() == 0);
  }
}

// The same enemy stands in the same house in both rounds. A wall between him and Breach hides him,
// and then the rocket must go to the zombie in the open, although a player is otherwise worth
// more.
TEST_CASE("Breach's rockets find nobody in a house whom he doesn't see") {
  for (const bool hasDoor : {false, true}) {
    CAPTURE(hasDoor);
    HeroArena arena;
    arena.learn<BreachConfig>({{BreachPerks::FullSalvo, 1}}).aimRadius = 10;
    auto map = std::make_unique<GameMapData>();
    // The map and the config must carry the same id, and the map must be among the assets before
    // begin.
    map->Id = arena.config.Map = {7};
    map->buildings = {{.name = "hall", .box = {.center = {0, 5}, .size = {3, 3}}}};
    // A house with a door is modelled by leaving the front wall out altogether.
    if (!hasDoor)
      map->setColliders(
          {{.shape = Shape2D::box({3, 0.25_fp}), .position = {0, 2.25_fp}, .layer = Layers::WALL, .heights = {0, 7}}});
    arena.assets.add(std::move(map));
    Frame& f = arena.begin({{0, 0}, {0, 5}});
    arena.target(owner::ZOMBIES, {6, 0});
    arena.use();
    arena.tick();
    REQUIRE(arena.count<FlyingRocket>() == 1);
    for (auto [entity, rocket] : f.each<FlyingRocket>())
      CHECK(distance(rocket.aimPosition, hasDoor ? Vec2{0, 5} : Vec2{6, 0}) < 1);
  }
}

// Putting on the Kevlar gadget, not the hero's own ability, sets off this perk. The gadget is
// given by hand and then used as number 0.
TEST_CASE("new armour protects Breach for a while") {
  HeroArena arena;
  arena.learn<BreachConfig>({{BreachPerks::KevlarKickstart, 60}}).kevlarKickstartTimerByPerkLevel = {1};
  Frame& f = arena.begin({{0, 0}});
  arena.manager().AddGadget(f, arena.hero(), GadgetType::Kevlar, 1);
  arena.own<GadgetConfigs>();
  arena.manager().DoAbility(f, arena.hero(), 0);
  REQUIRE(f.has<DamageReduction>(arena.hero()));
  CHECK(f.need<DamageReduction>(arena.hero()).percent == 60);
  // The protection lasts one second; two more ticks give it time to be removed.
  arena.tick(62);
  CHECK_FALSE(f.has<DamageReduction>(arena.hero()));
}

// AutoaimSystem is run directly after the command, without a tick between, so the drone has to be
// complete when it is created. The enemy at 5 is well within its range of 10.
TEST_CASE("Sarah's drone has an enemy in its sights as soon as it is there") {
  HeroArena arena;
  auto& sarah = arena.learn<SarahConfig>();
  sarah.droneHP = 100;
  sarah.droneRange = 10;
  auto gun = std::make_unique<AttackDefinition>();
  // The drone's gun is an asset of its own, added under this path before the match begins.
  gun->path = "Resources/DB/GameItems/drone-attack";
  gun->shootHeight = 1;
  arena.assets.add(std::move(gun));
  Frame& f = arena.begin({{0, 0}});
  const EntityRef enemy = arena.target(owner::ZOMBIES, {0, 5});
  arena.tick();
  arena.use();
  AutoaimSystem().Update(f);
  int aiming = 0;
  // Counts the drones that aim at this very enemy. The sum of 1 proves both that there is a drone
  // and that it has its target.
  for (auto [entity, drone, aim] : f.each<Drone, AimData>()) aiming += aim.aimed == enemy;
  CHECK(aiming == 1);
}

// The same wish to move first goes to the drone while Zoe stands still. When the drone meets the
// enemy, it explodes and she appears at its place.
TEST_CASE("Zoe steers her drone, and stands where it blew up") {
  HeroArena arena;
  auto& zoe = arena.learn<ZoeConfig>({{ZoePerks::ShrapnelStorm, 50}, {ZoePerks::SpectralBarrier, 30}});
  zoe.droneHealth = 100;
  zoe.droneSpeed = 5;
  zoe.explosionDamage = 400;
  zoe.explosionRadius = 3;
  zoe.spectralBarrierDurationByPerkLevel = {1};
  Frame& f = arena.begin({{0, 0}, {0, 12}});
  arena.use();
  arena.bot().set(PlayerBot::MOVING, true);
  arena.tick(59);
  // moveHero takes the steering branch here, which sets her own velocity to zero in each frame.
  CHECK(arena.place() == Vec2{0, 0});
  CHECK(f.has<DamageReduction>(arena.hero()));
  arena.tick(70);
  CHECK_FALSE(f.has<DamageReduction>(arena.hero()));
  // The enemy stands at 12 and the explosion reaches 3, so a drone that hurt him must have got
  // past 9.
  CHECK(arena.place().y > 9);
  CHECK(arena.lost(1) == 400);
  CHECK(arena.count<Grenade>() == 4);
  CHECK_FALSE(f.exists(arena.manager().controlledEntity));
}

// The drone has 100 health and takes 1000, fired by the enemy in slot 1. Its explosion still
// belongs to Zoe and hurts that enemy.
TEST_CASE("a wraith drone that is shot down explodes too, and Zoe is free again") {
  HeroArena arena;
  auto& zoe = arena.learn<ZoeConfig>();
  zoe.droneHealth = 100;
  zoe.explosionDamage = 400;
  zoe.explosionRadius = 9;
  Frame& f = arena.begin({{0, 0}, {0, 3}});
  arena.use();
  arena.tick(5);
  DamageDealer::DealDamage(
      f, {.damage = 1000, .target = arena.manager().controlledEntity, .source = 1, .type = DamageType::Bullet});
  arena.tick(60);
  CHECK(arena.lost(1) == 400);
  CHECK_FALSE(f.exists(arena.manager().controlledEntity));
  // Stricter than the line before: the reference itself must be cleared, not just point to
  // something that is gone.
  CHECK_FALSE(arena.manager().controlledEntity);
}

// With its steerer dead, the drone must go within a second, although nothing has hit it.
TEST_CASE("a wraith drone doesn't outlive its steerer for long") {
  HeroArena arena;
  arena.learn<ZoeConfig>().droneHealth = 100;
  arena.begin({{0, 0}});
  arena.use();
  arena.live().hp = 0;
  arena.tick(60);
  CHECK(arena.count<WraithDrone>() == 0);
}

// Slot 1 is a friend in the field, slot 2 an enemy in it, and slot 3 an enemy outside at distance
// 6. This separates the three outcomes: healed, burnt and left alone.
TEST_CASE("Apex heals friends or burns enemies") {
  HeroArena arena;
  auto& apex = arena.learn<ApexConfig>({{ApexPerks::FieldChargeHeal, 100}});
  apex.fieldHeal = 30;
  apex.fieldDamage = 60;
  apex.fieldRadius = 4;
  apex.fieldSwitchCooldown = 1;
  apex.maxFieldChargeTime = 2;
  apex.fieldChargeDamage = {200};
  arena.begin({{0, 0}, {0, 2}, {0, -2}, {0, 6}});
  arena.befriend(1);
  // Everybody starts wounded, because healing couldn't be seen on a hero with full health.
  for (int slot = 1; slot < 4; slot++) arena.live(slot).hp -= 1000;
  // Little more than one second of the 2 that make a full charge, which is why the switch gives
  // about half of the perk's 100.
  arena.tick(62);
  CHECK(arena.lost(1) == 960);  // of the 1000 that the friend had lost, four pulses have healed 10 each
  CHECK(arena.lost(2) == 1000);

  // This use switches the field from healing to burning. By the perk FieldChargeHeal, the switch also heals the friend
  // by about 50.
  arena.use();
  CHECK(arena.lost(1) < 920);
  // Read after the switch, so that its one-time healing isn't mistaken for a pulse. From here on
  // the friend's health must stand still.
  int before = arena.lost(1);
  arena.tick(60);
  CHECK(arena.lost(1) == before);
  // A second of burning at 60 on top of the 1000. Nothing of fieldChargeDamage is in it, as that
  // perk wasn't learned.
  CHECK(arena.lost(2) == 1060);
  CHECK(arena.lost(3) == 1000);
}

// Takes the hero away from the turret, back to it and onto a mount. The values must return exactly
// to 100 and 2, and come back to the same boosted values, so the bonus must neither stay behind
// nor pile up.
TEST_CASE("turrets are better in Apex's field, and as before outside") {
  HeroArena arena;
  arena.learn<ApexConfig>({{ApexPerks::FieldSync, 50}, {ApexPerks::AmplifiedCircuits, 25}}).fieldRadius = 4;
  Frame& f = arena.begin({{0, 0}});
  EntityRef turret = arena.target(0, {0, 2}, Layers::DEVICE);
  f.add<Turret>(turret);
  // `gun` refers to the component in the frame, so both lambdas see its current values. Boosted
  // means 50 percent more damage, 150, and 25 percent less time between shots, 1.5.
  auto& gun = f.add<AttackData>(turret, {.damage = 100, .timeToShoot = 2});
  auto isBoosted = [&] { return gun.damage == 150 && gun.timeToShoot == 1.5_fp; };
  auto isPlain = [&] { return gun.damage == 100 && gun.timeToShoot == 2; };
  arena.tick(60);
  CHECK(isBoosted());
  // From here the turret is 7 units away, beyond the radius of 4.
  arena.place() = {0, -5};
  arena.tick(30);
  CHECK(isPlain());
  arena.place() = {0, 0};
  arena.tick(30);
  CHECK(isBoosted());
  f.need<PlayerCharacter>(arena.hero()).mount = turret;  // any entity will do: Apex's ability ends when he has a mount
  arena.tick();
  CHECK(isPlain());
}

// The enemy is unhurt after 170 ticks and hurt after 200, so the explosion falls between them, as
// it does with a life of 3 seconds, 180 ticks.
TEST_CASE("Maverick's station takes those around with it") {
  HeroArena arena;
  auto& maverick = arena.learn<MaverickConfig>({{MaverickPerks::BoomTaunt, 250}, {MaverickPerks::TauntStabilizer, 3}});
  maverick.tauntBaseHp = 100;
  maverick.boomTauntRangeByPerkLevel = {3};
  arena.begin({{0, 0}, {4, 0}});
  arena.use();
  arena.tick(170);  // without TauntStabilizer, the station would explode after 120 ticks
  CHECK(arena.lost(1) == 0);
  arena.tick(30);
  CHECK(arena.lost(1) == 250);
}

// Asks the configs directly whether a bot would use the ability, without playing it. Most
// abilities have a row that should say yes and one that differs in health or in what is near and
// should say no. The flags are independent: CLOSE alone doesn't set TARGET or ALIVE, so a row
// shows which of them an ability looks at.
TEST_CASE("bots use their ability when it helps") {
  enum See { NOBODY = 0, TARGET = 1, ALIVE = 2, CLOSE = 4, MANY = 8 };
  struct {
    PlayerAbility hero;
    int percent;  // of the full health
    int seen;
    bool uses;
  } cases[] = {
      {PlayerAbility::Grenades, 100, CLOSE, true},       {PlayerAbility::Grenades, 100, TARGET, false},
      {PlayerAbility::Invisible, 30, CLOSE, true},       {PlayerAbility::Invisible, 80, CLOSE, false},
      {PlayerAbility::Spiderlings, 100, TARGET, true},   {PlayerAbility::Spiderlings, 100, ALIVE, false},
      {PlayerAbility::Clones, 30, ALIVE, true},          {PlayerAbility::Clones, 80, ALIVE, false},
      {PlayerAbility::SelfTransform, 30, ALIVE, true},   {PlayerAbility::SelfTransform, 30, NOBODY, false},
      {PlayerAbility::Drone, 100, TARGET, true},         {PlayerAbility::Drone, 100, CLOSE, false},
      {PlayerAbility::ShieldSphere, 100, ALIVE, false},  // the bot isn't shooting
      {PlayerAbility::RotatingAxe, 100, CLOSE, true},    {PlayerAbility::RotatingAxe, 100, MANY, false},
      {PlayerAbility::Jump, 30, NOBODY, true},           {PlayerAbility::Jump, 80, CLOSE, false},
      {PlayerAbility::RocketTurret, 100, TARGET, true},  {PlayerAbility::RocketTurret, 100, ALIVE, false},
      {PlayerAbility::Minigun, 100, TARGET, false},  // TARGET isn't enough: the bot's gun must already aim at somebody
      {PlayerAbility::PoisonCloud, 100, ALIVE, true},    {PlayerAbility::PoisonCloud, 100, TARGET, false},
      {PlayerAbility::SpeedUp, 30, NOBODY, true},        {PlayerAbility::SpeedUp, 80, CLOSE, false},
      {PlayerAbility::HammerTime, 100, CLOSE, true},     {PlayerAbility::HammerTime, 100, ALIVE, false},
      {PlayerAbility::MakeItRain, 100, CLOSE, true},     {PlayerAbility::MakeItRain, 100, MANY, false},
      {PlayerAbility::TauntStation, 30, TARGET, true},   {PlayerAbility::TauntStation, 80, TARGET, false},
      {PlayerAbility::Wunderwaffe, 100, MANY, true},     {PlayerAbility::Wunderwaffe, 100, ALIVE, false},
      {PlayerAbility::WraithDrone, 100, NOBODY, true},   {PlayerAbility::WraithDrone, 30, NOBODY, false},
      {PlayerAbility::WraithDrone, 100, TARGET, false},  {PlayerAbility::Charge, 100, TARGET, true},
      {PlayerAbility::Charge, 100, ALIVE, false},        {PlayerAbility::RocketBarrage, 100, MANY, true},
      {PlayerAbility::RocketBarrage, 100, ALIVE, false}, {PlayerAbility::BioticField, 100, CLOSE, true},
      {PlayerAbility::BioticField, 30, CLOSE, false},
  };
  HeroArena arena;
  Frame& f = arena.begin({{0, 0}, {0, 10}});
  // The hero carries this component for the sake of the BioticField rows; one arena serves all
  // rows.
  f.add<BioticField>(arena.hero());
  arena.bot().validMainTarget = true;
  // The limit is half of the health, so 30 percent lies below it and 80 and 100 lie above.
  BotDifficultyDefinition difficulty{.aggresiveLiveLimit = 0.5_fp};
  for (auto& c : cases) {
    CAPTURE(nameOf(c.hero));
    CAPTURE(c.percent);
    arena.live().hp = uint16_t(arena.live().maxHP * c.percent / 100);
    // Crowds are noted on the bot itself, unlike the other flags, which go into the view. The flag
    // is set or cleared for each row, since the bot is shared.
    arena.bot().set(PlayerBot::MULTIPLE_ENEMIES_NEARBY, c.seen & MANY);
    BotView view{.character = arena.hero(),
                 .bot = arena.bot(),
                 .difficulty = difficulty,
                 .live = arena.live(),
                 .isTargetableNear = bool(c.seen & TARGET),
                 .isAliveNear = bool(c.seen & ALIVE),
                 .isReallyNear = bool(c.seen & CLOSE),
                 .isFriendlyNear = false};
    CHECK(arena.heroes.allConfigs[size_t(c.hero)]->BotCanAbility(f, view) == c.uses);
  }
}

/*
 * Checks how NPCs appear, hunt, keep their distance, throw, die and come back, by running the real
 * systems on a small field. A case builds its own NpcField and changes settings before start; then
 * it places entities, ticks and reads the components. One tick is one frame, and 60 of them make a
 * second, so the tick counts below are durations.
 */
#include <doctest/doctest.h>

#include "simulation/ai/AiUpdateSystem.h"
#include "simulation/ai/NpcField.h"
#include "simulation/ai/SimpleNPCSystem.h"
#include "simulation/ai/ZombieNpcSystem.h"
#include "simulation/ai/ZombieOverhelmSpawner.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/GrenadeLivetimeSystem.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/GrenadeComponents.h"

// A group with a single variant whose spawning isn't hindered by players nearby, so that the limit
// alone decides the number.
static SpawnGroup anywhere(int limit) {
  SpawnGroup group{.limit = limit, .spawnArounPlayer = SpawnGroup::NotLimited};
  group.AddVariant(0, 1);
  return group;
}

// With alive set to false, this counts entities whose hp isn't above 0, such as zombies that have
// been placed but haven't got up yet. Entities without LiveData are left out.
template <class Kind> static int count(Frame& f, bool alive) {
  int count = 0;
  for (auto [entity, kind, live] : f.each<Kind, LiveData>()) count += (live.hp > 0) == alive;
  return count;
}

TEST_CASE("Zombies and mercenaries fill the map up to their limits, and live after a second") {
  NpcField field;
  field.config.npcBoost = 1500;
  field.npcs.spawnerSettings = {{{.fromTime = -1, .zmbies = anywhere(7), .npcs = anywhere(8)}}};
  Frame& f = field.start<SimpleNPCSystem, ZombieNpcSystem>();
  field.tick();
  CHECK(count<Zombie>(f, false) == 5);  // two more zombies come later
  field.tick(59);
  // After 60 frames all seven zombies are there, but none has hp yet; the next 60 frames bring
  // them to life.
  CHECK(count<Zombie>(f, true) == 0);
  CHECK(count<Zombie>(f, false) == 7);
  field.tick(60);
  CHECK(count<Zombie>(f, true) == 7);
  CHECK(count<SimpleNPC>(f, true) == 8);
  for (auto [entity, zombie, live] : f.each<Zombie, LiveData>()) CHECK(live.hp == 300);

  // Destroying the zombies makes room under the limit again. As the very first frame made five, 30
  // frames without a new one must be due to the flag.
  f.IsVerified = false;  // no NPC is made in a predicted frame
  for (auto [entity, zombie, live] : f.each<Zombie, LiveData>()) f.destroy(entity);
  field.tick(30);
  CHECK(count<Zombie>(f, false) == 0);
}

TEST_CASE("Each kind of special zombie has its own limit, while its effect is active") {
  NpcField field;
  field.npcs.zombies.push_back(field.npcs.zombies[0]);
  field.npcs.zombies[1].skinIndex = 1;
  // The second definition is boss and fire zombie at once, so both special groups could use it.
  // Only effect1 decides which group is active.
  field.npcs.zombies[1].isBoss = field.npcs.zombies[1].isFire = true;
  SpawnGroup bosses = anywhere(3);
  bosses.possibles[0].skin = 1;
  field.npcs.spawnerSettings = {
      {{.fromTime = -1, .zmbies = anywhere(2), .mod_zombieBoss = bosses, .mod_FireZombie = bosses}}};
  field.config.effect1 = BattleEffect::ZombieBoss;
  Frame& f = field.start<ZombieNpcSystem>();
  field.tick(120);
  int special = 0;
  // Adding up the skins counts the special zombies, as theirs is 1, provided that ordinary ones
  // have skin 0.
  for (auto [entity, zombie] : f.each<Zombie>()) special += zombie.skin;
  CHECK(special == 3);
  // Two ordinary zombies and three bosses; the fire group has a limit of 3 too, but adds nothing
  // because its effect is off.
  CHECK(count<Zombie>(f, true) == 5);
}

TEST_CASE("Whoever insists on a safe place waits for one") {
  NpcField field("area 20x20\n");
  Frame& f = field.start<>();
  field.character(0, {0, 0});  // so no place is far from a player
  SpawnGroup group = anywhere(1);
  Vec2 position;
  Fixed h;
  // TryAvoid falls back on a place near the player, whereas Never reports failure, so callers must
  // be ready for false.
  for (auto [near, found] :
       {std::pair{SpawnGroup::NotLimited, true}, {SpawnGroup::TryAvoid, true}, {SpawnGroup::Never, false}}) {
    group.spawnArounPlayer = near;
    CHECK(group.GetSpawnPosition(f, position, h) == found);
  }
}

TEST_CASE("A zombie runs after whom it sees, and forgets whoever got away") {
  NpcField field;
  Frame& f = field.start<ZombieNpcSystem>();
  EntityRef hero = field.character(0, {0, 0});
  EntityRef zombie = field.zombie({9, 0});
  // About 35 units from the hero, this one shows that zombies don't simply know where players are.
  EntityRef blind = field.zombie({-25, -25});
  field.tick(240);
  CHECK(distance(field.place(zombie), field.place(hero)) < 2);
  CHECK(f.need<AiTargeting>(blind).AIToFollow != hero);

  // The hero jumps to a place about 40 units from where it stood, and the zombie has a second and
  // a half to drop it.
  f.need<Transform2D>(hero).Position = {-28, 28};
  field.tick(90);
  CHECK(f.need<AiTargeting>(zombie).AIToFollow != hero);
}

TEST_CASE("A mortar, too, forgets whoever got away") {
  NpcField field;
  MerceneryMortar mortar;
  mortar.moveSpeed = 3;
  mortar.range = 12;
  mortar.minRange = 2;
  field.npcs.definitions[0].kind = mortar;
  Frame& f = field.start<SimpleNPCSystem>();
  // The distance of 9 lies between the mortar's minRange of 2 and its range of 12, so the hero is
  // a proper target at first.
  EntityRef hero = field.character(0, {0, 0}), npc = field.mercenary({9, 0});
  field.tick(60);
  CHECK(f.need<AiTargeting>(npc).AIToFollow == hero);
  f.need<Transform2D>(hero).Position = {-28, 28};
  field.tick(90);
  CHECK(f.need<AiTargeting>(npc).AIToFollow != hero);
}

TEST_CASE("A mercenary keeps the distance of its gun, and runs from whoever comes too close") {
  NpcField field;
  field.start<SimpleNPCSystem>();
  EntityRef hero = field.character(0, {0, 0});
  EntityRef mercenary = field.mercenary({9.5_fp, 0});
  field.tick(300);
  Fixed far = distance(field.place(mercenary), field.place(hero));
  CHECK(far > 4.5_fp);
  CHECK(far < 18);

  // From 1.5 units away, the mercenary must gain at least 3.5 within a second.
  field.frame->need<Transform2D>(hero).Position = field.place(mercenary) + Vec2{1.5_fp, 0};
  field.tick(60);  // later, it would be far away in any case
  CHECK(distance(field.place(mercenary), field.place(hero)) > 5);
}

TEST_CASE("Whoever dies may come back, and serves its killer") {
  struct Case {
    BattleEffect effect;
    bool isZombie;
    int zombies, mercenaries;  // how many come back
  };
  // ReturningZombies brings back only zombies, and ReanimatedNPCs turns a dead mercenary into a
  // zombie, which is why that row expects one zombie and no mercenary.
  for (Case c : {Case{BattleEffect::None, true, 0, 0},
                 {BattleEffect::ReturningZombies, true, 1, 0},
                 {BattleEffect::ReturningZombies, false, 0, 0},
                 {BattleEffect::ReturningNPCs, false, 0, 1},
                 {BattleEffect::ReanimatedNPCs, false, 1, 0}}) {
    CAPTURE(nameOf(c.effect));
    NpcField field;
    field.config.effect1 = c.effect;
    field.own<BattleEffectsConfig>().SetData(BattleEffect::ReturningNPCs, {2});
    Frame& f = field.start<SimpleNPCSystem, ZombieNpcSystem>();
    EntityRef hero = field.character(0, {0, 0});
    EntityRef victim = c.isZombie ? field.zombie({20, 0}) : field.mercenary({20, 0});
    // The damage is far above a zombie's 300 hp. Naming player 0 and the hero as source makes the
    // hero the killer whom the returned NPC follows.
    DamageDealer::DealDamage(
        f, {.damage = 5000, .position = {20, 0}, .target = victim, .source = 0, .sourceEntity = hero});
    field.tick(61);
    CHECK(count<Zombie>(f, true) == c.zombies);
    CHECK(count<SimpleNPC>(f, true) == c.mercenaries);
    if (c.effect != BattleEffect::ReturningZombies && c.effect != BattleEffect::ReturningNPCs) continue;
    // Ten seconds are enough to walk the 20 units to the killer.
    field.tick(600);
    for (auto [entity, targeting, live] : f.each<AiTargeting, LiveData>())
      if (live.hp > 0) CHECK(distance(field.place(entity), field.place(hero)) < 7);
  }
}

TEST_CASE("Grenadiers throw when they have had a target for long enough; a mortar fires halfway through its aim") {
  struct Case {
    std::variant<MerceneryShooter, MerceneryGrenadier, MerceneryMortar> kind;
    // The grenadier's first throw follows from timeToThrow, 2 * 60 = 120, and its second from
    // minTimeBetweenThrows, 120 + 3 * 60 = 300. The mortar fires at half its aim, 60, and again at
    // 300.
    int first, second;  // frames from the target's appearance to the first and to the second throw
  };
  MerceneryGrenadier grenadier{.moveSpeed = 0,
                               .range = 12,
                               .timeToThrow = 2,
                               .minTimeBetweenThrows = 3,
                               .explodeRadius = 2,
                               .explodeTime = 1,
                               .grenadeDamage = 10};
  MerceneryMortar mortar;
  // Copies just the grenadier part into the mortar, so both kinds are timed with the same settings
  // while the mortar's own fields keep their defaults.
  static_cast<MerceneryGrenadier&>(mortar) = grenadier;
  for (const Case& c : {Case{grenadier, 120, 300}, Case{mortar, 60, 300}}) {
    NpcField field;
    field.npcs.definitions[0].kind = c.kind;
    Frame& f = field.start<AiUpdateSystem>();
    EntityRef npc = field.mercenary({0, 0}), hero = field.character(0, {0, 9});
    // These 200 frames exceed the 120 of a full aim. If the aim ran without a target, the first
    // throw would come too early.
    field.tick(200);  // without a target: grenadeAimed is set only in the loop below
    CHECK(count<SimpleNPC>(f, true) == 1);
    int begin = f.Number;
    std::vector<int> throws;
    for (int i = 0; i < 400; i++) {
      if (auto* aimer = f.get<GrenadeAimer>(npc)) aimer->grenadeAimed = hero;
      if (auto* aimer = f.get<MortarAimer>(npc)) aimer->grenadeAimed = hero;
      // A rise in the number of grenades during one tick marks a throw.
      int before = 0, after = 0;
      for ([[maybe_unused]] auto [entity, grenade] : f.each<Grenade>()) before++;
      field.tick();
      for ([[maybe_unused]] auto [entity, grenade] : f.each<Grenade>()) after++;
      if (after > before) throws.push_back(f.Number - begin);
    }
    REQUIRE(throws.size() == 2);
    CHECK(std::abs(throws[0] - c.first) <= 1);
    CHECK(std::abs(throws[1] - c.second) <= 1);
  }
}

TEST_CASE("A developer can have himself surrounded, for ten seconds") {
  NpcField field;
  // With a limit of 0 nothing spawns by itself, yet the group still offers a variant for the
  // surrounding zombies.
  SpawnGroup kinds = anywhere(0);
  field.npcs.spawnerSettings = {{{.fromTime = -1, .zmbies = kinds}}};
  Frame& f = field.start<ZombieNpcSystem, ZombieOverhelmSpawner>();
  EntityRef hero = field.character(0, {0, 0});
  field.tick(60);
  CHECK(count<Zombie>(f, true) == 0);
  ZombieOverhelmSpawner::Start(f, hero);
  // Runs twice as long as the spawning lasts, so the count of 40 also shows that it has stopped.
  field.tick(20 * 60);
  CHECK(count<Zombie>(f, true) == 2 * 20);
  for (auto [entity, zombie, targeting] : f.each<Zombie, AiTargeting>()) CHECK(targeting.AIToFollow == hero);
}

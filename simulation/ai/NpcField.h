/*
 * Builds a small world in which tests can spawn NPCs without setting up the game. The constructor
 * compiles a text map, loads the behaviour graphs and fills in one definition of each kind. After
 * that, start() creates the frame with the systems under test, and only then can the spawn helpers
 * and place() be used, as they work on that frame.
 */
#pragma once
// A flat field to test NPCs on: one kind of zombie and one kind of mercenary, which follow the game's own behaviour
// graphs (content/behaviours).
//
//   NpcField field;
//   Frame& f = field.start<ZombieNpcSystem>();
//   EntityRef zombie = field.zombie({5, 0});

#include "lockstep/navigation/Agents.h"
#include "simulation/ai/BehaviourFiles.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/combat/TestArena.h"
#include "simulation/field/NavigationSystem.h"
#include "simulation/field/PhysicsSystem.h"
#include "simulation/maps/MapCompiler.h"

struct NpcField : TestArena {
  NpcDefinitions& npcs = own<NpcDefinitions>();

  explicit NpcField(const char* map = "area 60x60\nzombies 20,20 2x2\n") {
    CompiledMap compiled = compileMap("Field", "", map);
    // Mistakes from the graphs join those from the map, so the first of either kind stops the test
    // with an exception.
    std::ranges::move(Behaviour::load(assets, "content/behaviours"), std::back_inserter(compiled.mistakes));
    for (const std::string& mistake : compiled.mistakes) throw std::runtime_error(mistake);
    for (auto& part : compiled.parts) assets.add(std::move(part));
    config.Map = assets.add(std::move(compiled.data)).Id;
    config.maxSlowDown = 80;
    weapons.weaponAttacks.back()->runSpeedFactor = 4;
    weapons.weaponAttacks.back()->moveAndAimSpeedFactor = 2;

    // Both NPC kinds share the arena's last weapon, whose speed factors were set above. A weapon
    // added later doesn't change this index.
    auto gun = uint16_t(weapons.weaponAttacks.size() - 1);
    ZombieDefinition& zombie = npcs.zombies.emplace_back();
    zombie.hp = 200;
    zombie.weaponIndex = gun;
    zombie.detectValues = {10, 15, 18, 5};
    zombie.servingDetectValues = {100, 100, 100, 5};
    MerceneryDefinition& mercenary = npcs.definitions.emplace_back();
    mercenary.hp = 100;
    mercenary.detectValues = {10, 15, 18, 5};
    mercenary.targetDistances = {0.5_fp, 0.9_fp};
    mercenary.kind = MerceneryShooter{gun};
  }

  template <class... S> Frame& start() {
    // Physics and navigation are listed before the systems that the test names.
    Frame& f = TestArena::start<PhysicsSystem, NavigationSystem, S...>();
    // Sets all 64 bits, so that no region of the mesh is switched off.
    f.Global().NavMeshRegions = ~uint64_t(0);
    return f;
  }

  EntityRef zombie(Vec2 position) {
    EntityRef entity = npcs.zombies[0].SpawnZombie(*frame, position, 0);
    // Finishes the spawn at once, so that the test gets an NPC that is ready to act.
    ZombieDefinition::FinishSpawn(*frame, entity);
    return entity;
  }
  EntityRef mercenary(Vec2 position) {
    EntityRef entity = npcs.definitions[0].SpanNPC(*frame, position, 0);
    MerceneryDefinition::FinishSpawn(*frame, entity);
    return entity;
  }
  Vec2 place(EntityRef entity) const { return frame->need<Transform2D>(entity).Position; }
};

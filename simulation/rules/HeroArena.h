#pragma once
// A field on which heroes use their abilities, with all systems that take part in that.
//
//   HeroArena arena;
//   arena.learn<AkiraConfig>({{AkiraPerks::Illusion, 1}}).cloneHp = {100};
//   Frame& f = arena.begin({{0, 0}, {0, 5}});   // slot 0 plays Akira
//   arena.use();

#include "simulation/combat/AbilityController.h"
#include "simulation/combat/AbilityEntitySystem.h"
#include "simulation/combat/ControllableEntitiesSystem.h"
#include "simulation/combat/GrenadeLivetimeSystem.h"
#include "simulation/combat/ShootingSystem.h"
#include "simulation/combat/SpiderlingGameSystem.h"
#include "simulation/combat/TestArena.h"
#include "simulation/field/PhysicsSystem.h"
#include "simulation/model/AiComponents.h"
#include "simulation/rules/CreateHelpers.h"
#include "simulation/rules/LiveObjectsSystem.h"
#include "simulation/rules/PlayerCharacterSystem.h"

struct HeroArena : TestArena {
  using Perks = std::initializer_list<std::pair<Perk, Fixed>>;

  HeroArena() : TestArena(4) {
    config.jumpFallSpeed = 5;
    config.jumpDuration = 1;
    config.maxSpeedup = config.maxSlowDown = 100;
    config.spiderlingMaxHp = 50;
    config.spiderlingExplodeRange = 1;
    simulation.baseExplosionRadius = 2;
    weapons.specialAttackShoot.assign(3, {.bulletSpeed = 20, .overShoot = 1});
    for (auto& attack : weapons.weaponAttacks) attack->runSpeedFactor = attack->moveAndAimSpeedFactor = 4;
  }

  // Slot 0 plays this hero and has each of the perks at level 1, with the given number as that level's value. If the
  // hero's ability has a duration, it lasts 2 seconds.
  template <class Config> Config& learn(Perks perks = {}) {
    auto& hero = static_cast<Config&>(*heroes.allConfigs[size_t(Config::ABILITY)]);
    player(0).playerAbility = Config::ABILITY;
    if constexpr (std::is_base_of_v<HeroConfigWithDuration, Config>) hero.abilityDuration = 2;
    for (auto [perk, value] : perks) {
      hero.SetLevelData({value}, perk.number);
      player(0).perks.AddPerk(perk.number);
    }
    return hero;
  }

  // All stand on the field, each in a team of his own.
  Frame& begin(std::initializer_list<Vec2> places) {
    Frame& f = start<PhysicsSystem, AbilityEntitySystem, PlayerCharacterSystem, ShootingSystem,
                     ControllableEntitiesSystem, GrenadeLivetimeSystem, SpiderlingGameSystem, LiveObjectsSystem>();
    int slot = 0;
    for (Vec2 place : places) {
      PlayerHolder& holder = f.Global().playerHolders[slot];
      holder.bot = f.create();
      f.add<PlayerBot>(holder.bot);
      player(slot).weaponIndex = WeaponDefinition::GENERIC_WEAPONS_START_INDEX;
      CreateHelpers::CreateCharacter(f, holder, place, player(slot));
      slot++;
    }
    tick(CreateHelpers::SPAWN_FRAMES);
    return f;
  }

  InterestItem use() {
    manager().playerAbilityTimer = 0;
    return press();
  }
  InterestItem press() {  // unlike use(), leaves the ability's cooldown as it is
    return AbilityController::ProcessAbilityCommand(*frame, frame->Global().playerHolders[0],
                                                    {.doAbility = true, .abilityIndex = DoAbilityCommand::ABILITY});
  }

  EntityRef hero(int slot = 0) { return frame->Global().playerHolders[slot].character; }
  PlayerBot& bot(int slot = 0) { return frame->need<PlayerBot>(frame->Global().playerHolders[slot].bot); }
  PlayerAbilityManager& manager() { return frame->need<PlayerAbilityManager>(hero()); }
  LiveData& live(int slot = 0) { return frame->need<LiveData>(hero(slot)); }
  int lost(int slot) { return live(slot).maxHP - live(slot).hp; }
  Vec2& place(int slot = 0) { return frame->need<Transform2D>(hero(slot)).Position; }
  void befriend(int slot) { frame->Global().playerHolders[slot].team = 0; }

  int hidden() { return frame->need<AimHelper>(hero()).denyAim != DenyAimIndicators::None; }
  template <class Component> int count() {
    int found = 0;
    for ([[maybe_unused]] auto each : frame->each<Component>()) found++;
    return found;
  }
};

#pragma once
// A flat field for tests, with weapons, heroes and whoever is put on it.
//
//   TestArena arena;
//   Frame& f = arena.start<ShootingSystem>();
//   EntityRef hero = arena.character(0, {0, 0});

#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/Layers.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/TestMatch.h"

struct TestArena : TestMatch {
  WeaponDefinition& weapons = own<WeaponDefinition>();
  HeroConfigs& heroes = own<HeroConfigs>();
  BoosterConfigs& boosters = own<BoosterConfigs>();

  explicit TestArena(int players = 4) : TestMatch(players) {
    config.canShootOtherPlayers = true;
    config.modeData.teamSize = 1;
    config.abilityShieldSphereRadius = 3;
    simulation.fallSpeedUp = 10;
    simulation.InitCachedValues(context.updateRate);
    weapons.bulletData = {.bulletSize = 0.2_fp};
    for (int i = 0; i <= WeaponDefinition::GENERIC_WEAPONS_START_INDEX; i++) weapon(WeaponType::SMG);
  }

  template <class T> T& own() {
    auto asset = std::make_unique<T>();
    asset->Id = T::ID;
    return static_cast<T&>(assets.add(std::move(asset)));
  }

  // Adds a plain gun at the end of the weapon table.
  WeaponAttack& weapon(WeaponType type) {
    auto attack = WeaponDefinition::createAttack(type);
    attack->weaponIndex = uint16_t(weapons.weaponAttacks.size());
    attack->baseDamage = 100;
    attack->baseMagazineSize = 30;
    attack->shootRange = 10;
    attack->bulletSpeed = 30;
    attack->overshoot = 1;
    attack->timeToShoot = 1;
    attack->shootHeight = 1;
    return *weapons.weaponAttacks.emplace_back(std::move(attack));
  }

  template <class... S> Frame& start() {
    Frame& f = TestMatch::start<S...>();
    for (int i = 0; i < MAX_PLAYERS; i++) f.Global().playerHolders[i].team = uint8_t(i);
    return f;
  }

  // Something that lives and can be hit.
  EntityRef target(PlayerRef owner, Vec2 position, uint8_t layer = Layers::NPC, uint16_t hp = 1000) {
    EntityRef entity = frame->create();
    frame->add<Transform2D>(entity, {.Position = position});
    frame->add<TransformVertical>(entity, {.Height = 2});
    frame->add<Collider2D>(entity, {.shape = Shape2D::circle(0.5_fp), .layer = layer});
    frame->add<Body2D>(entity);
    frame->add<LiveData>(entity, {.hp = hp, .maxHP = hp, .myOwner = owner});
    return entity;
  }

  // The hero of a slot, with the last gun of the table. His ability and his perks come from config.bots, see player().
  EntityRef character(int slot, Vec2 position) {
    Frame& f = *frame;
    EntityRef entity = target(slot, position, Layers::CHARACTER);
    PlayerHolder& holder = f.Global().playerHolders[slot];
    holder.character = entity;
    holder.state = PlayerState::Live;
    holder.bot = f.create();
    const WeaponAttack& def = *weapons.weaponAttacks.back();
    f.add<PlayerCharacter>(entity);
    f.add<PlayerAbilityManager>(entity, {.playerAbility = config.bots[size_t(slot)].playerData.playerAbility});
    f.add<RandomGenerator>(entity, {RandomSession(slot)});
    f.add<AimHelper>(entity);
    f.add<AimData>(entity, {.aimDirection = Vec2::up()});
    f.add<Weapon>(entity, {.ammo = def.baseMagazineSize, .weaponIndex = def.weaponIndex});
    f.add<Shooter>(entity);
    return entity;
  }

  RuntimePlayer& player(int slot) { return config.bots[size_t(slot)].playerData; }
};

/*
 * Builds an armed drone entity and ties it to the hero who called it. DoAbility runs the base's
 * start, then Launch puts together body, life, movement, weapon and behaviour, and equip adds the
 * areas that perks grant. From then on the components carry the drone, so later changes to the
 * hero's perks don't reach it through this class. The remaining hooks apply perks to gadgets and
 * have nothing to do with the drone.
 */
#pragma once
// Sarah sends out a drone that shoots her enemies and looks after her friends.

#include "simulation/combat/Summons.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/field/Layers.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/Behaviour.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/MotionComponents.h"

ENUM(SarahPerks, uint8_t, DroneLonger, DurableDrone, HealingDrone, KevlaringDrone, DamageImproveDrone, HideingDrone,
     BetterGadgets, DurationProlongGadgets)

class SarahConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::Drone;

  uint16_t droneHP = 0;
  Fixed droneSpeed;
  uint16_t droneDamage = 0;
  Fixed droneTimeToShoot;  // seconds between shots
  Fixed droneRange;
  Fixed effectArea;  // radius in which the drone helps friends
  FIELDS(droneHP, droneSpeed, droneDamage, droneTimeToShoot, droneRange, effectArea)

  uint16_t GetDroneHp(const HeroPerks& perks) const {
    return GetValueOrDefault(perks, SarahPerks::DurableDrone, droneHP);
  }
  uint16_t GetDroneDamage(const Hero& hero) const {
    // The perk's value takes the place of droneDamage before the hero's boost is applied; the two
    // aren't added up.
    return hero.boostDamage(GetValueOrDefault(hero.perks(), SarahPerks::DamageImproveDrone, droneDamage));
  }
  Fixed GetAbilityDuration(const HeroPerks& perks) const override {
    return GetValueOrDefault(perks, SarahPerks::DroneLonger, abilityDuration);
  }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    EntityRef drone = Launch(f, hero);
    equip(f, hero, drone);
    hero.manager.playerAbilityCustomCounter = 1;
    // Returns an empty item although a drone exists, so callers can't get the entity from here.
    return {};
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override { return bot.isTargetableNear; }

  int8_t onGadgetTaken(Frame&, const Hero& hero, int8_t quality) const override {
    return mayImprove(hero, quality, GetPerkBoost(hero.perks(), SarahPerks::BetterGadgets));
  }
  Fixed gadgetLife(const HeroPerks& perks, Fixed life) const override {
    // The perk is a percentage on top: a life of 20 with a boost of 25 becomes 25, and a boost of
    // 0 leaves it as it was.
    return life + life * GetPerkBoost(perks, SarahPerks::DurationProlongGadgets) / 100;
  }

 private:
  EntityRef Launch(Frame& f, const Hero& hero) const {
    const DynamicGameobjectDefinition& definition = gameObject(f, "Resources/DB/GameItems/drone-physic");
    // Up to a quarter turn to either side, so the drone starts somewhere in the half circle before
    // the hero. The draw comes from the hero's rng, so it is part of that sequence of random
    // numbers.
    Fixed rotation = hero.transform.Rotation + hero.rng.nextFixed(-fixed::HALF_PI, fixed::HALF_PI);
    auto at = Summons::near(f, hero, rotate(Vec2::up(), rotation), rotation, definition.shape.radius());
    EntityRef drone = Summons::create(f, at, definition, PooledItem::Drone, Layers::SMALL_NPC, 1);
    // Computed once and used for both hp and maxHP, so that the drone starts with full health.
    uint16_t hp = hero.boostHp(GetDroneHp(hero.perks()));
    f.add<Flying>(drone);
    // myOwner takes hero.owner, whereas Drone and PlayerAbilityItem below take the entity of the
    // character. The two must not be swapped.
    f.add<LiveData>(drone,
                    {.hp = hp, .maxHP = hp, .DestroyTimer = Summons::endOfAbility(f, hero), .myOwner = hero.owner});
    f.add<FriendlyNoBlock>(drone);
    Summons::addMover(f, drone, hero.rng, droneSpeed, "Resources/DB/GameItems/droneAgent");
    Summons::arm(f, drone, "Resources/DB/GameItems/drone-attack",
                 {.originType = sourceCode::of(ABILITY),
                  .damage = hero.boostByTeam(f, GetDroneDamage(hero), DamageType::Bullet, EntityTypes::Drone),
                  .specialWeaponCode = WeaponDefinition::DRONE_ABILITY_INDEX,
                  .range = droneRange,
                  .timeToShoot = droneTimeToShoot});
    // Needs AimData to be on the drone already, so it stays behind the calls that set the drone
    // up.
    f.need<AimData>(drone).reaimTimer = 0;  // the drone looks for a target at once
    f.add<Drone>(drone, {.owner = hero.character, .agent = Behaviour::start(f, "droneai")});
    f.add<PlayerAbilityItem>(drone, {hero.character});
    return drone;
  }

  void equip(Frame& f, const Hero& hero, EntityRef drone) const {
    const HeroPerks& perks = hero.perks();
    // Healing and armour share this frame, so both begin together, a tenth of a second after the
    // launch: at 30 frames per second, frame 900 gives 903.
    int32_t firstTick = f.Number + f.updateRate() / 10;
    if (Fixed heal = GetPerkBoost(perks, SarahPerks::HealingDrone); heal > 0)
      f.add<HealingArea>(drone, {.power = hero.boostHealTick(heal), .healOnFrame = firstTick});
    if (Fixed kevlar = GetPerkBoost(perks, SarahPerks::KevlaringDrone); kevlar > 0)
      f.add<AddKevlarArea>(drone, {.power = hero.boostHealTick(kevlar), .healOnFrame = firstTick});
    // Here the perk's value is itself the radius, not a strength.
    if (Fixed radius = GetPerkBoost(perks, SarahPerks::HideingDrone); radius > 0)
      f.add<HideFriendly>(drone, {.radius = radius});
  }
};

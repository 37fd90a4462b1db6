#pragma once
// A field around Apex heals friends or burns enemies. He switches between the two.

#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/Healing.h"
#include "simulation/combat/HeroConfig.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/Layers.h"
#include "simulation/model/WorldComponents.h"

ENUM(ApexPerks, uint8_t, VitalSurge, HarmonicBurn, ExtendedField, QuickShift, FieldChargeHeal, ShieldPulse, FieldSync,
     AmplifiedCircuits)

class ApexConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::BioticField;

  uint16_t fieldHeal = 0;    // per second
  uint16_t fieldDamage = 0;  // per second
  Fixed fieldRadius;
  Fixed fieldSwitchCooldown;  // seconds
  Fixed maxFieldChargeTime;   // perk FieldChargeHeal: seconds in one mode until a switch releases the strongest burst
  Fixed passiveChargeTime;    // seconds in one mode that make the field a step stronger
  Fixed passiveMaxTime;
  std::vector<uint16_t> fieldChargeDamage;  // perk FieldChargeHeal, by its level
  FIELDS(fieldHeal, fieldDamage, fieldRadius, fieldSwitchCooldown, maxFieldChargeTime, passiveChargeTime,
         passiveMaxTime, fieldChargeDamage)

  Fixed GetSwitchCooldown(const HeroPerks& perks) const {
    return GetValueOrDefault(perks, ApexPerks::QuickShift, fieldSwitchCooldown);
  }

  // The field is there as long as Apex lives and is on foot. The ability's timer shows when he may switch its mode.
  void UpdatePlayerAbility(Frame& f, Hero& hero) const override {
    auto* rider = f.get<PlayerCharacter>(hero.character);
    if (!hero.alive() || (rider && rider->mount)) return StopAbility(f, hero);
    auto* field = f.get<BioticField>(hero.character);
    if (!field) return raise(f, hero);
    field->activeTime += f.DeltaTime();
    Fixed& untilSwitch = hero.manager.playerAbilityCustomCounter;
    if (untilSwitch > 0) hero.manager.playerAbilityTimer = untilSwitch -= f.DeltaTime();
    if (f.Number >= field->activateOnFrame) pulse(f, hero, *field);
  }

  void StopAbility(Frame& f, Hero& hero) const override {
    auto* field = f.get<BioticField>(hero.character);
    if (!field) return;
    boostTurrets(f, hero, *field, NOWHERE);
    f.remove<BioticField>(hero.character);
    hero.manager.playerAbilityTimer = 0;
  }

  void AbilityInteract(Frame& f, Hero& hero) const override {
    auto* field = f.get<BioticField>(hero.character);
    if (!field || hero.manager.playerAbilityCustomCounter > 0) return;
    hero.manager.playerAbilityCustomCounter = GetSwitchCooldown(hero.perks());
    discharge(f, hero, *field);
    field->fieldMode = field->fieldMode == BioticField::HEAL ? BioticField::DAMAGE : BioticField::HEAL;
    field->activateOnFrame = f.Number + f.updateRate() / PULSES;
    field->activeTime = 0;
    hero.manager.playerAbilitySpecialValue = int(field->fieldMode);
    if (field->fieldMode == BioticField::HEAL) f.raise(EventUsedPlayerAbility{.player = hero.owner});
  }

  // A bot starts to burn enemies when they are many or close. It goes back to healing when only few are left near it,
  // or when it has less than half its health.
  bool BotCanAbility(Frame& f, const BotView& bot) const override {
    auto* field = f.get<BioticField>(bot.character);
    if (!field) return false;
    if (field->fieldMode == BioticField::HEAL)
      return (bot.hasManyEnemies() || bot.isReallyNear) && 2 * bot.live.hp > bot.live.maxHP;
    return (bot.isAliveNear && !bot.hasManyEnemies()) || 2 * bot.live.hp < bot.live.maxHP;
  }

 private:
  static constexpr int PULSES = 3;  // in a second
  static constexpr Fixed NOWHERE = -1;

  void raise(Frame& f, Hero& hero) const {
    hero.manager.playerAbilityCustomCounter = GetSwitchCooldown(hero.perks());
    bool burns = hero.manager.playerAbilitySpecialValue != 0;  // a new field starts in the mode that the last one had
    f.add<BioticField>(hero.character, {.fieldMode = burns ? BioticField::DAMAGE : BioticField::HEAL,
                                        .owner = hero.owner,
                                        .character = hero.character});
  }

  void pulse(Frame& f, Hero& hero, BioticField& field) const {
    const HeroPerks& perks = hero.perks();
    field.activateOnFrame = f.Number + f.updateRate() / PULSES;
    field.radius = GetValueOrDefault(perks, ApexPerks::ExtendedField, fieldRadius);
    bool heals = field.fieldMode == BioticField::HEAL;
    int power = heals ? GetValueOrDefault(perks, ApexPerks::VitalSurge, fieldHeal)
                      : GetValueOrDefault(perks, ApexPerks::HarmonicBurn, fieldDamage);
    power += power * passiveBonus(hero, field) / 100;
    if (heals) ProcessFieldHeal(f, hero, field.radius, power / PULSES, true);
    else ProcessFieldDamage(f, hero, field.radius, power / PULSES);
    if (auto* still = f.get<BioticField>(hero.character)) boostTurrets(f, hero, *still, still->radius);
  }

  // The longer Apex keeps to one mode, the stronger the field becomes. Returns percent.
  int passiveBonus(const Hero& hero, const BioticField& field) const {
    if (!hero.player || hero.player->passiveAbilityBoost <= 0) return 0;
    int steps = (fixed::min(field.activeTime, passiveMaxTime) / passiveChargeTime).floor();
    return (steps * hero.player->passiveAbilityBoost).floor();
  }

  // Perk FieldChargeHeal: a switch releases a burst, the stronger the longer the old mode has lasted.
  void discharge(Frame& f, Hero& hero, const BioticField& field) const {
    int level = hero.perks().HavePerk(ApexPerks::FieldChargeHeal);
    if (level == 0) return;
    bool heals = field.fieldMode == BioticField::HEAL;
    Fixed most = heals ? GetPerkBoostForLevel(ApexPerks::FieldChargeHeal, level) : forLevel(fieldChargeDamage, level);
    int burst = (fixed::min(field.activeTime, maxFieldChargeTime) / maxFieldChargeTime * most).floor();
    f.raise(EventImpactParticle{.originPlayer = hero.owner,
                                .originEntity = hero.character,
                                .particle = ParticleType::bioticFieldCharge,
                                .pos = hero.transform.Position,
                                .h = hero.vertical.Position,
                                .rot = hero.transform.Rotation,
                                .area = {},
                                .particleVariant = field.fieldMode});
    if (heals) ProcessFieldHeal(f, hero, field.radius, burst, false);
    else ProcessFieldDamage(f, hero, field.radius, burst);
  }

  static Hits2D inside(Frame& f, const Hero& hero, Fixed radius) {
    return f.Physics().overlap(Shape2D::circle(radius), hero.transform.Position, 0, EngineLayers::DestroyableMask,
                               HIT_MOVING, Band::of(hero.vertical));
  }

  static void ProcessFieldDamage(Frame& f, const Hero& hero, Fixed radius, int damage) {
    for (const Hit2D& hit : inside(f, hero, radius)) {
      auto* live = f.get<LiveData>(hit.entity);
      if (!live || hit.entity == hero.character || !CanDamage(f, hit.entity, hero.owner, live->myOwner) ||
          !CompareHelpers::CanAimTarget(f, hero.owner, live->myOwner))
        continue;
      Spot middle = middleOf(f, hit.entity);
      DamageDealer::DealDamage(f, {.damage = uint16_t(std::min(damage, 0xffff)),
                                   .position = middle.position,
                                   .h = middle.h,
                                   .target = hit.entity,
                                   .source = hero.owner,
                                   .sourceEntity = hero.character,
                                   .particle = ParticleType::nohit,
                                   .type = DamageType::Burning,
                                   .forceSource = sourceCode::of(ABILITY),
                                   .sound = DamageSound::Other});
    }
  }

  // A player's field doesn't damage a car without a driver.
  static bool CanDamage(const Frame& f, EntityRef target, PlayerRef myOwner, PlayerRef otherOwner) {
    return !myOwner.valid() || otherOwner.valid() || !f.has<Vehicle>(target);
  }

  void ProcessFieldHeal(Frame& f, const Hero& hero, Fixed radius, int heal, bool isPulse) const {
    if (!hero.owner.valid()) return DoHeal(f, hero, hero.character, heal, isPulse);  // a boss heals only himself
    for (const Hit2D& hit : inside(f, hero, radius)) DoHeal(f, hero, hit.entity, heal, isPulse);
  }

  void DoHeal(Frame& f, const Hero& hero, EntityRef entity, int amount, bool isPulse) const {
    auto* live = f.get<LiveData>(entity);
    if (!live || live->hp == 0 || !CompareHelpers::IsInSameTeam(f, hero.owner, live->myOwner)) return;
    Heal heal{.who = entity,
              .amount = f.ApplyHealBoost(uint16_t(std::min(amount, 0xffff)), hero.player, hero.owner),
              .source = HealType::ApexAbility,
              .origin = hero.owner,
              .spot = middleOf(f, entity),
              .isContinuous = true};
    if (HealLives(f, heal) > 0 || !isPulse || live->kevlar >= live->maxKevlar) return;
    heal.amount = uint16_t(GetPerkBoost(hero.perks(), ApexPerks::ShieldPulse).floor() / PULSES);
    if (heal.amount > 0) AddKevlar(f, heal);
  }

  // Perks make the team's turrets stronger inside the field. Outside they get their former values back, apart from
  // rounding.
  void boostTurrets(Frame& f, const Hero& hero, BioticField& field, Fixed radius) const {
    Fixed damage = GetPerkBoost(hero.perks(), ApexPerks::FieldSync);
    Fixed speed = fixed::clamp(GetPerkBoost(hero.perks(), ApexPerks::AmplifiedCircuits), 0, 99);
    if (damage <= 0 && speed <= 0) return;
    for (auto [turret, data, gun, transform, live] : f.each<Turret, AttackData, Transform2D, LiveData>()) {
      if (!CompareHelpers::IsInSameTeam(f, hero.owner, live.myOwner)) continue;
      bool inside = radius >= 0 && distance(transform.Position, hero.transform.Position) <= radius;
      if (note(f, field.damageBoostedTurrets, turret, inside && damage > 0))
        gun.damage = uint16_t(inside ? std::min(gun.damage + (gun.damage * damage / 100).floor(), 0xffff)
                                     : (gun.damage / (1 + damage / 100)).floor());
      if (note(f, field.speedBoostedTurrets, turret, inside && speed > 0))
        gun.timeToShoot =
            inside ? gun.timeToShoot - gun.timeToShoot * speed / 100 : gun.timeToShoot / (1 - speed / 100);
    }
  }

  // Keeps the list of boosted turrets. Returns whether this turret has just entered or left it.
  static bool note(Frame& f, HeapList<EntityRef>& list, EntityRef turret, bool isBoosted) {
    auto boosted = f.list(list);
    auto found = std::find(boosted.begin(), boosted.end(), turret);
    bool wasBoosted = found != boosted.end();
    if (wasBoosted && !isBoosted) boosted.removeAt(int(found - boosted.begin()));
    if (!wasBoosted && isBoosted) boosted.add(turret);
    return wasBoosted != isBoosted;
  }
};

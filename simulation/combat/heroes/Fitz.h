/*
 * DoAbility and StopAbility are a pair that switches the same Transformed flag on and off. Between
 * them, isBush reads the state back from the AimHelper, and speedFactor and restPercent depend on
 * it. The perks add a stronger shot and a clone at the start, and an explosion at the end. The
 * gadget methods work with or without the bush: using a gadget starts a timed boost of his shots,
 * and a thrown grenade can be made to burn.
 */
#pragma once
// Fitz turns into a bush that nobody aims at, and jumps out of it with a bang. His gadgets make him shoot harder for a
// moment.

#include "simulation/combat/AbilityController.h"
#include "simulation/combat/Areas.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/model/AreaComponents.h"

ENUM(FitzPerks, uint8_t, ReducedSlowDown, DurationProlong, TransformDamageBoost, FasterAutoheal, UnmaskExplosion,
     BurningGrenades, BushClone)

class FitzConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::SelfTransform;

  uint8_t passiveDamagePercent = 0;
  // Applies only while he is a bush, and only if perk ReducedSlowDown doesn't replace it.
  Fixed activeAbilitySpeedMult;
  Fixed endExplosionRadius;             // perk UnmaskExplosion
  Fixed burningRadiusFract;             // perk BurningGrenades: part of the grenade's radius
  std::vector<uint16_t> burningDamage;  // perk BurningGrenades, by its level
  FIELDS(passiveDamagePercent, activeAbilitySpeedMult, endExplosionRadius, burningRadiusFract, burningDamage)

  Fixed GetAbilityDuration(const HeroPerks& perks) const override {
    // The perk gives the whole duration, not an addition: 5 seconds in the config and 7 from the
    // perk make 7.
    return GetValueOrDefault(perks, FitzPerks::DurationProlong, abilityDuration);
  }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    StartStateSwitchAbility(f, hero, DenyAimIndicators::Transformed);
    if (Fixed percent = GetPerkBoost(hero.perks(), FitzPerks::TransformDamageBoost); percent > 0)
      f.add<ShotBoostDamage>(hero.character, {.percent = uint8_t(percent.floor()), .remainingCount = 1});
    // The boost is the clone's lifetime in seconds; its health comes from the maximum of Fitz, not
    // from what he has left.
    if (Fixed seconds = GetPerkBoost(hero.perks(), FitzPerks::BushClone); seconds > 0)
      AbilityController::leaveClone(f, hero, hero.boostHp(hero.live.maxHP), seconds, true);
    return {};
  }

  void StopAbility(Frame& f, Hero& hero) const override {
    // Comes before the check for life, so that a Fitz who died as a bush is switched back as well.
    // Only the explosion needs him alive.
    StopStateSwitchAbility(f, hero, DenyAimIndicators::Transformed);
    Fixed damage = GetPerkBoost(hero.perks(), FitzPerks::UnmaskExplosion);
    if (!hero.alive() || damage <= 0) return;
    DamageDealer::Explode(f, {.position = hero.transform.Position,
                              .h = hero.vertical.Middle(),
                              .radius = endExplosionRadius,
                              .damage = hero.boostDamage(damage),
                              .source = hero.owner,
                              .ownerEntity = hero.character,
                              .forceSource = sourceCode::UNMASKING});
  }

  bool BotCanAbility(Frame& f, const BotView& bot) const override {
    // A bot hides when it is weak and an enemy is near, but not while a damage area is active on
    // it.
    return bot.strength() < bot.carefulBelow() && bot.isAliveNear && !DamageAreas::HaveAnyActive(f, bot.character);
  }

  // A factor of 1 leaves his speed alone. As a bush he gets the perk's factor in place of the
  // config's, for example 0.8 and not 0.6.
  Fixed speedFactor(const Frame& f, const Hero& hero, bool) const override {
    if (!isBush(f, hero.character)) return 1;
    return GetValueOrDefault(hero.perks(), FitzPerks::ReducedSlowDown, activeAbilitySpeedMult);
  }
  Fixed restPercent(const Frame& f, EntityRef character, const HeroPerks& perks) const override {
    return isBush(f, character) ? GetPerkBoost(perks, FitzPerks::FasterAutoheal) : Fixed(0);
  }
  void onGadgetUsed(Frame& f, const Hero& hero) const override {
    auto& boost = f.add<ShootingDamageBoost>(hero.character);
    // A boost that still runs is left as it is, so a second gadget neither strengthens nor
    // prolongs it. The percentage is turned into thousandths: 15 becomes 150. The duration comes
    // from passiveAbilityBoost of the hero's entry.
    if (boost.resetFrame <= f.Number)
      boost = {uint16_t(passiveDamagePercent * 10), f.In(hero.entry().passiveAbilityBoost)};
  }
  void onGadget(Frame& f, const Hero& hero, GadgetType type, EntityRef grenade) const override {
    int level = type == GadgetType::Grenade ? hero.perks().HavePerk(FitzPerks::BurningGrenades) : 0;
    if (level == 0) return;
    // The fire gets a tenth of the configured damage, and the integer division drops the rest: 255
    // becomes 25. Values below 10 would give 0.
    f.add<ElementExplosion>(grenade, {.damageOriginCode = sourceCode::BURNING_GRENADE,
                                      .damageType = DamageType::Burning,
                                      .damage = uint16_t(forLevel(burningDamage, level) / 10),
                                      .duration = GetPerkBoostForLevel(FitzPerks::BurningGrenades, level),
                                      .radisuPart = burningRadiusFract});
  }

 private:
  // A character without an AimHelper counts as not transformed.
  static bool isBush(const Frame& f, EntityRef character) {
    const AimHelper* aimHelper = f.get<AimHelper>(character);
    return aimHelper && aimHelper->IsTransformed();
  }
};

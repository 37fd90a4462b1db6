/*
 * Throws the grenade gadget, with the bonuses of gear, boosters, hero and quality worked into its
 * damage, radius and delay.
 */
#include "simulation/combat/gadgets/Grenades.h"

#include "simulation/combat/GrenadeCreator.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/RuntimeConfig.h"

InterestItem GrenadeConfig::UseGadget(Frame& f, Hero& hero, int8_t quality) const {
  GadgetConfigBase::UseGadget(f, hero, quality);
  const RuntimeConfig& config = f.Config();
  // Multiplies before it divides, and drops the fraction: 55 damage with a boost of 10 gives 60.
  // The general damage boosts come on top of this, and the quality last.
  auto damage = uint16_t(config.grenadeCommonDamage * (100 + hero.entry().grenadeDamageBoost()) / 100);
  damage = f.ApplyDamageBoost(damage, DamageType::Explosion, EntityTypes::Grenade, hero.player, hero.owner,
                              DamageSourceType::Gadget);
  const HeroConfigBase& heroConfig = assetOf<HeroConfigs>(f).GetHeroConfig(hero.player);
  // `reach` scales the radius of the explosion, `delay` the time until it.
  GadgetTuning tuning = heroConfig.tune(gadgetType, hero.perks());
  EntityRef grenade =
      GrenadeCreator::ThrowGrenade(f,
                                   {.owner = hero.owner,
                                    .source = hero.character,
                                    .position = hero.transform.Position,
                                    .h = hero.vertical.Position,
                                    .radius = hero.boostGrenadeArea(config.grenadeCommonExplode) * tuning.reach,
                                    .damage = uint16_t(withQuality(damage, quality)),
                                    .type = GrenadeType::Gadget},
                                   config.grenadeExplodeAfter * tuning.delay);
  // Both calls need the grenade's entity, so they follow the throw.
  GadgetHelpers::slowWhoIsHurt(f, hero, grenade);
  heroConfig.onGadget(f, hero, gadgetType, grenade);
  // Without its aimer the hero can't throw again as a bot until a new one is there and aimed, see
  // BotCanGadget.
  f.remove<GrenadeAimer>(hero.character);
  return {};
}

bool GrenadeConfig::BotCanGadget(Frame& f, const BotView& bot) const {
  const GrenadeAimer* aimer = f.get<GrenadeAimer>(bot.character);
  return aimer && aimer->grenadeAimed;
}

/*
 * Turns one use of the gadget into one or two spiderlings beside the hero. Damage, health, life
 * and speed are worked out once, from the runtime config, the hero's entry and his tuning, into
 * one NewSpiderling that each spawned entity is made from; only the rotation differs between them.
 */
#include "simulation/combat/gadgets/Spiderlings.h"

#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/SpiderlingGameSystem.h"
#include "simulation/combat/Summons.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/RuntimeConfig.h"

InterestItem SpiderlingConfig::UseGadget(Frame& f, Hero& hero, int8_t quality) const {
  GadgetConfigBase::UseGadget(f, hero, quality);
  const RuntimeConfig& config = f.Config();
  NewSpiderling spiderling{
      .quality = quality,
      .damage = uint16_t(
          withQuality((100 + hero.entry().spiderlingDamageBoost()) * config.spiderlingCommonDamage / 100, quality)),
      .hp = uint16_t(config.spiderlingMaxHp * (100 + hero.entry().spiderlingHpBoost()) / 100),
      .startDelayms = config.spiderlingCommonStartTime,
      .isGadget = true};

  int count = 1;
  // The roll comes last, so hero.rng advances only when horde tests true. With horde[0] = 30, a
  // roll of 29 gives a second spiderling and a roll of 30 doesn't.
  if (BoosterValues horde = assetOf<BoosterConfigs>(f).GetForPlayer(BoosterType::SpiderlingHorde, hero.player);
      horde && hero.rng.nextInt(0, 100) < horde[0]) {
    count = 2;
    f.Global().spawnerInfos.spawnedGadgets[size_t(gadgetType)]++;
    hero.showBooster(f, BoosterType::SpiderlingHorde);
  }
  const HeroConfigBase& heroConfig = assetOf<HeroConfigs>(f).GetHeroConfig(hero.player);
  const GadgetTuning tuning = heroConfig.tune(gadgetType, hero.perks());
  spiderling.dieFrame = f.In(heroConfig.gadgetLife(hero.perks(), config.spiderlingCommonLive) + tuning.longer);
  spiderling.speed = config.spiderlingCommonSpeed * tuning.speedPercent / 100;
  for (int i = 0; i < count; i++) {
    // One spiderling starts a quarter turn from the hero's rotation. With two, the second adds
    // TWO_PI * 1 / 2, half a turn, so they start on opposite sides.
    spiderling.rotation = hero.transform.Rotation + fixed::HALF_PI + fixed::TWO_PI * i / count;
    EntityRef entity = SpiderlingGameSystem::CreateSpiderling(f, hero, spiderling);
    Summons::healFromDamage(f, hero, entity, tuning.healPercent, HealType::PerkHealingSpiderlings);
    heroConfig.onGadget(f, hero, gadgetType, entity);
    GadgetHelpers::slowWhoIsHurt(f, hero, entity);
  }
  return {};
}

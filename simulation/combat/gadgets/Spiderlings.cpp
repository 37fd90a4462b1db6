#include "simulation/combat/gadgets/Spiderlings.h"

#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/SpiderlingGameSystem.h"
#include "simulation/combat/Summons.h"
#include "simulation/combat/heroes/Dolph.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/RuntimeConfig.h"

InterestItem SpiderlingConfig::UseGadget(Frame& f, Hero& hero, int8_t quality) const {
  GadgetConfigBase::UseGadget(f, hero, quality);
  const RuntimeConfig& config = f.Config();
  const HeroConfigs& heroes = assetOf<HeroConfigs>(f);
  NewSpiderling spiderling{
      .quality = quality,
      .damage = uint16_t(
          withQuality((100 + hero.entry().spiderlingDamageBoost()) * config.spiderlingCommonDamage / 100, quality)),
      .hp = uint16_t(config.spiderlingMaxHp * (100 + hero.entry().spiderlingHpBoost()) / 100),
      .startDelayms = config.spiderlingCommonStartTime,
      .isGadget = true};

  int count = 1;
  if (BoosterValues horde = assetOf<BoosterConfigs>(f).GetForPlayer(BoosterType::SpiderlingHorde, hero.player);
      horde && hero.rng.nextInt(0, 100) < horde[0]) {
    count = 2;
    f.Global().spawnerInfos.spawnedGadgets[size_t(gadgetType)]++;
    hero.ShowBooster(f, BoosterType::SpiderlingHorde);
  }
  const HeroConfigBase& heroConfig = heroes.GetHeroConfig(hero.player);
  Fixed life = heroConfig.GadgetLife(hero.perks(), config.spiderlingCommonLive), speedPercent = 100;
  int healPercent = 0;
  if (auto* dolph = heroes.playedBy<DolphConfig>(hero.player)) {
    speedPercent += dolph->GetPerkBoost(hero.perks(), DolphPerks::FasterSpiders);
    life += dolph->GetPerkBoost(hero.perks(), DolphPerks::SpidersLonger);
    healPercent = dolph->GetPerkBoost(hero.perks(), DolphPerks::HealingSpiders).floor();
  }
  spiderling.dieFrame = f.In(life);
  spiderling.speed = config.spiderlingCommonSpeed * speedPercent / 100;
  for (int i = 0; i < count; i++) {
    spiderling.rotation = hero.transform.Rotation + fixed::HALF_PI + fixed::TWO_PI * i / count;
    EntityRef entity = SpiderlingGameSystem::CreateSpiderling(f, hero, spiderling);
    Summons::healFromDamage(f, hero, entity, healPercent, HealType::PerkHealingSpiderlings);
    heroConfig.OnGadget(f, hero, gadgetType, entity);
    GadgetHelpers::slowWhoIsHurt(f, hero, entity);
  }
  return {};
}

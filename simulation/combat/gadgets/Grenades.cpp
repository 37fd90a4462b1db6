#include "simulation/combat/gadgets/Grenades.h"

#include "simulation/combat/GrenadeCreator.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/heroes/BigBob.h"
#include "simulation/combat/heroes/Fitz.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/RuntimeConfig.h"

namespace {
void mayBurn(Frame& f, const Hero& hero, EntityRef grenade) {
  auto* fitz = assetOf<HeroConfigs>(f).playedBy<FitzConfig>(hero.player);
  int level = fitz ? hero.perks().HavePerk(FitzPerks::BurningGrenades) : 0;
  if (level == 0) return;
  f.add<ElementExplosion>(grenade, {.damageOriginCode = sourceCode::BURNING_GRENADE,
                                    .damageType = DamageType::Burning,
                                    .damage = uint16_t(forLevel(fitz->burningDamage, level) / 10),
                                    .duration = fitz->GetPerkBoostForLevel(FitzPerks::BurningGrenades, level),
                                    .radisuPart = fitz->burningRadiusFract});
}
}  // namespace

InterestItem GrenadeConfig::UseGadget(Frame& f, Hero& hero, int8_t quality) const {
  GadgetConfigBase::UseGadget(f, hero, quality);
  const RuntimeConfig& config = f.Config();
  auto damage = uint16_t(config.grenadeCommonDamage * (100 + hero.entry().grenadeDamageBoost()) / 100);
  damage = f.ApplyDamageBoost(damage, DamageType::Explosion, EntityTypes::Grenade, hero.player, hero.owner,
                              DamageSourceType::Gadget);
  Fixed area = hero.BoostGrenadeArea(config.grenadeCommonExplode), fuse = config.grenadeExplodeAfter;
  if (auto* bob = assetOf<HeroConfigs>(f).playedBy<BigBobConfig>(hero.player)) {
    area *= bob->GetPerkBoostOr1(hero.perks(), BigBobPerks::GadgetGrenadeBigger);
    fuse *= bob->GetPerkBoostOr1(hero.perks(), BigBobPerks::GadgetGrenadeFaster);
  }
  EntityRef grenade = GrenadeCreator::ThrowGrenade(f,
                                                   {.owner = hero.owner,
                                                    .source = hero.character,
                                                    .position = hero.transform.Position,
                                                    .h = hero.vertical.Position,
                                                    .radius = area,
                                                    .damage = uint16_t(withQuality(damage, quality)),
                                                    .type = GrenadeType::Gadget},
                                                   fuse);
  GadgetHelpers::slowWhoIsHurt(f, hero, grenade);
  GadgetHelpers::mayPoison(f, hero, grenade, SmokePerks::PoisonousGrenades);
  mayBurn(f, hero, grenade);
  f.remove<GrenadeAimer>(hero.character);
  return {};
}

bool GrenadeConfig::BotCanGadget(Frame& f, const BotView& bot) const {
  const GrenadeAimer* aimer = f.get<GrenadeAimer>(bot.character);
  return aimer && aimer->grenadeAimed;
}

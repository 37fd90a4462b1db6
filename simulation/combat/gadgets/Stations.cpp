/*
 * Carries out the gadgets that stay where they are set up, and decides when bots use them. Each
 * UseGadget runs the base class first and then leaves the spawning to AbilityController; only the
 * turret works out its own numbers here and gets more components and hooks afterwards. The bot
 * checks read the BotView and, where needed, components of the bot's character.
 */
#include "simulation/combat/gadgets/Stations.h"

#include "simulation/combat/AbilityController.h"
#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/Summons.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/RuntimeConfig.h"

namespace {
// A pole helps only those who stay near it. A bot that fires a minigun walks towards the enemy, so it sets up no pole.
bool firesMinigun(const Frame& f, EntityRef character) {
  // A character without an ability manager counts as one that fires no minigun.
  const PlayerAbilityManager* manager = f.get<PlayerAbilityManager>(character);
  return manager && manager->HaveActive(PlayerAbility::Minigun);
}
}  // namespace

InterestItem HealingPoleConfig::UseGadget(Frame& f, Hero& hero, int8_t quality) const {
  GadgetConfigBase::UseGadget(f, hero, quality);
  return AbilityController::SpawnHealingpole(f, hero, quality);
}

bool HealingPoleConfig::BotCanGadget(Frame& f, const BotView& bot) const {
  if (firesMinigun(f, bot.character)) return false;
  // Doubling hp avoids the rounding of a halved maxHP. With maxHP 1000, a bot at 500 sets up the
  // pole in any case; at 501 it needs a friend near and no crowd of enemies.
  return 2 * bot.live.hp <= bot.live.maxHP || (bot.isFriendlyNear && !bot.bot.multipleEnemiesNearby());
}

bool HealingPoleConfig::BotCheckGadgetAwareness(Frame& f, EntityRef gadget, PlayerBot& bot,
                                                const LiveData& botLive) const {
  GadgetHelpers::beDrawnTo(f, gadget, EntityTypes::HealingPole, bot, botLive);
  // The pull towards the pole is all that happens here. The result stays false, whereas the turret
  // hands back what isScared says.
  return false;
}

InterestItem InvisibilityPoleConfig::UseGadget(Frame& f, Hero& hero, int8_t quality) const {
  GadgetConfigBase::UseGadget(f, hero, quality);
  return AbilityController::SpawnInvisibilityPole(f, hero, quality);
}

bool InvisibilityPoleConfig::BotCanGadget(Frame& f, const BotView& bot) const {
  if (firesMinigun(f, bot.character)) return false;
  // The friend counts the other way round than for the healing pole: without a target near, this
  // pole needs a friend and several enemies.
  return bot.isTargetableNear || (bot.isFriendlyNear && bot.bot.multipleEnemiesNearby());
}

bool InvisibilityPoleConfig::BotCheckGadgetAwareness(Frame& f, EntityRef gadget, PlayerBot& bot,
                                                     const LiveData& botLive) const {
  GadgetHelpers::beDrawnTo(f, gadget, EntityTypes::InvisibilityPole, bot, botLive);
  return false;
}

InterestItem BulletShieldConfig::UseGadget(Frame& f, Hero& hero, int8_t quality) const {
  GadgetConfigBase::UseGadget(f, hero, quality);
  return AbilityController::SpawnBulletShield(f, hero, quality);
}

bool BulletShieldConfig::BotCanGadget(Frame& f, const BotView& bot) const {
  const Shooter* shooter = f.get<Shooter>(bot.character);
  // A bot with a Shooter must be shooting as well; one without a Shooter needs only the target.
  return bot.isTargetableNear && (!shooter || shooter->shooting());
}

InterestItem TurretConfig::UseGadget(Frame& f, Hero& hero, int8_t quality) const {
  GadgetConfigBase::UseGadget(f, hero, quality);
  const RuntimeConfig& config = f.Config();
  const HeroConfigBase& heroConfig = assetOf<HeroConfigs>(f).GetHeroConfig(hero.player);
  auto damage = uint16_t((100 + hero.entry().turretDamageBoost()) * config.turretDamage / 100);
  // The general damage boost goes in before quality and the TurretDeadly booster, so those two
  // scale the boosted value.
  damage = f.ApplyDamageBoost(damage, DamageType::Bullet, EntityTypes::Turret, hero.player, hero.owner,
                              DamageSourceType::Gadget);
  Fixed deadly = assetOf<BoosterConfigs>(f).GetForPlayer(BoosterType::TurretDeadly, hero.player)[0];

  InterestItem made =
      AbilityController::SpawnTurret(f, hero,
                                     {.attack = "Resources/DB/GameItems/turret-attack",
                                      .damage = uint16_t((withQuality(damage, quality) * (100 + deadly) / 100).floor()),
                                      .shootRange = config.turretRange,
                                      .timeToShoot = config.turretTimeToShoot,
                                      .hp = uint16_t(config.turretMaxHp * (100 + hero.entry().turretHpBoost()) / 100),
                                      .pool = PooledItem::IngameTurret,
                                      .dieFrame = f.In(heroConfig.gadgetLife(hero.perks(), config.turretCommonLive)),
                                      .originType = sourceCode::of(GadgetType::Turret),
                                      .weaponIndex = WeaponDefinition::TURRET_GADGET_INDEX});
  // SpawnTurret gets the quality only as part of the damage, so type and quality are stored on the
  // entity here, before onGadget receives it.
  f.add<GadgetIngameItem>(made.entity, {gadgetType, quality});
  heroConfig.onGadget(f, hero, gadgetType, made.entity);
  GadgetHelpers::slowWhoIsHurt(f, hero, made.entity);
  return made;
}

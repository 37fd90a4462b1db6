#pragma once
// Breach fires a salvo of rockets at where most enemies stand.

#include "simulation/combat/GrenadeCreator.h"
#include "simulation/combat/Healing.h"
#include "simulation/model/AreaComponents.h"

class BreachConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::RocketBarrage;

  uint16_t rocketCount = 0;
  uint16_t rocketDamage = 0;
  Fixed explosionRadius;
  Fixed aimRadius;
  Fixed launchDelay;                // seconds from one rocket to the next
  Fixed rocketFlyTime;              // speed at which they rise
  Fixed passiveSpeedTime;           // seconds
  uint16_t passiveSpeedStacks = 0;  // only so many rockets make him faster
  std::vector<uint16_t> scorchedEarthDamageByPerkLevel;
  std::vector<Fixed> scorchedEarthRadiusByPerkLevel;
  std::vector<uint16_t> doubleTapDamageByPerkLevel;
  std::vector<Fixed> kevlarKickstartTimerByPerkLevel;  // seconds

  // A second rocket within a moment hurts more.
  uint16_t DoubleTapPerkCheck(Frame& f, PlayerRef source, EntityRef target, uint16_t damage) const {
    const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(source);
    int level = player ? player->perks.HavePerk(BreachPerks::DoubleTap) : 0;
    if (level == 0) return damage;
    auto& mark = f.add<RocketBarrageMark>(target);
    bool isSecond = f.Number < mark.endFrame;
    mark.endFrame = f.In(GetPerkBoostForLevel(BreachPerks::DoubleTap, level));
    return isSecond ? uint16_t(std::min(damage + forLevel(doubleTapDamageByPerkLevel, level), 0xffff)) : damage;
  }

  // Good hits make him faster and give him armour.
  void OnBreachRocketHitEnemy(Frame& f, const Grenade& grenade, const FlyingRocket* rocket) const {
    const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(grenade.myOwner);
    if (!player) return;
    if (rocket && rocket->rocketNumber <= passiveSpeedStacks && player->passiveAbilityBoost > 0)
      SpeedUp::AddSpeedup(f, grenade.sourceEntity, uint8_t(player->passiveAbilityBoost.floor()),
                          (passiveSpeedTime * f.UpdateRate()).round(), SpeedUpSource::BreachPerk);
    if (int kevlar = GetPerkBoost(player->perks, BreachPerks::MomentumArmor).floor(); kevlar > 0)
      AddKevlar(f, {.who = grenade.sourceEntity,
                    .amount = uint16_t(kevlar),
                    .source = HealType::None,
                    .origin = grenade.myOwner,
                    .spot = MiddleOf(f, grenade.sourceEntity)});
  }

  // Each rocket leaves a burning spot.
  void OnBreachRocketExplodedScorchedEarth(Frame& f, const Grenade& grenade, const Transform2D& transform,
                                           const TransformVertical& vertical,
                                           const PlayerAbilityManager& manager) const {
    const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(grenade.myOwner);
    int level = player ? player->perks.HavePerk(BreachPerks::ScorchedEarth) : 0;
    if (level == 0) return;
    int32_t duration = f.Frames(GetPerkBoostForLevel(BreachPerks::ScorchedEarth, level));
    EntityRef spot =
        GrenadeCreator::DamageAreaEntitySpawner(f, transform.Position, vertical, grenade.myOwner, f.Number + duration);
    auto& path = f.add<DamagePathSpawner>(
        spot, {.damageOriginCode = 100,
               .damageType = DamageType::Burning,
               .damage = uint16_t(manager.damageBoost * forLevel(scorchedEarthDamageByPerkLevel, level) / 1000),
               .pathDuration = duration});
    path.modeData.time() = {
        .spawnEvery = 9999, .spawnFrame = f.Number + 1, .radius = forLevel(scorchedEarthRadiusByPerkLevel, level)};
  }
};

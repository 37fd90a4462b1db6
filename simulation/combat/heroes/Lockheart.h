#pragma once
// Lockheart runs, and the ground burns behind her.

#include "simulation/combat/HeroConfig.h"
#include "simulation/model/AreaComponents.h"

class LockheartConfig final : public HeroConfigWithDuration {
 public:
  static constexpr auto ABILITY = PlayerAbility::SpeedUp;

  Fixed speedMult;
  Fixed trackingPathDuration;                 // perk Tracking: seconds
  std::vector<Fixed> prolongedDurationLimit;  // perk KillProlong: seconds, by its level
  FIELDS(speedMult, trackingPathDuration, prolongedDurationLimit)

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    HeroConfigBase::DoAbility(f, hero);
    if (Fixed damage = GetPerkBoost(hero.perks(), LockheartPerks::Tracking); damage > 0) {
      auto& trail = f.add<DamagePathSpawner>(hero.character, {.damageOriginCode = sourceCode::TRAIL,
                                                              .damageType = DamageType::Burning,
                                                              .damage = hero.BoostDamageTick(damage),
                                                              .pathDuration = f.Frames(trackingPathDuration)});
      trail.modeData.distance() = {.lastH = hero.vertical.Position, .lastPos = hero.transform.Position};
    }
    hero.PlaySound(f, CommonSounds::SpeedUpStarted);
    return {};
  }

  void StopAbility(Frame& f, Hero& hero) const override {
    f.remove<DamageReduction>(hero.character);
    f.remove<DamagePathSpawner>(hero.character);
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override { return 2 * bot.strength() < bot.live.maxHP; }
  bool CanHeroBossAbility(Frame& f, EntityRef boss) const override { return IsBossTargetWithin(f, boss, 30); }
};

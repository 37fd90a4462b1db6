#pragma once
// Jenn lets it rain: a few volleys of many bullets. Her ability's duration counts volleys, not seconds.

#include "simulation/combat/HeroConfig.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/model/FixedAsset.h"

class JennConfig final : public HeroConfigBase {
 public:
  static constexpr auto ABILITY = PlayerAbility::MakeItRain;

  uint8_t defaultNumOfVolleys = 0;
  uint8_t defaultNumOfBullets = 0;                     // in a volley
  std::vector<Fixed> slowDurationByPerkLevel;          // perk CripplingBullets: seconds
  std::vector<uint8_t> missingHpToSpeedUpByPerkLevel;  // perk AdrenalineRush: percent
  FIELDS(defaultNumOfVolleys, defaultNumOfBullets, slowDurationByPerkLevel, missingHpToSpeedUpByPerkLevel)

  Fixed GetAbilityDuration(const HeroPerks& perks) const override {
    return int(GetValueOrDefault(perks, JennPerks::RapidFire, defaultNumOfVolleys));
  }

  InterestItem DoAbility(Frame& f, Hero& hero) const override {
    if (auto* shooter = f.get<Shooter>(hero.character))
      shooter->ToFire = assetOf<WeaponDefinition>(f).GetAbilityMakeItRainWeapon().toFirstShoot;
    return HeroConfigBase::DoAbility(f, hero);
  }

  bool BotCanAbility(Frame&, const BotView& bot) const override { return bot.isReallyNear; }
};

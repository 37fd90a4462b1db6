#pragma once
// All heroes: heroes.of<BigBobConfig>() is one of them, heroes.GetHeroConfig(player) the one that somebody plays.

#include "simulation/combat/HeroConfig.h"

class HeroConfigs : public Asset {
 public:
  static constexpr AssetRef ID{102};
  static constexpr int HEROES = memberCount<PlayerAbility>();
  using All = std::array<std::unique_ptr<HeroConfigBase>, HEROES>;  // by PlayerAbility; each is of its hero's own class

  All allConfigs, bossConfigs;  // bossConfigs: for the hero who is a match's hero boss

  HeroConfigs();
  ~HeroConfigs() override;
  void Serialize(FrameSerializer& s);

  template <class Config> const Config& of(bool boss = false) const {
    return static_cast<const Config&>(*(boss ? bossConfigs : allConfigs)[size_t(Config::ABILITY)]);
  }
  const HeroConfigBase& GetHeroConfig(const RuntimePlayer& player) const;
  const HeroConfigBase& GetHeroConfig(const RuntimePlayer* player) const;  // for null: an empty config
  // The hero's config when the player plays him, else null.
  template <class Config> const Config* playedBy(const RuntimePlayer* player) const {
    return player && player->playerAbility == Config::ABILITY ? &of<Config>(player->isHeroBoss) : nullptr;
  }

  Fixed GetAbilityCooldown(PlayerAbility ability) const { return config(ability).abilityCooldown; }
  Fixed GetPlayerAbilityDuration(PlayerAbility ability, const HeroPerks& perks) const {
    return config(ability).GetAbilityDuration(perks);
  }

 private:
  const HeroConfigBase& config(PlayerAbility ability) const { return *allConfigs[size_t(ability) % HEROES]; }
};

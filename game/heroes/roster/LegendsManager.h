#pragma once
// The roster: all heroes with what the player has made of them, and how one becomes the entry of a match.

#include "framework/content/tables/HeroTables.h"
#include "game/heroes/roster/BoostersManager.h"
#include "game/heroes/roster/WeaponTypeManager.h"

// The hero as a boss that comes into the matches of others.
struct HeroBossPreset {
  std::string weaponId;
  uint8_t skinVariant = 0;
  std::vector<std::string> boosters;
};

// A hero of the player.
struct PlayerLegend {
  PlayerAbility ability{};
  std::string definitionName;
  HeroesRow config;
  HeroDataRaw raw;
  HeroPath heroPathDefinition, bossPathDefinition;
  std::vector<Fixed> passiveBoosts;  // by the number of passive nodes that are unlocked
  HeroBossPreset bossPreset;

  int level() const { return raw.level; }
  bool isOwned() const { return raw.level > 0; }
  bool isBaseHero() const { return config.Unlocked > 0; }
  uint8_t selectedVariantIndex() const { return uint8_t(std::max(raw.selected, 0)); }
  Fixed passiveBoost(int passives) const;  // beyond the table its last value holds
};

class LegendsManager {
 public:
  LegendsManager(ConfigurationsModule& tables, const WeaponTypeManager& weapons, const HeroesDataRaw& player);

  std::vector<PlayerLegend> legends;                  // by PlayerAbility
  std::vector<const PlayerLegend*> availableLegends;  // in the order of the table
  const PlayerLegend* selected = nullptr;             // for battle

  const PlayerLegend& GetPlayerLegend(PlayerAbility ability) const { return legends[size_t(ability) % legends.size()]; }
  const PlayerLegend* GetPlayerLegend(std::string_view legendId) const;

  // The player's own entry. Looks, boosters and gear come from their own services.
  RuntimePlayer GetRuntimeData(const PlayerLegend& legend, std::string playerId, std::string playerName, uint8_t teamId,
                               uint8_t inTeamIndex, ShootingVariant shooting) const;

  // A hero for a bot, by how often bots play him. Before the player has some battles behind him only base heroes come.
  PlayerAbility GetRandomLegend(bool isOverlimit, RandomSession& random) const;
  // A bot's entry. `playerHero`: it has all that the player's hero has. maxBoosterCounts: slots by BoosterStyleType.
  RuntimePlayer CreatPlayerForBot(const BotForGame& bot, const BotDifficultyEngine& difficulty, bool isFtue,
                                  ShootingVariant shooting, bool playerHero, std::array<int, 3>& maxBoosterCounts,
                                  RandomSession& random) const;
  uint16_t GetWeaponForBot(const PlayerLegend& legend, const BotDifficultyEngine& bot, bool isFtue,
                           RandomSession& random) const;

 private:
  const WeaponTypeManager& m_Weapons;
};

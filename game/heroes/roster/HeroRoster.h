#pragma once
// The roster: all heroes as the tables describe them, and how a hero becomes a player's entry in a match. What a player
// has made of a hero stands in the player's record: functions that need both take the HeroKind and the HeroDataRaw.

#include "framework/content/tables/HeroTables.h"
#include "game/heroes/roster/BoosterCatalogue.h"
#include "game/heroes/roster/WeaponCatalogue.h"

// How a hero is equipped when he comes into a match as a boss.
struct HeroBossPreset {
  std::string weaponId;
  uint8_t skinVariant = 0;
  std::vector<std::string> boosters;
};

struct HeroKind {
  PlayerAbility ability{};
  std::string definitionName;
  HeroesRow config;
  HeroPath heroPathDefinition, bossPathDefinition;
  std::vector<Fixed> passiveBoosts;  // by the number of passive nodes that are unlocked
  HeroBossPreset bossPreset;

  bool isBaseHero() const { return config.Unlocked > 0; }
  Fixed passiveBoost(int passives) const;  // for more nodes than the table has: its last value
};

struct HeroDataRaw;
struct HeroesDataRaw;

class HeroRoster {
 public:
  HeroRoster(ConfigurationsModule& tables, const WeaponCatalogue& weapons);

  std::array<HeroKind, memberCount<PlayerAbility>()> kinds;  // by PlayerAbility
  std::vector<PlayerAbility> available;                      // the heroes in the game, in the order of the table

  const HeroKind& kind(PlayerAbility ability) const { return kinds[size_t(ability) % kinds.size()]; }
  const HeroKind* find(std::string_view heroId) const;

  // Completes a player's record: each hero has an entry and a weapon then, and one hero is selected.
  void complete(HeroesDataRaw& player) const;

  // The player's entry in a match: the hero with his skin, weapon and upgrades. The caller must add boosters and gear,
  // and what else others see of the player: trail, drop pod, icon, title and flag.
  RuntimePlayer GetRuntimeData(const HeroKind& hero, const HeroDataRaw& raw, std::string playerId,
                               std::string playerName, uint8_t teamId, uint8_t inTeamIndex,
                               ShootingVariant shooting) const;

  // Draws a hero for a bot, by the heroes' weights in the table. isOverlimit: the player has played enough battles; if
  // it is false, only base heroes are drawn.
  PlayerAbility GetRandomLegend(bool isOverlimit, RandomSession& random) const;
  // Makes a bot's entry in a match. If `playerHero` isn't null, the bot gets the upgrades and the weapon of this
  // record. Otherwise both are random, and maxBoosterCounts is set to the bot's number of booster slots, by
  // BoosterStyleType.
  RuntimePlayer CreatPlayerForBot(const BotForGame& bot, const BotDifficultyEngine& difficulty, bool isFtue,
                                  ShootingVariant shooting, const HeroDataRaw* playerHero,
                                  std::array<int, 3>& maxBoosterCounts, RandomSession& random) const;
  uint16_t GetWeaponForBot(const HeroKind& hero, const BotDifficultyEngine& bot, bool isFtue,
                           RandomSession& random) const;

 private:
  const WeaponCatalogue* m_Weapons;
};

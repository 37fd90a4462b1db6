#pragma once
// Boosters: which heroes can have them, which ones a player has equipped, and what they bring into a match.

#include <map>

#include "framework/content/ConfigurationsModule.h"
#include "game/heroes/roster/BotForGame.h"
#include "game/heroes/roster/HeroPath.h"

// What the game server knows of a player's boosters.
struct BoosterDeckDataRaw {
  std::map<std::string, std::map<std::string, int32_t>> owned;  // tier by hero and booster
  std::map<std::string, std::vector<std::string>> equipped;     // by hero: the booster in each slot; empty: none
  bool unlocked = false;

  int32_t GetBoosterTier(const std::string& heroId, const std::string& fullId) const;  // 0: not owned
  static BoosterDeckDataRaw fromJson(std::string_view text);
  std::string ToJson() const;
};

struct BoosterBase {
  std::string fullId;  // such as MedkitBoost or StartWithWeaponUpgrade-damage
  BoosterType boosterType{};
  uint8_t variant = 0;
  BoosterStyleType styleType{};  // offensive or defensive
  int32_t rarity = 0;
  std::vector<std::string> heroes;  // who can have it
};

class BoosterCatalogue {
 public:
  static constexpr int BOOSTER_TIER_MAX = 5;

  explicit BoosterCatalogue(ConfigurationsModule& tables);

  std::vector<BoosterBase> allBoosters;  // in the order of the table
  int maxBoosterTierInSeasonPart = BOOSTER_TIER_MAX;

  const BoosterBase* find(std::string_view fullId) const;
  static std::string CreateBoosterFullId(BoosterType type, uint8_t variant);

  void FillBoostersForPlayer(RuntimePlayer& player, const BoosterDeckDataRaw& deck, const std::string& heroId) const;
  void FillBoostersForHeroBoss(RuntimePlayer& boss, const std::vector<std::string>& boosters, int limit) const;
  // Fills the bot's booster slots with random boosters. maxTypeCounts: the number of slots, by BoosterStyleType.
  // bot.boosterCount limits how many boosters of each rarity are drawn.
  void GenerateRandomBoosters(const BotDifficultyEngine& bot, RuntimePlayer& player, const std::string& heroId,
                              const std::array<int, 3>& maxTypeCounts, RandomSession& random) const;
};

inline constexpr std::string_view WEAPON_UPGRADE_SHORT_NAMES[] = {"aim", "mag", "rof", "damage"};  // by WeaponUpgrade
uint8_t WeaponUpgradeFromString(std::string_view name);  // an unknown name gives aim

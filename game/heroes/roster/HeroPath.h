#pragma once
// A hero's upgrade path. It consists of levels, a level of rows, and a row of up to three nodes. What the player has
// unlocked counts in his matches. Heroes who come as bosses have such a path, too.

#include <array>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "framework/content/Cost.h"
#include "simulation/model/RuntimePlayer.h"

struct HeroPathDataRaw;

ENUM(GadgetUpgrades, uint8_t, medkitBoost, kevlarBoost, turretHpBoost, turretDamageBoost, trapsDamageBoost,
     mineDamageBoost, grenadeDamageBoost, spiderlingHpBoost, spiderlingDamageBoost, stationsHpBoost,
     healingStationHealBoost, doubleWeaponUpgrade)
ENUM(BoosterStyleType, uint8_t, Offensive, Defensive, Any)

struct HeroUpgradeGadget {
  GadgetUpgrades upgradeType{};
  uint16_t value = 0;  // percent
};
struct HeroUpgradePerkActive {
  std::string perk;
  uint8_t perkCode = 0;  // its number among the hero's perks
};
struct HeroUpgradePerkPassive {};  // one more step of the passive ability
struct HeroUpgradeBoosterSlot {
  BoosterStyleType type{};
};
struct HeroUpgradeWeapon {};

struct HeroUpgradeNode {
  QV::Server::Cost cost;
  std::variant<HeroUpgradeGadget, HeroUpgradePerkActive, HeroUpgradePerkPassive, HeroUpgradeBoosterSlot,
               HeroUpgradeWeapon>
      kind;

  template <class Kind> const Kind* as() const { return std::get_if<Kind>(&kind); }
  void AddToPlayerData(RuntimePlayer& player) const;
};

// How many passive nodes and booster slots were unlocked.
struct PathCounts {
  int passives = 0;
  std::array<int, 3> boosterSlots{};  // by BoosterStyleType
  int allBoosterSlots() const { return boosterSlots[0] + boosterSlots[1] + boosterSlots[2]; }
};

class HeroPath {
 public:
  using Row = std::array<std::optional<HeroUpgradeNode>, 3>;  // main, left, right
  std::vector<std::vector<Row>> levels;

  // Mistakes are reported with `place` in front; nodes with mistakes are left out.
  static HeroPath fromJson(std::string_view text, PlayerAbility hero, const std::string& place);

  const HeroUpgradeNode* GetNode(int level, int row, int node) const;
  template <class Visit> void eachNode(Visit visit) const {  // visit(level, row, node's place in it, node)
    for (size_t level = 0; level < levels.size(); level++)
      for (size_t row = 0; row < levels[level].size(); row++)
        for (size_t i = 0; i < levels[level][row].size(); i++)
          if (const auto& node = levels[level][row][i]) visit(int(level) + 1, int(row), int(i), *node);
  }
  int GetTotalUpgrades() const;
  int weaponTierAt(int level) const;  // how many nodes for weapons the path has up to that level
  // Adds what the player has unlocked.
  PathCounts FillRuntimeData(RuntimePlayer& player, const HeroPathDataRaw& unlocked) const;
  // Adds all nodes up to the boss's level.
  PathCounts FillHeroBossRuntime(RuntimePlayer& boss) const;
  // Adds what a player whose hero has the bot's level could have unlocked. The current level is never complete, and
  // side nodes are a matter of luck.
  PathCounts FillBotRuntime(RuntimePlayer& bot, RandomSession& random) const;

 private:
  static void add(const HeroUpgradeNode& node, RuntimePlayer& player, PathCounts& counts);
};

// The names of a hero's perks; a perk's number is its index here.
std::vector<std::string_view> perkNames(PlayerAbility hero);

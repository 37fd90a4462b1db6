#pragma once
// All upgrades that make heroes stronger, and what each of them is worth alone. To measure that, bots play three
// against three with the same heroes, and only one side has the upgrade. Nobody has any other upgrade.
//
//   const Upgrades upgrades("content");
//   for (const Upgrade& upgrade : upgrades.all) upgrades.worthOf(upgrade, {.repeat = 200}).share();

#include <functional>
#include <string>
#include <vector>

#include "framework/content/ConfigurationsModule.h"
#include "game/heroes/roster/HeroRoster.h"

struct Upgrade {
  std::string name;                          // Vampirism, RubberDuck, Sarah.HideingDrone, Sarah.passive
  std::vector<PlayerAbility> heroes;         // heroes who can have it, each named by his ability
  std::function<void(RuntimePlayer&)> give;  // gives it to a player, at its highest level
};

struct UpgradeTrial {
  std::string mode = "Teambattle";   // a mode with two sides
  int wearers = 3;                   // heroes of a side who have it
  const Upgrade* against = nullptr;  // what the other side has instead
  int repeat = 100;                  // seeds; each is played twice, so that both sides have the upgrade once
  int seed = 1;
};

struct UpgradeWorth {
  int wins = 0, decided = 0;  // matches that the side with the upgrade won; matches that weren't draws
  int changed = 0, all = 0;   // matches that went differently because of the upgrade; all matches

  double share() const { return decided ? double(wins) / decided : 0.5; }
  double error() const;  // the standard error of share()
};

class Upgrades {
 public:
  explicit Upgrades(const std::string& content);
  std::vector<Upgrade> all;
  // Throws std::runtime_error if the trial's mode hasn't two sides.
  UpgradeWorth worthOf(const Upgrade& upgrade, const UpgradeTrial& trial) const;

 private:
  struct Course {
    int ticks = 0;
    std::optional<int> winner;
    bool operator==(const Course&) const = default;
  };
  void addBoosters(ConfigurationsModule& tables, const HeroRoster& roster);
  void addGear(ConfigurationsModule& tables, const HeroRoster& roster);
  void addPath(const HeroKind& hero);
  Course play(const Upgrade* upgrade, int side, const UpgradeTrial& trial, int seed,
              const std::vector<PlayerAbility>& heroes) const;

  std::string m_Content;
  std::array<Fixed, memberCount<PlayerAbility>()> m_Passives{};  // strength of passive abilities without upgrades
};

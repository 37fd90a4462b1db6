#pragma once
// The numbers in the texts of abilities and perks. They are computed from the tables that matches use, as
// content/Definitions/Presets/Heroes.numbers says.

#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

class HeroNumbers {
 public:
  explicit HeroNumbers(ConfigurationsModule& tables) : m_Tables(tables) {}

  // of: "Ability", "Passive" or a perk. step: index into values that are lists; beyond a list's end, its last value
  // counts.
  std::vector<double> get(const std::string& heroId, const std::string& of, int step) const;

 private:
  double value(const std::string& heroId, std::string_view name, int step) const;
  double compute(const std::string& heroId, std::string_view formula, int step) const;
  ConfigurationsModule& m_Tables;
};

}  // namespace QV::Meta

#pragma once
#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

struct HeroTextCheck {
  std::vector<std::string> mistakes;  // missing texts and sprites, and texts with a placeholder but no number for it
  std::string sheet;                  // all texts of heroes and boosters with their numbers, to be read by a person
};
HeroTextCheck checkHeroTexts(ConfigurationsModule& tables);

}  // namespace QV::Meta

#pragma once
#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::Meta {

struct HeroTextCheck {
  std::vector<std::string> mistakes;  // each text or sprite that is missing, and each text that lacks a number
  std::string sheet;                  // all texts of heroes and boosters with their numbers, to be read by a person
};
HeroTextCheck checkHeroTexts(ConfigurationsModule& tables);

}  // namespace QV::Meta

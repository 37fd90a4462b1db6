#pragma once
#include <string>
#include <vector>

class ConfigurationsModule;

namespace QV::DataPresets {

// Signs of battle effects for a drum that spins until it stops at the match's own: seven, drawn anew for each match.
class BattleModifierIcons {
 public:
  void PrepareRandom(ConfigurationsModule& tables);
  std::string GetRandom();  // the next one: a sprite; empty without any

 private:
  std::vector<std::string> m_RandomPreloaded;
  size_t m_RandomCounter = 0;
};

}  // namespace QV::DataPresets

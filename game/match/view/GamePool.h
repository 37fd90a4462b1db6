#pragma once
#include "engine/core/Task.h"
#include "framework/basics/TemplatePools.h"

namespace QV::Game {

// The pools of everything in a match that comes and goes: views, effects, signs.
class GamePool : public Corvane::Core::TemplatePools {
 public:
  // Makes some of each kind before a match begins, for a few milliseconds of each frame: so no file is read in the
  // midst of a fight.
  engine::Task<> warmUp();
  FIELDS(m_Many)

 private:
  std::vector<std::string> m_Many;  // templates of which a fight needs more than of others
};

}  // namespace QV::Game

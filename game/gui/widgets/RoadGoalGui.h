#pragma once
#include "framework/gui/WindowKit.h"
#include "game/progression/TrophyRoadManager.h"

namespace QV::Gui {

// How far the player is from what a step of the trophy road opens: `UntilOpen road-goal`, m_UntilOpen->show(level)
class RoadGoalGui : public GUIElement {
 public:
  NEEDS(m_Road)
  void show(int level);  // no such level: it isn't there
  FIELDS(m_Trophies)

 private:
  OptionalRef<Meta::TrophyRoadManager> m_Road;
  Ref<Label> m_Trophies;
};

}  // namespace QV::Gui

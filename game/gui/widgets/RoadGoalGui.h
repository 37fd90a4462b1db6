#pragma once
#include "framework/gui/WindowKit.h"
#include "game/progression/TrophyRoadManager.h"

namespace QV::Gui {

// How far the player is from what a step of the trophy road opens: `UntilOpen road-goal`, m_UntilOpen->show(level)
//
// Once he is there it waits on the road, and this is a button that leads to it.
class RoadGoalGui : public GUIElement {
 public:
  NEEDS(m_Road)
  void show(int level);  // no such level: it isn't there
  void openRoad();
  FIELDS(m_Way, m_Trophies, m_ToRoad)

 private:
  OptionalRef<Meta::TrophyRoadManager> m_Road;
  int m_Level = -1;
  Ref<Bar> m_Way;
  Ref<Label> m_Trophies;
  Ref<Object> m_ToRoad;
};

}  // namespace QV::Gui

#pragma once
#include "framework/gui/WindowKit.h"
#include "game/progression/TrophyRoadManager.h"

namespace QV::Gui {

// How far the player is from what a step of the trophy road opens. In a template: `UntilOpen road-goal`
//
// Once the player has the trophies, the reward waits on the road, and a button leads there.
class RoadGoalGui : public GUIElement {
 public:
  NEEDS(m_Road)
  void show(int level);  // without such a level, nothing is seen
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

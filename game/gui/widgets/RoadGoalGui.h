#pragma once
#include "framework/gui/WindowKit.h"
#include "game/progression/TrophyRoadManager.h"

namespace QV::Gui {

// The player's progress towards a level of the trophy road: a bar, and a text such as "120 / 300". In a template,
// `UntilOpen road-goal` adds one that is named UntilOpen.
//
// Once the player has the trophies, the reward waits on the road, and a button leads there.
class RoadGoalGui : public GUIElement {
 public:
  NEEDS(m_Road)
  void show(int level);  // hidden if the road has no such level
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

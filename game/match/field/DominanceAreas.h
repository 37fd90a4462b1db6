#pragma once
// The places that teams fight for: each is a circle on the ground, in the colour of the team that holds it.

#include "engine/effects/GroundSprite.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/view/GameResourceManager.h"

namespace QV::Game {

class DominanceArea : public engine::Component {
 public:
  void setRadius(float radius);
  void setColor(engine::Color color);  // flashes if it is a new colour
  void onFrame() override;
  FIELDS(m_Ground, m_Circle, m_Turning)

 private:
  engine::Ref<engine::GroundSprite> m_Ground, m_Circle, m_Turning;
  engine::Color m_Color{0, 0, 0, 0};
  double m_ChangeTime = 0;  // seconds
};

class DominanceAreas : public engine::Component {
 public:
  NEEDS(m_Resources)
  void Construct(SimGuiUpdater& gui) { gui.Register(*this, &DominanceAreas::OnUpdateGame); }

 private:
  void OnUpdateGame(const MatchView& match);
  std::vector<engine::Ref<DominanceArea>> m_Areas;  // in the map's order
  engine::Ref<GameResourceManager> m_Resources;
};

}  // namespace QV::Game

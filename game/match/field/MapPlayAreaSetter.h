#pragma once
// Shows the play zone on the ground: red outside it, a line at its edge, a thin line where the next zone will be, and
// arrows to that zone for a player who is far from it.

#include "engine/effects/GroundSprite.h"
#include "engine/effects/Particles.h"
#include "framework/events/EventAggregator.h"
#include "game/match/field/GroundWay.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/view/PlayerCamera.h"

namespace QV::Game {

class MapPlayAreaSetter : public engine::Component {
 public:
  NEEDS(m_PlayerCamera, m_EventAggregator)
  void Constructor(SimGuiUpdater& gui);
  FIELDS(m_Next, m_Rim, m_ToCircleIndicator, m_ToCrateIndicator)

 private:
  void OnUpdateGame(const MatchView& match);
  void UpdateReducing(const MatchView& match, const struct ReducingData& zone);
  void UpdateParticles(engine::Vector3 center, float radius);
  engine::Color arrowColor(const MatchView& match, const ReducingData& zone) const;
  void announce(const MatchView& match, const ReducingData& zone);
  void pointToCrate(const MatchView& match);
  // Shows arrows from the hero towards `to`, which end `spared` units before it. If `to` is nearer than `least`, it
  // shows none.
  void point(GroundWay& way, const MatchView& match, Vec2 to, float least, float spared) const;

  engine::Ref<Corvane::Core::EventAggregator> m_EventAggregator;
  engine::Ref<PlayerCamera> m_PlayerCamera;
  engine::Ref<engine::GroundSprite> m_Next;
  engine::Ref<engine::Particles> m_Rim;  // embers over the edge
  float m_Embers = 0;                    // embers that must still be made
  engine::Ref<GroundWay> m_ToCircleIndicator, m_ToCrateIndicator;
  int m_LastNotifiedFrame = 0;
};

}  // namespace QV::Game

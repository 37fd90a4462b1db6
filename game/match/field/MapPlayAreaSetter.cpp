#include "game/match/field/MapPlayAreaSetter.h"

#include "engine/core/ComponentClass.h"
#include "engine/world/Camera.h"
#include "game/flow/events/Announcements.h"
#include "game/match/hub/Units.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/WorldComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(MapPlayAreaSetter)

void MapPlayAreaSetter::Constructor(SimGuiUpdater& gui, PlayerCamera& camera,
                                    Corvane::Core::EventAggregator& eventAggregator) {
  m_PlayerCamera = &camera;
  m_EventAggregator = &eventAggregator;
  gui.Register(*this, &MapPlayAreaSetter::OnUpdateGame);
}

void MapPlayAreaSetter::OnUpdateGame(const MatchView& match) {
  const auto* zone = match.frame.Global().mapData.data.get<ReducingData>();
  m_Next->setEnabled(zone != nullptr);
  if (!zone) m_PlayerCamera->gameCamera().setSafeCircle({}, 0);
  m_ToCircleIndicator->setEnabled(false);
  m_ToCrateIndicator->setEnabled(false);
  if (zone) UpdateReducing(match, *zone);
  pointToCrate(match);
}

void MapPlayAreaSetter::UpdateReducing(const MatchView& match, const ReducingData& zone) {
  announce(match, zone);
  const float radius = std::max(real(zone.radius), 0.f), next = real(zone.nextSafeRadius);
  m_PlayerCamera->gameCamera().setSafeCircle(toWorld(zone.usedCenter), std::max(radius, 0.01f));
  m_Next->setEnabled(next > 0);
  m_Next->object().setPosition(toWorld(zone.nextCenter));
  m_Next->setSize({2 * next, 2 * next});
  // To where it will be safe; without a next circle, to where it still is.
  if (next > 0) point(*m_ToCircleIndicator, match, zone.nextCenter, next + 3, next);
  else if (radius > 2) point(*m_ToCircleIndicator, match, zone.usedCenter, radius + 3, radius);
}

void MapPlayAreaSetter::announce(const MatchView& match, const ReducingData& zone) {
  const int start = match.frame.Global().mapData.startChageFrame;
  const float seconds = float(start - match.frame.Number) / float(match.frame.UpdateRate());
  if (zone.radius <= 0 || seconds <= 4 || seconds > 5 || m_LastNotifiedFrame == start) return;
  m_LastNotifiedFrame = start;
  m_EventAggregator->Publish(Events::BattleAreaShrinkingSoonEvent{});
}

void MapPlayAreaSetter::point(GroundWay& way, const MatchView& match, Vec2 to, float least, float spared) const {
  const auto* transform = match.get<Transform2D>();
  if (!transform) return;
  const Vector3 from = toWorld(transform->Position), whole = toWorld(to) - from;
  const float distance = whole.length();
  if (distance <= least) return;
  way.setEnabled(true);
  way.setWay({from, from + whole * ((distance - spared) / distance)});
}

void MapPlayAreaSetter::pointToCrate(const MatchView& match) {
  for (auto [entity, crate, live, transform] : match.frame.each<::BonusCrate, LiveData, Transform2D>())
    if (live.hp != 0 && crate.toFallTimer < -2) return point(*m_ToCrateIndicator, match, transform.Position, 15, 7);
}

}  // namespace QV::Game

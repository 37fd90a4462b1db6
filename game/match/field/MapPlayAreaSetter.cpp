#include "game/match/field/MapPlayAreaSetter.h"

#include <numbers>

#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/world/Camera.h"
#include "framework/presets/ColorPreset.h"
#include "game/flow/events/Announcements.h"
#include "game/match/hub/Units.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(MapPlayAreaSetter)

void MapPlayAreaSetter::Constructor(SimGuiUpdater& gui) { gui.Register(*this, &MapPlayAreaSetter::OnUpdateGame); }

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
  constexpr float LINE = 0.3f;  // units: how wide the next zone's line is, however small the zone
  announce(match, zone);
  const float radius = std::max(real(zone.radius), 0.f), next = real(zone.nextSafeRadius);
  m_PlayerCamera->gameCamera().setSafeCircle(toWorld(zone.usedCenter), std::max(radius, 0.01f));
  if (radius > 2) UpdateParticles(toWorld(zone.usedCenter), radius);
  m_ToCircleIndicator->setColor(arrowColor(match, zone));
  m_Next->setEnabled(next > 0);
  m_Next->object().setPosition(toWorld(zone.nextCenter));
  m_Next->setSize({2 * next, 2 * next});
  m_Next->setEdge(LINE / std::max(next, LINE));
  // The arrows lead to the next zone, or to the present one if no other follows.
  if (next > 0) point(*m_ToCircleIndicator, match, zone.nextCenter, next + 3, next);
  else if (radius > 2) point(*m_ToCircleIndicator, match, zone.usedCenter, radius + 3, radius);
}

// Makes embers only where the player sees them.
void MapPlayAreaSetter::UpdateParticles(Vector3 center, float radius) {
  // In units. NEAR: how far the shown hero may be from the edge. EVERY: each such length of the edge makes one ember a
  // second.
  constexpr float NEAR = 22, EVERY = 0.5f;
  const Vector3 here = m_PlayerCamera->position() - center;  // m_PlayerCamera moves with the shown hero
  if (std::abs(Vector3{here.x, 0, here.z}.length() - radius) > NEAR) return;
  const float middle = std::atan2(here.x, here.z), half = std::min(NEAR / radius, std::numbers::pi_v<float>);
  m_Embers += 2 * half * radius / EVERY * Time::delta();
  for (; m_Embers >= 1; m_Embers--) {
    const float angle = middle + Random::between(-half, half);
    m_Rim->emitAt(center + Vector3{std::sin(angle), 0, std::cos(angle)} * radius, {}, 1);
  }
}

// Outside the zone, where the hero loses health, the arrows throb in red.
Color MapPlayAreaSetter::arrowColor(const MatchView& match, const ReducingData& zone) const {
  const auto& colors = Graphic::ColorPreset::get();
  const auto* transform = match.get<Transform2D>();
  if (!transform || (transform->Position - zone.usedCenter).length() <= zone.radius) return Color().withAlpha(0.75f);
  const float way = std::abs(std::remainder(float(Time::now()), 1.f)) * 2;
  return mix(colors.enemy, Color(), way);
}

void MapPlayAreaSetter::announce(const MatchView& match, const ReducingData& zone) {
  const int start = match.frame.Global().mapData.startChageFrame;
  const float seconds = float(start - match.frame.Number) / float(match.frame.updateRate());
  if (zone.radius <= 0 || seconds <= 4 || seconds > 5 || m_LastNotifiedFrame == start) return;
  m_LastNotifiedFrame = start;
  m_EventAggregator->Publish(Events::BattleAreaShrinkingSoonEvent{});
}

void MapPlayAreaSetter::point(GroundWay& way, const MatchView& match, Vec2 to, float least, float spared) const {
  const auto* transform = match.get<Transform2D>();
  const auto* vertical = match.get<TransformVertical>();
  if (!transform || !vertical) return;
  const Vec2 from = transform->Position, whole = to - from;
  const Fixed distance = whole.length();
  if (real(distance) <= least) return;
  way.setEnabled(true);
  way.setWay(straightWay(mapData(match.frame), from, vertical->Position, to - whole * (fixedFrom(spared) / distance)));
}

void MapPlayAreaSetter::pointToCrate(const MatchView& match) {
  if (match.frame.Config().gameType == GameType::Tutorial2) return;  // this lesson shows its own trail, to the coins
  for (auto [entity, crate, live, transform] : match.frame.each<::BonusCrate, LiveData, Transform2D>())
    if (live.hp != 0 && crate.toFallTimer < -2) return point(*m_ToCrateIndicator, match, transform.Position, 15, 7);
}

}  // namespace QV::Game

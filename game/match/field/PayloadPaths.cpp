/*
 * Draws a line from the payload along each of the two routes, with a marker where the route ends.
 * Each game update reads the payload's state anew and hides everything if there is none. The
 * points from FillLine() serve the line, the marker and, on the route of the team in control, the
 * arrows. Routes and teams share their numbers, 0 and 1.
 */
#include "game/match/field/PayloadPaths.h"

#include "engine/core/ComponentClass.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/WorldComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(PayloadPaths)

void PayloadPaths::Construct(SimGuiUpdater& gui) { gui.Register(*this, &PayloadPaths::OnUpdateGame); }

// If the machine is on the other route, the line leads back to the middle first.
std::vector<Vector3> PayloadPaths::FillLine(const PayloadPath& paths, const Payload& payload, Vector3 mech, int route) {
  std::vector<Vector3> points{mech};
  const auto& own = paths.paths[size_t(route)].checkpoints;
  size_t next = payload.pathPart;
  if (payload.side < 2 && payload.side != route) {
    const auto& other = paths.paths[payload.side].checkpoints;
    // Goes back over the checkpoints already passed. With pathPart 2 on the other route, the line
    // runs from the machine through other[1], other[0] and the middle to own[0].
    for (size_t i = std::min(next, other.size()); i-- > 0;) points.push_back(toWorld(other[i].position));
    points.push_back(toWorld(paths.middlePoint));
    // pathPart counted checkpoints of the other route; on this one, all are still ahead.
    next = 0;
  }
  for (; next < own.size(); next++) points.push_back(toWorld(own[next].position));
  for (Vector3& point : points) point.y = 0.1f;
  return points;
}

void PayloadPaths::OnUpdateGame(const MatchView& match) {
  const Payload* payload = nullptr;
  const Transform2D* place = nullptr;
  for (auto [entity, mech, transform] : match.frame.each<Payload, Transform2D>()) {
    payload = &mech;
    place = &transform;
  }
  for (Visible* part : std::initializer_list<Visible*>{m_ToEnemyBase.get(), m_ToMyBase.get(), m_EnemyBase.get(),
                                                       m_MyBase.get(), m_Arrows.get()})
    part->setEnabled(payload != nullptr);
  if (!payload) return;
  const auto& colors = Graphic::ColorPreset::get();
  const int team = m_PlayerCamera->GetShowedForTeam(match);
  for (int route : {0, 1}) {
    const bool isOurs = route == team;  // the player's team pushes the machine along this route, to the enemy's base
    const Gradient& inks = isOurs ? colors.payloedPathtToEnemyBase : colors.payloedPathtToMyBase;
    std::vector<Vector3> points = FillLine(mapData(match.frame).payloadPath, *payload, toWorld(place->Position), route);
    GroundSprite& base = isOurs ? *m_EnemyBase : *m_MyBase;
    // The line holds at least the machine's own place, so back() is valid even when no checkpoints
    // are left.
    base.object().setPosition(points.back());
    base.setColor(inks.at(1));
    if (payload->controlingTeam == route) {
      m_Arrows->setColor(inks.at(1));
      // Takes a copy, and must come before the points are moved into the line below.
      m_Arrows->setWay(points);
    }
    Beam& line = isOurs ? *m_ToEnemyBase : *m_ToMyBase;
    line.setColors(inks);
    line.setPoints(std::move(points));
  }
  // Must follow the loop over the parts, which has just enabled the arrows: with no team in
  // control they are hidden again.
  m_Arrows->setEnabled(payload->controlingTeam < 2);
}

}  // namespace QV::Game

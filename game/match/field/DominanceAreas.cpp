/*
 * Keeps a marker on the ground for each dominance place of a TeamDominance match. A game update
 * first creates the markers that are still lacking, then hands each one the colour of its place.
 * The marker remembers when that colour changed, and onFrame() fades its flash from there.
 */
#include "game/match/field/DominanceAreas.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "game/match/hub/Units.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/RuntimeConfig.h"

using namespace engine;

namespace QV::Game {

COMPONENT(DominanceArea)
COMPONENT(DominanceAreas)

void DominanceArea::setRadius(float radius) {
  for (GroundSprite* sprite : {m_Ground.get(), m_Circle.get()}) sprite->setSize({2 * radius, 2 * radius});
  m_Turning->setSize({1.86f * radius, 1.86f * radius});
}

void DominanceArea::setColor(Color color) {
  // Colours arrive with each game update. Without this check, m_ChangeTime would start anew each
  // time and the flash would never fade.
  if (m_Color == color) return;
  m_Color = color;
  m_ChangeTime = Time::now();
  m_Circle->setColor(color);
  m_Turning->setColor(color.withAlpha(0.5f));
}

void DominanceArea::onFrame() {
  // Falls from 1 to 0 within 0.6 seconds. After 0.3 seconds it is 0.5, so the ground's opacity is
  // 0.55 + 0.225 = 0.775.
  const float flash = clamp01(1 - float(Time::now() - m_ChangeTime) / 0.6f);
  m_Ground->setColor(mix(m_Color, Color(), 0.6f * flash).withAlpha(0.55f + 0.45f * flash));
}

void DominanceAreas::OnUpdateGame(const MatchView& match) {
  if (match.frame.Config().gameType != GameType::TeamDominance) return;
  const GameMapData& map = mapData(match.frame);
  const auto& places = map.dominancePlaces;
  for (size_t i = m_Areas.size(); i < places.size(); i++) {
    constexpr int BELOW_BRIDGES = 1;  // units; GetHeightForPosition() leaves out what begins above this height
    auto* area = m_Areas.emplace_back(Template::create<DominanceArea>(&object())).get();
    area->object().setPosition(toWorld(places[i].center, map.GetHeightForPosition(places[i].center, BELOW_BRIDGES, 0)));
    area->setRadius(real(places[i].radius));
  }
  for (size_t i = 0; i < m_Areas.size(); i++) m_Areas[i]->setColor(m_Resources->GetPlaceColor(match, i));
}

}  // namespace QV::Game

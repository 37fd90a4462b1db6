#include "game/gui/hud/parts/MatchMap.h"

#include "engine/core/ComponentClass.h"
#include "engine/interface/Image.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/WorldComponents.h"

namespace QV::Gui {

using namespace engine;

COMPONENT(MatchMap)

void MatchMap::Construct(Game::SimGuiUpdater& updater, Game::PlayerCamera& camera) {
  m_PlayerCamera = &camera;
  updater.Register(*this, &MatchMap::OnUpdateGame, 2);
}

void MatchMap::OnUpdateGame(const Game::MatchView& match) {
  m_Map->show(mapData(match.frame), m_PlayerCamera->isRotated());
  const auto* me = match.get<Transform2D>();
  m_You->setActive(me);
  if (me) {
    m_You->rect()->setAnchoredPosition(m_Map->pointOf(me->Position));
    const float turn = Game::real(me->Rotation) * 57.29578f + (m_PlayerCamera->isRotated() ? 180 : 0);
    m_You->setLocalRotation(Quaternion::degrees({0, 0, turn}));
  }
  const auto all = marks(match);
  m_Marks->show(int(all.size()), [&](int i, Object& mark) {
    const Mark& what = all[size_t(i)];
    mark.rect()->setAnchoredPosition(what.at);
    mark.rect()->setSize(Vector2{1, 1} * what.size * m_MarkScale);
    mark.get<Image>()->setColor(what.color);
  });
  showZone(match);
}

// Friends, the machine that is fought for, and the boss. Enemies are to be found.
std::vector<MatchMap::Mark> MatchMap::marks(const Game::MatchView& match) const {
  const auto& colors = Graphic::ColorPreset::get();
  std::vector<Mark> all;
  for (auto [entity, character, live, place] : match.frame.each<PlayerCharacter, LiveData, Transform2D>())
    if (entity != match.shown && live.hp > 0 && m_PlayerCamera->IsFriendly(match, live.myOwner))
      all.push_back({m_Map->pointOf(place.Position), colors.friendly, 15});
  for (auto [entity, mech, place] : match.frame.each<Payload, Transform2D>())
    all.push_back({m_Map->pointOf(place.Position), colors.yellow, 24});
  return all;
}

void MatchMap::showZone(const Game::MatchView& match) {
  const auto* circle = match.frame.Global().mapData.data.get<ReducingData>();
  m_Zone->object().setActive(circle);
  m_NextZone->object().setActive(circle);
  if (!circle) return;
  auto lay = [&](Rect& ring, Vec2 center, Fixed radius) {
    ring.setAnchoredPosition(m_Map->pointOf(center));
    ring.setSize(Vector2{2, 2} * Game::real(radius) * m_Map->unit());
  };
  lay(*m_Zone, circle->usedCenter, circle->radius);
  lay(*m_NextZone, circle->nextCenter, fixed::max(circle->nextSafeRadius, 0));
}

}  // namespace QV::Gui

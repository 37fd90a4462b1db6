/*
 * Creates the barrels, jump pads and houses of a map at the first game update, and from then on
 * switches them to match the simulation. Barrels and pads are found by their index in the map's
 * lists, so the vectors must keep that order. Houses decide for themselves in TriggeredHide.
 */
#include "game/match/field/LevelObjects.h"

#include "engine/core/ComponentClass.h"
#include "game/match/hub/Units.h"
#include "game/match/view/LayersAndMasks.h"
#include "game/match/view/Scenery.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/WorldComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(LevelObjects)

Model* LevelObjects::add(const char* mesh, Vector3 place) {
  Object& object = Object::create(mesh, &this->object());
  // ShowIfBehind fades only what is on this layer.
  object.setLayer(LayersAndMasks::Map);
  object.setPosition(place);
  auto& model = object.add<Model>();
  model.setMesh(mesh);
  return &model;
}

void LevelObjects::build(const GameMapData& map) {
  for (const BarrelData& barrel : map.barrels)
    m_Barrels.push_back(add("barrel", toWorld(barrel.barrelPosition, barrel.hPos)));
  for (const Circle& pad : map.jumpPads) m_JumpPads.push_back(add("pad", toWorld(pad.center, pad.hDown)));
  for (const Building& house : map.buildings) {
    m_Houses.push_back(&buildHouse(map, house, object()).add<TriggeredHide>());
    // The index is that of the house in map.buildings, where TriggeredHide looks it up again. It
    // is taken after push_back(), so the first house gets 0.
    m_Houses.back()->setUp(*m_PlayerCamera, int(m_Houses.size()) - 1);
  }
}

void LevelObjects::OnUpdateGame(const MatchView& match) {
  if (m_Barrels.empty() && m_JumpPads.empty() && m_Houses.empty()) build(mapData(match.frame));
  for (auto& house : m_Houses) house->look(match);
  // All start as false: a barrel or pad whose entity no longer exists is not visited below, and so
  // gets hidden.
  std::vector<bool> barrels(m_Barrels.size()), pads(m_JumpPads.size());
  // Barrels vanish in the verified frame, because their blasts are shown only then.
  for (auto [entity, barrel, live] : match.verified.each<Barrel, LiveData>())
    if (barrel.index < barrels.size()) barrels[barrel.index] = live.hp != 0 && !barrel.needExplode;
  for (auto [entity, pad] : match.frame.each<JumpPad>())
    if (pad.id < pads.size()) pads[pad.id] = pad.usage != 0;
  for (size_t i = 0; i < barrels.size(); i++) m_Barrels[i]->setEnabled(barrels[i]);
  for (size_t i = 0; i < pads.size(); i++) m_JumpPads[i]->setEnabled(pads[i]);
}

}  // namespace QV::Game

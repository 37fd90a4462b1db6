/*
 * Loads the map for the scene's name and variant, builds its scenery step by step in a coroutine,
 * and then publishes MapSceneActivated.
 */
#include "game/match/field/Map.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Scene.h"
#include "game/flow/events/IMatchRoom.h"
#include "game/flow/events/MatchSceneEvents.h"
#include "game/match/view/LoadingShare.h"
#include "game/match/view/Scenery.h"
#include "simulation/maps/MapCompiler.h"

namespace QV::Game {

COMPONENT(Map)
COMPONENT(MapPlace)

void Map::onStarted() {
  (void)Build(variantOf(engine::Content::folder("maps"), object().scene().name(), m_Room ? m_Room->mapVariant() : 0));
}

engine::Task<> Map::Build(std::string name) {
  // Lives as long as the coroutine, so the map data outlasts the pauses between the steps.
  Assets assets;
  loadMap(assets, engine::Content::folder("maps"), name);
  const auto steps = sceneryOf(*assets.find<GameMapData>("Maps/" + name), object());
  LoadingShare share;
  for (const auto& build : steps) {
    build();
    co_await share.pause();
  }
  // Even a map without steps publishes its event a frame later, not within onStarted().
  co_await engine::nextFrame();
  m_EventAggregator->Publish(Events::MapSceneActivated{});
}

}  // namespace QV::Game

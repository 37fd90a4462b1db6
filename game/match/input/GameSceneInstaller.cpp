#include "game/match/input/GameSceneInstaller.h"

#include "engine/core/ComponentClass.h"
#include "framework/device/SoundsManager.h"

namespace QV::Game {

COMPONENT(GameSceneInstaller)
COMPONENT(LevelInstaller)

void GameSceneInstaller::InstallBindings(engine::Container& container) {
  // The menu's SoundsManager has the player's volumes, and plays one piece of music at a time. A match that runs
  // without the menu gets its own.
  using Corvane::Core::SoundsManager;
  if (!container.find<SoundsManager>()) engine::Object::create("Sounds", &object()).add<SoundsManager>();
  container.bind(m_PlayerInput);
  for (const auto& object : m_ToInstall)
    for (auto& component : object->components()) container.bind(*component);
  SceneInstaller::InstallBindings(container);
}

}  // namespace QV::Game

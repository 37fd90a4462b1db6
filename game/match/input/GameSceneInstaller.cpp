#include "game/match/input/GameSceneInstaller.h"

#include "engine/core/ComponentClass.h"

namespace QV::Game {

COMPONENT(GameSceneInstaller)
COMPONENT(LevelInstaller)

void GameSceneInstaller::InstallBindings(engine::Container& container) {
  container.bind(m_PlayerInput);
  for (const auto& object : m_ToInstall)
    for (auto& component : object->components()) container.bind(*component);
  SceneInstaller::InstallBindings(container);
}

}  // namespace QV::Game

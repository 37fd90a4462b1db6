#pragma once
// The installers of a match's scenes. The match's own scene provides the touches and its services to all scenes below
// it.

#include "framework/device/PlayerInput.h"
#include "framework/modules/Scene.h"

namespace QV::Game {

class GameSceneInstaller : public Corvane::Core::SceneInstaller {
 public:
  void InstallBindings(engine::Container& container) override;
  FIELDS(m_ToInstall)

 private:
  Corvane::Core::PlayerInput::PlayerInput m_PlayerInput;
  std::vector<engine::Ref<engine::Object>> m_ToInstall;  // all their components can be injected
};

// The installer of a scene with a map.
class LevelInstaller : public Corvane::Core::SceneInstaller {};

}  // namespace QV::Game

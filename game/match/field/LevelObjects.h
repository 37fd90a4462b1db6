#pragma once
// The parts of a map that change. Barrels and jump pads are shown as long as the match has them. Houses that one can
// enter are opened and closed by their TriggeredHide.

#include "engine/world/Model.h"
#include "game/match/field/TriggeredHide.h"
#include "game/match/hub/SimGuiUpdater.h"

class GameMapData;

namespace QV::Game {

class LevelObjects : public engine::Component {
 public:
  void Construct(SimGuiUpdater& gui, PlayerCamera& playerCamera) {
    m_PlayerCamera = &playerCamera;
    gui.Register(*this, &LevelObjects::OnUpdateGame);
  }

 private:
  using Models = std::vector<engine::Ref<engine::Model>>;
  void OnUpdateGame(const MatchView& match);
  void build(const GameMapData& map);
  engine::Model* add(const char* mesh, engine::Vector3 place);
  engine::Ref<PlayerCamera> m_PlayerCamera;
  Models m_Barrels, m_JumpPads;  // in the map's order
  std::vector<engine::Ref<TriggeredHide>> m_Houses;
};

}  // namespace QV::Game

#pragma once
// What of a map breaks or is used up: barrels and jump pads are seen as long as the match has them.

#include "engine/world/Model.h"
#include "game/match/hub/SimGuiUpdater.h"

class GameMapData;

namespace QV::Game {

class LevelObjects : public engine::Component {
 public:
  void Construct(SimGuiUpdater& gui) { gui.Register(*this, &LevelObjects::OnUpdateGame); }

 private:
  using Models = std::vector<engine::Ref<engine::Model>>;
  void OnUpdateGame(const MatchView& match);
  void build(const GameMapData& map);
  engine::Model* add(const char* mesh, engine::Vector3 place);
  Models m_Barrels, m_JumpPads;  // in the map's order
};

}  // namespace QV::Game

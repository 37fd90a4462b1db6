#pragma once
// Brings the player's hero into the match, and the camera to him.

#include "game/match/hub/MatchRunner.h"
#include "game/match/view/PlayerCamera.h"

namespace QV::Game {

class PickSpawn : public engine::Component {
 public:
  void Construct(PlayerCamera& camera, MatchRunner& runner);

  void Show() { m_IsPicking = true; }
  void Hide() { m_IsPicking = false; }
  void SetFinalSpawnStep(const PlayerHolder&) { m_IsPicking = true; }
  void SkipSpawnPick(EntityRef character, PlayerRef player, uint8_t team, PlayerRef nextToSpectate);

 private:
  void OnUpdateGame(const Moment& moment);
  void spawn(const Moment& moment, const PlayerHolder& holder);

  engine::Ref<PlayerCamera> m_PlayerCamera;
  bool m_IsPicking = true;
  int m_AskedOn = 0;  // frame of the last command
};

}  // namespace QV::Game

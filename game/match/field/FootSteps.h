#pragma once
// Heroes leave footprints, left and right in turn, and a little dust where they run.

#include <unordered_map>

#include "engine/effects/Particles.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/view/PlayerCamera.h"

namespace QV::Game {

class FootSteps : public engine::Component {
 public:
  NEEDS(m_PlayerCamera)
  void Construct(MatchRunner& runner);
  FIELDS(m_Prints, m_Dust)

 private:
  struct Feet {
    engine::Vector3 lastPrint, lastPlace;
    int lastMoveFrame = 0;
    bool isIdle = true, isLeft = false;
  };
  void onUpdateView(const Moment& moment);
  void UpdateItem(Feet& feet, const Moment& moment, engine::Vector3 place, engine::Quaternion turn, bool isOnGround);
  void print(Feet& feet, engine::Vector3 place, engine::Quaternion turn);

  engine::Ref<PlayerCamera> m_PlayerCamera;
  engine::Ref<engine::Particles> m_Prints, m_Dust;
  std::unordered_map<int32_t, Feet> m_Feet;  // by the index of their hero
};

}  // namespace QV::Game

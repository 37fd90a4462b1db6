#pragma once
// The two routes of the machine that teams push, from where it is to both ends. Arrows run along the route that it
// takes.

#include "engine/effects/GroundSprite.h"
#include "engine/effects/Ribbon.h"
#include "game/match/field/GroundWay.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/view/PlayerCamera.h"

struct Payload;
struct PayloadPath;

namespace QV::Game {

class PayloadPaths : public engine::Component {
 public:
  NEEDS(m_PlayerCamera)
  void Construct(SimGuiUpdater& gui);
  FIELDS(m_ToEnemyBase, m_ToMyBase, m_EnemyBase, m_MyBase, m_Arrows)

 private:
  void OnUpdateGame(const MatchView& match);
  static std::vector<engine::Vector3> FillLine(const PayloadPath& paths, const Payload& payload, engine::Vector3 mech,
                                               int route);

  engine::Ref<PlayerCamera> m_PlayerCamera;
  engine::Ref<engine::Beam> m_ToEnemyBase, m_ToMyBase;
  engine::Ref<engine::GroundSprite> m_EnemyBase, m_MyBase;  // where the two routes end
  engine::Ref<GroundWay> m_Arrows;
};

}  // namespace QV::Game

#pragma once
// Shows the player from where he is attacked: a red arc at his hero's feet, on the attacker's side, and a line to the
// attacker.

#include "engine/world/Visible.h"
#include "game/match/hub/MatchRunner.h"
#include "simulation/model/Events.h"

namespace QV::Game {

class PlayerCamera;
class ViewUpdater;

class AttackSigns : public engine::Visible {
 public:
  NEEDS(m_Runner, m_PlayerCamera, m_View)
  void Construct();
  void show(engine::Sight& sight, const engine::Camera& camera) override;

  struct Attack {
    EntityRef attacker;
    engine::Vector3 from;  // where the attacker stood when he hit
    double when;           // seconds
  };
  std::vector<Attack> recent(const Moment& moment) const;  // the attacks that are still shown

 private:
  void hear(const Moment& moment, const EventDamageDealed& hit);
  EntityRef attackerOf(const Moment& moment, const EventDamageDealed& hit) const;

  engine::Ref<MatchRunner> m_Runner;
  engine::Ref<PlayerCamera> m_PlayerCamera;
  engine::Ref<ViewUpdater> m_View;
  EventSubscription m_Hits;
  std::vector<Attack> m_Attacks;  // the latest of each attacker
};

}  // namespace QV::Game

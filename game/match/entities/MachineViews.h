#pragma once
// Machines: cars, the payload, and posts that help those around them.

#include "engine/effects/GroundSprite.h"
#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"
#include "game/match/view/DamageableEntity.h"

struct Vehicle;

namespace QV::Game {

class VehicleEntity : public DamageableEntity {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void KillNow(Vec2 hitPosition, Vec2 direction) override;
  void Free() override;
  FIELDS(m_Vehicle, m_Animator, m_Nitro, m_Area, m_Border)

 protected:
  engine::Color barColor(const Moment& moment, const LiveData& live) const override;

 private:
  void showDetonation(const Moment& moment, const ::Vehicle& vehicle);
  void smoke(float health);
  engine::Ref<engine::Figure> m_Vehicle;
  engine::Ref<engine::Animator> m_Animator;
  engine::Ref<engine::Object> m_Nitro;
  engine::Ref<engine::GroundSprite> m_Area, m_Border;  // where it will burst
  engine::Ref<PooledParticle> m_DamagedBurn;
  int m_Fuse = 0, m_Beeped = 0;  // frames: of the whole countdown, and left at the last beep
};

// The payload, with the circle in which teams push it.
class Mech : public SimObjectPooled {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void AfterGameEndUpdate() override;
  FIELDS(m_Animator, m_OutlineCircle, m_InnerCircle)

 private:
  engine::Ref<engine::Animator> m_Animator;
  engine::Ref<engine::GroundSprite> m_OutlineCircle, m_InnerCircle;
};

// Heals, hides or draws fire: as far as its ring reaches.
class PoleView : public DamageableEntity {
 public:
  void Spawn(const Moment& moment) override;
  FIELDS(m_Area)

 protected:
  void FriendlyToCameraChanged(const Moment& moment, PlayerRef owner) override;

 private:
  engine::Ref<engine::GroundSprite> m_Area;
};

// Follows its owner or runs at his enemies.
class WalkingMachine : public DamageableEntity {
 public:
  void UpdateItem(const Moment& moment) override;
  FIELDS(m_Animator)

 private:
  engine::Ref<engine::Animator> m_Animator;
};

}  // namespace QV::Game

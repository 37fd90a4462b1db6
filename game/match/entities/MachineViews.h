#pragma once
// The views of machines that one can enter or push: cars and the payload.

#include "engine/effects/GroundSprite.h"
#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"
#include "game/match/entities/Countdown.h"
#include "game/match/view/DamageableEntity.h"
#include "game/match/view/EffectBars.h"
#include "game/match/view/SoundLoop.h"

struct Vehicle;

namespace QV::Game {

class VehicleEntity : public DamageableEntity {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void KillNow(Vec2 hitPosition, Vec2 direction) override;
  void Free() override;
  FIELDS(m_Vehicle, m_Animator, m_Nitro, m_Area, m_Border, m_UnderBorder, m_MoveSound)

 protected:
  engine::Color barColor(const Moment& moment, const LiveData& live) const override;

 private:
  void showDetonation(const Moment& moment, const ::Vehicle& vehicle);
  void showNitro(const Moment& moment, const ::Vehicle& vehicle, bool isThere);
  void paint(PlayerRef owner);
  void steer(const Moment& moment);
  void smoke(float health);
  void dropSigns();
  engine::Ref<engine::Figure> m_Vehicle;
  engine::Ref<engine::Animator> m_Animator;
  engine::Ref<engine::Object> m_Nitro;
  engine::Ref<engine::GroundSprite> m_Area, m_Border, m_UnderBorder;  // how far the car's blast will reach
  engine::Ref<PooledParticle> m_DamagedBurn;
  bool m_IsBurning = false;
  float m_Steering = 0;  // how far its front wheels are turned, in degrees
  engine::Ref<SoundLoop> m_MoveSound;
  engine::Ref<EffectProgressBar> m_NitroCooldown;
  engine::Ref<MapMarker> m_MapMarker;  // over a car that nobody drives
  Countdown m_Countdown;
};

// The payload, with the circle in which teams push it.
class Mech : public SimObjectPooled {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void AfterGameEndUpdate() override;
  FIELDS(m_Body, m_Animator, m_OutlineCircle, m_InnerCircle, m_MoveSound)

 private:
  engine::Ref<engine::Animator> m_Animator;
  engine::Ref<engine::GroundSprite> m_OutlineCircle, m_InnerCircle;
  engine::Ref<engine::Figure> m_Body;
  engine::Ref<SoundLoop> m_MoveSound;
};

}  // namespace QV::Game

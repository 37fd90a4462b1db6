#pragma once
// What abilities and gadgets put into a match to fight for their owner: drones, turrets, little spiders.

#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"
#include "game/match/entities/Countdown.h"
#include "game/match/view/DamageableEntity.h"
#include "game/match/view/RayEffect.h"
#include "game/match/view/SoundLoop.h"

namespace QV::Game {

class ViewUpdater;

class SummonView : public DamageableEntity {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void KillNow(Vec2 hitPosition, Vec2 direction) override;
  FIELDS(m_Body, m_Ring)

 protected:
  void FriendlyToCameraChanged(const Moment& moment, PlayerRef owner) override;
  void grow(float part) { m_Body->object().setLocalScale(m_BodyScale * std::max(part, 0.01f)); }
  engine::Ref<engine::Figure> m_Body;

 private:
  engine::OptionalRef<engine::GroundSprite> m_Ring;  // in the colour of its owner's side
  engine::Vector3 m_BodyScale;
};

// A drone that helps its owner and his mates: a ray goes to each of them whom it heals or gives armour.
class Drone : public SummonView {
 public:
  NEEDS(m_View)
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void UpdateRays(const Moment& moment) override;
  void KillNow(Vec2 hitPosition, Vec2 direction) override;
  void Free() override;
  FIELDS(m_MoveSound, m_Area, m_Border)

 protected:
  void FriendlyToCameraChanged(const Moment& moment, PlayerRef owner) override;

 private:
  engine::Ref<SoundLoop> m_MoveSound;
  // Some drones also hide their owner and his mates from enemies. A disc and its border show how far that reaches.
  engine::Ref<engine::GroundSprite> m_Area, m_Border;
  engine::Ref<ViewUpdater> m_View;
  Rays m_Rays;
};

// A drone that its owner steers until it bursts. The ring around it is as wide as its blast, and shows how much time is
// left.
class WraithDrone : public SummonView {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void KillNow(Vec2 hitPosition, Vec2 direction) override;
  FIELDS(m_MoveSound, m_Area, m_Border, m_UnderBorder)

 protected:
  // Spawn() takes a drone without health for dead. But one that was shot down is still seen until it bursts.
  void BeforeFullySpawn(const Moment&, const LiveData&) override { m_IsDead = false; }

 private:
  engine::Ref<SoundLoop> m_MoveSound;
  engine::Ref<engine::GroundSprite> m_Area, m_Border, m_UnderBorder;
  Countdown m_Countdown;
  double m_SpawnTime = 0;  // seconds
};

class Turret : public SummonView {
 public:
  void UpdateItem(const Moment& moment) override;
};

class Spiderling : public SummonView {
 public:
  void UpdateItem(const Moment& moment) override;
  void AfterGameEndUpdate() override;
  FIELDS(m_Animator, m_MoveSound)

 protected:
  void BeforeFullySpawn(const Moment& moment, const LiveData& live) override;

 private:
  engine::Ref<engine::Animator> m_Animator;
  engine::Ref<SoundLoop> m_MoveSound;
};

// A post that heals or hides friends, or draws enemies' fire. A disc shows how far it reaches, and a ring how long it
// will stay.
class PoleView : public SummonView {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void KillNow(Vec2 hitPosition, Vec2 direction) override;
  FIELDS(m_Area, m_ProgressIndicator, m_HealAreaParticles)

 protected:
  void FriendlyToCameraChanged(const Moment& moment, PlayerRef owner) override;

 private:
  struct Work {
    float radius;
    int startFrame, duration;
  };
  std::optional<Work> workOf(const Moment& moment) const;
  engine::Ref<engine::GroundSprite> m_Area, m_ProgressIndicator;
  engine::OptionalRef<engine::Particles> m_HealAreaParticles;
};

}  // namespace QV::Game

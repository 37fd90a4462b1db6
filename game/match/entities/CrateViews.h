#pragma once
// The views of what holds items: crates that a player opens, and treasures that he breaks.

#include "engine/effects/GroundSprite.h"
#include "engine/effects/ThrownBody.h"
#include "engine/figures/Animator.h"
#include "engine/world/Model.h"
#include "game/match/view/DamageableEntity.h"
#include "game/match/view/SoundLoop.h"

namespace Corvane::Core {
class EventAggregator;
}

namespace QV::Game {

class CrateView : public SimObjectPooled {
 public:
  NEEDS(m_Gameresources)
  void KillNow(Vec2 hitPosition, Vec2 direction) override;
  FIELDS(m_Item, m_OpenIndicator)

 protected:
  virtual const char* breakSound() const = 0;
  // The ring fills while somebody opens the crate. `startFrame`: when he began; `seconds`: how long it takes.
  void showOpening(const Moment& moment, bool isOpening, int startFrame, Fixed seconds);
  engine::Ref<GameResourceManager> m_Gameresources;
  engine::Ref<engine::Model> m_Item;
  engine::Ref<engine::GroundSprite> m_OpenIndicator;
};

// A crate that lies on the map from the start.
class SmallCrate : public CrateView {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;

 protected:
  const char* breakSound() const override { return "SmallCrateDestroyed"; }
};

// A crate that falls from the sky, to where a marker on the ground has been shown before.
class BonusCrate : public CrateView {
 public:
  NEEDS(m_EventAggregator)
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  FIELDS(m_Indicator, m_Flare)

 protected:
  const char* breakSound() const override { return "CrateDestroyed"; }

 private:
  void SetCrate(const Moment& moment);
  engine::Ref<Corvane::Core::EventAggregator> m_EventAggregator;
  engine::Ref<engine::GroundSprite> m_Indicator;
  engine::Ref<engine::Object> m_Flare;  // smoke and light, to be seen over houses
  bool m_NeedPlaySound = false;
};

// A treasure: it wobbles when it is hit, and at last bursts open.
class TreasureBase : public DamageableEntity {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void KillNow(Vec2 hitPosition, Vec2 direction) override;
  void HitShake();
  void onFrame() override;
  FIELDS(m_Model, m_Lid, m_AttentionParticles)

 private:
  void throwLid();
  void resetLid();
  engine::OptionalRef<engine::ThrownBody> m_Lid;
  engine::Ref<engine::Object> m_AttentionParticles;
  float m_LidTime = 0;  // seconds until the lid that was thrown off vanishes
  engine::Ref<engine::Model> m_Model;
  engine::Tween m_Shake;
};

class TreasureGift : public TreasureBase {};

class TreasureSpider : public TreasureBase {
 public:
  void UpdateItem(const Moment& moment) override;
  void AfterGameEndUpdate() override;
  FIELDS(m_Animator, m_MoveSound)

 private:
  engine::Ref<engine::Animator> m_Animator;
  engine::Ref<SoundLoop> m_MoveSound;
};

}  // namespace QV::Game

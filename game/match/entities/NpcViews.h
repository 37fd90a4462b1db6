#pragma once
// The views of fighters whom no player controls: mercenaries, zombies, hero bosses and clones of heroes.

#include "engine/effects/GroundSprite.h"
#include "engine/figures/Ragdoll.h"
#include "game/match/entities/ApexCharacterIndicator.h"
#include "game/match/entities/Armament.h"
#include "game/match/entities/HeroAim.h"
#include "game/match/entities/HeroGlow.h"
#include "game/match/entities/SpeedTrail.h"
#include "game/match/view/DamageableEntity.h"
#include "game/match/view/EffectBars.h"

namespace QV::Game {

class BaseNPC : public DamageableEntity {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void AfterGameEndUpdate() override;
  void KillNow(Vec2 hitPosition, Vec2 direction) override;
  void Free() override;
  void gesture(const char* trigger) override { m_Animator->trigger(trigger); }
  FIELDS(m_Body, m_Animator, m_Ragdoll, m_TeamMateIndicator)

 protected:
  void BeforeFullySpawn(const Moment& moment, const LiveData& live) override;
  void FriendlyToCameraChanged(const Moment& moment, PlayerRef owner) override;
  virtual void SetAnimator(const Moment& moment) = 0;
  virtual const char* dieSound() const = 0;
  virtual int levelOf(const Moment&) const { return 0; }  // the level on its badge; 0: it has no badge
  virtual bool CanShowName(const Moment& moment, const LiveData& live) const;
  engine::Color OutlineColor(PlayerRef owner) const;
  bool m_ForceBarsHide = false;  // true while it hides: a bar would give it away

  engine::Ref<engine::Figure> m_Body;
  engine::Ref<engine::Animator> m_Animator;
  engine::Ref<engine::Ragdoll> m_Ragdoll;
  // The ring under an NPC that belongs to a player, in that player's colour.
  engine::Ref<engine::GroundSprite> m_TeamMateIndicator;
};

class SimpleNPC : public BaseNPC {
 protected:
  int levelOf(const Moment& moment) const override;
  void BeforeFullySpawn(const Moment& moment, const LiveData& live) override;
  void SetAnimator(const Moment& moment) override;
  const char* dieSound() const override { return "NpcDie"; }

 private:
  Armament m_Armament;
};

// A hero whom no player controls, and who hunts everybody.
class HeroBoss : public BaseNPC {
 public:
  void UpdateItem(const Moment& moment) override;
  void UpdateRays(const Moment& moment) override;
  void AfterGameEndUpdate() override;
  void KillNow(Vec2 hitPosition, Vec2 direction) override;
  void Free() override;
  FIELDS(m_TransformTo, m_RectArea, m_ApexField, m_Aura)

 protected:
  bool CanShowName(const Moment&, const LiveData&) const override { return !m_ForceBarsHide; }
  int levelOf(const Moment&) const override { return m_ForceBarsHide ? 0 : 5; }
  void BeforeFullySpawn(const Moment& moment, const LiveData& live) override;
  void SetAnimator(const Moment& moment) override;
  const char* dieSound() const override { return nullptr; }

 private:
  Armament m_Armament;
  HeroGlow m_Glow;
  SpeedTrail m_FastTrail;
  engine::Ref<engine::Model> m_TransformTo;  // the thing that it looks like while it is disguised
  engine::Ref<engine::GroundSprite> m_RectArea;
  engine::Ref<engine::Object> m_Aura;  // shows from afar that this is a hero boss
  engine::Ref<ApexCharacterIndicator> m_ApexField;
  EffectBarsController m_EffectIndicators;
};

// A clone of a hero, which he has left as a decoy. Only his friends can tell the two apart.
class PlayerClone : public BaseNPC {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void KillNow(Vec2 hitPosition, Vec2 direction) override;
  void Free() override;
  FIELDS(m_TransformTo)

 protected:
  bool CanShowName(const Moment&, const LiveData&) const override { return false; }
  void BeforeFullySpawn(const Moment& moment, const LiveData& live) override;
  void SetAnimator(const Moment& moment) override;
  const char* dieSound() const override { return nullptr; }

 private:
  Armament m_Armament;
  HeroGlow m_Glow;
  engine::Ref<engine::Model> m_TransformTo;
};

class StupidZombie : public BaseNPC {
 public:
  void Spawn(const Moment& moment) override;
  void KillNow(Vec2 hitPosition, Vec2 direction) override;
  void AfterGameEndUpdate() override;
  void Free() override;

 protected:
  int levelOf(const Moment& moment) const override;
  void BeforeFullySpawn(const Moment& moment, const LiveData& live) override;
  void SetAnimator(const Moment& moment) override;
  const char* dieSound() const override { return "ZombieDie"; }

 private:
  void CleanMarker();
  engine::Ref<Gui::BootcampMarkerGui> m_TutorialMarker;
};

}  // namespace QV::Game

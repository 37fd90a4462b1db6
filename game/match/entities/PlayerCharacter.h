#pragma once
// A hero in a match: he drops from the sky, runs, aims, dies, and may come again.

#include "engine/effects/GroundSprite.h"
#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"
#include "engine/figures/Ragdoll.h"
#include "game/match/view/DamageableEntity.h"
#include "game/match/view/GameResourceManager.h"

namespace QV::Game {

class PlayerCharacter : public DamageableEntity {
 public:
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  void Free() override;
  void AfterGameEndUpdate() override;
  void KillNow(Vec2 hitPosition, Vec2 direction) override;
  void RespawnedNow() override;
  float cameraDistance() const override { return m_CameraDistance; }
  FIELDS(m_Body, m_Animator, m_Ragdoll, m_Pod, m_TeamMateIndicator, m_JumpShadow)

 protected:
  void BeforeFullySpawn(const Moment& moment, const LiveData& live) override;
  void FriendlyToCameraChanged(const Moment& moment, PlayerRef owner) override;

 private:
  static constexpr int ARRIVAL = 60, BAR_AFTER = 76;  // ticks since the spawn

  // What the steps of one picture share.
  struct Now {
    const Moment& moment;
    const LiveData& live;
    const ::PlayerCharacter& hero;
    int sinceSpawn;
    bool isHere;   // he has landed, and if he is dead, it was only just now
    bool isLocal;  // the own hero
  };
  void UpdateArrival(const Now& now);
  void UpdateWeapon(const Now& now);
  void UpdateVisibility(const Now& now);
  void UpdateSigns(const Now& now);
  void SetAnimator(const Now& now);
  void hold(int weaponIndex);
  void recolor(const Moment& moment, PlayerRef owner);

  engine::Ref<engine::Figure> m_Body;
  engine::Ref<engine::Animator> m_Animator;
  engine::Ref<engine::Ragdoll> m_Ragdoll;
  engine::Ref<engine::Model> m_Pod;
  engine::Ref<engine::GroundSprite> m_TeamMateIndicator, m_JumpShadow;
  const WeaponConcreteTier* m_Weapon = nullptr;  // in his hands
  float m_CameraDistance = 0;
};

}  // namespace QV::Game

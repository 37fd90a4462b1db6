#pragma once
// A hero in a match.

#include "engine/effects/GroundSprite.h"
#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"
#include "engine/figures/Ragdoll.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/SimObjectPooled.h"

namespace QV::Game {

class PlayerCharacter : public SimObjectPooled {
 public:
  void Construct(GameResourceManager& resources) { m_Resources = &resources; }
  void Spawn(const Moment& moment) override;
  void UpdateItem(const Moment& moment) override;
  float cameraDistance() const override { return m_CameraDistance; }
  FIELDS(m_Body, m_Animator, m_Ragdoll, m_TeamMateIndicator)

 private:
  void SetAnimator(const Moment& moment);
  void setWeapon(int weaponIndex);
  engine::Ref<GameResourceManager> m_Resources;
  engine::Ref<engine::Figure> m_Body;
  engine::Ref<engine::Animator> m_Animator;
  engine::Ref<engine::Ragdoll> m_Ragdoll;
  engine::Ref<engine::GroundSprite> m_TeamMateIndicator;
  float m_CameraDistance = 0;
  int m_Weapon = -1;
};

}  // namespace QV::Game

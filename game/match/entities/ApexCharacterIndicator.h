#pragma once
// The view of the field around the hero Apex: a circle as wide as the field, with a ring that fills while the field
// grows stronger, signs that tell whether it heals or burns, and a ray to everybody whom it heals or burns.

#include "engine/effects/GroundSprite.h"
#include "game/match/hub/Moment.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/RayEffect.h"

struct BioticField;

namespace QV::Game {

class PlayerCamera;
class ViewUpdater;

class ApexCharacterIndicator : public engine::Component {
 public:
  NEEDS(m_GamePool, m_PlayerCamera, m_View)
  void UpdateApexVisuals(const Moment& moment, EntityRef hero, bool isAlly);
  void Free();
  FIELDS(m_OutSideCircle, m_InsideProgress, m_ExplodeArea, m_CircleIcons)

 private:
  void UpdateApexBeams(const Moment& moment, EntityRef hero, const BioticField& field, bool isAlly);
  void showCharge(float part, float size, engine::Color color);

  engine::Ref<GamePool> m_GamePool;
  engine::Ref<PlayerCamera> m_PlayerCamera;
  engine::Ref<ViewUpdater> m_View;
  engine::Ref<engine::GroundSprite> m_OutSideCircle, m_InsideProgress;
  engine::Ref<engine::GroundSprite> m_ExplodeArea;  // shows how far the perk FieldChargeHeal has charged its blast
  engine::Ref<engine::Object> m_CircleIcons;
  Rays m_Rays;
  // m_Yaw: how far the signs are turned, in degrees; m_BlinkTime: seconds since the charge became full, or -1 if it
  // isn't.
  float m_Yaw = 0, m_BlinkTime = -1;
};

}  // namespace QV::Game

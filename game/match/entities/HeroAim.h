#pragma once
// Marks on the ground where heroes hit. Show() is for the hero whom the camera shows: how far he shoots, and where his
// next shots go. Warn() is for the other heroes, and marks only the area that a swung hammer will hit.

#include "engine/effects/GroundSprite.h"
#include "game/match/hub/Moment.h"

struct LiveData;

namespace QV::Game {

// Marks where the hero's hammer comes down while he swings one; else hides the area.
void showHammer(engine::GroundSprite& area, const Moment& moment, EntityRef hero, const LiveData& live);

class HeroAim : public engine::Component {
 public:
  void Show(const Moment& moment, EntityRef hero, const LiveData& live);
  void Warn(const Moment& moment, EntityRef hero, const LiveData& live, engine::Color side);
  void Hide();
  FIELDS(m_WeaponRangeCircle, m_AimRay, m_RectArea)

 private:
  engine::Ref<engine::GroundSprite> m_WeaponRangeCircle, m_AimRay, m_RectArea;
  double m_AimStart = 0;  // seconds
};

}  // namespace QV::Game

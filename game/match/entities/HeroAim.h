#pragma once
// Shows a player how far his hero shoots and where his next shots go.

#include "engine/effects/GroundSprite.h"
#include "game/match/hub/Moment.h"

struct LiveData;

namespace QV::Game {

class HeroAim : public engine::Component {
 public:
  void Show(const Moment& moment, EntityRef hero, const LiveData& live);
  void Hide();
  FIELDS(m_WeaponRangeCircle, m_AimRay, m_RectArea)

 private:
  void showHammer(const Moment& moment, EntityRef hero, const LiveData& live);

  engine::Ref<engine::GroundSprite> m_WeaponRangeCircle, m_AimRay;
  engine::Ref<engine::GroundSprite> m_RectArea;  // where a hammer comes down
};

}  // namespace QV::Game

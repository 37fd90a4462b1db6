#pragma once
// Damage areas: places, such as burning ground, that hurt whoever is in them for a while.

#include "simulation/enums/EntityTypes.h"
#include "simulation/model/AreaComponents.h"

class Frame;
struct Shape2D;

struct NewArea {
  Vec2 position;
  Fixed rotation;
  Fixed minH;
  Fixed height;
  PlayerRef owner;
  uint16_t damage = 0;  // ten times a second
  DamageType damageType{};
  int8_t damageOriginCode = 0;
  int32_t framesDuration = 0;
};

namespace AreaCreator {
EntityRef SpawnElementArea(Frame& f, const Shape2D& shape, const NewArea& area);
// What an explosion leaves behind: gas fills a ball around it, fire lies on the ground.
EntityRef SpawnAfterExplosion(Frame& f, Fixed radius, Fixed h, NewArea area);
}  // namespace AreaCreator

#pragma once
// Ground that hurts for a while, and the traps of the gadgets.

#include "simulation/enums/EntityTypes.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/ItemComponents.h"

class Frame;
struct LiveData;
struct Shape2D;
struct Transform2D;
struct TransformVertical;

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

struct NewTrap {
  PlayerRef owner;
  Vec2 position;
  Fixed rotation;
  Fixed h;
  GadgetType gadgetType{};
  int8_t quality = 1;
  uint16_t damage = 0;
  uint16_t startDelayms = 0;
};

namespace TrapHelper {
EntityRef CreateTrap(Frame& f, const Shape2D& shape, Fixed height, const NewTrap& trap);
EntityRef CreateAdditionalTrap(Frame& f, const Shape2D& shape, Fixed height, const NewTrap& trap, EntityRef masterTrap);

// Somebody touches a trap, once in each frame of contact.
void EnterTrap(Frame& f, EntityRef trap, EntityRef target, bool updateHitTarget = true);
void EnterAdditionalTrap(Frame& f, EntityRef part, EntityRef target);
}  // namespace TrapHelper

#pragma once
// Throws grenades, rockets and shells so that they land where they are aimed.

#include "simulation/combat/HeroConfig.h"
#include "simulation/model/GrenadeComponents.h"

struct NewGrenade {
  PlayerRef owner;
  EntityRef source;  // the thrower
  Vec2 position;
  Fixed h;  // height of the thrower's feet; the grenade starts one unit higher
  Fixed radius;
  uint16_t damage = 0;
  int32_t explodeFrame = Grenade::ON_CONTACT;  // frames for which the fuse burns
  GrenadeType type{};
  int8_t sourceSpecific = 0;
};

class JackOConfig;

namespace GrenadeCreator {
// The new grenade is at rest: the caller gives it a velocity.
EntityRef CreateGrenade(Frame& f, const NewGrenade& grenade);

// Throws at the target of the thrower's GrenadeAimer, or straight ahead without one. `position` and `h` are the
// thrower's; `fuseTime` is in seconds.
EntityRef ThrowGrenade(Frame& f, const NewGrenade& grenade, Fixed fuseTime);
EntityRef MortarThrowGrenade(Frame& f, EntityRef mortar, GrenadeType type,
                             int8_t sourceSpecific);  // no grenade if it has no target
EntityRef LaunchRocket(Frame& f, const NewGrenade& rocket, uint8_t rocketNumber, Vec2 aimPosition);
void CreateJumpGrenade(Frame& f, Hero& hero, const JackOConfig& config);  // the grenade drops where the hero stands

// Creates an entity that can carry a DamagePathSpawner in place of a character. The entity has one hit point, as a
// DamagePathSpawner only works on what is alive.
EntityRef DamageAreaEntitySpawner(Frame& f, Vec2 position, const TransformVertical& vertical, PlayerRef owner,
                                  int32_t destroyFrame);
}  // namespace GrenadeCreator

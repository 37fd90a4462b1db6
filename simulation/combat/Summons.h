#pragma once
// What a hero or a gadget puts on the field: the common parts of devices that stand and of movers that run.

#include "simulation/combat/HeroConfig.h"

class DynamicGameobjectDefinition;

namespace Summons {
// Beside, before or behind whoever makes it; on the ground of that place or at his height, whichever is higher.
struct At {
  Vec2 position;
  Fixed rotation;
  Fixed h;
};
At near(const Frame& f, const Hero& hero, Vec2 offset, Fixed rotation, Fixed radius);

// Transforms, view and fall; a collider and a body.
EntityRef create(Frame& f, const At& at, const DynamicGameobjectDefinition& definition, PooledItem pool, uint8_t layer,
                 Fixed mass);

// A pole or a turret: too heavy to push, and walked around.
EntityRef createDevice(Frame& f, const Hero& hero, const DynamicGameobjectDefinition& definition, PooledItem pool,
                       uint8_t layer, uint16_t hp, int32_t dieFrame);

// Gives it a gun that fires by itself. The AttackDefinition of that path says how it is held, `gun` all else.
void arm(Frame& f, EntityRef entity, std::string_view attackDefinition, AttackData gun);

// Finds its own way, with a chance of its own.
void addMover(Frame& f, EntityRef entity, RandomSession& rng, Fixed speed, std::string_view agentConfig);

// Whoever it hurts feeds its maker.
void healFromDamage(Frame& f, const Hero& hero, EntityRef summon, int percent, HealType type);

// It is gone without anybody's doing: nobody is credited.
void tellEnd(Frame& f, EntityRef summon, EntityTypes type, Vec2 position, Fixed h);

inline int32_t roundedUp(const Frame& f, Fixed seconds) { return (seconds * f.updateRate()).ceil(); }
inline int32_t endOfAbility(const Frame& f, const Hero& hero) {
  return f.Number + roundedUp(f, hero.manager.playerAbilityRemainingDuration);
}
}  // namespace Summons

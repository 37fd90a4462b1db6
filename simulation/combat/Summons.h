#pragma once
// What a hero or a gadget puts on the field: the common parts of devices that stand and of movers that run.

#include "simulation/combat/HeroConfig.h"

class DynamicGameobjectDefinition;

namespace Summons {
// The place of something new: near the hero who makes it, on the ground there or at his height, whichever is higher.
struct At {
  Vec2 position;
  Fixed rotation;
  Fixed h;
};
At near(const Frame& f, const Hero& hero, Vec2 offset, Fixed rotation, Fixed radius);

// An entity with transforms, a view, a collider and a body, which can fall.
EntityRef create(Frame& f, const At& at, const DynamicGameobjectDefinition& definition, PooledItem pool, uint8_t layer,
                 Fixed mass);

// A pole or a turret. It is too heavy to push, and movers walk around it.
EntityRef createDevice(Frame& f, const Hero& hero, const DynamicGameobjectDefinition& definition, PooledItem pool,
                       uint8_t layer, uint16_t hp, int32_t dieFrame);

// Gives the entity a gun that fires by itself. `attackDefinition` is the path of an AttackDefinition, which says where
// the gun is held; `gun` says all else.
void arm(Frame& f, EntityRef entity, std::string_view attackDefinition, AttackData gun);

// Adds what the entity needs to find paths and walk by itself. `rng` only seeds the entity's own random numbers.
void addMover(Frame& f, EntityRef entity, RandomSession& rng, Fixed speed, std::string_view agentConfig);

// Heals the hero by so many percent of the damage that his summon deals.
void healFromDamage(Frame& f, const Hero& hero, EntityRef summon, int percent, HealType type);

// Raises EventKilled for a summon that is gone though nobody killed it: its time was up, or it blew itself up.
void tellEnd(Frame& f, EntityRef summon, EntityTypes type, Vec2 position, Fixed h);

inline int32_t roundedUp(const Frame& f, Fixed seconds) { return (seconds * f.updateRate()).ceil(); }
inline int32_t endOfAbility(const Frame& f, const Hero& hero) {
  return f.Number + roundedUp(f, hero.manager.playerAbilityRemainingDuration);
}
}  // namespace Summons

#pragma once
// What a hero or a gadget puts on the field: the common parts of devices that stand and of movers that run.

#include "simulation/combat/HeroConfig.h"

class DynamicGameobjectDefinition;

namespace Summons {
// Beside, before or behind who makes it; on the ground of that place or at his height, whichever is higher.
struct At {
  Vec2 position;
  Fixed rotation;
  Fixed h;
};
At near(const Frame& f, const Hero& hero, Vec2 offset, Fixed rotation, Fixed radius);

// Transforms, view and fall; a collider and a body.
EntityRef create(Frame& f, const At& at, const DynamicGameobjectDefinition& definition, PooledItem pool, uint8_t layer, Fixed mass);

// A pole or a turret: too heavy to push, and walked around.
EntityRef createDevice(Frame& f, const Hero& hero, const DynamicGameobjectDefinition& definition, PooledItem pool, uint8_t layer, uint16_t hp, int32_t dieFrame);

// Finds its own way, with a chance of its own.
void addMover(Frame& f, EntityRef entity, RandomSession& rng, Fixed speed, std::string_view agentConfig);

inline int32_t roundedUp(const Frame& f, Fixed seconds) { return (seconds * f.UpdateRate()).ceil(); }
}  // namespace Summons

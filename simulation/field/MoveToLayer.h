#pragma once
#include "lockstep/state/Refs.h"
#include "simulation/field/Layers.h"

class Frame;

// Moves an entity to another layer. The physics lists who is on which layer only when a collider comes or goes: if only
// Collider2D::layer changed, some devices would still find the entity on the old one.
void moveToLayer(Frame& f, EntityRef entity, Layers::Layer layer);

#pragma once
#include "lockstep/state/Refs.h"
#include "simulation/field/Layers.h"

class Frame;

// Moves an entity to another layer by adding its collider anew. If only Collider2D::layer changed, the physics would
// keep its old list of who is on which layer, on some devices longer than on others.
void moveToLayer(Frame& f, EntityRef entity, Layers::Layer layer);

#pragma once
#include "lockstep/state/Refs.h"
#include "simulation/field/Layers.h"

class Frame;

// Queries remember on which layer somebody lies. Written into his collider alone, a new one would be seen by some
// devices only.
void moveToLayer(Frame& f, EntityRef entity, Layers::Layer layer);

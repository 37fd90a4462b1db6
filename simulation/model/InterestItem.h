#pragma once

#include "lockstep/state/Record.h"
#include "simulation/enums/EntityTypes.h"

// An entity and its type: one that an ability or a gadget has just placed, or one that a bot is after. For the type
// PlayerHolder, the entity's index is a player slot.
struct InterestItem {
  EntityTypes type{};
  EntityRef entity;
  FIELDS(type, entity)
};

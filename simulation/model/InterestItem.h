#pragma once

#include "lockstep/state/Record.h"
#include "simulation/enums/EntityTypes.h"

// Something that was placed or that a bot cares about. For the type PlayerHolder the entity's index is a player slot.
struct InterestItem {
  EntityTypes type{};
  EntityRef entity;
  FIELDS(type, entity)
};

#include "simulation/ai/PickTargetHelpers.h"

int PickTargetHelpers::RateTakeableItem(const Frame&, const PlayerBot&, const TakeableItemData&, const PlayerHolder&) { return 0; }

#pragma once
// Loot on the ground: it falls, waits, and goes to the nearest player who may take it and stays long enough. A player
// who may not take it, as his slots are full of better things, breaks it up into scraps.

#include "simulation/model/ItemComponents.h"
#include "simulation/model/System.h"

struct LiveData;
struct PlayerAbilityManager;

namespace TakeableHelpers {
bool CanTakeGadget(const Frame& f, const PlayerAbilityManager& manager, const LiveData& live, GadgetType gadget);
bool CanTakeItem(const Frame& f, const PlayerAbilityManager& manager, const LiveData& live,
                 const TakeableItemData& item);
}  // namespace TakeableHelpers

// Ends the items whose time is up.
class TakeableItemsQuerySystem : public System {
 public:
  void Update(Frame& f) override;
};

// Finds takers and lets them take. An idle item looks around in every fourth frame.
class TakeableItemSystem : public System {
 public:
  void Update(Frame& f) override;
};

class TakeableItemFallSystem : public System {
 public:
  void Update(Frame& f) override;
};

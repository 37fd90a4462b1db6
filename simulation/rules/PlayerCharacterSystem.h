#pragma once

#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

// The heroes on the field: lets each do what its player or bot wants, completes the spawn of those who land, and
// handles what they run into and what they pick up.
class PlayerCharacterSystem : public System,
                              public ISignalOnTakeItem,
                              public ISignalOnCollision2D,
                              public ISignalOnCollisionEnter2D,
                              public ISignalOnTrigger2D {
 public:
  void Update(Frame& f) override;
  void OnTakeItem(Frame& f, EntityRef itemRef, TakeableItem* item, TakeableItemData* itemData, Vec2 pos, Fixed h,
                  EntityRef character, Place place, LiveData* live) override;
  void OnCollision2D(Frame& f, CollisionInfo2D& info) override;
  void OnCollisionEnter2D(Frame& f, CollisionInfo2D& info) override;
  void OnTrigger2D(Frame& f, CollisionInfo2D& info) override;

  // Whether two things walk through each other.
  static bool CheckIgnoreCollision(Frame& f, const CollisionInfo2D& info);
};

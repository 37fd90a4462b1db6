#pragma once
// Scatters items over the map: some at the start, later more, at spawn points and anywhere. Some battle effects also
// lay out coins.

#include "lockstep/numbers/Vec2.h"
#include "simulation/enums/ItemTypes.h"
#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

class TakeableItemSpawnSystem : public System, public ISignalOnCleanLastRound, public ISignalOnPrepareNextRound {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;
  void OnCleanLastRound(Frame& f) override;
  void OnPrepareNextRound(Frame& f) override;

  static bool DebugSpawnItem(Frame& f, Vec2 position, Fixed h, ItemType itemType, int itemCode);
};

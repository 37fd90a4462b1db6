#pragma once
// A fallen player comes back when a living team mate stays where he fell.

#include "lockstep/state/Refs.h"
#include "simulation/model/System.h"

struct PlayerHolder;

class ReviveSystem : public System {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;

  static void DoRevive(Frame& f, PlayerHolder& holder, PlayerRef who);
};

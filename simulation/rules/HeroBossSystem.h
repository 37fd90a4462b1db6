#pragma once

#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

// With the battle effect HeroBosses, a few heroes join the match whom no player controls. They hunt players, use their
// ability, and leave much loot behind when they die.
class HeroBossSystem : public System, public ISignalOnHeroBossDie {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;
  void OnHeroBossDie(Frame& f, EntityRef npc, Vec2 killDirection, Place place, int moreItems,
                     PlayerRef source) override;
};

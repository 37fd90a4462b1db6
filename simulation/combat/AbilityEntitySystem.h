#pragma once

#include "simulation/enums/DamageTypes.h"
#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

struct Transform2D;
struct TransformVertical;

// Keeps what heroes have placed at work: poles heal, taunt stations draw fire, domes follow, turrets fall, spent traps
// go.
class AbilityEntitySystem : public System, public ISignalOnPlayerCharacterDie {
 public:
  void Update(Frame& f) override;
  void OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData* liveData, Vec2 forceVector, Place place,
                            int moreItems, PlayerRef source) override;

  // Heals and armours one who stands near a point.
  static void CheckDistanceAndHeal(Frame& f, Fixed radius, const Transform2D& transform,
                                   const TransformVertical& vertical, uint16_t baseLives, uint16_t baseKevlar,
                                   EntityRef target, HealType healType);
};

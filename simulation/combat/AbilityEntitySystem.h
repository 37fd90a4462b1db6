#pragma once

#include "simulation/enums/DamageTypes.h"
#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

struct Transform2D;
struct TransformVertical;

// Runs what heroes have placed: healing poles heal, taunt stations draw fire, domes follow their owners, turrets fall
// to the ground, used-up traps disappear.
class AbilityEntitySystem : public System, public ISignalOnPlayerCharacterDie {
 public:
  void Update(Frame& f) override;
  void OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData* liveData, Vec2 forceVector, Place place,
                            int moreItems, PlayerRef source) override;

  // What an entity's HealingArea and AddKevlarArea give in this frame. They work ten times a second; in all other
  // frames both values are 0.
  struct Care {
    uint16_t heal, kevlar;
    explicit operator bool() const { return heal || kevlar; }
  };
  static Care careNow(Frame& f, EntityRef entity);

  // Heals and armours `target`, if it stands within `radius` of a point.
  static void CheckDistanceAndHeal(Frame& f, Fixed radius, const Transform2D& transform,
                                   const TransformVertical& vertical, uint16_t baseLives, uint16_t baseKevlar,
                                   EntityRef target, HealType healType);
};

/*
 * Adds hit points and armour to a character's LiveData and tells of each gain by an event, which
 * carries the spot for the view. Without LiveData nothing happens; with it, even a gain of 0
 * raises the event.
 */
#include "simulation/combat/Healing.h"

#include "lockstep/physics/Transforms.h"
#include "simulation/model/Events.h"
#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/StatusComponents.h"

Spot middleOf(const Frame& f, EntityRef entity) {
  auto* transform = f.get<Transform2D>(entity);
  auto* vertical = f.get<TransformVertical>(entity);
  return {transform ? transform->Position : Vec2(), vertical ? vertical->Middle() : Fixed()};
}

// EventHealLives and EventAddKevalr have the same fields: one tells of health, the other one of armour.
template <class Event>
static void tell(Frame& f, const LiveData& live, uint16_t amount, uint16_t max, const Heal& heal) {
  f.raise(
      Event{amount, max, heal.spot.position, heal.spot.h, live.myOwner, heal.isContinuous, heal.source, heal.origin});
}

uint16_t HealLives(Frame& f, const Heal& heal) {
  auto* live = f.get<LiveData>(heal.who);
  if (!live) return 0;
  int cap = live->maxHP;
  if (auto* overHeal = f.get<OverHeal>(heal.who)) {
    // With a maxHP of 2000 and 50 percent, the cap becomes 3000.
    cap += overHeal->percent * live->maxHP / 100;
    overHeal->framesToCheck = overHeal->resetFramesToCheck;
  }
  // If hp is already above the cap, the difference is negative and the clamp makes it 0, so a heal
  // never takes hit points away. With hp 1950, a cap of 2000 and an amount of 100, it adds 50.
  auto healed = uint16_t(std::clamp(std::min(cap, 0xffff) - live->hp, 0, int(heal.amount)));
  live->hp += healed;
  tell<EventHealLives>(f, *live, healed, live->maxHP, heal);
  return healed;
}

void AddKevlar(Frame& f, const Heal& heal) {
  auto* live = f.get<LiveData>(heal.who);
  if (!live) return;
  auto added = uint16_t(std::clamp(live->maxKevlar - live->kevlar, 0, int(heal.amount)));
  live->kevlar += added;
  tell<EventAddKevalr>(f, *live, added, live->maxKevlar, heal);
}

void IncreaseMaxLives(Frame& f, EntityRef who, uint16_t lives, Spot spot) {
  auto* live = f.get<LiveData>(who);
  if (!live) return;
  live->maxHP = uint16_t(std::min(live->maxHP + lives, 0xffff));
  live->hp = uint16_t(std::min(live->hp + lives, 0xffff));
  // The event takes its owner from `live`, so `who` can stay unset here.
  tell<EventHealLives>(f, *live, lives, live->maxHP, {.source = HealType::IncreaseMax, .spot = spot});
}

#pragma once
// A hero's ability and gadgets, and what they place on the map.

#include "lockstep/machines/MachineAgent.h"
#include "lockstep/state/Heap.h"
#include "simulation/enums/HeroTypes.h"
#include "simulation/model/ItemComponents.h"

class Frame;
struct InterestItem;

// On each character. The ability is ready when its timer has run down; it runs while its remaining duration is above 0.
struct PlayerAbilityManager {
  static constexpr int GADGET_SLOTS = 2;

  uint8_t damageBoost = 100;  // percent of what the hero's config says
  uint8_t hpBoost = 100;
  PlayerAbility playerAbility{};
  std::array<GadgetCommonData, GADGET_SLOTS> takenGadgets{};
  EntityRef controlledEntity;                      // steered instead of the character
  std::array<Fixed, GADGET_TYPES> gadgetTimers{};  // seconds
  // The cooldown and playerAbilityTimer are in seconds. So are the two durations, but for some heroes they are numbers
  // of shots.
  Fixed playerAbilityCooldown;
  Fixed playerAbilityCustomCounter;  // for the hero's own use: number of summons, seconds to the next shot ...
  Fixed playerAbilityDuration;
  Fixed playerAbilityRemainingDuration;
  Fixed playerAbilitySpecialValue;
  Fixed playerAbilityTimer;
  FIELDS(damageBoost, hpBoost, playerAbility, takenGadgets, controlledEntity, gadgetTimers, playerAbilityCooldown,
         playerAbilityCustomCounter, playerAbilityDuration, playerAbilityRemainingDuration, playerAbilitySpecialValue,
         playerAbilityTimer)

  PassiveAbility passiveAbility() const { return PassiveAbility(playerAbility); }
  bool HasAbility(PlayerAbility ability) const { return playerAbility == ability; }
  bool HaveActive(PlayerAbility ability) const {
    return playerAbility == ability && playerAbilityRemainingDuration > 0;
  }
  int GadgetIndex(GadgetType gadget) const;  // its slot, or -1

  // What a player asks for: the index of a gadget slot, or one of these.
  enum Index { VEHICLE_SELF_DESTRUCT = 125, CRAFTING = 126, HERO_ABILITY = 127 };
  InterestItem DoAbility(Frame& f, EntityRef character, int index);
  void ThrowGadget(Frame& f, EntityRef character, int index);

  void AddGadget(Frame& f, EntityRef who, GadgetType gadget, int8_t quality);
  void ReturnTakenGadget(Frame& f) const;  // takes the character's gadgets off the count of gadgets in play
  void UpdateGadgetCooldowns(const Frame& f);
  void ReportEntityDestroyed(const Frame& f);  // one of the ability's summons is gone

  void chargeBy(Fixed seconds) { playerAbilityTimer = fixed::max(0, playerAbilityTimer - seconds); }
  void stopSoon() { playerAbilityRemainingDuration = fixed::SMALLEST; }  // with the next update
  bool stopsSoon() const { return playerAbilityRemainingDuration <= fixed::SMALLEST; }
  static void ForceStopAbility(Frame& f, EntityRef character, PlayerAbility ability);
  static bool CanCancelAbility(PlayerAbility ability);
  static bool IsAbilityInteractable(PlayerAbility ability) { return ability == PlayerAbility::BioticField; }
};

// Marks what a character's ability has made, such as a turret. `owner` is that character.
struct PlayerAbilityItem {
  EntityRef owner;
  FIELDS(owner)
};

struct PlayerClone {
  EntityRef sourceCharacter;
  MachineAgent agent;
  FIELDS(sourceCharacter, agent)
};

struct Drone {
  EntityRef owner;  // the character that it follows
  MachineAgent agent;
  FIELDS(owner, agent)
};

// Steered by a player until it explodes.
struct WraithDrone {
  int8_t rocketAmmo = 0;
  uint16_t framesToExplode = 0;  // 0: not armed
  Bool32 wasKilled;              // others shot it down
  FIELDS(rocketAmmo, framesToExplode, wasKilled)
};

struct Turret {
  int32_t spawnFrame = 0;
  FIELDS(spawnFrame)
};

struct HealingPole {
  uint16_t healHpBase = 0;
  int32_t duration = 0;  // frames
  int32_t healOnFrame = 0;
  int32_t startWorkFrame = 0;
  Fixed radius;
  FIELDS(healHpBase, duration, healOnFrame, startWorkFrame, radius)
};

struct InvisibilityPole {
  int32_t duration = 0;  // frames
  int32_t startWorkFrame = 0;
  FIELDS(duration, startWorkFrame)
};

// Enemies around it must aim at it.
struct TauntStationPole {
  int32_t duration = 0;  // frames
  int32_t startWorkFrame = 0;
  Fixed radius;
  FIELDS(duration, startWorkFrame, radius)
};

// Makes the owner's team invisible within `radius` of this entity.
struct HideFriendly {
  Fixed radius;
  FIELDS(radius)
};

// Around a hero: heals friends or burns enemies.
struct BioticField {
  enum Mode : uint8_t { HEAL, DAMAGE };

  uint8_t fieldMode = HEAL;
  int32_t activateOnFrame = 0;  // frame of the next pulse
  PlayerRef owner;
  HeapList<EntityRef> damageBoostedTurrets;
  HeapList<EntityRef> speedBoostedTurrets;
  EntityRef character;
  Fixed activeTime;  // seconds in this mode
  Fixed radius;      // of the last pulse
  FIELDS(fieldMode, activateOnFrame, owner, damageBoostedTurrets, speedBoostedTurrets, character, activeTime, radius)
};

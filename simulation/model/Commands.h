#pragma once
// Commands are single decisions of a player, such as to leave a car: at most one per player and frame. What he does all
// the time, such as to walk and aim, is in Input. The frame's state keeps the Input, but no commands.

#include <variant>

#include "lockstep/state/Record.h"
#include "simulation/enums/DamageTypes.h"

struct RuntimeConfig;

// Sent before the character spawns: picks the place. With `doSpawn`, the character appears there.
struct SpawnCommand {
  Vec2 position;
  bool doSpawn = false;
  FIELDS(position, doSpawn)
};

struct DoAbilityCommand {
  static constexpr int8_t ABILITY = 127, CRAFT = 126;  // smaller numbers: a gadget slot

  bool doAbility = false;  // false: throws the gadget away
  int8_t abilityIndex = 0;
  void Serialize(FrameSerializer& s);
};

struct UseHookCommand {
  FIELDS()
};
struct EnterVehicleCommand {
  EntityRef vehicle;
  FIELDS(vehicle)
};
struct LeaveVehicleCommand {
  FIELDS()
};
struct PickWeaponUpgradeCommand {
  uint8_t pickedIndex = 0;
  FIELDS(pickedIndex)
};
struct RespawnCommand {
  FIELDS()
};
struct SpawnFriendlyHeroCommand {
  FIELDS()
};

// Commands of developers. They do nothing unless the session allows them, for all participants alike.
struct DebugShootMeCommand {
  FIELDS()
};
struct DebugSpawnItemCommand {
  int32_t itemCode = 0;
  int32_t itemType = 0;
  int32_t cnt = 0;
  FIELDS(itemCode, itemType, cnt)
};
struct DebugCommandResetMap {
  FIELDS()
};
struct DebugSwitchAutoshootCommand {
  uint8_t newShootingType = 0;
  FIELDS(newShootingType)
};
struct DebugToggleImmortalityCommand {
  bool all = false;
  FIELDS(all)
};
struct DebugKillAllCommand {
  FIELDS()
};
struct DebugKillSomeone {
  int32_t m_Source = 0;
  bool m_KillMe = false;
  bool m_SameTeam = false;
  FIELDS(m_Source, m_KillMe, m_SameTeam)

  PlayerRef by() const { return m_Source; }
  bool me() const { return m_KillMe; }
  bool sameTeam() const { return m_SameTeam; }
};
struct DebugRevive {
  FIELDS()
};
struct DebugDealContinuousDamageToMe {
  DamageType damageType{};
  int32_t duration = 0;  // seconds
  FIELDS(damageType, duration)
};
struct DebugStartUndying {
  FIELDS()
};
struct DebugCommandSpawnVehicle {
  FIELDS()
};
struct DebugCommandSetVehicleRotation {
  uint8_t vehicleRotation = 0;
  FIELDS(vehicleRotation)
};
struct DebugAddXpCommand {
  uint16_t addXp = 0;
  FIELDS(addXp)
};
struct DebugSetOfferedUpgradeCommand {
  uint8_t slotIndex = 0;
  uint8_t slotValue = 0;
  FIELDS(slotIndex, slotValue)
};
struct DebugZombieOverhelmCommand {
  FIELDS()
};
struct DebugCommandOutOfTime {
  FIELDS()
};
struct DebugNoShootSwitch {
  FIELDS()
};

// In the order of their numbers on the wire. RespawnCommand and SpawnFriendlyHeroCommand exist only in matches that
// allow them; without them, the commands that follow have lower numbers.
using Command = std::variant<SpawnCommand, DoAbilityCommand, UseHookCommand, EnterVehicleCommand, LeaveVehicleCommand,
                             PickWeaponUpgradeCommand, RespawnCommand, SpawnFriendlyHeroCommand, DebugShootMeCommand,
                             DebugSpawnItemCommand, DebugCommandResetMap, DebugSwitchAutoshootCommand,
                             DebugToggleImmortalityCommand, DebugKillAllCommand, DebugKillSomeone, DebugRevive,
                             DebugDealContinuousDamageToMe, DebugStartUndying, DebugCommandSpawnVehicle,
                             DebugCommandSetVehicleRotation, DebugAddXpCommand, DebugSetOfferedUpgradeCommand,
                             DebugZombieOverhelmCommand, DebugCommandOutOfTime, DebugNoShootSwitch>;

bool isDebugCommand(const Command& command);

class CommandFactories {
 public:
  explicit CommandFactories(const RuntimeConfig& config);

  uint16_t number(const Command& command) const;  // the number on the wire; 0: not allowed in this match
  std::vector<uint8_t> write(const Command& command) const;
  std::optional<Command> read(
      std::span<const uint8_t> data) const;  // none when it is malformed or of an unknown number

 private:
  bool m_Respawn, m_FriendlyHero;
};

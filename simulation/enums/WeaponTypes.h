#pragma once
#include "tools/names/Enum.h"

ENUM(WeaponType, uint8_t, Meelee, AssaultRifle, SMG, LMG, Shotgun, SniperRifle, RocketLauncher, GrenadeLauncher,
     BurstRifle, DualWield, BurstSniper, Punch, Minigun, ChainGun)
ENUM(WeaponUpgrade, uint8_t, Aim, Magazine, RateOfFire, Damage)
ENUM(GrenadeType, uint8_t, MultiGrenadeAbility, JumpAbility, Gadget, NpcFakeGadget, MortarNpc, BreachRocket,
     ShrapnelStorm)

// Why a character can't be aimed at.
enum class DenyAimIndicators : uint8_t {
  None = 0,
  Invisible = 1,
  InvisibleByPole = 2,
  InvisibleByDrone = 4,
  Transformed = 8,
  Hidden = 16
};
FLAGS(DenyAimIndicators)

// What happens to a character when it lands.
enum class FallEndEffects : uint8_t { None = 0, BoosterSpeedup = 1, LandGrenadePerk = 2, ReloadOnLand = 4 };
FLAGS(FallEndEffects)

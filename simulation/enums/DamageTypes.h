#pragma once
#include "tools/names/Enum.h"

ENUM(DamageType, uint8_t, Meelee, Bullet, Explosion, Electryc, Poison, OffArea, DashRam, Bleeding, Burning, Any, DEBUG)
ENUM(DamageSound, uint8_t, NoOtherSound, NotHittedPlayer, ByPlayerBullet, Other, Bash)
ENUM(DamageModified, int32_t, Nothing, Undyinng, DamageIgnore)

enum class SourceTypeFlag : uint8_t {
  playerWeapon = 1,
  playerAbility = 2,
  gadget = 4,
  others = 8,
  anyBullet = 16,
  nonPlayerWeapon = 32,
  anyType = 255
};
FLAGS(SourceTypeFlag)

ENUM(DamageSourceType, uint8_t, Other, Weapon, Gadget)

// What gave hit points or armour.
ENUM(HealType, uint8_t, IncreaseMax, AutoHeal, Medkit, HealingPole, PerkSphereShield, PerkMediDrone, PerkVampiricClone,
     PerkHealingSpiderlings, PerkVampiricTurret, PerkVampiricGadgets, PercVampircMinigun, PerkGrenade,
     PerkVampiricExplosions, BoosterAbilityHeal, BoosterVampirism, BoosterKillAndHeal, ApexAbility, None)
ENUM(SpeedUpSource, uint8_t, DashBooster, JumppadBooster, DamagedBooster, JackOPerk, PoisonCloud, CollectedGadget,
     MaverickPerk, LeonPerk, BreachPerk)

// Causes of death that have no member in WeaponType, GadgetType or PlayerAbility. PlayerSpecialKill: a player gets
// the credit; SpecialKills: no player does, even if he has shot the barrel that exploded.
ENUM(PlayerSpecialKill, int8_t, Trail, BurningRocket, PoisonousGadget, BurningPresents, BurningGrenade, BushExplosion,
     BurningHammerGround, DashRam, TrappedItem, Vehicle, VehicleAutodestruction, ShrapnelStorm)
ENUM(SpecialKills, int8_t, ZombieHit, BarrelExplosion, DamageArea, VehicleEmpty)

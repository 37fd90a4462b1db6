#pragma once
#include "tools/names/Enum.h"

// The kind of an entity, as events and damage name it.
ENUM(EntityTypes, uint8_t, None, PlayerHolder, PlayerCharacter, Zombie, HealingPole, Spiderling, Turret, Trap,
     BulletShield, Drone, Grenade, ShieldSphere, Bot, BonusCrate, SmallCrate, Barrel, PlayerClone, Axe, Bullet,
     InvisibilityPole, DamagePath, Vehicle, SimpleNPC, CoinTreasure, CoinSpider, PayloadMech, TauntStationPole,
     WraithDrone, FlyingRocket, HeroBoss)

// The pool that an entity's view comes from.
ENUM(PooledItem, uint8_t, PlayerCharacter, TakeableCommonItem, IngameTurret, IngameMine, IngameElectryTrap,
     IngameGrenade, BonusCrate, AbilityShield, Spiderling, Zombie, PlayerClone, Drone, RotatingAxe, IngameRocketTurret,
     PoisonCloud, HealingPole, SmallCrate, BulletShield, DeadZone, InvisibilityPole, HideCloud, DamageArea,
     ExplodingPresent, VehicleFirst, SimpleNPC, CoinGift, CoinSpider, PayloadMech, TauntStationPole,
     IngameMortarGrenade, ChainBullet, WraithDrone, BreachMissile, HeroBoss)

ENUM(PlayerState, uint8_t,
     NotSpawned,  // waits to spawn; counts as alive
     Live, Dead,
     MissSpawnTime,  // came too late, and is out of this round
     NotConnected)

ENUM(ControllableType, uint8_t, WraithDrone)
ENUM(VehicleRotation, uint8_t, Default, instant, smoothRotation)

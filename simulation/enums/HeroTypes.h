#pragma once
#include "tools/names/Enum.h"

// The heroes, each named by the ability that it uses, and their passive abilities in the same order.
ENUM(PlayerAbility, uint8_t, Grenades, Invisible, Spiderlings, Clones, SelfTransform, Drone, ShieldSphere, RotatingAxe,
     Jump, RocketTurret, Minigun, PoisonCloud, SpeedUp, HammerTime, MakeItRain, TauntStation, Wunderwaffe, WraithDrone,
     Charge, RocketBarrage, BioticField)

ENUM(PassiveAbility, uint8_t, BoostExplosiveDamage, FasterDashCooldown, FasterReloading, FasterScrapping,
     GadgetDamageBoost, BiggerExplosionItems, ShieldSpeheDamageBoost, BoostedHealing, InjuredSpeedUp, BoostMechanicals,
     KevlarBoost, SpeedUpSmoke, PenetratingBullets, Rage, DoubleTap, FortifiedStations, BoostedTraps, TinkersTouch,
     Fury, ImpactSprint, Overcharge)

ENUM(ShootingVariant, uint8_t, Manual, Autoshoot, StayToShoot)

ENUM(BoosterType, uint8_t, None, MedkitBoost, KevlarBoost, SpeedUp, ZombieShield, FasterAutoheal, FasterCollecting,
     Vampirism, StartWithWeaponUpgrade, MaxHPBoost, MaxKevlarBoost, DashRam, DamageIgnore, DoubleDamage, AbilityHeal,
     KillAndHeal, ZombieDamage, KillMoreItems, BerserkerDamage, BerserkerReloading, BerserkerRateOfFire, DashSpeedUp,
     KillDamageBoostAll, KillDamageBoostPlayers, KillDamageBoostZombies, Undying, SpiderlingHorde, BulletShieldReflect,
     Executor, DamageBoostAbilityCooldown, DamageSlowEnemy, GadgetSlowEnemy, UpgradeHPAdd, KillAbilityCooldown,
     TurretDeadly, MineSuperior, HealingStationSuperior)

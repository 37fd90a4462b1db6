/*
 * Gives each hero a perk list of its own, numbered from 0 and one byte wide, so the lists overlap:
 * 1 is SmokeGrenades in BigBobPerks and Illusion in AkiraPerks. A stored number has to be read
 * with the list of the right hero, as nothing in it shows which list it came from. The lists hold
 * six to eight perks, so a number that fits one hero can lie past the end of another's list.
 */
#pragma once
// The perks of each hero. A player's perks are kept as numbers; which of these lists they belong to follows from the
// hero.

#include "tools/names/Enum.h"

// A perk's position in its list is its number, so inserting or reordering perks changes what
// numbers kept elsewhere mean; a new perk goes at the end. Equal names in two lists are separate
// values: FasterAutoheal is 3 in FitzPerks but 5 in GoroPerks, and AdrenalineRush is 5 in
// JennPerks but 1 in LeonPerks. BetterGadgets happens to be 6 for both Lily and Sarah, yet nothing
// ties the two together.
ENUM(BigBobPerks, uint8_t, DamageImprove, SmokeGrenades, MoreGrenades, BiggerExplosions, GadgetGrenadeFaster,
     GadgetGrenadeBigger, GadgetMineBigger)
ENUM(AkiraPerks, uint8_t, IncreaseDuration, Illusion, InvisibleResistence, BoostedShot, LongerDash, SlowingEnemies,
     DashNoCooldown, DashPickItems)
ENUM(DolphPerks, uint8_t, DamageBoost, DurableSpiderlings, FasterSpiders, MoreSpiders, HealingSpiders, SpidersLonger,
     FirstShot)
ENUM(LilyPerks, uint8_t, MoreClones, ShootingClones, VampireClones, DurableClones, ProlongedClones, GadgetFaster,
     BetterGadgets)
ENUM(FitzPerks, uint8_t, ReducedSlowDown, DurationProlong, TransformDamageBoost, FasterAutoheal, UnmaskExplosion,
     BurningGrenades, BushClone)
ENUM(SarahPerks, uint8_t, DroneLonger, DurableDrone, HealingDrone, KevlaringDrone, DamageImproveDrone, HideingDrone,
     BetterGadgets, DurationProlongGadgets)
ENUM(MurphyPerks, uint8_t, KevlarShield, ExtendedShield, MovingShield, DangerousShield, KnockBackBullets, AimedDamage,
     CollectSpeedUp)
ENUM(GoroPerks, uint8_t, SharpedAxes, DeepWounds, GiantAxes, MoreAxes, OverHeal, FasterAutoheal, WoundedArmor)
ENUM(JackOPerks, uint8_t, DamageIncrease, TriggeredExplosion, BurningDamage, LandingGrenade, SpeedByExplosion,
     ExplosionArmor, ExplosionSpawn)
ENUM(TommyPerks, uint8_t, FastShootTurret, VampiricTurret, DurableTurret, DamageImprovedTurret, MultiRocketTurret,
     BurningRocketTurret, FasterCollectingGadget, ExplosionProtection)
ENUM(DutchPerks, uint8_t, MinigunDamage, DamageBoost, FastMinigun, HitIncreasDuration, ImprovedMinigun, SlowingMinigun,
     Healing, KevlarArmor)
ENUM(SmokePerks, uint8_t, ImprovedGas, BiggerGas, LongerGas, DisorientingGas, PoisonousSpiderlings, PoisonousGrenades,
     PoisonousMines)
ENUM(LockheartPerks, uint8_t, ExtendedCollecting, KillProlong, Tracking, ShootingSpeedUp, KillDropItem,
     ShootingIgnoreBullets)
ENUM(AresPerks, uint8_t, DamageIncrease, AreaExpand, SlowingHammer, RageRemain, RageByHurt, BurningGround)
ENUM(JennPerks, uint8_t, LethalBarrage, FarReach, RapidFire, BulletStorm, CripplingBullets, AdrenalineRush)
ENUM(MaverickPerks, uint8_t, DurableTaunt, TauntStabilizer, TauntAmplifier, RicochetProtocol, SlowingNexus,
     ElectroSprint, BoomTaunt)
ENUM(RikoPerks, uint8_t, PowerSurge, ChainReaction, VoltageDecay, ExtendedCircuit, Electrofreeze, ShockReserves,
     ExtendedTraps)
ENUM(ZoePerks, uint8_t, EnhancedDetonators, ReinforcedHull, MicroBarrage, BlazingTrail, TickingDoom, ShrapnelStorm,
     SpectralBarrier)
ENUM(LeonPerks, uint8_t, CrushingImpact, AdrenalineRush, AerialLockdown, BattleHardened, BlitzFormation, SelfDefence)
ENUM(BreachPerks, uint8_t, HeavyPayload, FullSalvo, ScorchedEarth, BlastRadius, DoubleTap, MomentumArmor,
     KevlarKickstart)
ENUM(ApexPerks, uint8_t, VitalSurge, HarmonicBurn, ExtendedField, QuickShift, FieldChargeHeal, ShieldPulse, FieldSync,
     AmplifiedCircuits)

#pragma once
// What events ask the view to show and to play.

#include "tools/names/Enum.h"

ENUM(ParticleType, int32_t, hitDamage, hitNodamage, nohit, landExplosionSmall, landExplosionMedium, landExplosionBig,
     itemExplosion, electricTrap, smokeDecent, revive, bleeding, hammerImpact, electricExplosion, bioticFieldCharge,
     noParticle)
ENUM(CommonSounds, uint8_t, PoisonCloudSpawned, SpeedUpStarted, SpawnClones, HammerTime,
     GrenadeThrown)  // each name is also that of the sound to play

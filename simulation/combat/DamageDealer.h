#pragma once
// Hits, explosions and blows. Whatever takes hit points from somebody does so through these functions.

#include "lockstep/numbers/Vec2.h"
#include "lockstep/state/Refs.h"
#include "simulation/enums/DamageTypes.h"
#include "simulation/enums/ViewTypes.h"

class Frame;

struct Hit {
  uint16_t damage = 0;  // before all modifiers
  Vec2 position;
  Fixed h;
  Vec2 force;  // direction and strength of the push, which also throws a dead body
  EntityRef target;
  PlayerRef source;        // who is credited: a player's slot, or an owner without one, such as owner::ZOMBIES
  EntityRef sourceEntity;  // what hurt: a bullet, a grenade, a character ...
  ParticleType particle = ParticleType::noParticle;
  DamageType type{};
  int8_t forceSource = 0;  // what hurt, as one of the codes in sourceCode; 0: it follows from sourceEntity
  DamageSound sound = DamageSound::NoOtherSound;
};

struct Blast {
  Vec2 position;
  Fixed h;
  Fixed radius;
  uint16_t damage = 0;
  PlayerRef source;
  EntityRef sourceEntity;  // what explodes
  EntityRef ownerEntity;   // the explosion doesn't hurt this entity
  ParticleType particle = ParticleType::landExplosionMedium;
  bool doNotDestroy = false;  // the exploding bullet flies on
  int8_t forceSource = 0;
};

struct MeeleeBlow {
  uint16_t damage = 0;
  EntityRef aimed;  // hit first when it is within reach
  Vec2 position;
  Fixed h;
  Vec2 lookDirection;
  Fixed range;
  PlayerRef source;
  EntityRef sourceEntity;
};

namespace DamageDealer {
void DealDamage(Frame& f, const Hit& hit);
int Explode(Frame& f, const Blast& blast);  // returns how many it hurt
void TryMeeleHit(Frame& f, const MeeleeBlow& blow);
}  // namespace DamageDealer

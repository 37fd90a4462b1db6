#pragma once
// A hit on its way through the damage pipeline: what is known of both sides, and the damage as the last step left it.

#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/Healing.h"
#include "simulation/enums/EntityTypes.h"
#include "simulation/model/DamageData.h"
#include "simulation/model/LiveComponents.h"

struct RuntimePlayer;

// What dealt the hit. `acting` is the entity that counts as the attacker: for a bullet, that is mostly its shooter.
struct DamageSource {
  EntityTypes type = EntityTypes::None;
  SourceTypeFlag flags = SourceTypeFlag::others;
  int8_t definition = 0;        // copied to DamageData::sourceDefinition
  uint16_t typeDefinition = 0;  // copied to DamageData::typeDefinition: a bullet's weapon, or 1 if a zombie exploded
  int entityTypeData = 0;       // tells variants of `type` apart, such as a mine and an electric trap
  EntityRef acting;
};
DamageSource classifySource(Frame& f, const Hit& hit);

struct Strike {
  Frame& f;
  const Hit& hit;
  LiveData& live;  // the victim's
  int damage;      // 0 to 65535

  bool isNpc = false, isHeroBoss = false, isZombie = false, isClone = false, isCharacter = false;  // what the victim is
  const RuntimePlayer* attacker = nullptr;  // null: the attacker has no perks and boosters
  const RuntimePlayer* victim = nullptr;
  DamageSource source;
  DamageData data;

  void setDamage(int64_t value) { damage = int(std::clamp<int64_t>(value, 0, 0xffff)); }
  void addPercent(int percent) { setDamage(damage + int64_t(damage) * percent / 100); }
  void addPercent(Fixed percent) { setDamage(damage + (damage * percent / 100).floor()); }
  void takePercent(Fixed percent) { setDamage(damage - (damage * percent / 100).floor()); }

  bool isFighter() const { return isNpc || isHeroBoss || isZombie || isClone || isCharacter; }
  bool byPlayer() const { return hit.source.valid(); }

  int roll() const;                                                                    // 0 to 99
  void showBooster(PlayerRef player, EntityRef character, BoosterType booster) const;  // at the place of the hit
};

// The victim is dead: removes it from play, signals the death and credits the killer. Returns false for Zoe's drone,
// whose explosion signals the death later.
bool die(Strike& strike);

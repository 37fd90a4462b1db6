#pragma once
// What abilities and gadgets share: the things that they place, and how strong healing and shields are.

#include "simulation/combat/HeroConfig.h"
#include "simulation/model/Commands.h"

class LilyConfig;
class WeaponAttack;

struct NewTurret {
  std::string_view attack;  // path of its AttackDefinition
  uint16_t damage = 0;
  Fixed shootRange;
  Fixed timeToShoot;
  uint16_t hp = 0;
  PooledItem pool{};
  int32_t dieFrame = 0;
  int8_t originType = 0;
  uint16_t weaponIndex = 0;
};

struct NewClone {
  Vec2 position;
  Fixed rotation;
  Weapon weapon;
  int32_t destroyFrame = 0;
  uint16_t hp = 0;
  bool transformed = false;
};

namespace AbilityController {
InterestItem ProcessAbilityCommand(Frame& f, PlayerHolder& holder, const DoAbilityCommand& command);

// Percent that domes add to damage at this place. AddFriendlySphereDamageBoost: for an attacker who stands in a dome of
// his own team. AddToEnemySphereDamageBoost: for a victim who stands in a dome of the attacker's team.
uint8_t AddFriendlySphereDamageBoost(Frame& f, Vec2 position, Fixed h, uint8_t team);
uint8_t AddToEnemySphereDamageBoost(Frame& f, Vec2 position, Fixed h, uint8_t team);

InterestItem SpawnBulletShield(Frame& f, const Hero& hero, int8_t quality);
InterestItem SpawnInvisibilityPole(Frame& f, const Hero& hero, int8_t quality);
InterestItem SpawnHealingpole(Frame& f, const Hero& hero, int8_t quality);
InterestItem SpawnTauntStationPole(Frame& f, const Hero& hero, uint16_t hp, Fixed seconds, Fixed radius);
InterestItem SpawnZoeDrone(Frame& f, const Hero& hero, uint16_t droneHp);
InterestItem SpawnTurret(Frame& f, const Hero& hero, const NewTurret& turret);
EntityRef CreateHideCloud(Frame& f, PlayerRef owner, Vec2 position, const TransformVertical& vertical, Fixed duration,
                          Fixed radius);

EntityRef CreateClone(Frame& f, const Hero& hero, const NewClone& clone);
// Leaves a clone where the hero stands. The hero himself steps back from it.
void leaveClone(Frame& f, Hero& hero, uint16_t hp, Fixed seconds, bool transformed);
int DoCloneAbility(Frame& f, Hero& hero, Fixed duration, const LilyConfig& config);  // returns how many clones

uint16_t RecomputeMedkidByQuality(Frame& f, const Hero& hero, int8_t quality);
uint16_t RecomputeKevlarByQuality(Frame& f, const Hero& hero, int8_t quality);
}  // namespace AbilityController

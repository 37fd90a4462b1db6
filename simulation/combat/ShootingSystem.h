/*
 * Declares the system behind the shots: a NewBullet describes a bullet, Shoot turns it into an
 * entity, Update runs the private steps frame by frame, and OnCleanLastRound clears bullets and
 * axes between rounds.
 */
#pragma once
// Moves what was shot and lets shooters fire: first lightning, then bullets, shooters and axes.

#include "simulation/combat/WeaponDefinition.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

struct NewBullet {
  EntityRef source;
  EntityTypes sourceType{};
  PlayerRef owner;
  uint16_t damage = 0;
  Vec2 position;
  // Height in the map, with the shooter's feet already added.
  Fixed h;
  Vec2 direction;
  Fixed speed;     // units per second
  Fixed liveTime;  // seconds
  WeaponType weapon{};
  uint16_t weaponSpecific = Bullet::NO_WEAPON;
  int8_t sourceSpecific = 0;
  bool withMuzzle = false;
  uint8_t exposionPercent = 100;
};

class ShootingSystem : public System, public ISignalOnCleanLastRound, public ISignalOnTrigger2D {
 public:
  static constexpr Fixed bulletHeight = Fixed::fromRaw(3275);

  static EntityRef Shoot(Frame& f, const NewBullet& bullet);

  void Update(Frame& f) override;
  void OnCleanLastRound(Frame& f) override;
  void OnTrigger2D(Frame& f, CollisionInfo2D& info) override;

 private:
  // These steps are static and keep nothing in the system object; what lasts lies in the Frame.
  static void updateChains(Frame& f);
  static void updateBullets(Frame& f);
  static void updateShooters(Frame& f);
  static void updateAxes(Frame& f);
};

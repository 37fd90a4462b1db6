#pragma once
// Cars. A character beside a car can get in, drive it and ram others with it. Whoever leaves a car is catapulted from
// its roof. A destroyed car scatters scraps.

#include "lockstep/numbers/Vec2.h"
#include "simulation/model/Signals.h"
#include "simulation/model/System.h"

struct PlayerHolder;
struct Vehicle;

class VehicleSystem : public System, public ISignalOnCollisionEnter2D, public ISignalOnVehicleDie {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;
  void OnCollisionEnter2D(Frame& f, CollisionInfo2D& info) override { ram(f, info); }
  void OnVehicleDie(Frame& f, Place place) override;

  static EntityRef SpawnVehicle(Frame& f, Vec2 position, Fixed rotation);
  static void TryEnterVehicle(Frame& f, PlayerRef player, EntityRef character, EntityRef car);
  static void LeaveVehicle(Frame& f, EntityRef character);
  static void UpdateMove(Frame& f, EntityRef character, bool moving, Fixed moveAngle,
                         bool swipe);                        // drives the car; a swipe fires its nitro
  static void ram(Frame& f, const CollisionInfo2D& info);    // a car throws everybody aside, and hurts enemies
  static void AutodestructVehicle(Frame& f, EntityRef car);  // starts the countdown to the car's explosion
};

#pragma once
// Payload: a machine in the middle of the map walks for the team that has more people beside it, along that team's path
// to its end.

#include "lockstep/numbers/Vec2.h"
#include "simulation/model/System.h"

struct Payload;
struct PlayerHolder;
struct Transform2D;

class PayloadSystem : public System {
 public:
  void OnInit(Frame& f) override;
  void Update(Frame& f) override;

  static bool IsMyTeamControllingMech(const Frame& f, const PlayerHolder& holder);
  static Vec2 GetTargetPoint(const Frame& f, const Payload& mech);      // where it walks now
  static Vec2 GetNextTargetPoint(const Frame& f, const Payload& mech);  // and then
};

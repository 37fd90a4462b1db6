#pragma once
// Moves a view smoothly from one tick to the next, and hides wrong predictions: if a tick is simulated again and
// something stands elsewhere in it, the view moves smoothly from the old place to the new one. If the distance is too
// long for that, the view jumps.

#include "engine/core/Vector.h"

namespace QV::Game {

struct Pose {
  engine::Vector3 place;
  float turn = 0;  // degrees about the axis that points up
};

class Glide {
 public:
  // Returns the pose to show, at `part` of the way from `before` to `now`. `revised` is the newest version of the pose
  // in the tick that was drawn last; null if no tick was simulated again.
  Pose glide(const Pose& before, const Pose& now, float part, const Pose* revised, float seconds);
  void settle(const Pose& at) {
    m_Last = at;
    m_Error = {};
    m_ErrorSpeed = {};
  }

  float ErrorCorrectionRateMin = 3.3f, ErrorCorrectionRateMax = 10;  // shares of an error corrected in a second
  // Errors are corrected faster from the first of these sizes on, and fastest from the second. Those of a place are in
  // units; those of a turn go from 0 for none to 1 for half a turn.
  float ErrorPositionBlendStart = 0.25f, ErrorPositionBlendEnd = 1;
  float ErrorRotationBlendStart = 0.1f, ErrorRotationBlendEnd = 0.5f;
  float ErrorPositionMinCorrection = 0.025f;  // units in a sixtieth of a second
  float ErrorPositionTeleportDistance = 2, ErrorRotationTeleportDistance = 0.5f;

 private:
  void shrinkPlace(float seconds);
  void shrinkTurn(float seconds);
  Pose m_Last, m_Error;
  engine::Vector3 m_ErrorSpeed;  // units a second
};

}  // namespace QV::Game

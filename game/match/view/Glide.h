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
  // Returns the pose to show, at `part` of the way from `before` to `now`. `revised`: the corrected `now` of the
  // previous call, if its tick was simulated again since; null: it wasn't.
  Pose glide(const Pose& before, const Pose& now, float part, const Pose* revised, float seconds);
  engine::Vector3 lastPlace() const { return m_Last.place; }  // where `now` was at the previous call, without any error
  void settle(const Pose& at) {
    m_Last = at;
    m_Error = {};
    m_ErrorSpeed = {};
  }

  // Within 1 / rate seconds, an error shrinks to about 40 %.
  float ErrorCorrectionRateMin = 3.3f, ErrorCorrectionRateMax = 10;
  // Errors below BlendStart shrink at ErrorCorrectionRateMin, those above BlendEnd at ErrorCorrectionRateMax. Position
  // errors are in units; rotation errors go from 0 for none to 1 for half a turn.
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

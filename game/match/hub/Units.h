#pragma once
// Converts between the match's fixed-point coordinates and the world that is drawn.

#include "engine/core/Vector.h"
#include "lockstep/physics/Transforms.h"

namespace QV::Game {

inline float real(Fixed value) { return float(value.raw) / 65536; }
inline float partOf(Fixed left, Fixed whole) { return whole > 0 ? real(left / whole) : 0; }  // 0 if `whole` is 0
inline Fixed fixedFrom(float value) { return Fixed::fromRaw(int64_t(value * 65536)); }

inline engine::Vector3 toWorld(Vec2 place, Fixed height = 0) { return {real(place.x), real(height), real(place.y)}; }
inline Vec2 toGround(engine::Vector3 place) { return {fixedFrom(place.x), fixedFrom(place.z)}; }
// Degrees about the world's upward axis. Angles on the match's ground grow the other way round, hence the minus.
inline float degreesOf(Fixed radians) { return -engine::toDegrees(real(radians)); }
inline engine::Quaternion turnOf(Fixed radians) {
  return engine::Quaternion::about(engine::Vector3::up(), degreesOf(radians));
}

}  // namespace QV::Game

/*
 * Blends two ticks into one shown pose and adds an error that hides corrections. When a tick was
 * revised, the gap between its old pose and the revised one goes into the error, so the picture
 * stays where it was at first. The error shrinks only after the shown pose is made, and so takes
 * effect in the next call. One beyond its limit is dropped.
 */
#include "game/match/view/Glide.h"

using namespace engine;

namespace QV::Game {

// From 350 to 10 degrees the difference is -340, which becomes 20.
static float shortWay(float degrees) { return std::remainder(degrees, 360.f); }

Pose Glide::glide(const Pose& before, const Pose& now, float part, const Pose* revised, float seconds) {
  if (revised) {
    m_Error.place += m_Last.place - revised->place;
    m_Error.turn = shortWay(m_Error.turn + m_Last.turn - revised->turn);
  }
  m_Last = now;
  if (m_Error.place.length() > ErrorPositionTeleportDistance) m_Error.place = m_ErrorSpeed = {};
  // This measures the turn: 0 is none, 1 is half a turn.
  if (1 - std::cos(m_Error.turn * 0.00872665f) > ErrorRotationTeleportDistance) m_Error.turn = 0;
  part = clamp01(part);
  const Pose shown{mix(before.place, now.place, part) + m_Error.place,
                   before.turn + shortWay(now.turn - before.turn) * part + m_Error.turn};
  shrinkPlace(seconds);
  shrinkTurn(seconds);
  return shown;
}

// A critically damped spring: the error begins to shrink gently, as a sudden speed would be seen as a jerk.
void Glide::shrinkPlace(float seconds) {
  constexpr float GONE = 0.001f;  // units
  const float size = m_Error.place.length();
  if (size < GONE) {
    m_Error.place = m_ErrorSpeed = {};
    return;
  }
  const float haste = clamp01((size - ErrorPositionBlendStart) / (ErrorPositionBlendEnd - ErrorPositionBlendStart));
  const float rate = mix(ErrorCorrectionRateMin, ErrorCorrectionRateMax, haste);
  // Small errors keep a least pace: at 0.1 units, 0.025 * 60 / 0.1 gives 15, above the highest
  // default rate. The return above keeps `size` from being zero here.
  const float strength = 2 * std::max(rate, ErrorPositionMinCorrection * 60 / size);
  const float fade = std::exp(-strength * seconds);
  const Vector3 pull = m_ErrorSpeed + m_Error.place * strength;
  m_Error.place = (m_Error.place + pull * seconds) * fade;
  m_ErrorSpeed = (m_ErrorSpeed - pull * (strength * seconds)) * fade;
}

void Glide::shrinkTurn(float seconds) {
  const float size = 1 - std::cos(m_Error.turn * 0.00872665f);
  const float haste = clamp01((size - ErrorRotationBlendStart) / (ErrorRotationBlendEnd - ErrorRotationBlendStart));
  // The clamp keeps a long frame from carrying the error past zero to the other side.
  m_Error.turn *= 1 - clamp01(mix(ErrorCorrectionRateMin, ErrorCorrectionRateMax, haste) * seconds);
}

}  // namespace QV::Game

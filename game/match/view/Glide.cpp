#include "game/match/view/Glide.h"

using namespace engine;

namespace QV::Game {

static float shortWay(float degrees) { return std::remainder(degrees, 360.f); }

Pose Glide::glide(const Pose& before, const Pose& now, float part, const Pose* revised, float seconds) {
  if (revised) {
    m_Error.place += m_Last.place - revised->place;
    m_Error.turn = shortWay(m_Error.turn + m_Last.turn - revised->turn);
  }
  m_Last = now;
  if (m_Error.place.length() > ErrorPositionTeleportDistance) m_Error.place = {};
  // As a measure of a turn: 0 for none, 1 for half a one.
  if (1 - std::cos(m_Error.turn * 0.00872665f) > ErrorRotationTeleportDistance) m_Error.turn = 0;
  part = clamp01(part);
  const Pose shown{mix(before.place, now.place, part) + m_Error.place,
                   before.turn + shortWay(now.turn - before.turn) * part + m_Error.turn};
  shrinkPlace(seconds);
  shrinkTurn(seconds);
  return shown;
}

void Glide::shrinkPlace(float seconds) {
  const float size = m_Error.place.length();
  if (size == 0) return;
  const float haste = clamp01((size - ErrorPositionBlendStart) / (ErrorPositionBlendEnd - ErrorPositionBlendStart));
  const float step = size * mix(ErrorCorrectionRateMin, ErrorCorrectionRateMax, haste) * seconds;
  const float least = ErrorPositionMinCorrection * 60 * seconds;
  m_Error.place = m_Error.place * std::max(0.f, 1 - std::max(step, least) / size);
}

void Glide::shrinkTurn(float seconds) {
  const float size = 1 - std::cos(m_Error.turn * 0.00872665f);
  const float haste = clamp01((size - ErrorRotationBlendStart) / (ErrorRotationBlendEnd - ErrorRotationBlendStart));
  m_Error.turn *= 1 - clamp01(mix(ErrorCorrectionRateMin, ErrorCorrectionRateMax, haste) * seconds);
}

}  // namespace QV::Game

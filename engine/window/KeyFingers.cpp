#include "engine/window/KeyFingers.h"

namespace engine {

static constexpr int THUMB = 1001, TAP = 1002;  // real fingers have lower numbers

void KeyFingers::tap(TapKey key) {
  const auto& places = Input::keyTouches();
  const auto place = places && !isWriting ? places->taps[size_t(key)] : std::nullopt;
  if (!place) return;
  Input::touch(TAP + int(key), TouchPhase::Began, *place);
  Input::touch(TAP + int(key), TouchPhase::Ended, *place);
}

void KeyFingers::touch() {
  const auto& places = Input::keyTouches();
  const auto [left, right, down, up] = m_Held;
  const bool isDrawn = places && !places->landsAnew && !isWriting && (left || right || down || up);
  if (!isDrawn) {
    if (m_Thumb) Input::touch(THUMB, TouchPhase::Ended, *m_Thumb);
    m_Thumb.reset();
    return;
  }
  if (!m_Thumb) Input::touch(THUMB, TouchPhase::Began, places->rest);
  const Vector2 way{float(right) - float(left), float(up) - float(down)};
  const Vector2 place = places->rest + normalized(way) * places->reach;
  if (!m_Thumb || *m_Thumb != place) Input::touch(THUMB, TouchPhase::Moved, place);
  m_Thumb = place;
}

}  // namespace engine

/*
 * Shows points as a part of a maximum. setPoints moves the fill at once and, after a loss, lets
 * the white part follow slowly; the lines are redrawn only when the maximum changes. Preset
 * readies a reused bar: it forgets the last points, so that the next setPoints sets the white part
 * without animation.
 */
#include "game/match/view/HealthBars.h"

#include "engine/core/ComponentClass.h"

using namespace engine;

namespace QV::Graphic {

COMPONENT(BarSegments)
COMPONENT(BarSimple)
COMPONENT(HealthBarSimple)
COMPONENT(KevlarBarSimple)

void BarSegments::setMaximum(int points) {
  if (std::exchange(m_Maximum, points) != points) redraw();
}

void BarSegments::draw(Drawing& drawing, const Plane& plane) {
  const Area whole = area();
  Shape line;
  line.top = line.bottom = m_Color;
  // A maximum of 1500 gets lines at 500 and 1000, but none at its end. With a maximum of 0 the
  // division is never reached.
  for (int points = SEGMENT_SIZE; points < m_Maximum; points += SEGMENT_SIZE) {
    const float x = std::round(mix(whole.min.x, whole.max.x, float(points) / float(m_Maximum)));
    drawing.shape(plane, {{x - 1, whole.min.y}, {x + 1, whole.max.y}}, line);
  }
}

void BarSimple::Preset(Object& target, float scale) {
  m_PreviousPoints = -1;
  m_WhiteTween.kill();
  m_Fill->object().setLocalScale(Vector3::one());
  InitializeHudElement(target, {}, scale);
  object().setActive(true);
}

void BarSimple::setPoints(int points, int maximum) {
  m_Segments->setMaximum(maximum);
  if (maximum < 1 || points == m_PreviousPoints) return;
  const float part = float(points) / float(maximum);
  m_Fill->setAmount(clamp01(part));
  // 6000 points of 5000 give 1.2: the fill is full and m_More shows 0.2.
  m_More->setAmount(clamp01(part - 1));
  m_WhiteTween.kill();
  if (points < m_PreviousPoints)
    m_WhiteTween = tween(*m_White, &Image::amount, &Image::setAmount, clamp01(part), 0.5f).ease(Ease::InCubic);
  else m_White->setAmount(clamp01(part));
  m_PreviousPoints = points;
}

void KevlarBarSimple::popIn() {
  auto show = [this](float t) { m_Fill->object().setLocalScale({t, 1, 1}); };
  show(0);
  Tween::make(this, 0.2f, nullptr, show).ease(Ease::OutQuad);
}

}  // namespace QV::Graphic

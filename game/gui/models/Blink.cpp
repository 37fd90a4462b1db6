#include "game/gui/models/Blink.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/figures/Figure.h"

namespace QV::Gui {
using namespace engine;

COMPONENT(Blink)

static float untilNext() { return Random::between(1.5f, 6.f); }  // seconds

void Blink::onEnabled() { m_Time = -untilNext(); }

void Blink::onFrame() {
  constexpr float FALL = 0.06f, SHUT = 0.05f, RISE = 0.09f;  // seconds
  constexpr float SLIT = 0.2f;                               // the height of a shut eye, as a part of an open one
  m_Time += float(Time::unscaledDelta());
  if (m_Time <= 0) return;
  const float shut = std::min(m_Time / FALL, (FALL + SHUT + RISE - m_Time) / RISE);
  if (Object* eyes = get<Figure>()->joint("Eyes")) eyes->setLocalScale({1, mix(1.f, SLIT, clamp01(shut)), 1});
  if (shut > 0) return;
  constexpr float AGAIN = 0.12f;
  constexpr int ONE_IN = 4;  // one blink in so many comes twice
  m_IsSecond = !m_IsSecond && Random::between(0, ONE_IN) == 0;
  m_Time = m_IsSecond ? -AGAIN : -untilNext();
}

}  // namespace QV::Gui

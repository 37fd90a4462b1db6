#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Rect.h"
#include "engine/core/Time.h"

namespace Corvane::Core {
using namespace engine;

// It drifts a little when the player tilts his phone, so that a ground seems to lie far behind its window. It has to
// reach beyond the edges by its largest drift: `Sky fill=-40 GyroCanvasBackground`
class GyroCanvasBackground : public Component {
 public:
  void onCreated() override {
    m_DefaultAnchorPosition = object().rect()->anchoredPosition();
    m_DefaultGravity = Device::get().gravity();
  }
  void onFrame() override {
    constexpr float CLOSER_A_SECOND = 30;  // of the way that is left
    const Vector3 tilt = Device::get().gravity() - m_DefaultGravity;
    const Vector2 target{std::clamp(tilt.x * m_Speed, -m_MaxOffset.x, m_MaxOffset.x),
                         std::clamp(tilt.y * m_Speed, -m_MaxOffset.y, m_MaxOffset.y)};
    const Vector2 way = m_DefaultAnchorPosition + target - object().rect()->anchoredPosition();
    if (way.length() < 0.1f) return;
    const float part = 1 - std::exp(-CLOSER_A_SECOND * Time::unscaledDelta());
    object().rect()->setAnchoredPosition(object().rect()->anchoredPosition() + way * part);
  }
  FIELDS(m_Speed, m_MaxOffset)

 private:
  float m_Speed = 120;  // units for a turn from upright to level
  Vector2 m_MaxOffset{40, 40}, m_DefaultAnchorPosition;
  Vector3 m_DefaultGravity;
};
COMPONENT(GyroCanvasBackground)

}  // namespace Corvane::Core

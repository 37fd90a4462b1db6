#include "framework/gui/GUISafeAreaAnchor.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"

namespace Corvane::Core {
using namespace engine;

COMPONENT(GUISafeAreaAnchor)

void GUISafeAreaAnchor::onCreated() {
  follow();
  Screen::get().resized.add(this, [this] { follow(); });
}

// How far a point with this anchor moves inwards, to keep clear of the device's cameras, corners and bars.
static Vector2 wayOf(Vector2 anchor, float unit) {
  const Screen::Insets& unsafe = Screen::get().unsafe;
  return Vector2{mix(unsafe.left, -unsafe.right, anchor.x), mix(unsafe.bottom, -unsafe.top, anchor.y)} / unit;
}

void GUISafeAreaAnchor::follow() {
  Rect& rect = *object().rect();
  const float unit = object().parent()->scale().x;  // pixels in a unit
  const Vector2 min = wayOf(rect.anchorMin(), unit), max = wayOf(rect.anchorMax(), unit);
  rect.setOffsets(rect.offsetMin() + min - m_MovedMin, rect.offsetMax() + max - m_MovedMax);
  m_MovedMin = min;
  m_MovedMax = max;
}

}  // namespace Corvane::Core

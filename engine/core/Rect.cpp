#include "engine/core/Rect.h"

#include "engine/core/ComponentClass.h"

namespace engine {

COMPONENT(Rect)

namespace {
const Rect* outer(const Object& object) { return object.parent() ? object.parent()->rect() : nullptr; }
}  // namespace

// The point from which the anchored position is measured, in the parent's space.
Vector2 Rect::anchorPoint() const {
  const Rect* parent = outer(object());
  if (!parent) return {};
  return parent->min() + parent->size() * (m_AnchorMin + (m_AnchorMax - m_AnchorMin) * m_Pivot);
}

void Rect::place() {
  const Rect* parent = outer(object());
  Vector2 size = m_SizeDelta + (parent ? parent->size() * (m_AnchorMax - m_AnchorMin) : Vector2{});
  bool isResized = !(size == m_Size);
  m_Size = size;
  move();
  for (auto& child : object().children())
    if (child->rect()) child->rect()->place();
  if (isResized) object().tellResized();
}

void Rect::move() {
  m_IsMoving = true;
  object().setLocalPosition(Vector3(anchorPoint() + m_AnchoredPosition, object().localPosition().z));
  m_IsMoving = false;
}

void Rect::positionChanged() {
  if (!m_IsMoving) m_AnchoredPosition = object().localPosition().xy() - anchorPoint();
}

void Rect::setAnchors(Vector2 min, Vector2 max) {
  m_AnchorMin = min;
  m_AnchorMax = max;
  place();
}

void Rect::setPivot(Vector2 pivot) {
  m_Pivot = pivot;
  place();
}

void Rect::setAnchoredPosition(Vector2 position) {
  m_AnchoredPosition = position;
  move();
}

void Rect::setSizeDelta(Vector2 delta) {
  if (delta == m_SizeDelta) return;
  m_SizeDelta = delta;
  place();
}

// Gives exactly this size. A width or height that is right already isn't computed anew: rounding could change it, and
// code that sets the size after each change would never end.
void Rect::setSize(Vector2 size) {
  Vector2 stretched = m_Size - m_SizeDelta;
  setSizeDelta({size.x == m_Size.x ? m_SizeDelta.x : size.x - stretched.x,
                size.y == m_Size.y ? m_SizeDelta.y : size.y - stretched.y});
}

void Rect::setOffsets(Vector2 min, Vector2 max) {
  m_SizeDelta = max - min;
  m_AnchoredPosition = min + m_SizeDelta * m_Pivot;
  place();
}

std::array<Vector3, 4> Rect::worldCorners() const {
  const Matrix& world = object().world();
  Vector2 a = min(), b = max();
  return {world.point(a), world.point(Vector2{a.x, b.y}), world.point(b), world.point(Vector2{b.x, a.y})};
}

bool Rect::contains(Vector3 worldPoint) const {
  Vector3 p = object().world().inverse().point(worldPoint);
  Vector2 a = min(), b = max();
  return p.x >= a.x && p.x <= b.x && p.y >= a.y && p.y <= b.y;
}

}  // namespace engine

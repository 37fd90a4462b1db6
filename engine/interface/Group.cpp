/*
 * Answers whether groups let an object be used, turns a mask into an opening on the canvas, and
 * fits a rectangle between the covered edges of the screen.
 */
#include "engine/interface/Group.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Tween.h"

namespace engine {

COMPONENT(Group)
COMPONENT(Usable)
COMPONENT(Mask)
COMPONENT(SafeArea)

bool Group::isUsable(const Object& object) {
  for (const Object* above = &object; above; above = above->parent())
    if (Group* group = above->get<Group>(); group && group->enabled()) {
      // Asked before m_IgnoresParents, so a group that ignores its parents can still make its own
      // branch unusable.
      if (!group->m_IsInteractable) return false;
      if (group->m_IgnoresParents) return true;
    }
  return true;
}

Tween fadeTo(Group& group, float alpha, float seconds) {
  return tween(group, &Group::alpha, &Group::setAlpha, alpha, seconds);
}

Opening Mask::on(const Matrix& sheet) const {
  const Rect& rect = *object().rect();
  return {Plane(sheet * object().world()),
          {rect.min() + Vector2{m_Inset.left, m_Inset.bottom}, rect.max() - Vector2{m_Inset.right, m_Inset.top}}};
}

void SafeArea::onCreated() {
  follow();
  Screen::get().resized.add(this, [this] { follow(); });
}

// Sets anchors instead of lengths, as these fit any canvas that fills the screen, whatever its units are.
void SafeArea::follow() {
  const Screen& screen = Screen::get();
  Vector2 size{float(screen.width), float(screen.height)};
  Vector2 lower{screen.unsafe.left / size.x, isTall ? 0 : screen.unsafe.bottom / size.y};
  Vector2 upper{1 - screen.unsafe.right / size.x, isTall ? 1 : 1 - screen.unsafe.top / size.y};
  const Rect* canvas = object().parent() ? object().parent()->rect() : nullptr;
  if (widest > 0 && canvas && canvas->size().x > widest) {
    // Widths are fractions of the parent here. With 1440 units, `widest` 1080 and nothing covered,
    // spare is 1 - 0.75 = 0.25, so the anchors become 0.125 and 0.875. The max() keeps an area
    // already narrowed by covered edges from growing.
    const float spare = std::max(0.f, upper.x - lower.x - widest / canvas->size().x);
    lower.x += spare / 2;
    upper.x -= spare / 2;
  }
  object().rect()->setAnchors(lower, upper);
}

}  // namespace engine

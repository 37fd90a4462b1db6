#include "engine/interface/Pointer.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/core/Input.h"
#include "engine/interface/Canvas.h"
#include "engine/pictures/OnlyOne.h"

namespace engine {

COMPONENT(Pointer)

namespace {
constexpr float DRAG_INCHES = 0.06f;   // a finger that moves less is only pressing
constexpr double DOUBLE_TAP = 0.35;    // seconds from the first tap to the second, at most
constexpr double ALL_TAPS = 3;         // seconds from the first to the last of several quick taps, at most
constexpr double ROW_OF_TAPS = 0.4;    // seconds from one tap of a row to the next, at most
constexpr double LONGEST_FRAME = 0.1;  // seconds: the most that one frame adds to the time for which a finger presses
// In seconds: the most that one frame adds to m_Seen, the clock for quick taps. So a moment in which the program hangs
// doesn't part taps that are less than 0.2 seconds apart. With a smaller limit, calm taps would count as quick ones on
// a phone that draws five pictures a second.
constexpr double LONGEST_SEEN = 0.15;
constexpr float DOUBLE_TAP_INCHES = 0.25f;

template <class T> T* nearest(Object* object) {
  for (; object; object = object->parent())
    for (auto& component : object->components())
      if (component->enabled())
        if (T* found = dynamic_cast<T*>(component.get())) return found;
  return nullptr;
}

Object& objectOf(const PressTarget& target) { return dynamic_cast<const Component&>(target).object(); }
Object* above(const DragTarget& target) { return dynamic_cast<const Component&>(target).object().parent(); }

Object* touchedAt(Vector2 pixel) {
  Graphic* graphic = Canvas::at(pixel);
  return graphic ? &graphic->object() : nullptr;
}

bool fillsScreen(const Object& object) {
  const Rect* rect = object.rect();
  const Screen& screen = Screen::get();
  return rect && rect->contains({1, 1, 0}) && rect->contains({float(screen.width - 1), float(screen.height - 1), 0});
}

std::string coverOf(Object& object, Vector2 pixel) {
  auto* wanted = nearest<PressTarget>(&object);
  Object* touched = touchedAt(pixel);
  if (!wanted || nearest<PressTarget>(touched) == wanted) return "";
  return touched ? touched->name() : "nothing";
}
}  // namespace

void Pointer::listen() { onlyOne<Pointer>(); }
Object* Pointer::selected() { return onlyOne<Pointer>().m_Selected; }
void Pointer::select(Object* object) { onlyOne<Pointer>().m_Selected = object; }

void Pointer::ignoreTapsSince(double time) {
  double& since = onlyOne<Pointer>().m_IgnoredSince;
  since = std::max(since, time);
}

void Pointer::onCreated() {
  Engine::current().at(Stage::Touch).add(this, [this] { follow(); });
  Screen::get().coverOf = coverOf;
}

void Pointer::follow() {
  const double length = Time::unscaledDelta(), seen = std::min(length, LONGEST_SEEN);
  m_Seen += seen;
  const Wheel& wheel = Input::wheel();
  if (wheel.way.squaredLength() > 0)
    for (DragTarget* list = nearest<DragTarget>(touchedAt(wheel.position)); list && !list->onWheel(wheel.way);)
      list = nearest<DragTarget>(above(*list));
  for (const Touch& touch : Input::touches()) {
    Held& held = m_Held[touch.finger];
    Finger& finger = held.finger;
    finger.step = touch.phase == TouchPhase::Began ? Vector2{} : touch.position - finger.position;
    finger.position = touch.position;
    finger.pressedAt += std::max(0.0, length - LONGEST_FRAME);
    if (touch.phase == TouchPhase::Began) {
      finger = {touch.finger, touch.position, touch.position, {}, Time::unscaledNow()};
      begin(held, m_Seen - touch.framesLate * seen);
    } else if (touch.phase == TouchPhase::Moved) {
      move(held);
    } else if (touch.phase >= TouchPhase::Ended) {
      if (finger.step.squaredLength() > 0) move(held);
      end(held, touch.phase == TouchPhase::Canceled);
      m_Held.erase(touch.finger);
    }
  }
  // Taps that no frame shows press nothing, but they belong to their row: the next tap there is still a quick one.
  for (const Touch& tap : Input::droppedTaps()) addToRow(tap.position, m_Seen - tap.framesLate * seen);
  m_IgnoredSince = 0;
}

// ---- Quick taps

// Quick taps at one place are meant for what lay there before the first of them. What that one has brought, such as the
// next page, or what lay behind a window that it closed, can be pressed once the time of a double tap is over. But what
// has opened over the thing that was tapped may cost something, and takes no tap until they pause, or ALL_TAPS are
// over.
bool Pointer::Row::isMeantFor(const PressTarget& target) const {
  if (std::ranges::find(inReach, &target, &Ref<PressTarget>::get) != inReach.end()) return true;
  return last - pressedAt >= (hasOpenedOver(target) ? ALL_TAPS : DOUBLE_TAP);
}

// What fills the screen only leads on, and so does a part of what was pressed, such as the last button of a present.
bool Pointer::Row::hasOpenedOver(const PressTarget& target) const {
  const auto* below = dynamic_cast<const Component*>(pressed.get());
  const Rect* rect = below && below->isActive() ? below->object().rect() : nullptr;
  const Object& cover = objectOf(target);
  return rect && rect->contains({place.x, place.y, 0}) && !fillsScreen(cover) && !cover.isBelow(below->object());
}

void Pointer::Row::remember(PressTarget& target) {
  constexpr int POINTS = 49;
  constexpr float TURN = 2.4f;  // from one point to the next, in radians: so they spread evenly
  // In inches. With DOUBLE_TAP_INCHES, a small button at the edge of the reach would often lie between the points.
  constexpr float FARTHEST = DOUBLE_TAP_INCHES * 1.2f;
  std::vector<Ref<PressTarget>> found;
  for (int i = 0; i < POINTS; i++) {
    const float turn = TURN * float(i), far = std::sqrt(float(i) / (POINTS - 1)) * FARTHEST * Screen::get().dpi;
    auto* near = nearest<PressTarget>(touchedAt(place + Vector2{std::cos(turn), std::sin(turn)} * far));
    if (near && isMeantFor(*near)) found.push_back(near);
  }
  inReach = std::move(found);
  pressed = target;
  pressedAt = last;
}

Pointer::Row& Pointer::addToRow(Vector2 place, double cameAt) {
  std::erase_if(m_Rows, [&](const Row& row) { return cameAt - row.last >= ROW_OF_TAPS; });
  const float reach = DOUBLE_TAP_INCHES * Screen::get().dpi;
  auto found = std::ranges::find_if(m_Rows, [&](const Row& other) { return (place - other.place).length() < reach; });
  if (found == m_Rows.end()) found = m_Rows.insert(found, {.began = Time::unscaledNow() - (m_Seen - cameAt)});
  std::rotate(m_Rows.begin(), found, found + 1);
  Row& row = m_Rows.front();
  row.place = place;
  row.last = cameAt;
  return row;
}

void Pointer::begin(Held& held, double cameAt) {
  Row& row = addToRow(held.finger.start, cameAt);
  held.finger.tapsSince = row.began;
  held.touched = touchedAt(held.finger.position);
  held.press = nearest<PressTarget>(held.touched);
  if (row.began < m_IgnoredSince || (held.press && !row.isMeantFor(*held.press))) held.press = nullptr;
  for (DragTarget* list = nearest<DragTarget>(held.touched); list; list = nearest<DragTarget>(above(*list)))
    if (list->isStoppedByPress()) held.press = nullptr;
  // The second tap of a double tap takes the keyboard from no text field that the first one has opened.
  if (held.press || cameAt - row.pressedAt >= DOUBLE_TAP) m_Selected = held.press ? &objectOf(*held.press) : nullptr;
  if (!held.press) return;
  row.remember(*held.press);
  held.scale = m_Selected->scale().x;
  held.press->onPress(held.finger);
}

void Pointer::move(Held& held) {
  Finger& finger = held.finger;
  if (!finger.isDragging) {
    if ((finger.position - finger.start).length() < DRAG_INCHES * Screen::get().dpi) return;
    finger.isDragging = true;
    Object* from = held.touched;
    while (from && !held.drag) {
      DragTarget* target = nearest<DragTarget>(from);
      if (!target) break;
      if (target->wantsDrag(finger)) held.drag = target;
      from = above(*target);
    }
    auto* dragged = dynamic_cast<Component*>(held.drag.get());
    auto* pressed = dynamic_cast<Component*>(held.press.get());
    if (dragged && pressed && &dragged->object() != &pressed->object()) {
      held.press->onRelease(finger);
      held.press = nullptr;
    }
    held.isWaiting = another(held);
    if (held.drag && !held.isWaiting) held.drag->onBeginDrag(finger);
  }
  if (held.drag && !held.isWaiting) held.drag->onDrag(finger);
}

Pointer::Held* Pointer::another(const Held& held) {
  for (auto& [number, other] : m_Held)
    if (&other != &held && held.drag && other.drag == held.drag) return &other;
  return nullptr;
}

// A button shrinks under the finger, which then lies beside its edge: so the size that it had before counts, too.
bool Pointer::isStillOn(const Held& held) const {
  const Object& pressed = objectOf(*held.press);
  const Vector2 finger = held.finger.position, middle = pressed.position().xy();
  const Vector2 onSmaller = middle + (finger - middle) * (pressed.scale().x / held.scale);
  return nearest<PressTarget>(touchedAt(finger)) == held.press.get() ||
         nearest<PressTarget>(touchedAt(onSmaller)) == held.press.get();
}

void Pointer::end(Held& held, bool isCanceled) {
  if (held.press) held.press->onRelease(held.finger);
  if (held.press && !isCanceled && isStillOn(held)) held.press->onClick(held.finger);
  if (!held.drag || held.isWaiting) return;
  held.drag->onEndDrag(held.finger);
  Held* next = another(held);
  if (!next) return;
  next->isWaiting = false;
  next->drag->onBeginDrag(next->finger);
}

}  // namespace engine

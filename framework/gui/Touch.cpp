/*
 * Tells swipes, drags and clicks apart from what the engine reports of a finger, and raises events
 * for them. Both classes measure from the finger's start and want a drag only while their object
 * is usable. GuiDragDetector keeps the farthest offset since the press, by which onClick decides
 * whether a finger that moved still clicked. Such a click is noted, so that onEndDrag stays silent
 * for that finger.
 */
#include "framework/gui/Touch.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Time.h"
#include "engine/interface/Group.h"

namespace Corvane::Core {

COMPONENT(GUISwipeDetection)

static float heldFor(const engine::Finger& finger) { return float(engine::Time::unscaledNow() - finger.pressedAt); }
static bool isHorizontal(const engine::Finger& finger) {
  const engine::Vector2 way = finger.position - finger.start;
  return std::abs(way.x) > std::abs(way.y);
}

bool GUISwipeDetection::wantsDrag(const engine::Finger& finger) const {
  return engine::Group::isUsable(object()) && isHorizontal(finger);
}

void GUISwipeDetection::onEndDrag(const engine::Finger& finger) {
  const engine::Vector2 way = finger.position - finger.start;
  const float seconds = heldFor(finger);
  if (seconds < m_MaxTime && way.length() > m_MinDistance) OnSwipeEnd(way);
  OnSwipeEndCustom(way, seconds);
  OnSwipeEndInfo(finger.position, way.length(), seconds);
}

}  // namespace Corvane::Core

namespace QV::Gui {

COMPONENT(GuiDragDetector)

void GuiDragDetector::onPress(const engine::Finger&) {
  m_MaxOffset = {};
  m_IgnoreNext = CanIgnoreClick && CanIgnoreClick();
}

bool GuiDragDetector::isStillClick(const engine::Finger& finger) const {
  // At 320 dpi the limit is 16 pixels: a drag that strayed 12 along a chosen axis is still a
  // click.
  const float limit = engine::Screen::get().dpi / 20;
  return !finger.isDragging || (m_UseDraggEndTresholdX && m_MaxOffset.x <= limit) ||
         (m_UseDraggEndTresholdY && m_MaxOffset.y <= limit);
}

void GuiDragDetector::onClick(const engine::Finger& finger) {
  follow(finger);
  if (!isStillClick(finger) || !engine::Group::isUsable(object())) return;
  // Noted for late presses, too: they report their own end below, and onEndDrag would report it a
  // second time.
  m_ClickedDoneFor.insert(finger.number);
  const bool isLate = Corvane::Core::heldFor(finger) > m_IgnoreClickAfterTime;
  // With the default of 0.25, a press held for 0.3 seconds ends as a drag without movement.
  isLate || m_IgnoreNext ? Dragged({}, {}, true) : Clicked(finger.position);
}

bool GuiDragDetector::wantsDrag(const engine::Finger& finger) const {
  return engine::Group::isUsable(object()) && (!m_IsHorizontal || Corvane::Core::isHorizontal(finger));
}

void GuiDragDetector::follow(const engine::Finger& finger) {
  m_ClickStarted = finger.pressedAt;
  const engine::Vector2 way = finger.position - finger.start;
  // Keeps the maximum, so a finger that went 50 pixels away and came back still counts as 50.
  m_MaxOffset = {std::max(m_MaxOffset.x, std::abs(way.x)), std::max(m_MaxOffset.y, std::abs(way.y))};
}

// Not in onPress(): a quick tap may be ignored as a press, and still become a drag.
void GuiDragDetector::onBeginDrag(const engine::Finger& finger) { m_ClickedDoneFor.erase(finger.number); }
void GuiDragDetector::onDrag(const engine::Finger& finger) {
  follow(finger);
  Dragged(finger.step, finger.position - finger.start, false);
}
void GuiDragDetector::onEndDrag(const engine::Finger& finger) {
  follow(finger);
  if (!m_ClickedDoneFor.contains(finger.number)) Dragged({}, finger.position - finger.start, true);
}

}  // namespace QV::Gui

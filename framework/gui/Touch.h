#pragma once
// What fingers do on a part of a window besides pressing buttons.

#include <set>

#include "engine/core/Event.h"
#include "engine/interface/Pointer.h"

namespace Corvane::Core {

// Detects quick swipes to the side that begin anywhere on its object. Parts that lie on the object may take the finger
// first.
class GUISwipeDetection : public engine::Component, public engine::DragTarget {
 public:
  engine::Event<engine::Vector2> OnSwipeEnd;  // distance on both axes, in pixels
  // These events also tell of slow and short swipes. Distances are in pixels, durations in seconds.
  engine::Event<engine::Vector2, float> OnSwipeEndCustom;       // distance on both axes, duration
  engine::Event<engine::Vector2, float, float> OnSwipeEndInfo;  // end point, distance, duration
  bool wantsDrag(const engine::Finger& finger) const override;
  void onEndDrag(const engine::Finger& finger) override;
  FIELDS(m_MinDistance, m_MaxTime, OnSwipeEnd)

 private:
  float m_MinDistance = 40, m_MaxTime = 1;  // m_MinDistance in pixels, m_MaxTime in seconds
};

}  // namespace Corvane::Core

namespace QV::Gui {

// For a part that can be both dragged and pressed: tells which of the two the player meant.
class GuiDragDetector : public engine::Component, public engine::PressTarget, public engine::DragTarget {
 public:
  // Movement since the last call, movement since the beginning, whether the drag has ended.
  engine::Event<engine::Vector2, engine::Vector2, bool> Dragged;
  engine::Event<engine::Vector2> Clicked;  // the finger's position
  std::function<bool()> CanIgnoreClick;    // if set, asked at each press; true: the press is no click

  void onPress(const engine::Finger& finger) override;
  void onClick(const engine::Finger& finger) override;
  bool wantsDrag(const engine::Finger& finger) const override;
  void onBeginDrag(const engine::Finger& finger) override;
  void onDrag(const engine::Finger& finger) override;
  void onEndDrag(const engine::Finger& finger) override;
  void setHorizontal(bool isHorizontal) { m_IsHorizontal = isHorizontal; }
  double pressedAt() const { return m_ClickStarted; }  // in real time
  FIELDS(m_IgnoreClickAfterTime, m_IsHorizontal, m_UseDraggEndTresholdX, m_UseDraggEndTresholdY)

 private:
  void follow(const engine::Finger& finger);
  bool isStillClick(const engine::Finger& finger) const;

  float m_IgnoreClickAfterTime = 0.25f;
  bool m_IsHorizontal = false;  // true: vertical drags go to the list around this part
  // True: a drag that moves along the named axis by at most a twentieth of an inch counts as a click.
  bool m_UseDraggEndTresholdX = false, m_UseDraggEndTresholdY = false;
  bool m_IgnoreNext = false;
  double m_ClickStarted = 0;
  engine::Vector2 m_MaxOffset;     // the farthest that the finger was from its beginning, on each axis
  std::set<int> m_ClickedDoneFor;  // fingers that clicked: onEndDrag() doesn't report the end of their drag
};

}  // namespace QV::Gui

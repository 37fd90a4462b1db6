#pragma once
// What fingers do on a part of a window besides pressing buttons.

#include <set>

#include "engine/core/Event.h"
#include "engine/interface/Pointer.h"

namespace Corvane::Core {

// Hears of quick swipes to the side that begin anywhere on its object. Parts that lie on the object may take the finger
// first.
class GUISwipeDetection : public engine::Component, public engine::DragTarget {
 public:
  engine::Event<engine::Vector2> OnSwipeEnd;  // distance on both axes, in pixels
  // These tell of slow and short swipes, too, in seconds and pixels.
  engine::Event<engine::Vector2, float> OnSwipeEndCustom;       // distance on both axes, duration
  engine::Event<engine::Vector2, float, float> OnSwipeEndInfo;  // end point, distance, duration
  bool wantsDrag(const engine::Finger& finger) const override;
  void onEndDrag(const engine::Finger& finger) override;
  FIELDS(m_MinDistance, m_MaxTime, OnSwipeEnd)

 private:
  float m_MinDistance = 40, m_MaxTime = 1;  // pixels, and seconds
};

}  // namespace Corvane::Core

namespace QV::Gui {

// For a thing that can be dragged and pressed: tells which of the two a finger meant. On an axis with a threshold, a
// drag that never left its beginning by more than a twentieth of an inch is a click, too.
class GuiDragDetector : public engine::Component, public engine::PressTarget, public engine::DragTarget {
 public:
  engine::Event<engine::Vector2, engine::Vector2, bool> Dragged;  // latest step, whole distance, whether it has ended
  engine::Event<engine::Vector2> Clicked;                         // where
  std::function<bool()> CanIgnoreClick;  // if set, asked at each press; true: the press is no click

  void onPress(const engine::Finger& finger) override;
  void onClick(const engine::Finger& finger) override;
  bool wantsDrag(const engine::Finger& finger) const override;
  void onDrag(const engine::Finger& finger) override;
  void onEndDrag(const engine::Finger& finger) override;
  void setHorizontal(bool isHorizontal) { m_IsHorizontal = isHorizontal; }
  double pressedAt() const { return m_ClickStarted; }  // in real time
  FIELDS(m_IgnoreClickAfterTime, m_IsHorizontal, m_UseDraggEndTresholdX, m_UseDraggEndTresholdY)

 private:
  void follow(const engine::Finger& finger);
  bool isStillClick(const engine::Finger& finger) const;

  float m_IgnoreClickAfterTime = 0.25f;
  bool m_IsHorizontal = false;  // drags up and down are left to a list around it
  bool m_UseDraggEndTresholdX = false, m_UseDraggEndTresholdY = false;
  bool m_IgnoreNext = false;
  double m_ClickStarted = 0;
  engine::Vector2 m_MaxOffset;     // from where the finger began, on each axis
  std::set<int> m_ClickedDoneFor;  // fingers whose drag has ended as a click
};

}  // namespace QV::Gui

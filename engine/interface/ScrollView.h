#pragma once
#include "engine/core/Event.h"
#include "engine/core/Tween.h"
#include "engine/interface/Graphic.h"
#include "engine/interface/Pointer.h"

namespace engine {

// Shows a part of a larger content. The content follows the finger, goes on moving when it is let go, and springs back
// at its ends. A Mask on the same object hides what lies outside.
class ScrollView : public Graphic, public DragTarget, public PressTarget {
 public:
  Event<> changed;  // the content has moved

  Rect& content() const { return *m_Content; }
  // From 0, the lower or left end, to 1. Without anything to scroll it is {0, 1}, the upper left end.
  Vector2 position() const;
  void setPosition(Vector2 position);
  // Scrolls there smoothly; the further it is, the longer it takes. A touch stops it.
  void rollTo(Vector2 position, float delay = 0);
  bool isRolling() const { return m_Tween.isActive(); }
  void stop();
  // Scrolls until the target is seen, in the middle if possible.
  void scrollTo(const Rect& target, float seconds = 0.3f);
  bool contains(Vector2 point) const override;
  bool isVertical() const { return m_IsVertical; }
  void setVertical(bool isVertical) { m_IsVertical = isVertical; }

  void onFrame() override;
  bool isStoppedByPress() override;
  bool wantsDrag(const Finger& finger) const override;
  bool onWheel(Vector2 way) override;
  void onBeginDrag(const Finger& finger) override;
  void onDrag(const Finger& finger) override;
  void onEndDrag(const Finger& finger) override;
  FIELDS(m_Content, m_IsVertical, m_IsHorizontal, m_ReachesSides, changed)

 protected:
  void draw(Drawing&, const Plane&) override {}

 private:
  Area reach() const;  // how far the content may move from where it is
  Vector2 wayTo(Vector2 position) const;
  void move(Vector2 way);

  Ref<Rect> m_Content;
  bool m_IsVertical = true, m_IsHorizontal = false, m_IsHeld = false;
  // Reaches the sides of the window, so that a finger beside a narrow page scrolls it, too.
  bool m_ReachesSides = false;
  Vector2 m_Speed, m_LastSpeed;  // units a second: now, and at the end of the last frame
  float m_LastPicture = 0;       // seconds that the last frame took
  float m_Pace = 0;              // units a second in the last frame, also while a tween moves the content
  double m_MovedAt = 0;          // when a finger was last reported to move the content, in real time
  Vector2 m_Told;                // the position that was last reported
  Tween m_Tween;
};

}  // namespace engine

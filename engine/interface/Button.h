#pragma once
#include "engine/core/Event.h"
#include "engine/core/Tween.h"
#include "engine/interface/Group.h"
#include "engine/interface/Image.h"
#include "engine/interface/Pointer.h"

namespace engine {

// Something that can be pressed: it shrinks under the finger.
class Pressable : public Usable, public PressTarget {
 public:
  void onPress(const Finger&) override;
  void onRelease(const Finger&) override { spring(); }
  void onDisabled() override { spring(); }
  FIELDS(m_PressedScale)

 private:
  void spring();
  bool m_IsPressed = false;
  float m_PressedScale = 0.93f;
  Vector3 m_RestScale;
  Tween m_Tween;
};

// `clicked` hears each click; `anyClicked` those of all buttons, for sounds and counts.
class Button : public Pressable {
 public:
  Event<> clicked;
  static Event<Button&>& anyClicked();
  void click();  // the same as a finger's click; does nothing while the button can't be used
  void onClick(const Finger&) override { click(); }
  FIELDS(clicked)
};

// A switch that shows one object while it is on and another one while it is off; either object may be missing. A knob
// slides from the left end to the right one.
class Toggle : public Pressable {
 public:
  Event<bool> changed;
  bool isOn() const { return m_IsOn; }
  void setOn(bool isOn);
  void onClick(const Finger&) override;
  void onFilled() override;
  void onDisabled() override;
  FIELDS(m_IsOn, m_On, m_Off, m_Knob, changed)

 private:
  void show();
  void slide(float part);
  bool m_IsOn = false;
  OptionalRef<Object> m_On, m_Off;
  OptionalRef<Rect> m_Knob;
  float m_KnobAt = 0, m_KnobMargin = 0;  // the knob's place, from 0 (off) to 1 (on); the free space at both ends
  Tween m_Slide;
};

// A value that a finger sets by pressing or dragging. Its bar is an image that fills up; its handle stands at the end.
class Slider : public Usable, public PressTarget, public DragTarget {
 public:
  static constexpr bool NEEDS_RECT = true;
  Event<float> changed;
  float value() const { return m_Value; }
  void setValue(float value);

  void onPress(const Finger& finger) override { followFinger(finger); }
  void onDrag(const Finger& finger) override { followFinger(finger); }
  bool wantsDrag(const Finger& finger) const override;
  void onFilled() override { show(); }
  void onResized() override { show(); }
  FIELDS(m_Value, m_Least, m_Most, m_IsWhole, m_Bar, m_Handle, changed)

 private:
  void followFinger(const Finger& finger);
  void show();
  float m_Value = 0, m_Least = 0, m_Most = 1;
  bool m_IsWhole = false;  // only whole numbers
  OptionalRef<Image> m_Bar;
  OptionalRef<Rect> m_Handle;
};

}  // namespace engine

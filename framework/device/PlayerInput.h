#pragma once
// Touches of a match. Each frame, every touch is offered to the handlers in the order of their tapPriority(), the
// smallest number first, until one takes it. Several fingers steer, aim and press buttons at once.

#include "engine/core/Container.h"
#include "engine/core/Event.h"
#include "engine/core/Input.h"

namespace engine {
class Rect;
}

namespace Corvane::Core::PlayerInput {

struct IInputIteractable {
  virtual ~IInputIteractable() = default;
  virtual bool enabled() const = 0;
  virtual void setEnabled(bool enabled) = 0;
  virtual int tapPriority() const = 0;
  // True: this handler takes the touch, and no handler behind it sees the touch in this frame. The position is in
  // pixels.
  virtual bool ProcessClick(engine::TouchPhase phase, engine::Vector2 tapPosition, int id, bool isForce) = 0;
  virtual void AllClickProcessed() {}  // once in each frame, after all touches
  virtual void ProcessorDisabled() {}  // touches are switched off: forget any touch in progress
};

// Touches are handled at Stage::Touch, before the match is simulated, so they take effect in the same frame.
class PlayerInput : public engine::Referable {
 public:
  PlayerInput();

  using Node = std::shared_ptr<IInputIteractable*>;  // a place in the chain; holds null once its handler has left

  // Of handlers with the same priority, the one that was registered last is asked first.
  Node Register(IInputIteractable& toRegister);
  void Unregister(Node& node);  // may be called while touches are being handled
  void Disable();               // each call needs an Enable of its own
  void Enable() { m_DisableCounret--; }
  int totalTapCount() const { return m_TotalTapCount; }  // since the start, also those that no handler took

 private:
  void processTouches();
  std::vector<Node> m_Registered;
  int m_DisableCounret = 0, m_TotalTapCount = 0;
};

// A component that handles touches: it is in the chain of handlers while it is active.
class InputComponent : public engine::Component, public IInputIteractable {
 public:
  NEEDS(m_Input)
  bool enabled() const override { return Component::enabled(); }
  void setEnabled(bool enabled) override { Component::setEnabled(enabled); }
  int tapPriority() const override { return m_Priority; }
  void onEnabled() override;
  void onDisabled() override;
  FIELDS(m_Priority)

 protected:
  int m_Priority = 0;

 private:
  engine::Ref<PlayerInput> m_Input;
  PlayerInput::Node m_MyNode;
};

class ButtonInGame : public InputComponent {
 public:
  ButtonInGame() { m_Priority = 50; }
  engine::Event<> ButtonPressed;
  engine::Event<float> Clicked;  // the seconds for which it was held
  engine::Event<> ButtonLeft;    // the finger was lifted (then Clicked comes first), or moved off the button
  bool isPressed() const { return m_InTap; }
  float holdTime() const;
  void HardResetButton() { m_InTap = false; }  // forgets the touch without an event

  bool ProcessClick(engine::TouchPhase phase, engine::Vector2 tapPosition, int id, bool isForce) override;
  void AllClickProcessed() override;
  void ProcessorDisabled() override { HardResetButton(); }
  void onEnabled() override;
  void onDisabled() override;
  FIELDS(m_ButtonTransform, m_IsTimeLimited, m_TakesWaiting)

 protected:
  // True: a finger that is on the button before the button appears presses it as soon as it appears. The same happens
  // when another handler lets go of a finger that is on the button.
  bool m_TakesWaiting = false;

 private:
  // Seconds. If the finger stays longer, a button with m_IsTimeLimited isn't clicked.
  static constexpr float HOLD_RELEASE_MAX = 1;
  void leave();

  engine::OptionalRef<engine::Rect> m_ButtonTransform;  // none: the object's own rectangle
  bool m_IsTimeLimited = true, m_InTap = false, m_TapThisFrame = false;
  bool m_AwaitsFirst = false, m_IsAsked = false;
  // m_LostFinger: the finger that another handler took from this button; -1: none
  int m_TapIndex = 0, m_LostFinger = -1;
  float m_Held = 0;  // seconds
};

// Recognises a quick swipe. Until it does, the handlers after this one get the finger's touches, too.
class BasicSwiper : public InputComponent {
 public:
  static constexpr float distTreshold = 0.5f;  // inches
  static constexpr float timeTreshold = 0.2f;  // seconds
  bool ProcessClick(engine::TouchPhase phase, engine::Vector2 tapPosition, int id, bool isForce) override;
  void AllClickProcessed() override;
  void ProcessorDisabled() override { m_InSwipe = false; }
  void onDisabled() override;
  FIELDS(normalized, dashInTouch)

  bool mayTakeTime = false;  // slow swipes count, too

 protected:
  virtual bool StartInArea(engine::Vector2) { return true; }
  virtual bool DetectSwipe(engine::Vector2 dist, bool endNow);
  virtual void Swiped(engine::Vector2 direction) = 0;
  bool normalized = false;   // directions have the length 1
  bool dashInTouch = false;  // true: a long swipe is recognised before the finger is lifted

 private:
  bool m_InSwipe = false, m_InThisFrame = false;
  float m_SwipeTime = 0;  // seconds
  engine::Vector2 m_TapPosition;
  int m_Id = 0;
};

// Takes touches, so that no handler behind it sees them.
class InputBlockArea : public InputComponent {
 public:
  bool ProcessClick(engine::TouchPhase phase, engine::Vector2 tapPosition, int id, bool isForce) override;
  FIELDS(m_Area)

 private:
  engine::OptionalRef<engine::Rect> m_Area;  // none: the whole screen
};

// While it is enabled, a press anywhere on the screen counts as a press on it. It is no component: code creates it, and
// destroys it when it isn't needed any more.
class VirtualButtonInGame : public IInputIteractable {
 public:
  VirtualButtonInGame(PlayerInput& playerInput, int priority);
  ~VirtualButtonInGame() override { Dispose(); }
  void Dispose();
  engine::Event<> ButtonPressed;

  bool enabled() const override { return m_Enabled; }
  void setEnabled(bool enabled) override { m_Enabled = enabled; }
  int tapPriority() const override { return m_Priority; }
  bool ProcessClick(engine::TouchPhase phase, engine::Vector2 tapPosition, int id, bool isForce) override;

 private:
  engine::Ref<PlayerInput> m_Input;
  PlayerInput::Node m_RegisteredNode;
  int m_Priority;
  bool m_Enabled = false;
};

}  // namespace Corvane::Core::PlayerInput

#pragma once
// Components that read touches that lie on no button: a stick to walk with, one to aim with, and swipes to dash. They
// sit beside the LocalInput that they drive.

#include <map>

#include "framework/device/PlayerInput.h"
#include "game/match/input/LocalInput.h"

namespace QV::Gui {

// What is needed to show a stick under its finger.
struct IIndicableInputController {
  virtual ~IIndicableInputController() = default;
  engine::Event<engine::Vector2> OnTapStart;
  bool isInTap = false;
  engine::Vector2 lastTapPosition;  // pixels
};

}  // namespace QV::Gui

namespace QV::Game {

// A stick that stands wherever a finger lands, until that finger leaves.
class FloatingStick : public Corvane::Core::PlayerInput::InputComponent, public Gui::IIndicableInputController {
 public:
  NEEDS(m_LocalInput)
  bool ProcessClick(engine::TouchPhase phase, engine::Vector2 tapPosition, int id, bool isForce) override;
  void AllClickProcessed() override;
  void ProcessorDisabled() override;
  void onDisabled() override;

  bool standsAt(engine::Vector2 place) const;  // pixels
  bool denyControl = false;                    // for tutorials: no touch counts

 protected:
  virtual bool startsAt(engine::TouchPhase phase, engine::Vector2 tapPosition) = 0;
  virtual bool drag(engine::Vector2 way) = 0;  // pixels; false: the stick lets go
  virtual void release() = 0;
  void letGo();  // releases the finger, so that a button can take it; if none does, the stick takes it back
  engine::Ref<LocalInput> m_LocalInput;

 private:
  int m_TapId = 0;
  int m_LateId = -1;  // a finger that landed while another one steered; it takes over if the other one is just leaving
  double m_LateUntil = 0;
  bool m_TapThisFrame = false, m_IsHeard = false, m_HasSteered = false;
  bool m_AwaitsAll = true;  // true: a finger that is already down counts as if it had just landed
  engine::Vector2 m_StartTapPosition;
  // Where fingers that touch no button have landed: m_Landed as of the last frame, m_Offered as gathered in this frame.
  std::map<int, engine::Vector2> m_Landed, m_Offered;
};

// The stick to walk with. It takes every touch that no button wants. A thumb that lay on the screen before the hero
// landed may steer him, too.
class PlayerMover : public FloatingStick {
 public:
  PlayerMover() { m_Priority = 50; }
  void onEnabled() override;
  void buttonsCame();  // call it when buttons have appeared: one of them may lie under the steering finger
  int totalTaps = 0;
  int tapsFromMove = 0;  // taps since a finger last moved far enough to walk

 protected:
  bool startsAt(engine::TouchPhase phase, engine::Vector2 tapPosition) override;
  bool drag(engine::Vector2 way) override;
  void release() override { m_LocalInput->SetMoveDirection({}); }

 private:
  double m_AwaitsUntil = 0;  // until this time, any finger on the screen starts this stick, even one that lies still
};

// The stick to shoot and aim with, on the right side of the screen. It works only once somebody registers it as input:
// if there is a button for shooting, that button needs the place.
class PlayerShooter : public FloatingStick {
 public:
  PlayerShooter() { m_Priority = 51; }
  void onEnabled() override {}
  bool denyManual = false;  // for tutorials: a drag that is long enough to aim ends the shooting

 protected:
  bool startsAt(engine::TouchPhase phase, engine::Vector2 tapPosition) override;
  bool drag(engine::Vector2 way) override { return !(m_LocalInput->SetShootVector(way) && denyManual); }
  void release() override { m_LocalInput->EndShoot(); }
};

enum class ControlState : uint8_t { Allowed, Limited, Deny };

// Makes the hero dash in the direction of a quick swipe.
class PlayerDashStarter : public Corvane::Core::PlayerInput::BasicSwiper {
 public:
  PlayerDashStarter() { m_Priority = 40; }
  void Constructor(LocalInput& input) { m_localInput = &input; }

  engine::Event<> DashDone;
  ControlState contolState = ControlState::Allowed;
  // While swipes are limited, they only count if they point less than 30 degrees away from this direction.
  engine::Vector2 acceptDirection;
  bool swipeVariant = false;  // true: swipes dash

 protected:
  void Swiped(engine::Vector2 direction) override;

 private:
  bool accepts(engine::Vector2 direction) const;
  engine::Ref<LocalInput> m_localInput;
};

}  // namespace QV::Game

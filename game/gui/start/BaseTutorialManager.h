#pragma once
// What the teachers of both tutorial battles have in common: they follow the match, hold controls of the HUD back, and
// stop the match until the player has done what they ask for.

#include "framework/gui/WindowKit.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/player/SettingsManager.h"
#include "game/gui/hud/parts/GadgetButtonGui.h"
#include "game/gui/hud/screens/Hud.h"
#include "game/gui/start/BootcampOverlay.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/input/Sticks.h"

namespace QV::FTUE {
using namespace Gui;

// A control of the HUD that is held back until a lesson shows and allows it.
class HeldControl {
 public:
  HeldControl() = default;
  explicit HeldControl(Object& control) : m_Group(control.get<Group>()) {
    if (!m_Group) m_Group = &control.add<Group>();
  }
  void show(bool isShown) { m_Group->setAlpha(isShown ? 1 : 0); }
  void allow(bool isAllowed) { m_Group->setInteractable(isAllowed); }
  bool isAllowed() const { return m_Group->isInteractable(); }
  Object& object() const { return m_Group->object(); }

 private:
  Ref<Group> m_Group;
};

class BaseTutorialManager : public Component {
 public:
  NEEDS(m_Menu, m_Input, m_EventAggregator, m_Localization, m_SettingsManager)
  void Construct(Game::MatchRunner& runner);
  void onDestroyed() override { m_SimEvents.clear(); }

 protected:
  virtual void CheckAndActivate() = 0;  // called when the match has its first frame

  template <class Event, class Teacher> void hear(void (Teacher::*handler)(const Event&, int32_t tick)) {
    auto* teacher = static_cast<Teacher*>(this);
    m_SimEvents.push_back(m_Game->events.Subscribe<Event>(
        [teacher, handler](const Event& event, int32_t tick) { (teacher->*handler)(event, tick); }));
  }
  template <class... Values> std::string translated(const std::string& id, const Values&... values) const {
    return m_Localization->LocalizeFormat(id, values...);
  }

  HeldControl control(std::string_view name) const;  // of the HUD
  void pointAt(std::string_view control);            // a frame around it, and a hand that taps
  void pointAt(Object& control);
  void endPointing();
  // A hand over the stick, once the player hasn't touched it for `patience` seconds.
  void showStickHand(bool mayShow, double patience);
  bool dashesByButton() const;  // true: the lesson teaches the dash button; false: the swipe
  bool isLeftHanded() const { return m_SettingsManager->leftHandMode(); }
  GadgetButtonGui* grenadeButton() const;   // the button of the slot that has a grenade now
  void onDash(std::function<void()> call);  // whether by button or by swipe
  void teachDash();
  bool isAlive() const;

  // The match stands still. Only the control that is pointed at can be touched, and all else is dim. What the match
  // announces is hidden, as the guide's hint lies there.
  void pause();
  void goOn();
  bool isPaused() const { return m_IsPaused; }

  Session* m_Game = nullptr;  // null while no match runs
  Ref<GUIMenu> m_Menu;
  Ref<Hud> m_Hud;
  Ref<Game::LocalInput> m_Input;
  Ref<Game::PlayerMover> m_Mover;
  Ref<Game::PlayerDashStarter> m_SwipeDash;
  Ref<EventAggregator> m_EventAggregator;
  Ref<BootcampOverlay> m_Overlay;
  std::vector<Ref<GadgetButtonGui>> m_GadgetButtons;

 private:
  std::vector<EventSubscription> m_SimEvents;
  Ref<LocalizationModule> m_Localization;
  Ref<SettingsManager> m_SettingsManager;
  std::vector<HeldControl> m_Denied;  // controls that the pause has switched off
  std::vector<HeldControl> m_Hidden;  // and announcements that it has hidden
  Ref<Object> m_Stick;
  double m_StickRestsSince = 0;
  Tween m_DashDelayedHighlight;
  bool m_IsPaused = false;
};

}  // namespace QV::FTUE

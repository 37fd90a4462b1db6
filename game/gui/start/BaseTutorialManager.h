#pragma once
// What the teachers of both tutorial battles have in common: they hear the match, hold controls of the HUD back, and
// stop the match until the player has done what they ask for.

#include "framework/gui/Window.h"
#include "game/gui/hud/screens/Hud.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/input/Sticks.h"

namespace QV::FTUE {
using namespace Gui;

// A control of the HUD, which a lesson shows and allows when it is its turn.
class HeldControl {
 public:
  HeldControl() = default;
  explicit HeldControl(Object& control) : m_Group(control.get<Group>()) {
    if (!m_Group) m_Group = &control.add<Group>();
  }
  void show(bool isShown) { m_Group->setAlpha(isShown ? 1 : 0); }
  void allow(bool isAllowed) { m_Group->setInteractable(isAllowed); }
  Object& object() const { return m_Group->object(); }

 private:
  Ref<Group> m_Group;
};

class BaseTutorialManager : public Component {
 public:
  void Construct(Game::MatchRunner& runner, GUIMenu& menu, Game::LocalInput& input, EventAggregator& events);
  void onDestroyed() override { m_SimEvents.clear(); }

 protected:
  virtual void CheckAndActivate() = 0;  // the match has its first frame

  template <class Event, class Teacher> void hear(void (Teacher::*handler)(const Event&, int32_t tick)) {
    auto* teacher = static_cast<Teacher*>(this);
    m_SimEvents.push_back(m_Game->events.Subscribe<Event>(
        [teacher, handler](const Event& event, int32_t tick) { (teacher->*handler)(event, tick); }));
  }
  HeldControl control(std::string_view name) const;  // of the HUD
  static void pause() { Time::setScale(0); }
  static void goOn() { Time::setScale(1); }

  Session* m_Game = nullptr;  // while it runs
  Ref<GUIMenu> m_Menu;
  Ref<Hud> m_Hud;
  Ref<Game::LocalInput> m_Input;
  Ref<Game::PlayerMover> m_Mover;
  Ref<Game::PlayerDashStarter> m_SwipeDash;
  Ref<EventAggregator> m_EventAggregator;

 private:
  std::vector<::Subscription> m_SimEvents;
};

}  // namespace QV::FTUE

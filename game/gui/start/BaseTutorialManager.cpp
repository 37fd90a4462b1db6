#include "game/gui/start/BaseTutorialManager.h"

namespace QV::FTUE {

COMPONENT(BaseTutorialManager)

void BaseTutorialManager::Construct(Game::MatchRunner& runner, GUIMenu& menu, Game::LocalInput& input,
                                    EventAggregator& events) {
  m_Menu = &menu;
  m_Input = &input;
  m_Mover = input.get<Game::PlayerMover>();
  m_SwipeDash = input.get<Game::PlayerDashStarter>();
  m_EventAggregator = &events;
  runner.GameStarted.add(this, [this](Session& game) {
    m_Game = &game;
    m_Hud = m_Menu->Get<Hud>();
    CheckAndActivate();
  });
  runner.GameDestroyed.add(this, [this](Session&) {
    m_SimEvents.clear();
    m_Game = nullptr;
    goOn();
  });
}

HeldControl BaseTutorialManager::control(std::string_view name) const {
  Object* control = m_Hud->object().find(name);
  assert(control && "Hud.template has a control of this name");
  return HeldControl(*control);
}

}  // namespace QV::FTUE

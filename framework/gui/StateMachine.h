#pragma once
#include "engine/core/Event.h"

namespace Corvane::Core {

class StateMachineState {
 public:
  virtual ~StateMachineState() = default;
  virtual void Enter() {}
  virtual void DoUpdate() {}
  virtual void Exit() {}
  virtual std::string text() const = 0;  // for the log
};

// One state at a time. A state knows by itself when it is done, and then puts the machine into the next state.
class StateMachine {
 public:
  void ChangeState(StateMachineState& newState) {
    if (m_CurrentState) m_CurrentState->Exit();
    m_CurrentState = &newState;
    newState.Enter();
    StateChanged();
  }
  void DoUpdate() {
    if (m_CurrentState) m_CurrentState->DoUpdate();
  }
  bool IsActive(const StateMachineState& state) const { return m_CurrentState == &state; }
  StateMachineState* current() const { return m_CurrentState; }

  engine::Event<> StateChanged;  // the new state has been entered

 private:
  StateMachineState* m_CurrentState = nullptr;
};

}  // namespace Corvane::Core

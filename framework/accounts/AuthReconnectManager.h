#pragma once
#include "framework/accounts/Authentication.h"
#include "framework/modules/Scene.h"

namespace Corvane::Core {

// If the accounts can't be made ready, this tries again: a few times by itself, and after that each time the player
// asks for another attempt.
class AuthReconnectManager : public GameManager {
 public:
  NEEDS(m_Authentication)
  void Construct();

 private:
  void OnInitializationCompleted(bool isReady);
  engine::Task<> CheckInitializationAsync();
  engine::Task<> askPlayer();
  engine::Ref<Authentication> m_Authentication;
  engine::Subscription m_FirstOutcome;
};

}  // namespace Corvane::Core

#pragma once
#include "framework/accounts/Authentication.h"
#include "framework/modules/Scene.h"

namespace Corvane::Core {

// When the accounts can't be made ready, tries again by itself a few times, and after that whenever the player asks for
// it.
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

#include "framework/accounts/AuthReconnectManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/basics/AsyncTools.h"
#include "framework/server/ServerError.h"

namespace Corvane::Core {

COMPONENT(AuthReconnectManager)

void AuthReconnectManager::Construct() {
  if (m_Authentication->hasFailed()) OnInitializationCompleted(false);  // the accounts failed before this scene began
  else
    m_FirstOutcome = m_Authentication->initializationCompleted.add(
        this, [this](bool isReady) { OnInitializationCompleted(isReady); });
}

void AuthReconnectManager::OnInitializationCompleted(bool isReady) {
  m_FirstOutcome.end();
  if (!isReady) (void)CheckInitializationAsync();
}

engine::Task<> AuthReconnectManager::CheckInitializationAsync() {
  for (int retries = 0;;) {
    bool isReady = co_await m_Authentication->InitializeAsync();
    if (isReady) co_return;
    if (retries == 3) {
      co_await askPlayer();
    } else {
      co_await AsyncTools::Wait(retries * 400 + 100, true);
      retries++;
    }
  }
}

engine::Task<> AuthReconnectManager::askPlayer() {
  ServerNetworkError error(ServerNetworkError::FIREBASE_ACCOUNT);
  bool tryAgain = false;
  error.retried.add(this, [&] { tryAgain = true; });
  m_EventAggregator->Publish(error);
  co_await engine::until([&] { return tryAgain; });
}

}  // namespace Corvane::Core

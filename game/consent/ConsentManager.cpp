#include "game/consent/ConsentManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/server/ServerError.h"
#include "game/consent/ATTDisplayer.h"
#include "game/flow/events/FlowEvents.h"

namespace QV {

COMPONENT(ConsentManager)

void ConsentManager::Construct(Corvane::Core::IGDPRModule& module, IConsentForm& form, ATTDisplayer* tracking) {
  m_GDPRModule = module;
  m_ConsentForm = form;
  m_Tracking = tracking;
}

engine::Task<> ConsentManager::InitAsync() {
  hear<Events::StartLoading>([this](auto&) { m_HasMenu = true; });
  if (!m_GDPRModule->hasConsent()) (void)RunConsentChecker();
  co_return;
}

// If the check for the consent fails, it is repeated a few times by itself; after that, only when the player asks for
// it.
engine::Task<> ConsentManager::RunConsentChecker() {
  constexpr int PATIENCE = 3;
  int errors = 0;  // in a row
  for (bool isDone = false; !isDone;) {
    try {
      co_await askPlayer();
      isDone = true;
    } catch (const std::exception& error) {
      engine::logWarning(std::string("#Consent# ") + error.what());
    }
    if (isDone) break;
    if (errors++ < PATIENCE) {
      co_await engine::unscaledSeconds(1);
    } else {
      co_await DisplayError();
      errors = 0;
    }
  }
  if (m_Tracking) {
    co_await engine::until([this] { return m_HasMenu; });  // the menu has the window for the question
    co_await m_Tracking->ask();
  }
  m_GDPRModule->GiveConsent(0);
}

engine::Task<> ConsentManager::askPlayer() {
  constexpr double LONGEST = 4;  // seconds that the form may take to load
  for (;;) {
    const auto loading = m_ConsentForm->Load();
    const double end = engine::Time::unscaledNow() + LONGEST;
    co_await engine::until([&] { return loading.isDone() || engine::Time::unscaledNow() > end; });
    if (!loading.isDone()) throw std::runtime_error("no answer");
    const IConsentForm::Status status = co_await loading;
    if (status != IConsentForm::Status::Required) co_return;
    co_await engine::until([this] { return m_HasMenu; });
    co_await m_ConsentForm->Show();
  }
}

engine::Task<> ConsentManager::DisplayError() {
  co_await engine::until([this] { return m_HasMenu; });
  const Corvane::Core::ServerNetworkError error(Corvane::Core::ServerNetworkError::CONSENT);
  bool isRetried = false;
  error.retried.add(this, [&] { isRetried = true; });
  m_EventAggregator->Publish<Corvane::Core::ServerError>(error);
  co_await engine::until([&] { return isRetried; });
}

}  // namespace QV

/*
 * Opens the identity service once, after consent and a successful check.
 */
#include "framework/accounts/FirebaseServiceLoader.h"

#include "engine/core/ComponentClass.h"

namespace Corvane::Core {

COMPONENT(FirebaseServiceLoader)

engine::Task<> FirebaseServiceLoader::InitializeAsync() {
  if (m_IsFirebaseReady) co_return;
  if (!m_HasConsent) co_await engine::until([&] { return m_HasConsent; });
  co_await m_Service->check();
  // A throwing check never gets here, so the next call checks again.
  m_IsFirebaseReady = true;
}

}  // namespace Corvane::Core

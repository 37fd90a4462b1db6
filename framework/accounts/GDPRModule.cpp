/*
 * Keeps the player's consent and passes it to the registered managers. Managers hear of it before
 * it is stored, so whoever awaits WaitForConsent goes on only after they were told.
 */
#include "framework/accounts/GDPRModule.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"

namespace Corvane::Core {

COMPONENT(GDPRModule)
COMPONENT(GDPRModuleAutoAccept)

engine::Task<GdprConsent> GDPRModule::WaitForConsent() {
  if (!m_Consent) co_await engine::until([&] { return m_Consent.has_value(); });
  co_return *m_Consent;
}

// Tells all managers of the consent. If one of them fails, the others are still told.
void GDPRModule::tellAll(void (IGDPRManager::*what)(const GdprConsent&), const GdprConsent& consent) {
  // An index, not an iterator: a manager may call Add while it is being told, and that can move
  // the vector's elements.
  for (size_t i = 0; i < m_GdprManagers.size(); i++) try {
      if (IGDPRManager* manager = m_GdprManagers[i]) (manager->*what)(consent);
    } catch (...) {
      engine::logCaught("telling a service of the consent");
    }
}

void GDPRModule::GiveConsent(int flags) {
  GdprConsent consent{flags};
  tellAll(&IGDPRManager::AcceptConsent, consent);
  if (!m_Consent) m_Consent = consent;
}

void GDPRModule::UpdateConsent(int flags) {
  GdprConsent consent{flags};
  tellAll(&IGDPRManager::UpdateConsent, consent);
  m_Consent = consent;
}

void GDPRModule::Add(IGDPRManager& manager) {
  // Adding a manager twice changes nothing, and it isn't told a second time.
  if (std::find(m_GdprManagers.begin(), m_GdprManagers.end(), &manager) != m_GdprManagers.end()) return;
  m_GdprManagers.emplace_back(manager);
  if (m_Consent) manager.AcceptConsent(*m_Consent);
}

}  // namespace Corvane::Core

#include "game/consent/LocalConsentForm.h"

#include "engine/core/ComponentClass.h"
#include "game/consent/ATTDisplayer.h"

namespace QV {

COMPONENT(ATTDisplayer)
COMPONENT(LocalConsentForm)

static constexpr char AGREED[] = "consent";

engine::Task<IConsentForm::Status> LocalConsentForm::Load() {
  co_return m_Core->settings.has(AGREED) ? Status::Obtained : Status::Required;
}

engine::Task<> LocalConsentForm::Show() {
  m_EventAggregator->Publish(ShowTerms{});
  co_await m_Agreed.task();
}

// If the settings can't be saved, the player is asked again at the next start.
void LocalConsentForm::agree() {
  m_Core->settings.set(AGREED, "yes");
  m_Core->settings.save();
  m_Agreed.complete();
}

}  // namespace QV

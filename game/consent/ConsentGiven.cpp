#include "engine/core/ComponentClass.h"
#include "framework/accounts/GDPRModule.h"
#include "framework/modules/Scene.h"

namespace QV {

// Gives the consent without a question, in scenes that only developers see.
class ConsentGiven : public Corvane::Core::GameManager {
 public:
  NEEDS(m_GDPRModule)
  engine::Task<> InitAsync() override {
    if (!m_GDPRModule->hasConsent()) m_GDPRModule->GiveConsent(0);
    co_return;
  }

 private:
  engine::Ref<Corvane::Core::IGDPRModule> m_GDPRModule;
};
COMPONENT(ConsentGiven)

}  // namespace QV

#pragma once
// At the first start nothing leaves the device before the player has agreed. Whoever talks to others waits for the
// consent module (GDPRModule.h), and this opens it.

#include "framework/accounts/GDPRModule.h"
#include "framework/modules/Scene.h"
#include "game/consent/IConsentForm.h"

namespace QV {

class ATTDisplayer;

class ConsentManager : public Corvane::Core::GameManager {
 public:
  void Construct(Corvane::Core::IGDPRModule& module, IConsentForm& form, ATTDisplayer* tracking);
  engine::Task<> InitAsync() override;

 private:
  engine::Task<> RunConsentChecker();
  engine::Task<> askPlayer();
  engine::Task<> DisplayError();

  engine::Ref<Corvane::Core::IGDPRModule> m_GDPRModule;
  engine::Ref<IConsentForm> m_ConsentForm;
  engine::Ref<ATTDisplayer> m_Tracking;
  bool m_HasMenu = false;  // that shows windows over all scenes
};

}  // namespace QV

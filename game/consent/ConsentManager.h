#pragma once
// Asks the player for his consent at the first start. Nothing leaves the device before he has given it: code that talks
// to servers waits until the consent module (GDPRModule.h) has it.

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
  bool m_HasMenu = false;  // the menu is loaded: only then can windows be shown
};

}  // namespace QV

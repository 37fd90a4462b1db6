#pragma once
#include "framework/modules/Scene.h"
#include "game/consent/IConsentForm.h"

namespace QV {

struct ShowTerms {};

// The form on a desktop: a window of the game. The settings keep the answer.
class LocalConsentForm : public Corvane::Core::GameManager, public IConsentForm {
 public:
  NEEDS(m_Core)
  engine::Task<Status> Load() override;
  engine::Task<> Show() override;
  void agree();

 private:
  engine::Ref<Corvane::Core::Core> m_Core;
  engine::Completion<> m_Agreed;
};

}  // namespace QV

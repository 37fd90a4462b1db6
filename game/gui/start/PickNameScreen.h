#pragma once
#include "framework/gui/GUIWindow.h"

namespace QV::Meta {
class LegendsManager;
}

namespace QV::Gui {
class HeroImage;
class NameChangeCoreGui;

// Asks a new player for his name. The caller of ShowScreen says what comes next.
class PickNameScreen : public Corvane::Core::GUIScreen {
 public:
  NEEDS(m_LegendsManager)
  void ShowScreen(std::function<void()> continueAction);
  void FirstInitialize() override;
  void Initialize() override;
  void onDisabled() override;
  FIELDS(m_NameChangeCoreGui, m_Hero)

 private:
  engine::Ref<Meta::LegendsManager> m_LegendsManager;
  engine::Ref<NameChangeCoreGui> m_NameChangeCoreGui;
  engine::Ref<HeroImage> m_Hero;
  std::function<void()> m_OnContinue;
};

}  // namespace QV::Gui

#include "game/crates/CratesManager.h"
#include "game/gui/lessons/MenuTutorialBase.h"

namespace QV::Gui {

// His first crate. It is free, and opens at once.
class MenuFirstCrateTutorial : public MenuTutorialBase {
 public:
  NEEDS(m_CratesManager)
  Meta::TutorialId tutorialId() const override { return Meta::TutorialId::FirstCrateStartUnlocking; }

 protected:
  bool isLearned() const override { return !m_CratesManager->isFirstUnlockableCrateFree(); }
  Way way() const override {
    if (isLearned()) return {};
    return {{at("MainScreen/Crates"), translated("ID_TutorialFirstCrateComes"), Leading::Watch},  // tokens fly in
            {buttonAt("MainScreen/Crates/Whole/Crate"), translated("ID_TutorialFirstCrateMsg1"), Leading::Hand},
            {at("CrateUnlockingDialog/Free"), translated("ID_TutorialFirstCrateMsg2"), Leading::Hand}};
  }

 private:
  Ref<Meta::CratesManager> m_CratesManager;
};
COMPONENT(MenuFirstCrateTutorial)

}  // namespace QV::Gui

#include "game/crates/CratesManager.h"
#include "game/gui/lessons/MenuTutorialBase.h"

namespace QV::Gui {

// His first crate: it takes its time, and this once he may open it at once for nothing.
class MenuFirstCrateTutorial : public MenuTutorialBase {
 public:
  NEEDS(m_CratesManager)
  Meta::TutorialId tutorialId() const override { return Meta::TutorialId::FirstCrateStartUnlocking; }

 protected:
  // Once its time runs. Whoever leaves it then isn't called back.
  bool isLearned() const override { return m_PlayerManager->data.IsTutorialCompleted(tutorialId()); }
  Way way() const override {
    if (!m_CratesManager->isFirstUnlockableCrateFree()) return {};
    const bool isRunning = m_CratesManager->GetUnlockingSlotIndex() != Meta::CratesManager::NONE;
    Elements button = at("CrateUnlockingDialog/First");
    for (Object*& part : button) part = part->parent();  // his time stands above it
    const Signpost next{button, translated(isRunning ? "ID_TutorialFirstCrateMsg3" : "ID_TutorialFirstCrateMsg2"),
                        Leading::Hand};
    if (isLearned()) return {next};
    return {{at("MainScreen/Crates"), translated("ID_TutorialFirstCrateComes"), Leading::Watch},  // tokens fly in
            {buttonAt("MainScreen/Crates/Whole/Crate"), translated("ID_TutorialFirstCrateMsg1"), Leading::Hand},
            next};
  }

 private:
  Ref<Meta::CratesManager> m_CratesManager;
};
COMPONENT(MenuFirstCrateTutorial)

}  // namespace QV::Gui

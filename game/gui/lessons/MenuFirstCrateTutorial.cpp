#include "game/crates/CratesManager.h"
#include "game/gui/lessons/MenuTutorialBase.h"

namespace QV::Gui {

// The lesson about the player's first crate: crates take time to unlock, but he may open this one at once, for free.
class MenuFirstCrateTutorial : public MenuTutorialBase {
 public:
  NEEDS(m_CratesManager)
  Meta::TutorialId tutorialId() const override { return Meta::TutorialId::FirstCrateStartUnlocking; }

 protected:
  // CratesManager marks the lesson as learned when the player begins to unlock a crate, or opens one.
  bool isLearned() const override { return m_PlayerManager->data.IsTutorialCompleted(tutorialId()); }
  Way way() const override {
    if (!m_CratesManager->isFirstUnlockableCrateFree()) return {};
    const bool isRunning = m_CratesManager->GetUnlockingSlotIndex() != Meta::CratesManager::NONE;
    Elements button = at("CrateUnlockingDialog/First");
    // Highlights the button's whole panel, as it also shows how long the crate stays locked.
    for (Object*& part : button) part = part->parent();
    const Signpost next{button, translated(isRunning ? "ID_TutorialFirstCrateMsg3" : "ID_TutorialFirstCrateMsg2"),
                        Leading::Hand};
    // Once the lesson is learned, the player may close CrateUnlockingDialog, and isn't led back to it.
    if (isLearned()) return {next};
    // At first, tokens still fly into the crate's slot. The player sees it, and needs no words for it.
    return {{at("MainScreen/Crates"), "", Leading::Watch},
            {buttonAt("MainScreen/Crates/Whole/Crate"), translated("ID_TutorialFirstCrateMsg1"), Leading::Hand},
            next};
  }

 private:
  Ref<Meta::CratesManager> m_CratesManager;
};
COMPONENT(MenuFirstCrateTutorial)

}  // namespace QV::Gui

#include "engine/world/MeshImage.h"
#include "framework/gui/WindowKit.h"
#include "game/crates/CratesGui.h"
#include "game/crates/CratesManager.h"
#include "game/flow/events/AnalyticsEvent.h"
#include "game/flow/events/CrateReminder.h"
#include "game/gui/crates/OpenCrateDialog.h"

namespace QV::Gui {

// Opens before a battle if all crate slots are full. The player opens a crate first, or plays although he can't win
// another crate.
class CrateUnlockReminderDialog : public GUIDialog {
 public:
  NEEDS(m_CratesManager)
  void ShowFor(const Events::CrateReminderNeeded& wanted) {
    m_Play = wanted.play;
    const char* variant = m_CratesManager->GetReadyToOpenSlotIndex() != Meta::CratesManager::NONE ? "ReadyToOpen"
                          : m_CratesManager->GetUnlockingSlotIndex() != Meta::CratesManager::NONE ? "Unlocking"
                                                                                                  : "NotUnlocking";
    m_EventAggregator->Publish(Events::AnalyticsEvent{"crate_reminder_dialog", {{"variant", variant}}});
    ShowDialog();
  }
  void Initialize() override {
    const std::string crate = m_CratesManager->GetHighestUnlockableCrateVisualRarity();
    m_Crate->setMesh(CratesGui::GetMesh(crate));
    m_Glow->setShadowColor(CratesGui::GetGuiColor(crate).withAlpha(0.6f));
  }
  // PLAY lies beside the window: whoever taps it again would close the question, and the next tap would ask it anew.
  bool closesBeside() const override { return false; }
  void manage() {
    const int unlocking = m_CratesManager->GetUnlockingSlotIndex(), ready = m_CratesManager->GetReadyToOpenSlotIndex();
    HideDialog();
    if (unlocking != Meta::CratesManager::NONE) m_EventAggregator->Publish(OpenCrateDialog{unlocking});
    else if (ready != Meta::CratesManager::NONE) m_EventAggregator->Publish(OpenCrateDialog{ready});
  }
  void playAnyway() {
    m_CratesManager->IgnoreReminderUntilMidnight();
    HideDialog();
    if (m_Play) m_Play();
  }
  FIELDS(m_Crate, m_Glow)

 private:
  Ref<Meta::CratesManager> m_CratesManager;
  std::function<void()> m_Play;
  Ref<MeshImage> m_Crate;
  Ref<Image> m_Glow;
};
COMPONENT(CrateUnlockReminderDialog)
OPERATION(CrateUnlockReminderDialog, manage)
OPERATION(CrateUnlockReminderDialog, playAnyway)
OPENED_BY(CrateUnlockReminderDialog, Events::CrateReminderNeeded)

}  // namespace QV::Gui

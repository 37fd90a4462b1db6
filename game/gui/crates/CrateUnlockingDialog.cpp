#include "engine/world/MeshImage.h"
#include "framework/gui/Window.h"
#include "game/crates/CratesGui.h"
#include "game/crates/CratesManager.h"
#include "game/gui/crates/OpenCrateDialog.h"

namespace QV::Gui {

// What can be done with a crate that is locked: to begin its unlocking, or to open it for gold.
class CrateUnlockingDialog : public GUIDialog {
 public:
  void Construct(Meta::CratesManager& crates) { m_CratesManager = crates; }
  void ShowFor(const OpenCrateDialog& pressed) {
    m_Slot = pressed.slot;
    ShowDialog();
  }

  void Initialize() override {
    const Meta::UnlockableCrateDataRaw& crate = m_CratesManager->GetSlot(m_Slot);
    bool isBusy = m_CratesManager->GetUnlockingSlotIndex() != Meta::CratesManager::NONE;
    if (!crate.haveCrate()) return;
    m_Title->setText(CratesGui::GetName(crate.crateId, true, *m_Localization));
    m_Crate->setMesh(crate.crateId);
    int wait = m_CratesManager->GetFullUnlockMinutes(m_Slot) * 60;
    m_Start->object().setActive(!crate.isStarted() && (!isBusy || m_CratesManager->canQueue()));
    m_Start->get<Label>()->setText(Text("ID_Unlock") + " <icon=clock> " +
                                   NumberFormatting::FormatTime(wait, *m_Localization));
    m_Note->setText(!crate.isStarted() && isBusy ? Text("ID_CrateWaits") : "");
    m_Now->get<Label>()->setText(priceText());
  }
  void ConnectEvents() override { RefreshOn<Events::UnlockableCratesDataChanged>(); }

  void onFrame() override {
    int seconds = m_CratesManager->secondsToUnlock(m_Slot);
    if (std::exchange(m_Seconds, seconds) == seconds || !m_CratesManager->GetSlot(m_Slot).isStarted()) return;
    if (seconds < 1) return HideDialog();  // it can be opened where it stands
    m_Note->setText(Text("ID_CrateUnlocksIn", NumberFormatting::FormatTime(seconds, *m_Localization)));
    m_Now->get<Label>()->setText(priceText());
  }

  void begin() {
    (void)m_CratesManager->StartUnlockingCrate(m_Slot, m_CratesManager->canQueue());
    HideDialog();
  }
  void openNow() {
    (void)m_CratesManager->OpenUnlockableCrate(m_Slot);
    HideDialog();
  }
  FIELDS(m_Title, m_Crate, m_Note, m_Start, m_Now)

 private:
  std::string priceText() const {
    bool isFree = m_CratesManager->isFirstUnlockableCrateFree();
    return Text("ID_OpenNow") +
           (isFree ? "" : " <icon=coin> " + NumberFormatting::Format(m_CratesManager->GetUnlockNowCost(m_Slot)));
  }

  Ref<Meta::CratesManager> m_CratesManager;
  int m_Slot = 0, m_Seconds = -1;
  Ref<Label> m_Title, m_Note;
  Ref<MeshImage> m_Crate;
  Ref<Button> m_Start, m_Now;
};
COMPONENT(CrateUnlockingDialog)
OPERATION(CrateUnlockingDialog, begin)
OPERATION(CrateUnlockingDialog, openNow)
OPENED_BY(CrateUnlockingDialog, OpenCrateDialog)

}  // namespace QV::Gui

#include "engine/world/MeshImage.h"
#include "framework/gui/Window.h"
#include "game/crates/CratesManager.h"
#include "game/gui/crates/OpenCrateDialog.h"

namespace QV::Gui {
using Meta::CratesManager;

// One place for a crate: it fills with tokens, then its crate waits, is unlocked, and can be opened.
class CrateGui : public GUIElement {
 public:
  void Construct(CratesManager& crates) { m_CratesManager = crates; }
  void show(int slot) {
    m_Slot = slot;
    Initialize();
  }

  void Initialize() override {
    const Meta::UnlockableCrateDataRaw& crate = m_CratesManager->GetSlot(m_Slot);
    bool isReady = canOpen(), isUnlocking = !isReady && m_CratesManager->secondsToUnlock(m_Slot) > 0;
    bool isFilling = !crate.haveCrate() && m_Slot == m_CratesManager->GetIndexSlotWithTokenProgress();
    m_Crate->object().setActive(crate.haveCrate());
    if (crate.haveCrate()) m_Crate->setMesh(crate.crateId);
    m_Empty->setActive(!crate.haveCrate());
    m_Ready->setActive(isReady);
    m_Filled->object().setActive(isFilling || isUnlocking || isReady);
    m_Filled->setColor(*paletteColor(isFilling ? "friend" : isReady ? "reward" : "epic"));
    m_Filled->setAmount(isFilling ? float(crate.tokens) / float(m_CratesManager->maxTokens()) : 1);
    m_Word->setText(isReady             ? Text("ID_Open")
                    : isUnlocking       ? NumberFormatting::FormatTime(m_Seconds, *m_Localization)
                    : crate.haveCrate() ? Text("ID_Unlock")
                    : isFilling ? std::to_string(crate.tokens) + " / " + std::to_string(m_CratesManager->maxTokens())
                                : "");
    get<Button>()->setInteractable(crate.haveCrate());
  }
  void onFrame() override {
    int seconds = m_CratesManager->secondsToUnlock(m_Slot);
    if (std::exchange(m_Seconds, seconds) != seconds) Initialize();
  }

  void press() {
    if (canOpen()) (void)m_CratesManager->OpenUnlockableCrate(m_Slot);
    else m_EventAggregator->Publish(OpenCrateDialog{m_Slot});
  }
  FIELDS(m_Crate, m_Empty, m_Ready, m_Filled, m_Word)

 private:
  bool canOpen() const {  // the very first crate needn't be unlocked
    bool isFree = m_CratesManager->isFirstUnlockableCrateFree() && m_CratesManager->GetSlot(m_Slot).haveCrate();
    return isFree || m_CratesManager->isReadyToOpen(m_Slot);
  }

  Ref<CratesManager> m_CratesManager;
  int m_Slot = 0, m_Seconds = -1;
  Ref<MeshImage> m_Crate;
  Ref<Object> m_Empty, m_Ready;
  Ref<Image> m_Filled;
  Ref<Label> m_Word;
};
COMPONENT(CrateGui)
OPERATION(CrateGui, press)

// The row of all four. It comes with the player's second battle.
class MainScreenCratesGui : public GUIElement {
 public:
  void Construct(Meta::PlayerManager& playerManager) { m_PlayerManager = playerManager; }
  void Initialize() override {
    constexpr int BATTLES = 2;
    object().setActive(m_PlayerManager->data.totalPlayedBattles() >= BATTLES);
    m_Slots->show<CrateGui>(std::vector{0, 1, 2, 3});
  }
  void ConnectEvents() override { RefreshOn<Events::UnlockableCratesDataChanged>(); }
  FIELDS(m_Slots)

 private:
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Tiles> m_Slots;
};
COMPONENT(MainScreenCratesGui)

}  // namespace QV::Gui

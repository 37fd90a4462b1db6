#include "framework/content/tables/ProgressTables.h"
#include "framework/device/SoundEntry.h"
#include "framework/gui/WindowKit.h"
#include "framework/pictures/RemoteImage.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/ModeLook.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV::Gui {

class NewModeGui : public GUIElement {
 public:
  void show(const Meta::ModeSlotsManager::Mode& mode) {
    m_Plate->setColor(colorOf(*mode));
    m_Picture->setPicture("GameModes/" + mode->config.TextureName);
    m_Name->setText(translated(mode->config.NameLoc));
    m_Kind->setText(translated(mode->isPvp() ? "ID_PvP" : "ID_PvE") +
                    (mode->isForFriends() ? " · " + translated("ID_Coop") : ""));
  }
  FIELDS(m_Plate, m_Picture, m_Name, m_Kind)

 private:
  Ref<Image> m_Plate;
  Ref<RemoteImage> m_Picture;
  Ref<Label> m_Name, m_Kind;
};
COMPONENT(NewModeGui)

// Tells which modes have been unlocked, and leads to them. It waits until no other dialog is open.
class ModeUnlockedDialog : public GUIDialog {
 public:
  NEEDS(m_ModeSlotsManager, m_PlayerManager)
  void ShowFor(const Events::ModesUnlocked& unlocked) {
    m_Groups = unlocked.groups;
    (void)showAlone();
  }
  void Initialize() override {
    std::vector<Meta::ModeSlotsManager::Mode> modes;
    for (const ModeSlotsRow& row : m_ModeSlotsManager->config().rows)
      if (std::ranges::find(m_Groups, row.UnlockGroup) != m_Groups.end())
        std::ranges::copy(m_ModeSlotsManager->GetModesOf(row), std::back_inserter(modes));
    if (std::ranges::find(m_Groups, Meta::PlayerModeSlotsRaw::EVENT_GROUP) != m_Groups.end())
      if (auto event = m_ModeSlotsManager->GetModeForSlot(Meta::ModeSlotsManager::EVENT_MODE_SLOT))
        modes.insert(modes.begin(), event);
    modes.resize(std::min(modes.size(), MOST));
    m_Modes->show<NewModeGui>(modes);
    m_Events->setActive(modes.empty());  // events were unlocked, but none runs now
  }
  void onEnabled() override {
    GUIDialog::onEnabled();
    PlaySound(m_UnlockedSound);
  }
  void play() {
    HideDialog();
    menu().open("MainScreen");
    menu().open("ModeSelectDialog");
  }
  FIELDS(m_Modes, m_Events, m_UnlockedSound)

 private:
  static constexpr size_t MOST = 3;  // modes for which the dialog has room
  // Also waits until new data are loaded: unlocking events makes the game load them, and that closes all windows.
  Task<> showAlone() {
    co_await until([this] {
      return !m_PlayerManager->isRefreshPlanned() && m_GuiModule->currentScreen &&
             m_GuiModule->visibleDialogs.empty() && m_GuiModule->isDialogInIdleState();
    });
    ShowDialog();
  }

  Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  std::vector<std::string> m_Groups{"Group1"};
  Ref<Tiles> m_Modes;
  Ref<Object> m_Events;
  Ref<SoundEntryBase> m_UnlockedSound;
};
COMPONENT(ModeUnlockedDialog)
OPERATION(ModeUnlockedDialog, play)
OPENED_BY(ModeUnlockedDialog, Events::ModesUnlocked)

}  // namespace QV::Gui

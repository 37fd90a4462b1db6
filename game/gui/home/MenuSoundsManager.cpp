/*
 * Turns events of the menu into sounds, all of which go through play() to one sound layer.
 * onStarted connects the sources once: button clicks, windows shown and hidden, changes of the
 * screen's state, and the wallet. Each handler decides for itself whether its event deserves a
 * sound.
 */
#include "framework/device/SoundEntry.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "game/flow/player/PlayerManager.h"

namespace QV::Gui {

// Gives a button a sound of its own.
class ButtonSound : public Component {
 public:
  const SoundEntryBase* clip() const { return m_Clip; }
  FIELDS(m_Clip)

 private:
  Ref<SoundEntryBase> m_Clip;
};
COMPONENT(ButtonSound)

// The sounds that all windows of the menu share: of buttons, dialogs and screens, and of money that is spent.
class MenuSoundsManager : public GameManager {
 public:
  NEEDS(m_SoundsManager, m_GuiModule, m_PlayerManager)
  void onStarted() override {
    Button::anyClicked().add(this, [this](Button& button) {
      auto* own = button.get<ButtonSound>();
      play(own ? own->clip() : m_ButtonSound.get());
    });
    hear<GuiWindowShownEvent>([this](auto& event) {
      if (isDialog(event.window)) play(m_OpenSound);
    });
    hear<GuiWindowHiddenEvent>([this](auto& event) {
      if (isDialog(event.window)) play(m_CloseSound);
    });
    // Silent when the state machine comes to rest, and while there is no current screen yet.
    m_GuiModule->screenStateMachine.StateChanged.add(this, [this] {
      bool isFirst = !m_GuiModule->currentScreen;
      if (!m_GuiModule->isScreenStateMachineInIdleState() && !isFirst) play(m_EnterScreenSound);
    });
    m_PlayerManager->data.wallet.CurrencyChanged.add(this, [this](Server::Currency currency, int32_t, int32_t change) {
      // Only a loss of currency is heard. The currency's number is the index, so with 2 sounds,
      // currency 2 is silent.
      if (change < 0 && size_t(currency) < m_CurrencySpentSound.size()) play(m_CurrencySpentSound[size_t(currency)]);
    });
  }
  FIELDS(m_ButtonSound, m_OpenSound, m_CloseSound, m_EnterScreenSound, m_CurrencySpentSound)

 private:
  // The cast gives null for windows of other kinds, so screens don't get the dialogs' sounds.
  static bool isDialog(GUIWindow& window) { return dynamic_cast<GUIDialog*>(&window); }
  void play(const SoundEntryBase* sound) { m_SoundsManager->PlayMenuSound(sound, false, SoundLayers::GUI_INFO_LAYER); }

  Ref<SoundsManager> m_SoundsManager;
  Ref<GUIModule> m_GuiModule;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<SoundEntryBase> m_ButtonSound, m_OpenSound, m_CloseSound, m_EnterScreenSound;
  std::vector<Ref<SoundEntryBase>> m_CurrencySpentSound;
};
COMPONENT(MenuSoundsManager)

}  // namespace QV::Gui

#include "framework/accounts/Authentication.h"
#include "framework/gui/SettingsSwitcherGui.h"
#include "framework/gui/WindowKit.h"
#include "framework/tables/TablesModule.h"
#include "game/accounts/SupportDesk.h"
#include "game/flow/player/SettingsManager.h"
#include "game/gui/widgets/NumberBadgeGui.h"
#include "game/match/view/PerformanceManager.h"

namespace QV::Gui {

class SettingsDialog : public GUIDialog {
 public:
  NEEDS(m_Settings, m_PlayerManager, m_Performance, m_SupportDesk, m_Tables, m_Authentication)

  void Initialize() override {
    m_Name->setText(m_PlayerManager->data.playerName());
    m_Sfx->below<Toggle>()->setOn(m_Settings->sfx() > 0);
    m_Music->below<Toggle>()->setOn(m_Settings->music() > 0);
    m_Notifications->below<Toggle>()->setOn(m_Settings->allowedNotifications());
    m_Vibrations->below<Toggle>()->setOn(m_Settings->allowedIngameVibrations());
    m_LeftHand->below<Toggle>()->setOn(m_Settings->leftHandMode());
    m_Dash->below<Toggle>()->setOn(m_Settings->dashButtonOn());
    m_Dash->get<Label>()->setText(
        translated(m_Settings->dashButtonOn() ? "ID_ControlsDashSwipeAndButton" : "ID_ControlsDashSwipeOnly"));
    m_Quality->Initialize(m_Performance->GetAvailableQualities(), m_Performance->GetIndexForUI());
    m_Choose->setText(m_Localization->GetLanguageGuiName(m_Localization->currentLanguage()));
    const Device& device = Device::get();
    m_Player->setText("USER ID: " + m_PlayerManager->data.playerId());
    m_Version->setText("Ver.: " + device.appVersion + "#" + std::to_string(device.packageVersion) +
                       " · cfg: " + m_Tables->guiText());
    m_Answers->Set(m_SupportDesk->numberOfUnreadMessages());
    showPlatform();
  }
  void ConnectEvents() override {
    hear(m_PlayerManager->data.NameChanged, [this](auto&) { Initialize(); });
    hear(m_Settings->OnSettingsChanged, [this] { Initialize(); });
    hear(m_SupportDesk->unreadMessagesChanged, [this] { Initialize(); });
    hear<GuiWindowHiddenEvent>([this](auto&) { showPlatform(); });  // the window may have changed the accounts
  }
  void setSfx(bool isOn) { m_Settings->setSfx(isOn); }
  void setMusic(bool isOn) { m_Settings->setMusic(isOn); }
  void setNotifications(bool isOn) { m_Settings->setAllowedNotifications(isOn); }
  void setVibrations(bool isOn) { m_Settings->setAllowedIngameVibrations(isOn); }
  void setLeftHand(bool isOn) { m_Settings->setLeftHandMode(isOn); }
  void setDash(bool isOn) {
    m_Settings->setDashButtonOn(isOn);
    Initialize();
  }
  void setQuality(int quality) { m_Performance->SetFromUI(quality); }
  Task<> askSupport() {
    auto wait = Wait();
    co_await m_SupportDesk->SupportClick();
  }
  FIELDS(m_Name, m_Sfx, m_Music, m_Notifications, m_Vibrations, m_LeftHand, m_Dash, m_Quality, m_Choose, m_Player,
         m_Version, m_Linked, m_Answers)

 private:
  // Tells whether the player is signed in to the platform, so that his account can be found again on another phone.
  void showPlatform() {
    bool isLinked = false;
    for (const ILoginProvider* platform : m_Authentication->loginProviders())
      isLinked |= platform->providerId() == FirebaseAccount::GPGS_ID && platform->isLogged() &&
                  platform->isAuthenticated() && m_Authentication->primaryAccount().IsConnectedTo(*platform);
    m_Linked->setText("<icon=google-play> " +
                      translated(isLinked ? "ID_XConnected" : "ID_XNotConnected", translated("ID_GooglePlay")));
    m_Linked->setColor(*paletteColor(isLinked ? "good" : "dim"));
  }

  Ref<TablesModule> m_Tables;
  Ref<Authentication> m_Authentication;
  Ref<SettingsManager> m_Settings;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Game::PerformanceManager> m_Performance;
  Ref<Meta::SupportDesk> m_SupportDesk;
  Ref<Object> m_Sfx, m_Music, m_Notifications, m_Vibrations, m_LeftHand, m_Dash;
  Ref<SettingsSwitcherGui> m_Quality;
  Ref<NumberBadgeGui> m_Answers;
  Ref<Label> m_Name, m_Choose, m_Player, m_Version, m_Linked;
};
COMPONENT(SettingsDialog)
OPERATION(SettingsDialog, setSfx)
OPERATION(SettingsDialog, setMusic)
OPERATION(SettingsDialog, setNotifications)
OPERATION(SettingsDialog, setVibrations)
OPERATION(SettingsDialog, setLeftHand)
OPERATION(SettingsDialog, setDash)
OPERATION(SettingsDialog, setQuality)
OPERATION(SettingsDialog, askSupport)

}  // namespace QV::Gui

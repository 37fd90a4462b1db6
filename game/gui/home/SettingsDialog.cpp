#include "framework/gui/SettingsSwitcherGui.h"
#include "framework/gui/Window.h"
#include "game/flow/player/PlayerManager.h"
#include "game/flow/player/SettingsManager.h"
#include "game/match/view/PerformanceManager.h"

namespace QV::Gui {

class SettingsDialog : public GUIDialog {
 public:
  void Construct(SettingsManager& settings, Meta::PlayerManager& playerManager, Game::PerformanceManager& performance) {
    m_Settings = settings;
    m_PlayerManager = playerManager;
    m_Performance = performance;
  }

  void Initialize() override {
    m_Sfx->below<Toggle>()->setOn(m_Settings->sfx() > 0);
    m_Music->below<Toggle>()->setOn(m_Settings->music() > 0);
    m_Vibrations->below<Toggle>()->setOn(m_Settings->allowedIngameVibrations());
    m_LeftHand->below<Toggle>()->setOn(m_Settings->leftHandMode());
    m_Dash->below<Toggle>()->setOn(m_Settings->dashButtonOn());
    m_Dash->get<Label>()->setText(
        Text(m_Settings->dashButtonOn() ? "ID_ControlsDashSwipeAndButton" : "ID_ControlsDashSwipeOnly"));
    m_Quality->Initialize(m_Performance->GetAvailableQualities(), m_Performance->GetIndexForUI());
    m_Choose->setText(m_Localization->GetLanguageGuiName(m_Localization->currentLanguage()));
    m_Player->setText("USER ID: " + m_PlayerManager->data.playerId());
    m_Version->setText("Ver.: " + Device::get().appVersion + "#" + std::to_string(Device::get().packageVersion));
  }
  void setSfx(bool isOn) { m_Settings->setSfx(isOn); }
  void setMusic(bool isOn) { m_Settings->setMusic(isOn); }
  void setVibrations(bool isOn) { m_Settings->setAllowedIngameVibrations(isOn); }
  void setLeftHand(bool isOn) { m_Settings->setLeftHandMode(isOn); }
  void setDash(bool isOn) {
    m_Settings->setDashButtonOn(isOn);
    Initialize();
  }
  void setQuality(int quality) { m_Performance->SetFromUI(quality); }
  FIELDS(m_Sfx, m_Music, m_Vibrations, m_LeftHand, m_Dash, m_Quality, m_Choose, m_Player, m_Version)

 private:
  Ref<SettingsManager> m_Settings;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Object> m_Sfx, m_Music, m_Vibrations, m_LeftHand, m_Dash;
  Ref<Game::PerformanceManager> m_Performance;
  Ref<SettingsSwitcherGui> m_Quality;
  Ref<Label> m_Choose, m_Player, m_Version;
};
COMPONENT(SettingsDialog)
OPERATION(SettingsDialog, setSfx)
OPERATION(SettingsDialog, setMusic)
OPERATION(SettingsDialog, setVibrations)
OPERATION(SettingsDialog, setLeftHand)
OPERATION(SettingsDialog, setDash)
OPERATION(SettingsDialog, setQuality)

}  // namespace QV::Gui

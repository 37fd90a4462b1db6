/*
 * Shows one clan message at a time, with texts, colours and button taken from a
 * ClanGenericSettings. ShowFor() stores the settings, and Initialize() paints them. The settings
 * can carry two callbacks: buttonAction runs when the button is pressed, and answered runs once,
 * when the message is hidden or replaced.
 */
#include "framework/gui/WindowKit.h"
#include "framework/presets/ColorPreset.h"
#include "game/flow/events/SocialEvents.h"

namespace QV::Gui::Clan {

// All questions, messages and warnings about clans. A newer message replaces an older one.
class ClanGenericDialog : public GUIDialog {
 public:
  void ShowFor(const ClanGenericSettings& settings) {
    // This must come before the assignment, which would otherwise drop the earlier message's
    // callback without calling it.
    answer();
    m_Settings = settings;
    ShowDialog();
    if (object().isActive() && !m_IsLeaving) Initialize();  // the dialog was open already
  }
  void Initialize() override {
    m_IsLeaving = false;
    // So callers can pass either a translation key or a finished text.
    const auto shown = [this](const std::string& text) { return text.starts_with("ID_") ? translated(text) : text; };
    const Graphic::ColorPreset& colors = Graphic::ColorPreset::get();
    m_Title->setText(shown(m_Settings.title));
    m_Text->setText(shown(m_Settings.text1));
    m_SecondText->setText(shown(m_Settings.text2));
    m_Picture->setSprite(m_Settings.positive ? "clan-frame-7" : "clan-frame-1");
    m_Sign->setSprite(m_Settings.positive ? "star" : "exclamation-mark");
    m_Window->setShadowColor((m_Settings.positive ? colors.yellow : colors.softRed).withAlpha(0.5f));
    m_Confirm->get<Label>()->setText(shown(m_Settings.buttonText.empty() ? "ID_Confirm" : m_Settings.buttonText));
    m_Confirm->setActive(bool(m_Settings.buttonAction));
    m_Close->setActive(!m_Settings.hideXButton);
  }
  void OnBack() override {
    if (!m_Settings.hideXButton) HideDialog();
  }
  void confirm() {
    // A copy, because the action may itself show another clan message, and ShowFor() then
    // overwrites m_Settings while the action is still running.
    const auto action = m_Settings.buttonAction;
    if (m_Settings.buttonActionHides) {
      // Set before the action runs: if that shows a new message, ShowFor() won't paint it into the
      // window that is just closing.
      m_IsLeaving = true;
      HideDialog();
    }
    if (action) action();
  }
  FIELDS(m_Window, m_Title, m_Text, m_SecondText, m_Picture, m_Sign, m_Confirm, m_Close)

 protected:
  void Hide() override {
    answer();
    GUIDialog::Hide();
  }

 private:
  void answer() {
    // The callback is taken out before it is called, so it can't run twice when ShowFor() and
    // Hide() both come here for the same message.
    if (auto answered = std::exchange(m_Settings.answered, nullptr)) answered();
  }
  ClanGenericSettings m_Settings;
  bool m_IsLeaving = false;
  Ref<Image> m_Window, m_Picture, m_Sign;
  Ref<Label> m_Title, m_Text, m_SecondText;
  Ref<Object> m_Confirm, m_Close;
};
COMPONENT(ClanGenericDialog)
OPERATION(ClanGenericDialog, confirm)
OPENED_BY(ClanGenericDialog, ClanGenericSettings, IS_SYSTEM)

}  // namespace QV::Gui::Clan

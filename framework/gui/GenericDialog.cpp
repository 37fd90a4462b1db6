/*
 * Builds requests for a message dialog, shows them and reports the player's answer. ShowFor()
 * stores a request in m_Data and Initialize() draws it; confirm() and close() then end it through
 * leave(), while other ways out end in Hide(), which answers no. The callback is taken out of
 * m_Data before it is called, so a request is answered once. m_IsLeaving tells Hide() that leave()
 * has seen to the answer.
 */
#include "framework/gui/GenericDialog.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "framework/gui/GUIMenu.h"
#include "framework/presets/ColorPreset.h"

namespace QV::Gui {

using namespace Corvane::Core;

COMPONENT(GenericDialog)
OPERATION(GenericDialog, confirm)
OPENED_BY(GenericDialog, GenericDialogData, IS_SYSTEM)

GenericDialogData GenericDialogData::CreateDialog(std::string title, std::string text, std::string buttonText,
                                                  Action mainAction, bool hideExitButton,
                                                  std::optional<engine::Color> customizeColor, bool isLocalized) {
  // The main and the close button run the same action. It is copied for both, as moving it into
  // one argument could leave the other empty.
  auto data = CreateDialog(std::move(title), std::move(text), std::move(buttonText), mainAction, mainAction,
                           customizeColor, isLocalized);
  data.hideXButton = hideExitButton;
  return data;
}

GenericDialogData GenericDialogData::CreateDialog(std::string title, std::string text, std::string buttonText,
                                                  Action mainAction, Action closeAction,
                                                  std::optional<engine::Color> customizeColor, bool isLocalized) {
  GenericDialogData data;
  data.closeButtonAction = std::move(closeAction);
  data.mainButtonAction = std::move(mainAction);
  data.titleText = std::move(title);
  data.descriptionText = std::move(text);
  data.buttonTitle = std::move(buttonText);
  data.customColor = customizeColor;
  data.needLocalize = !isLocalized;
  return data;
}

GenericDialogData GenericDialogData::CreateConfirmCancelDialog(std::string title, std::string text, Action mainAction,
                                                               Action closeAction,
                                                               std::optional<engine::Color> customizeColor,
                                                               bool isLocalized) {
  auto data = CreateDialog(std::move(title), std::move(text), "", std::move(mainAction), std::move(closeAction),
                           customizeColor, isLocalized);
  data.twoButtonVariant = true;
  return data;
}

void GenericDialog::ShowFor(const GenericDialogData& data) {
  // Comes before m_Data is overwritten, or whoever waits for the former request would never get an
  // answer.
  answer(false);
  m_Data = data;
  engine::logInfo("#DIALOG# show dialog for " + data.descriptionText);
  if (data.toHide) m_GuiModule->SwitchDialog(this, data.toHide);
  else ShowDialog();
  // Not while it is leaving: Initialize() clears m_IsLeaving, and a Hide() still to come would
  // then answer the new request with no.
  if (object().isActive() && !m_IsLeaving) Initialize();  // ShowDialog() doesn't refill a dialog that is open already
}

void GenericDialog::Initialize() {
  m_IsLeaving = false;
  auto shown = [&](const std::string& text) { return m_Data.needLocalize && !text.empty() ? translated(text) : text; };
  m_Title->setText(shown(m_Data.titleText));
  m_Text->setText(shown(m_Data.descriptionText));
  const std::string main = shown(m_Data.buttonTitle);
  m_Main->get<engine::Label>()->setText(main);
  // The single button needs a title, while m_Confirm falls back to a translated yes, even if
  // needLocalize is false.
  m_Main->object().setActive(!main.empty() && !m_Data.twoButtonVariant);
  m_Confirm->get<engine::Label>()->setText(main.empty() ? translated("ID_Yes") : main);
  m_Confirm->object().setActive(m_Data.twoButtonVariant);
  m_Cancel->object().setActive(m_Data.twoButtonVariant);
  m_Close->object().setActive(!m_Data.hideXButton);
  m_Window->setShadowColor(m_Data.customColor.value_or(Graphic::ColorPreset::get().azure).withAlpha(0.65f));
  if (m_Data.isUnasked) start(menu().untilSeen());
}

void GenericDialog::OnBack() {
  // Unlike close(), this doesn't run closeButtonAction: the request is just answered with no, by
  // Hide().
  if (!m_Data.hideXButton) HideDialog();
}
void GenericDialog::close() { leave(false, m_Data.closeButtonAction); }
void GenericDialog::confirm() { leave(true, m_Data.mainButtonAction); }

// The action is a copy, because HideDialog() or the answer may lead to a new ShowFor(), which
// overwrites m_Data. The answer goes out before the action runs.
void GenericDialog::leave(bool isConfirmed, GenericDialogData::Action action) {
  auto answered = std::exchange(m_Data.answered, nullptr);  // taken first, or Hide() would answer no
  m_IsLeaving = true;
  HideDialog();
  if (answered) answered(isConfirmed);
  if (action) action();
}

void GenericDialog::Hide() {
  if (!m_IsLeaving) answer(false);
  GUIDialog::Hide();
}

void GenericDialog::answer(bool isConfirmed) {
  // Emptied before the call, so that a callback that shows another request isn't called a second
  // time by ShowFor().
  if (auto answered = std::exchange(m_Data.answered, nullptr)) answered(isConfirmed);
}

}  // namespace QV::Gui

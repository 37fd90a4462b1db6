#include "engine/interface/TextField.h"
#include "framework/gui/WindowKit.h"
#include "framework/presets/ColorPreset.h"
#include "game/accounts/SupportDesk.h"

namespace QV::Gui {

// Asks the support to delete the player's account. It can't be done by mistake: he has to write what the text says.
class AccountDeletionDialog : public GUIDialog {
 public:
  NEEDS(m_SupportDesk)
  void FirstInitialize() override {
    m_InputField->setMostCharacters(int(std::string_view(CONFIRMATION).size()));
    m_InputField->changed.add(this, [this] { CheckField(); });
  }
  void Initialize() override {
    m_MainText->setText(
        translated("ID_AccountDeletionText", "<color=#ffd21f>" + std::string(CONFIRMATION) + "</color>"));
    CheckField();
  }
  void ConnectEvents() override { m_InputField->setText(""); }
  Task<> DoDeletion() {
    if (!CheckField()) co_return;
    auto wait = Wait();
    bool isSent = co_await m_SupportDesk->RequestAccountDeletionAsync();
    if (isSent) HideDialog();
    m_EventAggregator->Publish(
        isSent ? GenericDialogData::CreateDialog("ID_AccountDeletion", "ID_AccountDeletionSuccess", "ID_Continue",
                                                 nullptr, true)
               : GenericDialogData::CreateDialog("ID_Error", "ID_UnableToConnectToServer", "ID_Ok", nullptr, true,
                                                 Graphic::ColorPreset::get().lightRed));
  }
  FIELDS(m_MainText, m_InputField, m_ConfirmButton)

 private:
  static constexpr char CONFIRMATION[] = "73519";
  bool CheckField() {
    const bool isWritten = m_InputField->text() == CONFIRMATION;
    m_ConfirmButton->setInteractable(isWritten);
    return isWritten;
  }

  Ref<Meta::SupportDesk> m_SupportDesk;
  Ref<Label> m_MainText;
  Ref<TextField> m_InputField;
  Ref<Button> m_ConfirmButton;
};
COMPONENT(AccountDeletionDialog)
OPERATION(AccountDeletionDialog, DoDeletion)

}  // namespace QV::Gui

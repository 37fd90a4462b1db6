// Dialogs that stop the game: this version is too old, or the server is in maintenance.
#include "framework/device/URLOpener.h"
#include "framework/gui/WindowKit.h"
#include "framework/server/ServerModule.h"
#include "game/flow/gameflow/ServerErrorHandler.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/HeroBustGui.h"

namespace QV::Gui {

class UpdateDialog : public GUIDialog {
 public:
  NEEDS(m_PlayerManager, m_Version)
  void ShowFor(const Events::UpdateDialogNeeded& why) {
    m_IsMaintenance = why.isMaintenance;
    ShowDialog();
  }
  void Initialize() override {
    m_Title->setText(m_IsMaintenance ? translated("ID_MAINTENANCE") : "");
    m_Who->show("Tommy");
    m_Description->setText(m_IsMaintenance ? translated("ID_MAINTENANCE_TEXT_DISCORD")
                                           : "<color=friend>" + translated("ID_UpdateGameNote1") + "</color>\n" +
                                                 translated("ID_UpdateGameNote2"));
    m_Button->setText(translated(m_IsMaintenance ? "ID_Retry" : "ID_Update"));
  }
  void OnBack() override {}
  void goOn() {
    if (!m_IsMaintenance) return URLOpener::OpenUrl(m_Version->storePage);
    HideDialog();
    m_PlayerManager->goOnAfterMaintenance();
  }
  FIELDS(m_Title, m_Description, m_Button, m_Who)

 private:
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<ClientVersion> m_Version;
  Ref<Label> m_Title, m_Description, m_Button;
  Ref<HeroBustGui> m_Who;
  bool m_IsMaintenance = false;
};
COMPONENT(UpdateDialog)
OPERATION(UpdateDialog, goOn)
OPENED_BY(UpdateDialog, Events::UpdateDialogNeeded, IS_SYSTEM)

}  // namespace QV::Gui

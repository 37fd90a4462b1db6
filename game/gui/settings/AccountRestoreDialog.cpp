#include "game/accounts/AccountOffer.h"
#include "game/gui/settings/PlayerAccountInfo.h"

namespace QV::Gui {

// Asks whether the player goes on with an account that he has played with elsewhere.
class AccountRestoreDialog : public GUIDialog {
 public:
  NEEDS(m_GameAccountManager)
  void ShowFor(const Events::AccountRestoreOffer& offer) {
    m_Offer = offer;
    ShowDialog();
  }
  void Initialize() override {
    const Meta::DatabasePlayerInfo& player = m_Offer.player;
    m_Who->show(m_Offer.account, player, true);
    const char* question =
        m_GameAccountManager->isGuest() ? "ID_AccountRestoreQuestionXY" : "ID_AccountRestoreLinkedXY";
    m_Question->setText(translated(question, player.name, NumberFormatting::Format(player.level)));
    m_Id->setText("PID: " + player.playerId);
    if (m_Offer.isUnasked) start(menu().untilSeen());
  }
  bool closesBeside() const override { return !m_Offer.isUnasked; }
  void accept() {
    HideDialog();
    m_GameAccountManager->SwitchAccount(m_Offer.account);
  }
  FIELDS(m_Who, m_Question, m_Id)

 private:
  Ref<Meta::GameAccountManager> m_GameAccountManager;
  Ref<PlayerAccountInfo> m_Who;
  Ref<Label> m_Question, m_Id;
  Events::AccountRestoreOffer m_Offer;
};
COMPONENT(AccountRestoreDialog)
OPERATION(AccountRestoreDialog, accept)
OPENED_BY(AccountRestoreDialog, Events::AccountRestoreOffer, IS_SYSTEM)

}  // namespace QV::Gui

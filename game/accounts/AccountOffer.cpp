#include "game/accounts/AccountOffer.h"

#include "engine/core/ComponentClass.h"
#include "framework/core/LocalizationModule.h"
#include "framework/gui/GenericDialog.h"

namespace QV::Meta {

COMPONENT(AccountOffer)

void AccountOffer::Construct(GameAccountManager& accounts, LocalizationModule& localization) {
  m_GameAccountManager = accounts;
  m_Localization = localization;
}

engine::Task<> AccountOffer::InitAsync() {
  Hear<Events::GameAccountChangedEvent>([this](auto& event) { offer(event); });
  co_return;
}

void AccountOffer::offer(const Events::GameAccountChangedEvent& event) {
  using Gui::GenericDialogData;
  if (event.newAccountFound) {
    auto accept = [this, account = event.otherAccount] { m_GameAccountManager->SwitchAccount(account); };
    std::string question = m_Localization->LocalizeFormat("ID_AccountRestoreQuestionXY", event.otherPlayerInfo.name,
                                                          std::to_string(event.otherPlayerInfo.level));
    m_EventAggregator->Publish(GenericDialogData::CreateConfirmCancelDialog(m_Localization->Localize("ID_AccountFound"),
                                                                            question, accept, nullptr, {}, true));
  } else if (!event.pairedNewProvider) {
    m_EventAggregator->Publish(
        GenericDialogData::CreateDialog("ID_Error", "ID_SomethingWentWrongConnectingToGameAcc", "ID_Ok", nullptr));
  }
}

}  // namespace QV::Meta

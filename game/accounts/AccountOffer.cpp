#include "game/accounts/AccountOffer.h"

#include "engine/core/ComponentClass.h"
#include "framework/gui/GenericDialog.h"
#include "framework/presets/ColorPreset.h"

namespace QV::Meta {

COMPONENT(AccountOffer)

engine::Task<> AccountOffer::InitAsync() {
  hear<Events::GameAccountChangedEvent>([this](auto& event) { (void)offer(event); });
  co_return;
}

// On a slow connection the event may arrive when the player is already in a battle. The question then waits until the
// battle is over.
engine::Task<> AccountOffer::offer(Events::GameAccountChangedEvent event) {
  using Gui::GenericDialogData;
  if (m_GameFlow && m_GameFlow->isInGameState())
    co_await engine::until([this] { return !m_GameFlow->isInGameState(); });
  if (event.newAccountFound) {
    m_EventAggregator->Publish(
        Events::AccountRestoreOffer{.player = event.otherPlayerInfo, .account = event.otherAccount, .isUnasked = true});
  } else if (!event.pairedNewProvider) {
    m_EventAggregator->Publish(GenericDialogData::CreateDialog("ID_Error", "ID_SomethingWentWrongConnectingToGameAcc",
                                                               "ID_Ok", nullptr, false,
                                                               Graphic::ColorPreset::get().lightRed));
  }
}

}  // namespace QV::Meta

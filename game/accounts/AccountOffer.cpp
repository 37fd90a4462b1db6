#include "game/accounts/AccountOffer.h"

#include "engine/core/ComponentClass.h"
#include "framework/gui/GenericDialog.h"
#include "framework/presets/ColorPreset.h"

namespace QV::Meta {

COMPONENT(AccountOffer)

engine::Task<> AccountOffer::InitAsync() {
  hear<Events::GameAccountChangedEvent>([this](auto& event) { offer(event); });
  co_return;
}

void AccountOffer::offer(const Events::GameAccountChangedEvent& event) {
  using Gui::GenericDialogData;
  if (event.newAccountFound) {
    m_EventAggregator->Publish(Events::AccountRestoreOffer{event.otherPlayerInfo, event.otherAccount});
  } else if (!event.pairedNewProvider) {
    m_EventAggregator->Publish(GenericDialogData::CreateDialog("ID_Error", "ID_SomethingWentWrongConnectingToGameAcc",
                                                               "ID_Ok", nullptr, false,
                                                               Graphic::ColorPreset::get().lightRed));
  }
}

}  // namespace QV::Meta

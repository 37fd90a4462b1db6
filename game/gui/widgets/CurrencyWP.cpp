/*
 * Shows one balance of the wallet and keeps it current: a refresh writes the number at once, while
 * a CurrencyChanged for this currency counts to the new balance. Both ways go through m_Shown, the
 * number now on the label, so a new count starts from what the player sees. A press opens the shop
 * at the currency's section, unless a dialog is visible.
 */
#include "game/gui/widgets/CurrencyWP.h"

#include "game/flow/events/ShopEvents.h"
#include "game/gui/widgets/CurrenciesGui.h"
#include "game/shop/ShopManager.h"

namespace QV::Gui {

COMPONENT(CurrencyWP)
OPERATION(CurrencyWP, press)

void CurrencyWP::show(Server::Currency currency) {
  m_Currency = Meta::Wallet::nameOf(currency);
  Initialize();
}

void CurrencyWP::Initialize() {
  // A count that is still running would write its own numbers over the balance set below.
  m_Count.kill();
  m_Icon->setSprite(CurrenciesGui::GetPreset(kind()).iconSpriteSmall);
  show(wallet().Get(kind()));
  get<Button>()->setInteractable(m_ShopManager && m_ShopManager->shopUnlocked() &&
                                 m_ShopManager->IsSpecificCurrencyInCurrencyShop(kind()));
}
void CurrencyWP::ConnectEvents() {
  refreshOn<Events::ShopUpdated>();
  hear(wallet(), [this](auto&) { Initialize(); });
  hear(wallet().CurrencyChanged, [this](Server::Currency currency, int32_t balance, int32_t) {
    if (currency == kind()) countTo(balance);
  });
}

void CurrencyWP::press() {
  if (!m_GuiModule->visibleDialogs.empty()) return;
  m_GuiModule->FastForwardShowScreen();
  m_EventAggregator->Publish(Events::OpenShop{CurrencyToSection(kind())});
}

void CurrencyWP::countTo(int balance) {  // from the shown number, even if it is still counting
  constexpr float SECONDS = 2;
  m_Count.kill();
  m_Count = tweenValue(
      this, [this] { return m_Shown; }, [this](int amount) { show(amount); }, balance, SECONDS);
  m_Count.unscaled();
}
void CurrencyWP::show(int amount) {
  m_Shown = amount;
  m_Amount->setText(NumberFormatting::Format(amount));
}

}  // namespace QV::Gui

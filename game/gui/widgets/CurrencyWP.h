#pragma once
#include "framework/gui/WindowKit.h"
#include "game/flow/player/PlayerManager.h"

namespace QV::Meta {
class ShopManager;
}

namespace QV::Gui {

// How much the player has of one kind of money. A press leads to where it is sold. A window's template adds it by the
// line `Gold currency currency=Gold`: an object named Gold, made from currency.template, that shows the currency Gold.
class CurrencyWP : public GUIElement {
 public:
  NEEDS(m_PlayerManager, m_ShopManager)
  void show(Server::Currency currency);  // instead of the template's currency
  void Initialize() override;
  void ConnectEvents() override;
  void DisconnectEvents() override { m_Count.kill(); }
  void press();
  FIELDS(m_Currency, m_Icon, m_Amount)

 private:
  Meta::Wallet& wallet() const { return m_PlayerManager->data.wallet; }
  Server::Currency kind() const { return Meta::Wallet::CurrencyFromString(m_Currency); }
  void countTo(int balance);
  void show(int amount);

  Ref<Meta::PlayerManager> m_PlayerManager;
  OptionalRef<Meta::ShopManager> m_ShopManager;
  std::string m_Currency = "Gold";
  Ref<Image> m_Icon;
  Ref<Label> m_Amount;
  int m_Shown = 0;
  Tween m_Count;
};

}  // namespace QV::Gui

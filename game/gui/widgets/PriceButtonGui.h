#pragma once
#include "framework/gui/WindowKit.h"
#include "game/progression/AdsManager.h"
#include "game/requests/StorePrices.h"

namespace QV::Gui {

// A button with the price of what it buys: in-game money, real money, an advertisement or nothing. The template's line,
// and the call in the window's code:
//
//   Buy price-button clicked=buy              m_Buy->show(cost);
//
// During a sale, show(cost, oldCost) also shows the former price, struck through.
class PriceButtonGui : public GUIElement {
 public:
  void Construct(Meta::AdsManager* ads, IStorePrices* store);
  void show(const Server::Cost& cost, const std::optional<Server::Cost>& oldCost = std::nullopt);
  void setWord(std::string word);      // before the price: "Open 10"
  void setFormat(std::string textId);  // a text with the price in it: ID_FromX
  const Server::Cost& cost() const { return m_Cost; }
  void Initialize() override;
  void ConnectEvents() override {
    refreshOn<Events::IAPCostChanged, Events::AdRewardedStateChanged, Events::SkipAdsReceived>();
  }
  FIELDS(m_Loading, m_Old, m_Discount)

 private:
  std::string textOf(const Server::Cost& cost) const;  // empty: the store hasn't told the price yet
  int discount() const;                                // in percent; 0: not known

  Ref<Meta::AdsManager> m_AdsManager;
  IStorePrices* m_Store = nullptr;
  Server::Cost m_Cost{.currency = Server::Currency::Free};
  std::optional<Server::Cost> m_OldCost;
  std::string m_Word, m_Format;
  Ref<Object> m_Loading;
  Ref<Label> m_Old, m_Discount;
};

}  // namespace QV::Gui

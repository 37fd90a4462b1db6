#include "framework/presets/ColorPreset.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gui/shop/bank/VipBonuses.h"
#include "game/gui/widgets/PriceButtonGui.h"
#include "game/gui/widgets/ShopTagGui.h"

namespace QV::Gui {

// What a subscription brings, and its two prices. A subscriber sees how long his subscription runs, and can end it.
class VipOfferDialog : public GUIDialog {
 public:
  NEEDS(m_VipManager, m_Prices)
  void ShowFor(const Events::OpenVipOffer&) { ShowDialog(); }

  void Initialize() override {
    const bool isVip = m_VipManager->haveActiveVip();
    m_Name->setText(translated(isVip ? "ID_YouAreVip" : "ID_BecomeAVip"));
    m_Name->setColor(isVip ? Graphic::ColorPreset::get().vipGolden : *paletteColor("white"));
    m_Active->setActive(isVip);
    m_Offer->setActive(!isVip);
    m_Value->show(isVip ? 0 : m_VipManager->purchaseValue());
    m_Trial->setActive(!isVip && m_VipManager->CanOfferTrial());
    if (isVip) m_Left->Initialize([this] { return m_VipManager->timeTillExpire(); });
    else showPrices();
    showBonuses();
    m_VipManager->FireVipOfferSeenFirstTime();
  }
  void ConnectEvents() override { refreshOn<Events::VipChangedEvent, Events::IAPCostChanged>(); }

  void buyWeek() { (void)buy(m_VipManager->weeklyVipIap()); }
  void buyMonth() { (void)buy(m_VipManager->monthlyVipIap()); }
  void manage() { m_VipManager->ManageSubscription(); }
  FIELDS(m_Name, m_Active, m_Offer, m_Trial, m_Left, m_Bonuses, m_Week, m_Month, m_WeekADay, m_MonthADay, m_Saving,
         m_Value)

 private:
  Task<> buy(std::string product) {
    auto wait = Wait();
    co_await m_VipManager->Purchase(std::move(product));
  }

  void showBonuses() {
    const auto all = vipBonuses(*m_VipManager);
    for (size_t i = 0; i < std::min(m_Bonuses.size(), all.size()); i++)
      m_Bonuses[i]->setText(translated(all[i].textId, "<size=62><color=action>" + all[i].number + "</color></size>"));
  }

  void showPrices() {
    constexpr double WEEK = 7, MONTH = 30, WORTH_TELLING = 0.05;
    const double week = showPrice(*m_Week, *m_WeekADay, m_VipManager->weeklyVipIap(), WEEK);
    const double month = showPrice(*m_Month, *m_MonthADay, m_VipManager->monthlyVipIap(), MONTH);
    const double saving = week > 0 && month > 0 ? 1 - month / week : 0;
    m_Saving->object().setActive(saving > WORTH_TELLING);
    m_Saving->setText("−" + NumberFormatting::FormatPercentRounded(float(saving)));
  }
  // Returns the price of a day; 0: the store hasn't told it yet.
  double showPrice(PriceButtonGui& button, Label& aDay, const std::string& product, double days) {
    const Server::Cost cost{.currency = Server::Currency::RealMoney, .inappId = product};
    button.show(cost);
    const Server::StoreProduct* known = m_Prices ? m_Prices->GetProductInformation(cost) : nullptr;
    const double price = known ? known->price / days : 0;
    aDay.setText(known ? translated("ID_XADay", NumberFormatting::FormatStorePrice(float(price), known->localizedPrice))
                       : "");
    return price;
  }

  Ref<Meta::VipManager> m_VipManager;
  OptionalRef<IStorePrices> m_Prices;
  Ref<Label> m_Name, m_WeekADay, m_MonthADay, m_Saving;
  Ref<Object> m_Active, m_Offer, m_Trial;
  Ref<TimeUpdater> m_Left;
  std::vector<Ref<Label>> m_Bonuses;
  Ref<ShopValueHexaPartGui> m_Value;
  Ref<PriceButtonGui> m_Week, m_Month;
};
COMPONENT(VipOfferDialog)
OPERATION(VipOfferDialog, buyWeek)
OPERATION(VipOfferDialog, buyMonth)
OPERATION(VipOfferDialog, manage)
OPENED_BY(VipOfferDialog, Events::OpenVipOffer)

}  // namespace QV::Gui

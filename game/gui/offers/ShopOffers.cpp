// Sections of the shop's screen: special offers, offers that are always there, and the first purchase's bonus.
#include "game/flow/events/ShopEvents.h"
#include "game/gui/offers/OfferLookGui.h"
#include "game/gui/widgets/ShopSectionGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/XpPoolManager.h"
#include "game/shop/ShopManager.h"

namespace QV::Gui {
using Meta::OffersManager, Meta::SpecialOfferClient;

// Offers of one thing or, with isMega, of several things. To add it, write in a .template file:
// `Mega shop-offers isMega=yes`
class ShopOffersGui : public ShopSectionGui {
 public:
  NEEDS(m_Offers)
  ShopSection section() const override { return m_IsMega ? ShopSection::MegaOffers : ShopSection::SpecialOffers; }
  bool isThere() const override { return !offers().empty(); }
  ShopTag tag() const override {
    return ShopGui::GetTag(false, std::ranges::any_of(offers(), &SpecialOfferClient::GetIsAnyOnSale));
  }
  std::vector<std::pair<std::string, const Rect*>> cards() const override {
    std::vector<std::pair<std::string, const Rect*>> cards;
    for (const auto& card : m_Cards->object().children())
      if (card->isSwitchedOn()) cards.emplace_back(card->get<OfferLookGui>()->fullId(), card->rect());
    return cards;
  }
  void Initialize() override { m_Cards->show<OfferLookGui>(offers()); }
  void ConnectEvents() override { refreshOn<Events::ShopUpdated, Events::ShopTimePass>(); }
  FIELDS(m_IsMega, m_Cards)

 private:
  std::vector<SpecialOfferClient> offers() const {
    return m_IsMega ? m_Offers->GetActiveMegaOffers() : m_Offers->GetActiveSimpleOffers();
  }
  Ref<OffersManager> m_Offers;
  bool m_IsMega = false;
  Ref<Tiles> m_Cards;
};
COMPONENT(ShopOffersGui)

// An offer without an end date: XP doublers or, with isSkipAds, the removal of all advertisements, which disappears
// from the shop once it is bought.
class ShopSingleOfferGui : public ShopSectionGui {
 public:
  NEEDS(m_Offers, m_XpPoolManager)
  ShopSection section() const override { return m_IsSkipAds ? ShopSection::SkipAds : ShopSection::XpDoubler; }
  bool isThere() const override { return m_IsSkipAds ? m_Offers->showSkipAdsOffer() : offer().has_value(); }
  void Initialize() override {
    const auto offer = this->offer();
    if (!offer) return;
    m_Thing->show(offer->rewards().front());
    m_Title->setText(m_IsSkipAds ? offer->nameLocalized()
                                 : translated("ID_XXpDoublers", offer->rewards().front().amount));
    const int doublers = m_IsSkipAds ? 0 : m_XpPoolManager->xpDoublerAvailable();
    m_Text->setText(doublers > 0 ? translated("ID_DoublersLeftX", doublers) : offer->descriptionLocalized());
    m_Price->show(offer->GetCost(), offer->GetPreviousCost());
    get<Image>()->setColor(offer->themeColor());
  }
  void ConnectEvents() override { refreshOn<Events::ShopUpdated>(); }
  void press() {
    if (const auto offer = this->offer()) m_EventAggregator->Publish(Events::OpenOffer{offer->fullId()});
  }
  FIELDS(m_IsSkipAds, m_Thing, m_Title, m_Text, m_Price)

 private:
  std::optional<SpecialOfferClient> offer() const {
    return m_IsSkipAds ? m_Offers->GetSkipAdsOffer() : m_Offers->GetXpDoublerOffer();
  }
  Ref<OffersManager> m_Offers;
  Ref<Meta::XpPoolManager> m_XpPoolManager;
  bool m_IsSkipAds = false;
  Ref<RewardThingGui> m_Thing;
  Ref<Label> m_Title, m_Text;
  Ref<PriceButtonGui> m_Price;
};
COMPONENT(ShopSingleOfferGui)
OPERATION(ShopSingleOfferGui, press)

// The rewards that come with the player's first purchase. They are offered for some days only.
class ShopBonusGui : public ShopSectionGui {
 public:
  NEEDS(m_ShopManager)
  ShopSection section() const override { return ShopSection::PurchaseBonus; }
  bool isThere() const override { return m_ShopManager->HasFirstPurchaseBonus(); }
  void Initialize() override {
    m_Rewards->show<ShopRewardGui>(m_ShopManager->GetFirstPurchaseBonusRewards());
    m_Left->Initialize([this] { return m_ShopManager->FirstPurchaseBonusRemainingSeconds(); });
  }
  FIELDS(m_Rewards, m_Left)

 private:
  Ref<Meta::ShopManager> m_ShopManager;
  Ref<Tiles> m_Rewards;
  Ref<TimeUpdater> m_Left;
};
COMPONENT(ShopBonusGui)

}  // namespace QV::Gui

#include "game/flow/events/IParty.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gui/widgets/MainScreenPromoBase.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/gui/widgets/ShopTagGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/RewardToCome.h"
#include "game/shop/offers/OffersManager.h"
#include "game/shop/vip/VipManager.h"

namespace QV::Gui {

// Shows the player's special offers one after the other, and then the VIP subscription, unless he has it. In a party of
// three or more the button is hidden, as the party needs its place.
class MainScreenOfferPromoButtonGui : public MainScreenPromoBase {
 public:
  NEEDS(m_Offers, m_PlayerManager, m_LegendsManager, m_Vip, m_Party)
  bool isUnlocked() const override {
    return m_Offers->ShowOffersPromoOnMain() && !(m_Party && m_Party->GetTeamMate(1));
  }
  void ConnectEvents() override { refreshOn<Events::ShopUpdated, Events::ShopTimePass, Events::VipChangedEvent>(); }
  void press() {
    if (const auto* offer = offerAt(shown())) m_EventAggregator->Publish(Events::OpenOffer{offer->fullId()});
    else m_EventAggregator->Publish(Events::OpenVipOffer{});
  }
  FIELDS(m_Thing, m_Value, m_Caption, m_Left)

 private:
  const Meta::SpecialOfferClient* offerAt(size_t index) const {  // nullptr: the subscription's card is shown
    return index < m_All.size() ? &m_All[index] : nullptr;
  }
  size_t Load() override {
    m_All = m_Offers->GetAllSpecialOffersToPromoOnMain();
    return m_All.size() + (!m_Vip->haveActiveVip());
  }
  void showCard(size_t index) override {
    const Meta::SpecialOfferClient* offer = offerAt(index);
    if (offer) m_Thing->show(mainReward(*offer));
    else m_Thing->setMesh("vip-crown");
    m_Value->show(offer ? offer->GetPurchaseValue() : m_Vip->purchaseValue());
    get<Image>()->setColor(offer ? offer->themeColor() : *paletteColor("epic"));
    m_Caption->setText(offer ? titleOf(*offer) : translated("ID_BecomeAVip"));
    const int64_t end = offer ? offer->offer().expireTimestamp : 0;
    m_Left->object().setActive(end > 0);
    m_Left->Initialize([this, end] { return m_PlayerManager->serverTime.secondsUntil(end); });
  }
  // What the offer is about. Whoever has it already gets money instead.
  Server::RewardDataRaw mainReward(const Meta::SpecialOfferClient& offer) const {
    return Meta::rewardToCome(offer.rewards().front(), m_PlayerManager->data, *m_LegendsManager);
  }
  // What kind of offer it is, in as few words as the button has room for.
  std::string titleOf(const Meta::SpecialOfferClient& offer) const {
    using enum Meta::OfferType;
    switch (offer.offerType()) {
      case StarterPack:
      case StarterPackChained:
      case NemesisPack:
      case HeroBundle:
        if (mainReward(offer).type == Server::RewardType::Currency) break;
        return translated("ID_XHeroesPack", offer.hero() ? offer.hero()->name() : "");
      case CurrencyPack: return translated("ID_Sale");
      case HeroWeapon: return translated("ID_UniqueOffer");
      case SkipAds:
      case Batch: return offer.nameLocalized();
      default: break;
    }
    return translated("ID_LimitedOffer");
  }

  Ref<Meta::OffersManager> m_Offers;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::VipManager> m_Vip;
  OptionalRef<IParty> m_Party;
  std::vector<Meta::SpecialOfferClient> m_All;
  Ref<RewardThingGui> m_Thing;
  Ref<ShopValueHexaPartGui> m_Value;
  Ref<Label> m_Caption;
  Ref<TimeUpdater> m_Left;  // hidden for offers that don't end
};
COMPONENT(MainScreenOfferPromoButtonGui)
OPERATION(MainScreenOfferPromoButtonGui, press)

}  // namespace QV::Gui

#include "game/flow/events/ShopEvents.h"
#include "game/gui/widgets/MainScreenButtonBase.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/progression/XpPoolManager.h"
#include "game/shop/offers/OffersManager.h"

namespace QV::Gui {

// What the player has been offered, one after the other; then, for who isn't one, that he can become a VIP.
class MainScreenOfferPromoButtonGui : public MainScreenButtonBase {
 public:
  void Construct(Meta::OffersManager& offers, Meta::PlayerManager& playerManager, Meta::IVip* vip) {
    m_Offers = offers;
    m_PlayerManager = playerManager;
    m_Vip = vip;
  }
  bool isUnlocked() const override { return m_Offers->ShowOffersPromoOnMain(); }
  void Initialize() override {
    m_All = m_Offers->GetAllSpecialOffersToPromoOnMain();
    m_Count = m_All.size() + (m_Vip && !m_Vip->haveActiveVip());
    if (m_Count == 0) return object().setActive(false);
    showCard();
  }
  void ConnectEvents() override { RefreshOn<Events::ShopUpdated, Events::ShopTimePass, Events::VipChangedEvent>(); }
  void onEnabled() override {
    MainScreenButtonBase::onEnabled();
    m_Card->setAlpha(1);
    start(turn());
  }
  void press() {
    if (const auto* offer = shown()) m_EventAggregator->Publish(Events::OpenOffer{offer->fullId()});
    else m_EventAggregator->Publish(Events::OpenVipOffer{});
  }
  FIELDS(m_Card, m_Thing, m_Caption)

 private:
  const Meta::SpecialOfferClient* shown() const {  // none: the subscription
    const size_t index = m_Index % m_Count;
    return index < m_All.size() ? &m_All[index] : nullptr;
  }
  void showCard() {
    const Meta::SpecialOfferClient* offer = shown();
    if (offer) m_Thing->show(offer->rewards().front());
    else m_Thing->setMesh("vip-crown");
    get<Image>()->setColor(offer ? offer->themeColor() : *paletteColor("epic"));
    m_Caption->setText(Text(offer ? "ID_Offers" : "ID_Vip"));
    const auto end = double(offer ? offer->offer().expireTimestamp : 0);
    m_Caption->get<TimeUpdater>()->Initialize(  // in place of the word, if it ends
        [this, end] { return int(end - m_PlayerManager->serverTime.currentTimeStamp()); });
  }
  Routine turn() {
    constexpr float STAY_SHOWN_TIME = 3.4f, FADE = 0.35f, PAUSE = 0.1f;  // seconds
    while (true) {
      co_await unscaledSeconds(STAY_SHOWN_TIME);
      if (m_Count < 2) continue;
      fadeTo(*m_Card, 0, FADE).unscaled();
      co_await unscaledSeconds(FADE + PAUSE);
      m_Index++;
      showCard();
      fadeTo(*m_Card, 1, FADE).unscaled();
    }
  }

  Ref<Meta::OffersManager> m_Offers;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Meta::IVip* m_Vip = nullptr;
  std::vector<Meta::SpecialOfferClient> m_All;
  size_t m_Index = 0, m_Count = 1;  // of all cards
  Ref<Group> m_Card;
  Ref<RewardThingGui> m_Thing;
  Ref<Label> m_Caption;
};
COMPONENT(MainScreenOfferPromoButtonGui)
OPERATION(MainScreenOfferPromoButtonGui, press)

}  // namespace QV::Gui

#include "game/flow/events/ShopEvents.h"
#include "game/gui/widgets/MainScreenButtonBase.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/shop/offers/OffersManager.h"

namespace QV::Gui {

// What the player has been offered, one after the other.
class MainScreenOfferPromoButtonGui : public MainScreenButtonBase {
 public:
  void Construct(Meta::OffersManager& offers, Meta::PlayerManager& playerManager) {
    m_Offers = offers;
    m_PlayerManager = playerManager;
  }
  bool isUnlocked() const override {
    return m_Offers->shopUnlocked() && !m_Offers->GetAllSpecialOffersToPromoOnMain().empty();
  }
  void Initialize() override {
    m_All = m_Offers->GetAllSpecialOffersToPromoOnMain();
    if (m_All.empty()) return object().setActive(false);
    showCard();
  }
  void ConnectEvents() override { RefreshOn<Events::ShopUpdated, Events::ShopTimePass>(); }
  void onEnabled() override {
    MainScreenButtonBase::onEnabled();
    m_Card->setAlpha(1);
    start(turn());
  }
  void press() { m_EventAggregator->Publish(Events::OpenOffer{shown().fullId()}); }
  FIELDS(m_Card, m_Thing, m_Caption)

 private:
  const Meta::SpecialOfferClient& shown() const { return m_All[m_Index % m_All.size()]; }
  void showCard() {
    const Meta::SpecialOfferClient& offer = shown();
    m_Thing->show(offer.rewards().front());
    get<Image>()->setColor(offer.themeColor());
    const auto end = double(offer.offer().expireTimestamp);
    m_Caption->setText(Text("ID_Offers"));
    if (end > 0)
      m_Caption->get<TimeUpdater>()->Initialize(
          [this, end] { return int(end - m_PlayerManager->serverTime.currentTimeStamp()); });
  }
  Routine turn() {
    constexpr float STAY_SHOWN_TIME = 3.4f, FADE = 0.35f, PAUSE = 0.1f;  // seconds
    while (true) {
      co_await unscaledSeconds(STAY_SHOWN_TIME);
      if (m_All.size() < 2) continue;
      fadeTo(*m_Card, 0, FADE).unscaled();
      co_await unscaledSeconds(FADE + PAUSE);
      m_Index++;
      showCard();
      fadeTo(*m_Card, 1, FADE).unscaled();
    }
  }

  Ref<Meta::OffersManager> m_Offers;
  Ref<Meta::PlayerManager> m_PlayerManager;
  std::vector<Meta::SpecialOfferClient> m_All;
  size_t m_Index = 0;
  Ref<Group> m_Card;
  Ref<RewardThingGui> m_Thing;
  Ref<Label> m_Caption;
};
COMPONENT(MainScreenOfferPromoButtonGui)
OPERATION(MainScreenOfferPromoButtonGui, press)

}  // namespace QV::Gui

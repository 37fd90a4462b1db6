#include "game/flow/events/ILiveEvent.h"
#include "game/flow/events/ShopEvents.h"
#include "game/flow/events/TutorialEvents.h"
#include "game/flow/player/SettingsManager.h"
#include "game/gui/widgets/BottomButtonGui.h"
#include "game/gui/widgets/ShopTagGui.h"
#include "game/progression/SeasonPassManager.h"
#include "game/shop/ShopManager.h"
#include "game/shop/offers/OffersManager.h"

namespace QV::Gui {

// The button that leads to the shop. A tag on it tells if something there is free or reduced. While packs of money hold
// more than usual, the button shows how long that goes on.
class ShopNavButton : public BottomButtonGui {
 public:
  NEEDS(m_ShopManager, m_Offers, m_PlayerManager)
  void Initialize() override {
    BottomButtonGui::Initialize();
    m_Tag->Initialize(tag());
    constexpr float ON_ICON = 52, BESIDE_TAG = 88;
    Rect& news = *m_News->object().rect();
    news.setAnchoredPosition({tag() == ShopTag::None ? ON_ICON : BESIDE_TAG, news.anchoredPosition().y});
    const auto& event = m_ShopManager->currencyShop().eventOffer;
    const auto left = [this, end = event ? double(event->expire) : 0] {
      return int(end - m_PlayerManager->serverTime.currentTimeStamp());
    };
    m_SaleLeft->Initialize(left);
    Rect& icon = *m_Icon->object().rect();  // makes room for the time that is left
    icon.setAnchoredPosition({left() > 0 ? -24.0f : 0, icon.anchoredPosition().y});
  }
  void ConnectEvents() override {
    BottomButtonGui::ConnectEvents();
    refreshOn<Events::ShopUpdated, Events::ShopTimePass, Events::ShopSectionSeen, Events::LiveEventsChanged,
              Events::SeasonPassOfferSeen, Events::TutorialCompletedEvent>();
  }
  FIELDS(m_Tag, m_SaleLeft)

 private:
  bool isUnlocked() const override { return m_ShopManager->shopUnlocked(); }
  void moveWithIcon(bool isChosen, float seconds) override {
    anchorYTo(*m_Tag->object().rect(), isChosen ? 25 : 14, seconds).ease(Ease::OutBack).unscaled();
  }
  int news() const override {  // for free things, the button shows a tag instead of a number
    return tag() != ShopTag::Free && m_ShopManager->needShowBadgeForAnything();
  }
  ShopTag tag() const {
    const bool onSale = m_Offers && m_Offers->isAnyOfferOnSale();
    return isUnlocked() ? ShopGui::GetTag(m_ShopManager->isAnythingInShopForFree(), onSale) : ShopTag::None;
  }

  Ref<Meta::ShopManager> m_ShopManager;
  OptionalRef<Meta::OffersManager> m_Offers;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<ShopTagGui> m_Tag;
  Ref<TimeUpdater> m_SaleLeft;
};
COMPONENT(ShopNavButton)

}  // namespace QV::Gui

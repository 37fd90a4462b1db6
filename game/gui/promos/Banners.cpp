// Banners that windows show beside their own content: each leads to something in the shop that makes the game easier.
#include "framework/gui/WindowKit.h"
#include "game/flow/events/ShopEvents.h"
#include "game/shop/offers/OffersManager.h"

namespace QV::Gui {

// Leads to the subscription. To add it, write in a .template file: `Vip vip-banner`
class VipBannerGui : public GUIElement {
 public:
  void press() { m_EventAggregator->Publish(Events::OpenVipOffer{}); }
  FIELDS()
};
COMPONENT(VipBannerGui)
OPERATION(VipBannerGui, press)

// Leads to the offer that ends all advertisements, and is hidden once that is bought. To add it, write in a .template
// file: `NoAds skip-ads-banner`
class SkipAdsBanner : public GUIElement {
 public:
  NEEDS(m_Offers)
  void Initialize() override { m_Plate->setActive(m_Offers->shopUnlocked() && m_Offers->showSkipAdsOffer()); }
  void ConnectEvents() override { refreshOn<Events::ShopUpdated>(); }
  void press() {
    if (const auto offer = m_Offers->GetSkipAdsOffer()) m_EventAggregator->Publish(Events::OpenOffer{offer->fullId()});
  }
  FIELDS(m_Plate)

 private:
  Ref<Meta::OffersManager> m_Offers;
  Ref<Object> m_Plate;
};
COMPONENT(SkipAdsBanner)
OPERATION(SkipAdsBanner, press)

}  // namespace QV::Gui

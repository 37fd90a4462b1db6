/*
 * Offers one currency at a time from the shop's list of currencies for ads and moves on to the
 * next at each refresh. Initialize picks the offer and keeps its slot name, which watch() later
 * hands to the shop. The currency shown last is remembered too, as the next pick starts from it.
 */
#include "engine/world/MeshImage.h"
#include "framework/content/tables/ShopTables.h"
#include "framework/gui/WindowKit.h"
#include "game/crates/FreeRewardManager.h"
#include "game/gui/widgets/MainScreenButtonBase.h"
#include "game/progression/AdsManager.h"
#include "game/shop/ShopManager.h"

namespace QV::Gui {

// The main screen's button that gives some currency for a video: each time another currency, if there are several.
class MainScreenAdCurrencyPromoButtonGui : public MainScreenButtonBase {
 public:
  NEEDS(m_ShopManager, m_FreeRewardManager, m_AdsManager)
  bool isUnlocked() const override {
    return m_FreeRewardManager->featureUnlocked() && m_AdsManager->haveRewardedAd() &&
           !m_ShopManager->GetCurrencyForAds().empty();
  }
  void Initialize() override {
    // A shop update can arrive when no video or offer is left. Past this line the list had an
    // entry, which front() below needs.
    if (!isUnlocked()) return object().setActive(false);
    const auto offers = m_ShopManager->GetCurrencyForAds();
    auto last = std::ranges::find(offers, m_LastShownCurrency, &CurrencyShopRow::Currency);
    // After B in A, B, C comes C; after C, or if the last currency is no longer offered, A.
    // Testing for the end first keeps `last` from being moved past it.
    const auto& offer = last == offers.end() || ++last == offers.end() ? offers.front() : *last;
    m_SlotName = offer.SlotName;
    m_LastShownCurrency = offer.Currency;
    m_Heap->setMesh("treasure-" + offer.Currency);
    m_Caption->setText(translated("ID_XOfYCurrency", offer.Amount, translated("ID_Currency" + offer.Currency)));
  }
  void ConnectEvents() override { refreshOn<Events::ShopUpdated>(); }
  void watch() { (void)m_ShopManager->TryBuyCurrency(m_SlotName); }
  FIELDS(m_Heap, m_Caption)

 private:
  Ref<Meta::ShopManager> m_ShopManager;
  Ref<Meta::FreeRewardManager> m_FreeRewardManager;
  Ref<Meta::AdsManager> m_AdsManager;
  std::string m_SlotName, m_LastShownCurrency;
  Ref<MeshImage> m_Heap;
  Ref<Label> m_Caption;
};
COMPONENT(MainScreenAdCurrencyPromoButtonGui)
OPERATION(MainScreenAdCurrencyPromoButtonGui, watch)

}  // namespace QV::Gui

#include "game/flow/events/ShopEvents.h"
#include "game/gui/offers/OfferLookGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/requests/PurchaseRequests.h"

namespace QV::Gui {

// One special offer, as large as there is room for. It closes when the offer ends or is bought.
class OfferDialog : public GUIDialog {
 public:
  NEEDS(m_Offers, m_PlayerManager)
  void ShowFor(const Events::OpenOffer& wanted) {
    if (!offerOf(wanted.fullId)) return;  // the offer ended while the player pressed
    m_FullId = wanted.fullId;
    m_Offers->SetSpecialOfferShown(m_FullId);
    ShowDialog();
  }
  void Initialize() override {
    if (const auto offer = offerOf(m_FullId)) m_Look->show(*offer);
  }
  void ConnectEvents() override {
    auto refresh = [this](auto&) { isRunning() ? Initialize() : HideDialog(); };
    hear<Events::ShopUpdated>(refresh);
    hear<Events::ShopTimePass>(refresh);
    // Closes the dialog when a permanent offer was bought. record() lists only offers that end.
    hear<Server::BuySpecialOfferAction>([this](const auto& bought) {
      const auto offer = offerOf(m_FullId);
      if (offer && offer->fullId() == bought.slot() && !m_Offers->record().GetOffer(bought.slot())) HideDialog();
    });
  }
  FIELDS(m_Look)

 private:
  // Without an offer's id the dialog shows the XP doublers, which are always there.
  std::optional<Meta::SpecialOfferClient> offerOf(const std::string& fullId) const {
    return fullId.empty() ? m_Offers->GetXpDoublerOffer() : m_Offers->GetOffer(fullId);
  }
  bool isRunning() const {
    const auto offer = m_Offers->GetOffer(m_FullId);
    if (!offer) return m_FullId.empty();
    for (int i = 0; i < offer->count(); i++)
      if (!offer->isPurchased(i)) return offer->offer().isRunning(m_PlayerManager->serverTime.currentTimeStamp());
    return false;
  }

  Ref<Meta::OffersManager> m_Offers;
  Ref<Meta::PlayerManager> m_PlayerManager;
  std::string m_FullId;
  Ref<OfferLookGui> m_Look;
};
COMPONENT(OfferDialog)
OPENED_BY(OfferDialog, Events::OpenOffer)

}  // namespace QV::Gui

#pragma once
#include "framework/modules/Scene.h"
#include "game/shop/offers/OfferConditions.h"

struct OfferPacksRow;
namespace Corvane::Core {
class ServerModule;
}
namespace QV {
class ILiveEvent;
}

namespace QV::Meta {

class OffersManager;
class PlayerManager;

// Whenever something happens to the player that may open an offer (TriggerEvent.h), this looks through the table for
// those that begin now, and asks the server for them.
class OfferStarter : public GameManager {
 public:
  NEEDS(m_PlayerManager, m_ServerModule, m_LegendsManager, m_ShopManager, m_Offers, m_LiveEvents)
  engine::Task<> InitAsync() override;
  void OnTrigger(const Events::TriggerEventBase& event);

 private:
  template <class Event> void hearAsWell() {
    hear<Event>([this](const Event& event) { OnTrigger(Heard<Event>(event)); });
  }
  // Each returns whether an offer begins.
  bool tryStart(const OfferPacksRow& row, const OfferOccasion& at);
  bool TryStartCurrencyOffer(const OfferPacksRow& row, const OfferOccasion& at);
  bool TryStartHeroOffer(const OfferPacksRow& row, const OfferOccasion& at);
  bool TryStartHeroWeaponOffer(const OfferPacksRow& row, const OfferOccasion& at);
  bool tryStartImplicitHeroOffer(const OfferPacksRow& row, const OfferOccasion& at);
  bool TryStartOffer(const OfferPacksRow& row, const OfferVariantData* variant, const OfferOccasion& at);
  engine::Task<> StartOffer(std::string packId, std::string variant, std::string triggerData);
  bool isHuntOn() const;

  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<Corvane::Core::ServerModule> m_ServerModule;
  engine::Ref<LegendsManager> m_LegendsManager;
  engine::Ref<ShopManager> m_ShopManager;
  engine::Ref<OffersManager> m_Offers;
  std::vector<ILiveEvent*> m_LiveEvents;
  std::vector<OfferPackDataRaw> m_Starting;  // offers for which the server hasn't answered yet
};

}  // namespace QV::Meta

#pragma once
// The special offers that were made to the player: which of them run, and what becomes of them. OfferStarter makes them
// begin.

#include "game/flow/events/HomeEvents.h"
#include "game/flow/events/IOffers.h"
#include "game/flow/events/IShopShelf.h"
#include "game/flow/player/PlayerPart.h"
#include "game/requests/StoreServices.h"
#include "game/shop/offers/SpecialOfferClient.h"

namespace QV::Events {
struct OfferStarted : MainScreenButtonsChanged {  // an offer has begun, and may be shown at once
  OfferStarted(std::string packId, std::string fullId) : packId(std::move(packId)), fullId(std::move(fullId)) {}
  std::string packId, fullId;
};
}  // namespace QV::Events

namespace QV::Meta {

class AdsManager;
class ShopManager;
struct IVip;

class OffersManager : public GameManager,
                      public PlayerPart<OffersManager, OffersRaw>,
                      public IOffers,
                      public IShopShelf,
                      public Server::IStoreSeller {
 public:
  NEEDS(m_ServerModule, m_LegendsManager, m_ShopManager, m_AdsManager, m_Vip)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;

  const OffersRaw& record() const { return m_RawData; }
  bool shopUnlocked() const override { return !m_RawData.offerHistory.empty() || !m_RawData.activeOffers.empty(); }
  void checkTime(double last, double now, Events::ShopTimePass& passed) override;
  void addGoods(std::map<std::string, MakePurchase>& byProduct) override;  // adds also a pack that has just ended

  // ---- Offers that can be bought now. An offer's time begins when its dialog first opens. The lists hold only offers
  // whose time has begun.
  std::vector<SpecialOfferClient> GetActiveSpecialOffers() const;  // those that end soon first
  std::vector<SpecialOfferClient> GetActiveSimpleOffers() const { return active(false); }
  std::vector<SpecialOfferClient> GetActiveMegaOffers() const { return active(true); }
  std::optional<SpecialOfferClient> GetOffer(const std::string& fullId) const;  // also one that wasn't seen yet

  // ---- Two offers that never end: the XP doubler can always be bought, the right to skip ads until the player has it
  std::optional<SpecialOfferClient> GetXpDoublerOffer() const;
  std::optional<SpecialOfferClient> GetSkipAdsOffer() const;
  bool showSkipAdsOffer() const;
  std::vector<Server::RewardDataRaw> rewardsOfAds() const;  // what a day's advertisements can bring

  // ---- The box with offers on the main screen
  std::vector<SpecialOfferClient> GetAllSpecialOffersToPromoOnMain() const;
  bool ShowOffersPromoOnMain() const;
  bool isAnyOfferOnSale() const;
  bool DoesOfferRemovePostBattleAds(const SpecialOfferClient& offer, int index = 0) const;

  // ---- What happens to offers
  engine::Task<bool> TryBuyOffer(SpecialOfferClient offer, int index = 0);
  void SetSpecialOfferShown(const std::string& fullId);
  void addOffer(const OfferPackDataRaw& started);  // called when the server has begun an offer

 protected:
  void OnLoaded() override;

 private:
  std::vector<SpecialOfferClient> active(bool isMega) const;
  // None for a weapon that the player has bought elsewhere since it was offered.
  std::optional<SpecialOfferClient> offerOf(const OfferPackDataRaw& pack) const;
  bool isAlwaysOn(const OfferPacksRow& row) const;
  std::optional<SpecialOfferClient> alwaysOn(const OfferPacksRow& row) const;
  void countPurchase(const std::string& fullId, const std::string& offerId);
  const std::vector<OfferPacksRow>& table() const;
  double now() const { return m_PlayerManager->serverTime.currentTimeStamp(); }

  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<LegendsManager> m_LegendsManager;
  engine::Ref<ShopManager> m_ShopManager;
  engine::Ref<AdsManager> m_AdsManager;
  engine::OptionalRef<IVip> m_Vip;
};

}  // namespace QV::Meta

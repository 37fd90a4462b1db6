#pragma once
// A special offer as it is shown: the player's pack with its rows of the tables. It is a copy, so a window may keep it
// while newer data come; two are the same if their fullId() is.
//
//   for (const SpecialOfferClient& offer : m_Offers->GetActiveSpecialOffers()) {
//     m_Name->setText(offer.nameLocalized());
//     m_Price->show(offer.GetCost(), offer.GetPreviousCost());
//   }

#include "engine/core/Ref.h"
#include "engine/core/Vector.h"
#include "framework/content/Cost.h"
#include "framework/content/tables/ShopTables.h"
#include "game/shop/offers/OfferRecords.h"

namespace QV::Meta {

class LegendsManager;
class PlayerLegend;

struct OfferExtraGuiData {
  engine::Color color;
  std::string background;  // a menu picture; may be empty
  float bgAlpha = 0.5f;
};

class SpecialOfferClient {
 public:
  // None if the tables lack the pack's rows; the log names the pack.
  static std::optional<SpecialOfferClient> of(const OfferPackDataRaw& offer, LegendsManager& heroes);

  const OfferPackDataRaw& offer() const { return m_Offer; }
  const OfferPacksRow& configRow() const { return m_ConfigRow; }
  std::string fullId() const { return m_Offer.fullId(); }
  OfferType offerType() const { return m_Type; }
  bool isMegaOffer() const { return m_Type == OfferType::Batch; }  // several things, each with its own price
  bool isOneTimeOffer() const;                                     // it never comes again

  // ---- About the thing with that index; most packs have only one
  int count() const { return int(m_Offer.offers.size()); }
  const std::vector<Server::RewardDataRaw>& rewards(int index = 0) const {
    return m_Offer.offers[size_t(index)].rewards;
  }
  const std::string& offerId(int index = 0) const { return m_Offer.offers[size_t(index)].offerId; }
  bool isPurchased(int index = 0) const { return m_Offer.offers[size_t(index)].purchased; }
  Server::Cost GetCost(int index = 0) const;
  // The usual price, if the price is reduced now; none: it isn't.
  std::optional<Server::Cost> GetPreviousCost(int index = 0) const;
  int GetPurchaseValue(int index = 0) const;  // promised value in percent of the price; 0: none is promised
  bool IsInSale(int index = 0) const;
  bool GetIsAnyOnSale() const;
  bool removesAds(int index = 0) const { return row(index).RemoveAds; }

  // ---- Its looks
  std::string nameLocalized() const;
  std::string descriptionLocalized() const;
  std::string miniDescription() const;  // in the shop, where there is less room; most have none
  engine::Color themeColor() const;
  std::optional<OfferExtraGuiData> extraGuiData() const;
  PlayerLegend* hero() const;  // whom it is about; may be none
  int triggerNumber() const;   // the level or the rank that the offer is a reward for; 0: none

  // For real money, each variant of a pack is a product of its own: "offer.hero" for Sarah is "offer.hero.sarah".
  static Server::Cost CreateCost(const Server::Cost& base, const std::string& variant);

 private:
  const SingleOfferRow& row(int index) const { return m_Contents[size_t(index)]; }
  const Server::RewardDataRaw* first(Server::RewardType type) const;
  std::string currencyName() const;
  std::vector<std::string> weaponNames() const;  // the weapon's, its kind's, its hero's
  std::string text(const std::string& id, const std::vector<std::string>& arguments = {}) const;

  OfferPackDataRaw m_Offer;
  OfferPacksRow m_ConfigRow;
  std::vector<SingleOfferRow> m_Contents;  // one for each thing
  OfferType m_Type = OfferType::Batch;
  engine::Ref<LegendsManager> m_LegendsManager;
};

}  // namespace QV::Meta

#pragma once
// Special offers as the server keeps them for the player: packs of one or more things that are sold for some days.

#include "game/requests/Rewards.h"
#include "tools/names/Enum.h"

namespace QV::Meta {

struct OfferSingleRaw {  // one of a pack's things, which is bought by itself
  std::string offerId;   // its row in SingleOffer
  std::vector<Server::RewardDataRaw> rewards;
  bool purchased = false;
  // How often the pack was offered since this thing was last bought. From a certain number on, the thing's price is
  // reduced.
  int32_t triggeredFromLastPurchase = 0;
};

struct OfferPackDataRaw {
  int64_t expireTimestamp = -1;  // by the server's clock; -1: until the player sees it, its time doesn't run
  std::string packId;            // its row in OfferPacks
  std::string variantId;         // a hero, a currency, or hero-weapon; empty: none
  bool shown = false;
  std::vector<OfferSingleRaw> offers;
  int32_t validFromBattle = 0;  // it is shown once the player has played so many battles
  std::string triggerData;      // what began it: a level, a rank

  // The pack's id, followed directly by the variant.
  static std::string GenerateFullId(const std::string& packId, const std::string& variant);
  std::string fullId() const { return GenerateFullId(packId, variantId); }
  bool IsMe(const std::string& mainId, const std::string& variant) const {
    return packId == mainId && variantId == variant;
  }
  // Also true for a pack that the player hasn't seen yet (-1): like any running pack, it can keep further packs from
  // beginning.
  bool isRunning(double now) const { return expireTimestamp < 0 || double(expireTimestamp) > now; }
  int indexOf(const std::string& offerId) const;  // -1: there is no such thing in it
  bool operator==(const OfferPackDataRaw& other) const { return fullId() == other.fullId(); }
};

// Counts of one pack and variant, over all the times that it was offered.
struct OfferHistoryRaw {
  int32_t offeredTimes = 0;
  int32_t purchasedOne = 0;  // packs of which something was bought
  int32_t purchasedAll = 0;  // packs of which nothing was left
  // Set to the pack's end (often still to come) when the player first sees the pack, and to the current time when he
  // buys from it.
  int64_t lastDoneTimestamp = 0;
};

struct OffersRaw {
  std::vector<OfferPackDataRaw> activeOffers;
  std::map<std::string, OfferHistoryRaw> offerHistory;  // by full id
  std::map<std::string, std::string> triggerData;

  const OfferPackDataRaw* GetOffer(const std::string& packId, const std::string& variant) const;
  const OfferPackDataRaw* GetOffer(const std::string& fullId) const;
  const OfferHistoryRaw& historyOf(const std::string& fullId) const;  // all 0, if it was never offered
  bool WasPurchased(const std::string& fullId) const { return historyOf(fullId).purchasedAll > 0; }

  void addOffer(const OfferPackDataRaw& started);  // replaces the same pack from before
  // False: there is no such thing to buy.
  bool DoPurchased(const std::string& fullId, const std::string& offerId, int64_t now);
  // `data` tells what began an offer. If it was a look at a hero who isn't activated, `now` is remembered, because such
  // offers must not begin too often.
  void ProcessTriggerData(const std::string& data, int64_t now);
};

// The hero, currency or weapon that a special offer is about.
struct OfferVariantData {
  enum class VariantType { Hero, Currency, HeroWeapon } variantType = VariantType::Hero;
  std::string variant;
  int innerIndex = 0;       // of a currency: its index in the list in OfferPacksRow::Variant
  int rarity = -1;          // of the hero; -1: it has none
  bool isImplicit = false;  // the pack's name contains the hero's, so the server isn't told of him
  std::string sentVariant() const { return isImplicit ? "" : variant; }
};

// An offer's type, which decides how it looks. A row's id begins with its type: HeroBundle, or HeroBundle-Summer.
ENUM(OfferType, int32_t, StarterPack, StarterPackChained, NemesisPack, HeroBundle, CurrencyPack, HeroWeapon, XPDoubler,
     Simple, SkipAds, Batch)

}  // namespace QV::Meta

/*
 * Keeps the player's special offers while the game runs: it lists what can be bought, starts a
 * pack's time when it is first seen, and counts purchases. Packs begun by the server live in
 * m_RawData; they come with the player's data, with a battle's result or through addOffer. Offers
 * that never end are in no record and are built from the table whenever they are asked for. Both
 * kinds are handed out as SpecialOfferClient, and changes are announced with ShopUpdated.
 */
#include "game/shop/offers/OffersManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/content/Constants.h"
#include "framework/pictures/LinkedPictures.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/AdsManager.h"
#include "game/progression/XpPoolManager.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/PurchaseRequests.h"
#include "game/requests/ShopRequests.h"
#include "game/requests/TableRewards.h"
#include "game/shop/ShopManager.h"
#include "tools/json/json.h"

namespace QV::Meta {

COMPONENT(OffersManager)

void OffersManager::Construct(PlayerManager& playerManager) { receive(playerManager, "playerData/shop/op"); }
engine::Task<> OffersManager::InitAsync() {
  // Purchases are counted here and not in TryBuyOffer, so those made through addGoods, which
  // create the same action, are counted in the same way.
  hear<Server::BuySpecialOfferAction>([this](const auto& bought) { countPurchase(bought.slot(), bought.offerId); });
  hear<Events::BattleRewarded>([this](const Events::BattleRewarded& battle) {
    // A battle's result carries a whole OffersRaw and not a single pack, so it goes through Load
    // instead of addOffer.
    if (!battle.result.startedOffers) return;
    m_ShopManager->SetShopUnlocked();
    Load(battle.result.startedOffers.as<OffersRaw>());
    m_EventAggregator->Publish(Events::ShopUpdated{});
  });
  co_return;
}

// The offers' pictures are fetched before a window needs them.
void OffersManager::OnLoaded() {
  for (const OfferPackDataRaw& pack : m_RawData.activeOffers)
    if (const auto offer = SpecialOfferClient::of(pack, *m_LegendsManager))
      if (const auto look = offer->extraGuiData()) (void)Corvane::Core::preDownloadPicture(look->background);
}

const std::vector<OfferPacksRow>& OffersManager::table() const {
  return m_LegendsManager->tables().need<OfferPacks>().rows;
}
void OffersManager::checkTime(double last, double now, Events::ShopTimePass& passed) {
  // Each end is reported once, by the check whose span contains it: from 100 to 110, an end at 110
  // counts now and one at 100 belonged to the check before. The |= keeps what was already set in
  // `passed`.
  for (const OfferPackDataRaw& pack : m_RawData.activeOffers)
    passed.isSpecialOffer |= last < double(pack.expireTimestamp) && double(pack.expireTimestamp) <= now;
}

void OffersManager::addGoods(std::map<std::string, MakePurchase>& byProduct) {
  const auto add = [&](const std::optional<SpecialOfferClient>& offer) {
    for (int i = 0; offer && i < offer->count(); i++) {
      // Copies the ids, because the function is kept in the map after the offer it came from is
      // gone.
      const auto make = [this, id = offer->fullId(), single = offer->offerId(i)](const Server::Cost& cost) {
        return std::make_shared<Server::BuySpecialOfferAction>(*m_ShopManager, cost, id, single);
      };
      if (offer->GetCost(i).isInapp()) byProduct[offer->GetCost(i).inappId] = make;
      // The product of the former price leads to the same purchase as that of the present one. If
      // two goods share a product id, the one added last wins.
      if (const auto old = offer->GetPreviousCost(i); old && old->isInapp()) byProduct[old->inappId] = make;
    }
  };
  // Uses SpecialOfferClient::of and not offerOf, so neither the pack's end nor a weapon already
  // owned keeps it out of the map.
  for (const OfferPackDataRaw& pack : m_RawData.activeOffers) add(SpecialOfferClient::of(pack, *m_LegendsManager));
  add(GetXpDoublerOffer());
  add(GetSkipAdsOffer());
}

// ---- Offers that can be bought now

std::optional<SpecialOfferClient> OffersManager::offerOf(const OfferPackDataRaw& pack) const {
  auto offer = SpecialOfferClient::of(pack, *m_LegendsManager);
  // Only weapon offers are hidden when owned, and the first reward is taken to be the weapon.
  const bool isOwned = offer && offer->offerType() == OfferType::HeroWeapon &&
                       m_PlayerManager->data.IsRewardOwned(offer->rewards().front());
  return isOwned ? std::nullopt : offer;
}
std::vector<SpecialOfferClient> OffersManager::GetActiveSpecialOffers() const {
  std::vector<SpecialOfferClient> found;
  // An end of -1 fails the comparison with the clock, which keeps out packs that the player hasn't
  // seen. A pack valid from battle 5 appears as soon as 5 battles are played.
  for (const OfferPackDataRaw& pack : m_RawData.activeOffers)
    if (now() < double(pack.expireTimestamp) && pack.validFromBattle <= m_PlayerManager->data.totalPlayedBattles())
      if (auto offer = offerOf(pack)) found.push_back(std::move(*offer));
  // Packs that end at the same time keep their order in the record.
  std::ranges::stable_sort(found, {}, [](const SpecialOfferClient& offer) { return offer.offer().expireTimestamp; });
  return found;
}
std::vector<SpecialOfferClient> OffersManager::active(bool isMega) const {
  std::vector<SpecialOfferClient> found = GetActiveSpecialOffers();
  std::erase_if(found, [isMega](const SpecialOfferClient& offer) { return offer.isMegaOffer() != isMega; });
  return found;
}
std::optional<SpecialOfferClient> OffersManager::GetOffer(const std::string& fullId) const {
  // A recorded pack decides the answer even when offerOf returns nothing. The table is searched
  // only for ids that the record lacks; offers that never end have no variant, so their row id is
  // the full id.
  if (const OfferPackDataRaw* pack = m_RawData.GetOffer(fullId)) return offerOf(*pack);
  for (const OfferPacksRow& row : table())
    if (row.OfferId == fullId && isAlwaysOn(row)) return alwaysOn(row);
  return std::nullopt;
}

// ---- Offers that never end. The server doesn't begin them.

static std::string alwaysWord(const OfferPacksRow& row) {
  // With exceptions turned off, unreadable text gives a value that is no object, and so an empty
  // word: the row simply isn't always on.
  const auto triggers = nlohmann::json::parse(row.Triggers.text, nullptr, false);
  return triggers.is_object() && triggers.contains("always") && triggers["always"].is_string()
             ? triggers["always"].get<std::string>()
             : "";
}
bool OffersManager::isAlwaysOn(const OfferPacksRow& row) const {
  const std::string word = alwaysWord(row);
  // An offer marked "notpurchased" ends with its first sale, because DoPurchased raises
  // purchasedAll at once for a pack outside the active list.
  return word == "always" || (word == "notpurchased" && !m_RawData.WasPurchased(row.OfferId));
}
std::optional<SpecialOfferClient> OffersManager::alwaysOn(const OfferPacksRow& row) const {
  // Only the first thing of the row is sold, which fits DoPurchased: it treats a pack outside the
  // list as holding a single thing.
  const SingleOfferRow* content =
      row.Offers.empty() ? nullptr : m_LegendsManager->tables().need<SingleOffer>().GetRow(row.Offers[0]);
  if (!content) return std::nullopt;
  // Built on the spot and never put into activeOffers. That absence is how TryBuyOffer and
  // DoPurchased recognise an offer that never ends.
  return SpecialOfferClient::of(
      {.packId = row.OfferId,
       .shown = true,
       .offers = {{.offerId = content->OfferId, .rewards = Server::rewardsIn(content->Rewards.text)}}},
      *m_LegendsManager);
}
std::optional<SpecialOfferClient> OffersManager::GetXpDoublerOffer() const {
  for (const OfferPacksRow& row : table())
    if (row.OfferId == nameOf(OfferType::XPDoubler) && alwaysWord(row) == "always") return alwaysOn(row);
  return std::nullopt;
}
std::optional<SpecialOfferClient> OffersManager::GetSkipAdsOffer() const {
  // Here the type's name may stand anywhere in the id, while the XP doubler's id must match in
  // full. The first fitting row that isn't bought yet is taken.
  for (const OfferPacksRow& row : table())
    if (row.OfferId.find(nameOf(OfferType::SkipAds)) != row.OfferId.npos && alwaysWord(row) == "notpurchased" &&
        isAlwaysOn(row))
      return alwaysOn(row);
  return std::nullopt;
}
bool OffersManager::showSkipAdsOffer() const { return !m_AdsManager->skipRewardedAd() && GetSkipAdsOffer(); }
std::vector<Server::RewardDataRaw> OffersManager::rewardsOfAds() const {
  ConfigurationsModule& tables = m_LegendsManager->tables();
  std::vector<Server::RewardDataRaw> rewards = Server::rewardsIn(stringConstant(tables, "SkipAdsPurpleRewardsList"));
  // The most that the advertisements can fill: a limit of 5 with 20 each would give 100. It is
  // left out when the list of rewards is empty.
  const int xp = generalNumber(tables, "XpPoolAdLimit") * generalNumber(tables, "XpPoolAdFill");
  if (!rewards.empty()) rewards.push_back({.type = Server::RewardType::VisualBatteryRefill, .amount = xp});
  return rewards;
}

// ---- The box with offers on the main screen

std::vector<SpecialOfferClient> OffersManager::GetAllSpecialOffersToPromoOnMain() const {
  std::vector<SpecialOfferClient> all = GetActiveSpecialOffers();
  // showSkipAdsOffer has just found that the offer exists, so it can be read without another
  // check.
  if (showSkipAdsOffer()) all.push_back(*GetSkipAdsOffer());
  return all;
}
bool OffersManager::ShowOffersPromoOnMain() const {
  // IVip is an optional module: without it, the box depends on the offers alone.
  const bool canHaveVip = m_Vip && !m_Vip->haveActiveVip();
  return shopUnlocked() && (canHaveVip || !GetAllSpecialOffersToPromoOnMain().empty());
}
bool OffersManager::isAnyOfferOnSale() const {
  return std::ranges::any_of(GetActiveSpecialOffers(), &SpecialOfferClient::GetIsAnyOnSale);
}
bool OffersManager::DoesOfferRemovePostBattleAds(const SpecialOfferClient& offer, int index) const {
  return m_AdsManager->battleInterstitialAllowed() && offer.removesAds(index);
}

// ---- What happens to offers

engine::Task<bool> OffersManager::TryBuyOffer(SpecialOfferClient offer, int index) {
  // The offer passed in is a copy that may be older than the record, for instance when a dialog
  // stayed open past the pack's end. So the record is asked again: the pack must still run and
  // hold this thing unbought. An offer that isn't recorded passes only if its row is always on.
  const OfferPackDataRaw* pack = m_RawData.GetOffer(offer.fullId());
  const int place = pack && pack->isRunning(now()) ? pack->indexOf(offer.offerId(index)) : -1;
  const bool canBuy = pack ? place >= 0 && !pack->offers[size_t(place)].purchased : isAlwaysOn(offer.configRow());
  if (!canBuy) {
    engine::logError("#SHOP# offer expired");
    m_ShopManager->ShowErrorDialog();
    co_return false;
  }
  auto purchase = std::make_shared<Server::BuySpecialOfferAction>(*m_ShopManager, offer.GetCost(index), offer.fullId(),
                                                                  offer.offerId(index));
  co_return co_await m_ShopManager->buy(purchase);
}

void OffersManager::countPurchase(const std::string& fullId, const std::string& offerId) {
  m_RawData.DoPurchased(fullId, offerId, int64_t(now()));
  m_EventAggregator->Publish(Events::ShopUpdated{});
}

// From now on the offer runs for as many hours as its table says, unless it ends before.
void OffersManager::SetSpecialOfferShown(const std::string& fullId) {
  const auto pack = std::ranges::find(m_RawData.activeOffers, fullId, &OfferPackDataRaw::fullId);
  // The exchange sets the flag and returns its former value, so only the first opening goes on.
  // Later ones can't start the time again.
  if (pack == m_RawData.activeOffers.end() || std::exchange(pack->shown, true)) return;
  const auto row = std::ranges::find(table(), pack->packId, &OfferPacksRow::OfferId);
  // The cast drops the fraction of a second and the 1 makes up for it: at 1000.7 with 2 hours, the
  // end is 1000 + 1 + 7200 = 8201. A pack whose row is gone gets no hours and ends almost at once.
  const int64_t end = int64_t(now()) + 1 + (row == table().end() ? 0 : row->Duration * 3600);
  // The time can only be shortened: an end of 5000 set earlier stays, while -1 or 9000 becomes
  // 8201.
  if (pack->expireTimestamp < 0 || pack->expireTimestamp > end) pack->expireTimestamp = end;
  m_RawData.offerHistory[fullId].lastDoneTimestamp = pack->expireTimestamp;
  // Sends the end that was settled above, so that server and client count to the same moment.
  m_ServerModule->BufferAction(Server::ShopItemShownCommand::CreateForSpecialOffer(fullId, pack->expireTimestamp));
  m_EventAggregator->Publish(Events::ShopUpdated{});
}

void OffersManager::addOffer(const OfferPackDataRaw& started) {
  m_ShopManager->SetShopUnlocked();
  // The record is changed before any event goes out, so that listeners who ask for the pack by its
  // full id find it.
  m_RawData.addOffer(started);
  OnLoaded();
  m_RawData.ProcessTriggerData(started.triggerData, int64_t(now()));
  m_EventAggregator->Publish(Events::OfferStarted(started.packId, started.fullId()));
  m_EventAggregator->Publish(Events::ShopUpdated{});
}

}  // namespace QV::Meta

/*
 * Carries a purchase or claim from request to reward. The constructors fill postData for the
 * server and m_DoneEvent for the report. For some purchases giveAtOnce() shows or books the goods
 * ahead of the reply, and takeBack() undoes that. OnSuccess() in the derived classes adds the
 * rewards and updates the shop, and calls the base's, which publishes the report. complete() tells
 * the GUI that the purchase is done, and it has to come once, either ahead of the reply or after
 * it.
 */
#include "game/requests/PurchaseRequests.h"

#include "engine/core/Log.h"
#include "game/requests/RewardRecord.h"
#include "tools/json/json.h"

namespace QV::Server {

JSON_RECORD(ShopResponse)

BaseShopServerAction::BaseShopServerAction(IPurchaseServices& services, Kind kind, const Cost& price)
    : ServerActionWithRewardResponse(kind.id),
      cost(price),
      m_Services(services),
      m_Kind(std::move(kind)),
      m_slotId(m_Kind.id) {
  // m_slotId is still the request's id here. The other constructor or a derived class replaces it;
  // purchases without a slot, such as the pass BuyToWPassAction buys, keep it.
  postData.set("cost", price.json());
  // Notes the balances before giveAtOnce() or the reply can change them.
  for (Currency currency : {Currency::Gold, Currency::Bucks, Currency::Shards})
    m_DoneEvent.currencies[currency] = services.GetCurrency(currency);
}
BaseShopServerAction::BaseShopServerAction(IPurchaseServices& services, Kind kind, const Cost& price,
                                           const std::string& slot)
    : BaseShopServerAction(services, std::move(kind), price) {
  postData.set("slot", slot);
  m_slotId = slot;
}

// Adds the five purchase keys to the request. If `product` is null they are still sent, filled
// from NONE, and iapData stays unset.
void BaseShopServerAction::AddPurchaseInfo(const StoreProduct* product, const std::string& receipt) {
  static const StoreProduct NONE{"", "0", "none"};
  const StoreProduct& sold = product ? *product : NONE;
  char price[32];
  // Up to 15 significant digits with no zeros at the end: 4.99 gives "4.99", where std::to_string
  // would give "4.990000".
  std::snprintf(price, sizeof price, "%.15g", sold.price);
  if (product) {
    m_DoneEvent.iapData = *product;
    m_DoneEvent.iapData->receipt = receipt;
  }
  postData.set("purchaseReceipt", product ? receipt : "debug store").set("purchasePrice", sold.localizedPrice);
  // The pack's id is the kind's prefix and the slot: `dailyDeal-3` for slot 3 of the daily deals.
  // Special offers have an empty prefix, so their pack id goes out as it is.
  postData.set("purchaseCurrency", sold.currencyCode)
      .set("purchasePriceNum", price)
      .set("purchasePackId", m_Kind.packPrefix + m_slotId);
}

// Remembers the crate, so that takeBack() can name it if the opening fails.
void BaseShopServerAction::announce(const std::string& crate, int count) {
  m_AnnouncedCrate = crate;
  publish(LootboxOpenedEvent{.lootboxId = crate, .count = count});
}
void BaseShopServerAction::takeBack() {
  // The exchange empties the name, so a second call publishes nothing.
  if (!m_AnnouncedCrate.empty()) publish(LootboxOpeningFailed{std::exchange(m_AnnouncedCrate, "")});
}

void BaseShopServerAction::applyRewards() {
  // The flag is false for rewards from the reply; BuyCurrencyServerAction passes true for what it
  // books ahead.
  for (const RewardDataRaw& reward : rewards()) m_Services->AddReward(reward, false);
}

// Adds the rewards before it shows them, so that the GUI finds them in the player's data.
void BaseShopServerAction::revealRewards() {
  applyRewards();
  complete(rewards());
}

// Needs an action owned by a std::shared_ptr, as shared_from_this() throws otherwise; so it can't
// be called from a constructor.
void BaseShopServerAction::complete(std::vector<RewardDataRaw> shown) {
  publish(PurchaseCompletedForGui{.action = shared_from_this(), .rewards = std::move(shown)});
}

// Of the shop's sections, only the one of currencies has the key `evnt`.
JsonPart BaseShopServerAction::shopSection(bool isCurrencies) const {
  // With these arguments parse() doesn't throw: broken or empty text gives a value that is no
  // object, and the result is an empty JsonPart. For crates, any object passes, since the key is
  // tested only for currencies.
  auto section = nlohmann::json::parse(serverResult->shopData.text, nullptr, false);
  return section.is_object() && (!isCurrencies || section.contains("evnt")) ? serverResult->shopData : JsonPart{};
}

// Publishes the report, so derived classes must finish m_DoneEvent before they call this.
void BaseShopServerAction::OnSuccess() {
  m_DoneEvent.cost = cost;
  m_DoneEvent.item = m_slotId;
  m_DoneEvent.category = m_Kind.analyticType;
  // Set for daily deals, the clan shop and free rewards, whose slot doesn't tell what was in it.
  if (m_Kind.reportsRewards) m_DoneEvent.rewards = rewards();
  publish(m_DoneEvent);
  if (serverResult->removedAds) m_Services->SetNoAdsPurchased();
  if (serverResult->spend) m_Services->SaveSpend(serverResult->spend);
  if (serverResult->firstPurchaseBonus) m_Services->FirstPurchaseDone();
}

void RewardPurchase::OnSuccess() {
  revealRewards();
  BaseShopServerAction::OnSuccess();
}

// ---- The shop's own sections

BuyCrateServerAction::BuyCrateServerAction(IPurchaseServices& services, const Cost& price, const std::string& slot,
                                           int count)
    : BaseShopServerAction(services, {"purchaseCrate", "crate-", "crate"}, price, slot) {
  postData.set("count", count);
  m_DoneEvent.batchAmount = count;
}
// Asks for the row's crate before the row is booked as bought, and publishes ShopUpdated last, so
// that listeners see the row as it is after the purchase.
void BuyCrateServerAction::giveAtOnce() {
  announce(m_Services->crateOfRow(m_slotId), m_DoneEvent.batchAmount);
  complete();
  m_Services->purchaseCrateLocally(m_slotId);
  publish(ShopUpdated{});
}
void BuyCrateServerAction::OnSuccess() {
  // For other payments giveAtOnce() has called complete() already.
  if (cost.isInapp()) complete();
  applyRewards();
  m_Services->UpdateCrateData(shopSection(false));
  BaseShopServerAction::OnSuccess();
}

BuyCurrencyServerAction::BuyCurrencyServerAction(IPurchaseServices& services, const Cost& price,
                                                 const std::string& slot)
    : BaseShopServerAction(services, {"purchaseCurrency", "currency-", "currency"}, price, slot) {}
void BuyCurrencyServerAction::giveAtOnce() {
  m_Given = m_Services->CurrencyRowToReward(m_slotId);
  // Only the amount is given ahead, because takeBack() can reverse nothing but the amount.
  m_Given.subRewards.clear();
  complete({m_Given});
  m_Services->AddReward(m_Given, true);
  m_Services->purchaseCurrencyLocally(m_slotId);
  publish(ShopUpdated{});
}
// Books the negative amount: after 100 given, a reward of -100. The exchange clears m_Given, so
// the same amount isn't taken twice, and 0 is skipped.
void BuyCurrencyServerAction::takeBack() {
  m_Given.amount = -m_Given.amount;
  if (m_Given.amount != 0) m_Services->AddReward(std::exchange(m_Given, {}), true);
}
void BuyCurrencyServerAction::OnSuccess() {
  if (cost.isInapp()) revealRewards();  // if no real money was paid, giveAtOnce() has given the currency already
  m_Services->UpdateCurrencyData(shopSection(true));
  BaseShopServerAction::OnSuccess();
}

BuyDailyDealServerAction::BuyDailyDealServerAction(IPurchaseServices& services, const Cost& price, int slot)
    : BaseShopServerAction(services, {"purchaseDeal", "dailyDeal-", "dailyDeal", true}, price, std::to_string(slot)) {}
void BuyDailyDealServerAction::OnSuccess() {
  revealRewards();
  m_Services->UpdateDealData(serverResult->deals);
  BaseShopServerAction::OnSuccess();
}

BuyLegendaryPassAction::BuyLegendaryPassAction(IPurchaseServices& services, const Cost& price, bool isInitial,
                                               bool withBundle)
    : BaseShopServerAction(services, {"purchasePass", "legendaryPass-", "legendaryPass"}, price),
      withBundle(withBundle) {
  if (!isInitial && !withBundle)
    engine::logError("Legendary pass must be at least one initial purchase or bundle (or both)");
  // `base` is the pass alone, `bundle` the pass with its bundle, and `expand` the bundle for a
  // pass bought earlier. Set after the base constructor, which had put the request's id here.
  m_slotId = !isInitial ? "expand" : withBundle ? "bundle" : "base";
  postData.set("bundle", withBundle);
}
void BuyLegendaryPassAction::OnSuccess() {
  applyRewards();
  BaseShopServerAction::OnSuccess();
  // Comes last, when the rewards are added and the report is out.
  complete();
}

BuySpecialOfferAction::BuySpecialOfferAction(IPurchaseServices& services, const Cost& price, const std::string& packId,
                                             const std::string& offerId)
    : RewardPurchase(services, {"purchaseOffer", "", "specialOffer"}, price, packId), offerId(offerId) {
  postData.set("offer", offerId);
  m_DoneEvent.customParams["offer"] = offerId;
}

BuyPiggyServerAction::BuyPiggyServerAction(IPurchaseServices& services, const Cost& price, const Piggy& piggy)
    : RewardPurchase(services, {"purchasePiggy", "", "piggybank"}, price) {
  // The filled share, cut to three decimals: 250 of 300 points gives 833 / 1000.0 = 0.833. The
  // int64_t keeps the product from overflowing. A size of 0 gives 0, and -1 gives the points
  // themselves as a negative number, so 250 becomes -250.
  double progress = piggy.pointsToFill == 0    ? 0
                    : piggy.pointsToFill == -1 ? -piggy.points
                                               : int64_t(piggy.points) * 1000 / piggy.pointsToFill / 1000.0;
  char text[32];
  std::snprintf(text, sizeof text, "%.15g", progress);
  m_DoneEvent.customParams = {{"progress", text},
                              {"level", std::to_string(piggy.level)},
                              {"timeAfterCreate", std::to_string(piggy.secondsSinceStart)}};
}

BuyVipAction::BuyVipAction(IPurchaseServices& services, const Cost& price, const std::string& productId)
    : BaseShopServerAction(services, {"purchaseVip", "vip-", "vip"}, price, productId) {}
void BuyVipAction::SetSilentMode() {
  BaseShopServerAction::SetSilentMode();
  // Kept here too, because OnSuccess() asks for it before it calls complete().
  m_IsSilent = true;
}
void BuyVipAction::OnSuccess() {
  const ShopResponse& reply = *serverResult;
  engine::logInfo(std::string("#VIP# purchase sucess, with data ") + (reply.vipData ? "True" : "False") + " and " +
                  (reply.xpPool ? "True" : "False"));
  // Both parts are needed for a reported purchase. Otherwise the base's OnSuccess() isn't called,
  // so the bonus of the first purchase is handled in the other branch.
  if (reply.vipData && reply.xpPool) {
    const auto vip = nlohmann::json::parse(reply.vipData.text, nullptr, false);
    // If the reply has no such entry the value is false, and the purchase counts as paid.
    const bool isTrial = vip.value("/subs/isTrial"_json_pointer, false);  // nothing was paid yet
    if (isTrial) m_DoneEvent.iapData.reset();
    BaseShopServerAction::OnSuccess();
  } else {
    if (reply.firstPurchaseBonus) m_Services->FirstPurchaseDone();
    publish(VipChangedEvent{});
  }
  if (!m_IsSilent) complete();
}

// ---- Weapons, passes and the shops of events

PurchaseWeaponAction::PurchaseWeaponAction(IPurchaseServices& services, const Cost& price, const std::string& heroId,
                                           const std::string& weaponId)
    : BaseShopServerAction(services, {"purchaseWeapon", "weapon-", "heroweapon"}, price) {
  // The weapon serves as slot for the report and the pack's id; the request has it as `weaponId`
  // and gets no `slot`.
  m_slotId = weaponId;
  postData.set("heroId", heroId).set("weaponId", weaponId);
  m_DoneEvent.customParams["hero_id"] = heroId;
}
void PurchaseWeaponAction::OnSuccess() {
  // The hero is read back from the request, so this key must match the one set in the constructor.
  m_Services->SetWeaponPurchased(postData.get("heroId"), m_slotId);
  BaseShopServerAction::OnSuccess();
}

BuyToWPassAction::BuyToWPassAction(IPurchaseServices& services, const Cost& price)
    : BaseShopServerAction(services, {"purchaseTowPass", "towPass-", "towPass"}, price) {}
// Adds no rewards: after the report the GUI is just told that the purchase is done.
void BuyToWPassAction::OnSuccess() {
  BaseShopServerAction::OnSuccess();
  complete();
}

BuyHotwPassAction::BuyHotwPassAction(IPurchaseServices& services, const Cost& price)
    : BaseShopServerAction(services, {"purchaseHotwPass", "hotwPass-", "hotwPass"}, price) {}
void BuyHotwPassAction::OnSuccess() {
  BaseShopServerAction::OnSuccess();
  complete();
}

EventShopAction::EventShopAction(IPurchaseServices& services, Kind kind, const Cost& price, int group, int index)
    : RewardPurchase(services, std::move(kind), price), group(group), index(index) {
  // Group 2 and index 5 make "2-5" for the report and the pack's id, while the request has the two
  // numbers under separate keys.
  m_slotId = std::to_string(group) + "-" + std::to_string(index);
  postData.set("group", group).set("slot", index);
}

PurchaseClanShopAction::PurchaseClanShopAction(IPurchaseServices& services, const Cost& price, int slot)
    : RewardPurchase(services, {"purchaseClanShop", "clanShop-", "clanShop", true}, price, std::to_string(slot)) {}

// ---- What is claimed rather than bought

CalendarClaimAction::CalendarClaimAction(IPurchaseServices& services, const Cost& price, const std::string& calendarId,
                                         int tier)
    : BaseShopServerAction(services, {"claimcalendar", "calendar-", "calendar-" + calendarId}, price,
                           std::to_string(tier)) {
  // The slot is the tier, so the report tells calendars apart by the id in its category.
  postData.set("calendarid", calendarId);
}
void CalendarClaimAction::OnSuccess() {
  revealRewards();
  BaseShopServerAction::OnSuccess();
}

ClaimFreeRewardTiered::ClaimFreeRewardTiered(IPurchaseServices& services, const Cost& price, int tier)
    : BaseShopServerAction(services, {"claimfreetier", "freeReward-", "freereward", true}, price, std::to_string(tier)),
      m_Tier(tier) {
  m_DoneEvent.reportCrate = true;
}
// Claims the tier locally at once. Only a crate is shown right away, since its opening can start
// before its content is known; other rewards wait for the reply.
void ClaimFreeRewardTiered::giveAtOnce() {
  RewardDataRaw reward = m_Services->claimFreeTier(m_Tier);
  m_IsLootbox = reward.type == RewardType::Lootbox;
  if (!m_IsLootbox) return;
  announce(reward.param);
  complete();
}
void ClaimFreeRewardTiered::OnSuccess() {
  applyRewards();
  BaseShopServerAction::OnSuccess();
  // A crate was completed in giveAtOnce(), so this is for the other rewards.
  if (!m_IsLootbox) complete(rewards());
  // Puts the reward that the server gave in the place of the tier claimed locally; an empty list
  // has no first element to take.
  if (!rewards().empty()) m_Services->replaceFreeTier(m_Tier, rewards()[0]);
}

}  // namespace QV::Server

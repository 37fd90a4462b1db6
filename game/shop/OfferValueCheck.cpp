/*
 * Checks that the value promised for offers and passes, in percent, agrees with what their
 * contents cost in the shop. Prices collects what the shop sells and converts a reward to gold,
 * and gold to real money. ValueCheck first looks for products that the store doesn't know, since
 * the comparison divides by their prices, and then compares offers, the season pass and event
 * passes. What it finds is collected as texts in `mistakes`; an empty result means that nothing
 * was found.
 */
#include "game/shop/OfferValueCheck.h"

#include <cmath>
#include <set>

#include "engine/core/Content.h"
#include "framework/content/ConfigurationsModule.h"
#include "framework/content/Constants.h"
#include "framework/content/CurrencyNames.h"
#include "framework/content/tables/ShopTables.h"
#include "game/requests/TableRewards.h"
#include "tools/json/json.h"

namespace QV::Meta {
using nlohmann::json;
using Server::Cost, Server::priceIn, Server::RewardDataRaw, Server::RewardType;

namespace {
// Reads a file of content/live. Its errors are reported with the file's name.
template <class Use> void readLive(const std::string& file, Use use) try {
  // A missing file is read as empty text, which isn't valid JSON, so it too is reported by name.
  use(json::parse(engine::Content::read(engine::Content::folder("live") + "/" + file).value_or("")));
} catch (const json::exception& error) {
  // json::exception is no std::runtime_error, so without this translation checkOfferValues
  // wouldn't catch it.
  throw std::runtime_error(file + ": " + error.what());
}

// Built once from the shop's tables and live files, then only read. Prices are found by going from
// pack to pack until one costs gold.
class Prices {
 public:
  explicit Prices(ConfigurationsModule& tables) {
    for (const CrateShopRow& row : tables.need<CrateShop>().rows)
      add({.type = RewardType::Lootbox, .amount = 1, .param = row.Crate}, priceIn(row.MainCost.text));
    for (const CurrencyShopRow& row : tables.need<CurrencyShop>().rows)
      add({.type = RewardType::Currency, .amount = row.Amount, .param = row.Currency}, priceIn(row.Cost.text));
    readLive("Offers.json", [this](const json& offers) {
      for (const json& deal : offers.at("deals"))
        add(Server::rewardIn(deal.at("r").dump()), priceIn(deal.at("c").dump()));
    });
    readLive("Store.json", [this](const json& store) {
      for (const json& product : store.at("products")) m_Products.emplace_back(product.at("id"), product.at("price"));
    });
  }

  // The price in gold; 0: the shop doesn't sell it. `counted` has the currencies that were already converted on the way
  // to this price. To convert them again might never end, as two deals may sell two currencies for each other.
  double of(const RewardDataRaw& reward, std::set<std::string> counted = {}) const {
    // Gold ends the recursion. Suppose a crate costs 20 of another currency, of which 100 cost 50
    // gold. Three crates then give 50 * 20 / 100 = 10 gold for one, times 3 = 30.
    if (reward.type == RewardType::Currency && reward.param == "Gold") return reward.amount;
    // The wanted currency counts as converted from here on, so packs that are paid with it are
    // passed over further down. With each currency converted the set grows, and so the recursion
    // ends.
    if (reward.type == RewardType::Currency) counted.insert(reward.param);
    const Ware* pack = packFor(reward, counted);
    // Things sold only for real money have no price in gold and add nothing to a value.
    if (!pack || !pack->cost.isForWallet()) return 0;
    const RewardDataRaw price{.type = RewardType::Currency,
                              .amount = pack->cost.amount,
                              .param = std::string(Server::nameOf(pack->cost.currency))};
    return of(price, std::move(counted)) * reward.amount / pack->thing.amount;
  }
  double inMoney(double gold) const {
    // The gold is cut to a whole number only to choose the pack; the price is computed from the
    // exact amount. If 1000 gold cost 10, then 1200 gold at that rate come to 12.
    const Ware* pack = packFor({.type = RewardType::Currency, .amount = int(gold), .param = "Gold"}, {});
    return pack ? gold * ofProduct(pack->cost.inappId) / pack->thing.amount : 0;
  }
  double ofProduct(const std::string& id) const {
    // The star is cut off but its dot stays, and the id gets a dot too. So "offer.hero.*" matches
    // "offer.hero.a" and "offer.hero" but not "offer.heroes". The first match counts, so the order
    // in Store.json matters.
    for (const auto& [known, price] : m_Products)  // "offer.hero.*" stands for the products of all heroes
      if (known.ends_with(".*") ? (id + ".").starts_with(known.substr(0, known.size() - 1)) : known == id) return price;
    return 0;
  }

 private:
  struct Ware {
    RewardDataRaw thing;
    Cost cost;
  };
  void add(const RewardDataRaw& thing, const Cost& cost) {
    // Something given away or paid with an advertisement has no price to compare with, and as the
    // chosen pack it would make the thing look worthless.
    if (!cost.isFree() && !cost.isAd()) m_Wares.push_back({thing, cost});
  }
  // The largest pack that isn't larger than what is wanted, else the smallest.
  const Ware* packFor(const RewardDataRaw& wanted, const std::set<std::string>& notFor) const {
    const Ware* best = nullptr;
    for (const Ware& ware : m_Wares) {
      if (ware.thing.type != wanted.type || ware.thing.param != wanted.param) continue;
      if (notFor.contains(std::string(Server::nameOf(ware.cost.currency)))) continue;
      const int size = ware.thing.amount, known = best ? best->thing.amount : 0;
      // While the best pack so far is too large, a smaller one is better; once it fits, only a
      // larger one that still fits is. For 500 wanted and packs of 1000, 100, 400 and 600, the
      // choice goes from 1000 to 100 to 400 and stays there. Of equal packs the first is kept.
      const bool isBetter = known > wanted.amount ? size < known : size <= wanted.amount && size > known;
      if (!best || isBetter) best = &ware;
    }
    return best;
  }

  std::vector<Ware> m_Wares;
  std::vector<std::pair<std::string, double>> m_Products;  // with their prices
};

class ValueCheck {
 public:
  explicit ValueCheck(ConfigurationsModule& tables) : m_Tables(tables), m_Prices(tables) {}
  void checkProducts();
  void checkOffers();
  void checkSeasonPass(const json& season);
  void checkEventPasses(const json& events);
  std::vector<std::string> mistakes;

 private:
  void checkProduct(const std::string& id, const std::string& place) {
    // This relies on ofProduct returning 0 for an unknown product.
    if (m_Prices.ofProduct(id) == 0) mistakes.push_back(place + ": Store.json doesn't sell " + id);
  }
  void checkProducts(const json& part, const std::string& place);
  void check(const std::string& what, const std::vector<RewardDataRaw>& rewards, const Cost& cost, int promised);

  ConfigurationsModule& m_Tables;
  Prices m_Prices;
};

void ValueCheck::check(const std::string& what, const std::vector<RewardDataRaw>& rewards, const Cost& cost,
                       int promised) {
  constexpr double ROUNDED = 0.06;  // the part of the true value by which a promise may differ
  // An offer without a promise has nothing to check.
  if (promised == 0) return;
  double gold = 0;
  for (const RewardDataRaw& reward : rewards) gold += m_Prices.of(reward);
  // In percent of the price. Contents worth 1000 gold for 250 gold give 400; a promise of 420 is
  // within the 24 allowed, one of 430 is reported. For real money both sides are in the store's
  // currency: contents worth 12 in a product at 4 give 300.
  const double worth =
      100 * (cost.isInapp() ? m_Prices.inMoney(gold) / m_Prices.ofProduct(cost.inappId) : gold / cost.amount);
  if (std::abs(promised - worth) > worth * ROUNDED)
    mistakes.push_back(what + " promises " + std::to_string(promised) +
                       " % value, but what the shop sells of it costs " + std::to_string(std::lround(worth)) +
                       " % of its price");
}

// Finds prices in real money whose product the store doesn't know: players would never see them.
void ValueCheck::checkProducts(const json& part, const std::string& place) {
  // Ends the recursion at plain values, and also at cells that couldn't be parsed.
  if (!part.is_structured()) return;
  // The key "d" names a product only inside a price in real money, so elsewhere it is ignored.
  const bool isCost = part.is_object() && part.value("c", json()) == int(Server::Currency::RealMoney);
  for (const auto& [key, inner] : part.items())
    if (!inner.is_string()) checkProducts(inner, place);
    else if (key == "iap" || key.ends_with("IapId") || (key == "d" && isCost)) checkProduct(inner, place);
}
void ValueCheck::checkProducts() {
  for (const char* file : {"Events.json", "Offers.json", "Season.json"})
    readLive(file, [&](const json& content) { checkProducts(content, file); });
  // Tables hold JSON inside their cells, so the cells that look like it are parsed and searched
  // too. Parsing throws nothing here: a cell that only begins like JSON is passed over.
  for (const std::string& file : engine::Content::all("Configurations/", ".json")) {
    std::string error;
    for (const auto& row : readSheet(file, error).value_or(Sheet()))
      for (const std::string& cell : row)
        if (cell.starts_with('{') || cell.starts_with('['))
          checkProducts(json::parse(cell, nullptr, false), file + ": " + row[0]);
  }
  // These products stand in the constants as plain text, which the search through the cells
  // doesn't notice.
  for (const char* name : {"VipSubscriptionMonth", "VipSubscriptionWeek"})
    checkProduct(stringConstant(m_Tables, name), std::string("StringConstants.json: ") + name);
}

void ValueCheck::checkOffers() {
  // The rewards are a parameter because a row can be checked with all of them or with a single
  // one. A sale has its own price and its own promise, so it is a second check of the same
  // rewards.
  const auto checkRow = [&](const SingleOfferRow& row, const std::vector<RewardDataRaw>& rewards) {
    check("SingleOffer.json: " + row.OfferId, rewards, priceIn(row.Cost.text), row.Value);
    if (row.SaleTriggered > 0)
      check("SingleOffer.json: " + row.OfferId + " on sale", rewards, priceIn(row.SaleCost.text), row.SaleValue);
  };
  for (const OfferPacksRow& pack : m_Tables.need<OfferPacks>().rows)
    for (const std::string& id : pack.Offers) {
      const SingleOfferRow* row = m_Tables.need<SingleOffer>().GetRow(id);
      // A pack may name an offer that has no row; it is skipped here.
      if (!row) continue;
      const std::vector<RewardDataRaw> rewards = Server::rewardsIn(row->Rewards.text);
      if (!pack.Variant.starts_with("currency")) checkRow(*row, rewards);
      else
        for (const RewardDataRaw& one : rewards) checkRow(*row, {one});  // a player is offered only one of the rewards
    }
}

// All rewards that the tiers hold in these columns. Column "l", for example, is for players who bought the pass.
std::vector<RewardDataRaw> rewardsIn(const json& tiers, std::initializer_list<const char*> columns) {
  std::vector<RewardDataRaw> rewards;
  // A tier needn't have every column; those it lacks add nothing.
  for (const json& tier : tiers)
    for (const char* column : columns)
      if (tier.contains(column)) rewards.push_back(Server::rewardIn(tier[column].dump()));
  return rewards;
}
// The amount stays 0 because the check takes the price from the store, by the product's id.
Cost costOf(const json& product) { return {Server::Currency::RealMoney, 0, product}; }

void ValueCheck::checkSeasonPass(const json& season) {
  const json &pass = season.at("passIaps"), &tiers = season.at("pass");
  // Tiers that come with a purchase are valued at the gold that it costs to unlock them: 10 tiers
  // at 100 gold each count as 1000 gold.
  const RewardDataRaw bundledTiers{
      .type = RewardType::Currency,
      .amount = int(pass.at("bundledTiers")) * generalNumber(m_Tables, "SeasonPassUnlockGold"),
      .param = "Gold"};
  // The three products overlap: the pass alone brings column "l", the tiers alone "p" and the
  // bundled tiers, and the full pass all of these. Each has its own promise and its own product.
  auto full = rewardsIn(tiers, {"l", "p"}), bundle = rewardsIn(tiers, {"p"});
  full.push_back(bundledTiers);
  bundle.push_back(bundledTiers);
  check("Season.json: the pass", rewardsIn(tiers, {"l"}), costOf(pass.at("baseIapId")), pass.at("value"));
  check("Season.json: the pass with tiers", full, costOf(pass.at("fullIapId")), pass.at("valueFull"));
  check("Season.json: the pass's tiers", bundle, costOf(pass.at("onlyBundleIapId")), pass.at("valueBundle"));
}

// Events without a product sell no pass and are skipped. Those with one must have tiers and a
// promised value, as a missing key ends the whole check with an error.
void ValueCheck::checkEventPasses(const json& events) {
  for (const auto& [name, event] : events.items())
    if (event.contains("iap"))
      check("Events.json: the pass of " + name, rewardsIn(event.at("t"), {"l"}), costOf(event["iap"]),
            event.at("passVal"));
}
}  // namespace

std::vector<std::string> checkOfferValues(ConfigurationsModule& tables) try {
  ValueCheck all(tables);
  all.checkProducts();
  // A member isn't moved by a plain return, hence the std::move.
  if (!all.mistakes.empty()) return std::move(all.mistakes);  // the checks below need the products' prices
  all.checkOffers();
  readLive("Season.json", [&](const json& season) { all.checkSeasonPass(season); });
  readLive("Events.json", [&](const json& events) { all.checkEventPasses(events); });
  return std::move(all.mistakes);
} catch (const std::runtime_error& error) {
  // An error ends the check, and its text is then the only entry: mistakes found before it are not
  // returned.
  return {error.what()};
}

}  // namespace QV::Meta

#include "game/shop/OfferValueCheck.h"

#include <cmath>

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
json live(const std::string& name) {
  return json::parse(engine::Content::read("content/live/" + name + ".json").value());
}

class Prices {
 public:
  explicit Prices(ConfigurationsModule& tables) : m_Products(live("Store").at("products")) {
    for (const CrateShopRow& row : tables.need<CrateShop>().rows)
      add({.type = RewardType::Lootbox, .amount = 1, .param = row.Crate}, priceIn(row.MainCost.text));
    for (const CurrencyShopRow& row : tables.need<CurrencyShop>().rows)
      add({.type = RewardType::Currency, .amount = row.Amount, .param = row.Currency}, priceIn(row.Cost.text));
    const json offers = live("Offers");
    for (const json& deal : offers.at("deals"))
      add(Server::rewardIn(deal.at("r").dump()), priceIn(deal.at("c").dump()));
  }

  // In gold; 0: the shop doesn't sell it.
  double of(const RewardDataRaw& reward) const {
    if (reward.type == RewardType::Currency && reward.param == "Gold") return reward.amount;
    const Ware* pack = packFor(reward);
    if (!pack || !pack->cost.isForWallet()) return 0;
    const RewardDataRaw price{.type = RewardType::Currency,
                              .amount = pack->cost.amount,
                              .param = std::string(Server::nameOf(pack->cost.currency))};
    return of(price) * reward.amount / pack->thing.amount;
  }
  double inMoney(double gold) const {
    const Ware* pack = packFor({.type = RewardType::Currency, .amount = int(gold), .param = "Gold"});
    return pack ? gold * ofProduct(pack->cost.inappId) / pack->thing.amount : 0;
  }
  double ofProduct(const std::string& id) const {
    for (const json& product : m_Products) {
      const std::string known = product["id"];  // "offer.hero.*" is that of each hero
      if (known.ends_with(".*") ? (id + ".").starts_with(known.substr(0, known.size() - 1)) : known == id)
        return product["price"];
    }
    return 0;
  }

 private:
  struct Ware {
    RewardDataRaw thing;
    Cost cost;
  };
  void add(const RewardDataRaw& thing, const Cost& cost) {
    if (!cost.isFree() && !cost.isAd()) m_Wares.push_back({thing, cost});
  }
  // The largest one that isn't larger than what is wanted, else the smallest.
  const Ware* packFor(const RewardDataRaw& wanted) const {
    const Ware* best = nullptr;
    for (const Ware& ware : m_Wares) {
      if (ware.thing.type != wanted.type || ware.thing.param != wanted.param) continue;
      const int size = ware.thing.amount, known = best ? best->thing.amount : 0;
      const bool isBetter = known > wanted.amount ? size < known : size <= wanted.amount && size > known;
      if (!best || isBetter) best = &ware;
    }
    return best;
  }

  std::vector<Ware> m_Wares;
  json m_Products;
};

class ValueCheck {
 public:
  explicit ValueCheck(ConfigurationsModule& tables) : m_Tables(tables), m_Prices(tables) {}
  void checkOffers();
  void checkPasses();
  std::vector<std::string> mistakes;

 private:
  void check(const std::string& what, const std::vector<RewardDataRaw>& rewards, const Cost& cost, int promised);

  ConfigurationsModule& m_Tables;
  Prices m_Prices;
};

void ValueCheck::check(const std::string& what, const std::vector<RewardDataRaw>& rewards, const Cost& cost,
                       int promised) {
  constexpr double ROUNDED = 0.06;  // so much of it a promise may leave out, or add
  if (promised == 0) return;
  double gold = 0;
  for (const RewardDataRaw& reward : rewards) gold += m_Prices.of(reward);
  const double worth =
      100 * (cost.isInapp() ? m_Prices.inMoney(gold) / m_Prices.ofProduct(cost.inappId) : gold / cost.amount);
  if (std::abs(promised - worth) > worth * ROUNDED)
    mistakes.push_back(what + " promises " + std::to_string(promised) +
                       " % value, but what the shop sells of it costs " + std::to_string(std::lround(worth)) +
                       " % of its price");
}

void ValueCheck::checkOffers() {
  const auto checkRow = [&](const SingleOfferRow& row, const std::vector<RewardDataRaw>& rewards) {
    check("SingleOffer.json: " + row.OfferId, rewards, priceIn(row.Cost.text), row.Value);
    if (row.SaleTriggered > 0)
      check("SingleOffer.json: " + row.OfferId + " on sale", rewards, priceIn(row.SaleCost.text), row.SaleValue);
  };
  for (const OfferPacksRow& pack : m_Tables.need<OfferPacks>().rows)
    for (const std::string& id : pack.Offers) {
      const SingleOfferRow* row = m_Tables.need<SingleOffer>().GetRow(id);
      if (!row) continue;
      const std::vector<RewardDataRaw> rewards = Server::rewardsIn(row->Rewards.text);
      if (!pack.Variant.starts_with("currency")) checkRow(*row, rewards);
      else
        for (const RewardDataRaw& one : rewards) checkRow(*row, {one});  // he is offered the one that he lacks
    }
}

// What a pass adds to the tiers that everybody has, in columns such as "l".
void ValueCheck::checkPasses() {
  const auto rewardsIn = [](const json& tiers, std::initializer_list<const char*> columns) {
    std::vector<RewardDataRaw> rewards;
    for (const json& tier : tiers)
      for (const char* column : columns)
        if (tier.contains(column)) rewards.push_back(Server::rewardIn(tier[column].dump()));
    return rewards;
  };
  const auto costOf = [](const json& product) { return Cost{Server::Currency::RealMoney, 0, product}; };

  const json events = live("Events"), season = live("Season"), &pass = season.at("passIaps"),
             &tiers = season.at("pass");
  const RewardDataRaw bundledTiers{
      .type = RewardType::Currency,
      .amount = int(pass.at("bundledTiers")) * generalNumber(m_Tables, "SeasonPassUnlockGold"),
      .param = "Gold"};
  auto full = rewardsIn(tiers, {"l", "p"}), bundle = rewardsIn(tiers, {"p"});
  full.push_back(bundledTiers);
  bundle.push_back(bundledTiers);
  check("Season.json: the pass", rewardsIn(tiers, {"l"}), costOf(pass.at("baseIapId")), pass.at("value"));
  check("Season.json: the pass with tiers", full, costOf(pass.at("fullIapId")), pass.at("valueFull"));
  check("Season.json: the pass's tiers", bundle, costOf(pass.at("onlyBundleIapId")), pass.at("valueBundle"));
  for (const auto& [name, event] : events.items())
    if (event.contains("iap"))
      check("Events.json: the pass of " + name, rewardsIn(event.at("t"), {"l"}), costOf(event["iap"]),
            event["passVal"]);
}
}  // namespace

std::vector<std::string> checkOfferValues(ConfigurationsModule& tables) {
  ValueCheck all(tables);
  all.checkOffers();
  all.checkPasses();
  return std::move(all.mistakes);
}

}  // namespace QV::Meta

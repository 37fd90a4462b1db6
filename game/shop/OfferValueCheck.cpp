#include "game/shop/OfferValueCheck.h"

#include <cmath>
#include <nlohmann/json.hpp>

#include "framework/content/ConfigurationsModule.h"
#include "framework/content/tables/ShopTables.h"
#include "game/requests/TableRewards.h"

namespace QV::Meta {
using Server::Cost, Server::priceIn, Server::RewardDataRaw, Server::RewardType;

namespace {
class Prices {
 public:
  Prices(ConfigurationsModule& tables, const std::string& store)
      : m_Tables(tables), m_Products(nlohmann::json::parse(store).at("products")) {}

  // In gold; none: the shop doesn't sell it.
  std::optional<double> of(const RewardDataRaw& reward) const {
    if (reward.type == RewardType::Currency)
      return reward.param == "Gold" ? reward.amount : reward.amount * rateOf(reward.param, reward.amount);
    if (reward.type != RewardType::Lootbox) return std::nullopt;
    for (const CrateShopRow& row : m_Tables.Need<CrateShop>().rows)
      if (const Cost cost = priceIn(row.MainCost.text); row.Crate == reward.param && cost.isForWallet())
        return double(reward.amount) * cost.amount;
    return std::nullopt;
  }
  double inMoney(double gold) const { return gold * rateOf("Gold", gold); }
  double ofProduct(const std::string& id) const {
    for (const nlohmann::json& product : m_Products) {
      const std::string known = product["id"];  // "offer.hero.*" is that of each hero
      if (known.ends_with(".*") ? (id + ".").starts_with(known.substr(0, known.size() - 1)) : known == id)
        return product["price"];
    }
    return 0;
  }

 private:
  // What one of it costs in the largest pack that isn't larger than what is wanted, else in the smallest: gold in
  // money, all else in gold.
  double rateOf(const std::string& currency, double wanted) const {
    double rate = 0, size = 0;
    for (const CurrencyShopRow& row : m_Tables.Need<CurrencyShop>().rows) {
      const Cost cost = priceIn(row.Cost.text);
      const bool isBetter =
          size == 0 || (row.Amount <= wanted && row.Amount > size) || (size > wanted && row.Amount < size);
      if (row.Currency != currency || cost.isAd() || !isBetter) continue;
      size = row.Amount;
      rate = (cost.isInapp() ? ofProduct(cost.inappId) : cost.amount) / size;
    }
    return rate;
  }

  ConfigurationsModule& m_Tables;
  nlohmann::json m_Products;
};

// What is wrong with one promise; empty: it holds.
std::string mistakeIn(const Prices& prices, const std::vector<RewardDataRaw>& rewards, const Cost& cost, int promised) {
  constexpr double ROUNDED = 0.06;  // so much of it a promise may leave out, or add
  double gold = 0;
  bool areAllSold = true;
  for (const RewardDataRaw& reward : rewards) {
    const std::optional<double> price = prices.of(reward);
    gold += price.value_or(0);
    areAllSold &= price.has_value();
  }
  const double worth =
      100 * (cost.isInapp() ? prices.inMoney(gold) / prices.ofProduct(cost.inappId) : gold / cost.amount);
  const bool isTooMuch = areAllSold && promised > worth * (1 + ROUNDED), isTooLittle = promised < worth * (1 - ROUNDED);
  return isTooMuch || isTooLittle ? "promises " + std::to_string(promised) + " % value, but holds " +
                                        std::to_string(std::lround(worth)) + " % of its price"
                                  : "";
}
}  // namespace

std::vector<std::string> checkOfferValues(ConfigurationsModule& tables, const std::string& store) {
  const Prices prices(tables, store);
  std::vector<std::string> mistakes;
  const auto check = [&](const SingleOfferRow& row, const std::vector<RewardDataRaw>& rewards) {
    std::string usual = mistakeIn(prices, rewards, priceIn(row.Cost.text), row.Value), onSale;
    if (row.SaleTriggered > 0) onSale = mistakeIn(prices, rewards, priceIn(row.SaleCost.text), row.SaleValue);
    if (!usual.empty()) mistakes.push_back("SingleOffer.json: " + row.OfferId + " " + usual);
    if (!onSale.empty()) mistakes.push_back("SingleOffer.json: " + row.OfferId + " on sale " + onSale);
  };
  for (const OfferPacksRow& pack : tables.Need<OfferPacks>().rows)
    for (const std::string& id : pack.Offers) {
      const SingleOfferRow* row = tables.Need<SingleOffer>().GetRow(id);
      if (!row) continue;
      const std::vector<RewardDataRaw> rewards = Server::rewardsIn(row->Rewards.text);
      if (!pack.Variant.starts_with("currency")) check(*row, rewards);
      else
        for (const RewardDataRaw& one : rewards) check(*row, {one});  // he is offered the one that he lacks
    }
  return mistakes;
}

}  // namespace QV::Meta

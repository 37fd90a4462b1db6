// Special offers: packs of single offers, each bought once.
#include "framework/content/tables/ShopTables.h"
#include "outside/gameserver/Granting.h"

static json& activeOffer(Call& call, const std::string& fullId) {
  for (json& pack : call.player["shop"]["op"]["o"])
    if (textAt(pack, "/pId") + textAt(pack, "/eId") == fullId) return pack;
  throw Refusal{NOT_VALID, "the offer isn't open: " + fullId};
}

static void triggerOffer(Call& call) {
  const OfferPacksRow* row = designTables().Need<OfferPacks>().GetRow(call.form("offerId"));
  const std::string &variant = call.form("variantId"), fullId = call.form("offerId") + variant;
  json& offers = call.player["shop"]["op"];
  json& history = offers["h"][fullId];
  bool isOnlyOnce = row && numberAt(json::parse(row->Restrictions.text, nullptr, false), "lifetime") == 1;
  if (!row || (isOnlyOnce && numberAt(history, "o") > 0)) throw Refusal{4207, "nothing to offer"};
  for (const json& pack : offers["o"])
    if (textAt(pack, "/pId") + textAt(pack, "/eId") == fullId) throw Refusal{4207, "it is offered already"};
  json contents = json::array();
  for (const std::string& id : row->Offers) {
    json rewards = json::parse(rowOf<SingleOffer>("SingleOffer", id).Rewards.text);
    for (json& one : rewards) {
      if (one.value("param", "") == "Variant") one["param"] = variant;
      one = certain(call.player, one);
    }
    contents.push_back({{"id", id}, {"r", rewards}, {"p", false}, {"tlp", numberAt(history, "o")}});
  }
  add(history["o"], 1);
  offers["o"].push_back({{"e", -1},
                         {"pId", row->OfferId},
                         {"eId", variant},
                         {"s", false},
                         {"o", contents},
                         {"bat", 0},
                         {"tcd", call.form("triggerData")}});
  call.reply["offer"] = offers["o"].back();
}

static void purchaseOffer(Call& call) {
  const std::string &fullId = call.form("slot"), &id = call.form("offer");
  json& pack = activeOffer(call, fullId);
  if (numberAt(pack, "e") > 0 && numberAt(pack, "e") < call.now) throw Refusal{NOT_VALID, "the offer has ended"};
  const SingleOfferRow& row = rowOf<SingleOffer>("SingleOffer", id);
  int64_t left = 0;
  bool isBought = false;
  for (json& offer : pack["o"]) {
    if (offer["id"] == id && offer["p"] == false) {
      bool isOnSale = row.SaleTriggered > 0 && offer["tlp"] >= row.SaleTriggered && row.SaleCost.text != "{}";
      payPrice(call, json::parse(isOnSale ? row.SaleCost.text : row.Cost.text));
      grantAll(call, offer["r"]);
      offer["p"] = isBought = true;
    }
    left += offer["p"] == false;
  }
  if (!isBought) throw Refusal{NOT_VALID, "nothing to buy: " + id};
  json& offers = call.player["shop"]["op"];
  json& history = offers["h"][fullId];
  add(history["p"], 1);
  history["t"] = call.now;
  if (row.RemoveAds)
    call.reply["removedAds"] = call.player["adsData"]["battleInterstitialData"]["denyByPurchase"] = true;
  if (left > 0) return;
  add(history["pa"], 1);
  offers["o"].erase(offers["o"].begin() + (&pack - &offers["o"][0]));
}

static const Answers ANSWERS{
    {"triggerOffer", triggerOffer},
    {"purchaseOffer", purchaseOffer},
    {"offerShown",
     [](Call& call) {
       json& pack = activeOffer(call, call.form("offerId"));
       pack["s"] = true;
       pack["e"] = call.number("expire");
     }},
};

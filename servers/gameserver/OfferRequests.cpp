// Special offers come in packs, whose offers the player buys one by one. Packs are stored in the client's format
// (OfferRecords.h).
#include "framework/content/tables/CosmeticTables.h"
#include "framework/content/tables/ShopTables.h"
#include "servers/gameserver/Granting.h"

static std::string idOf(const json& pack) { return textAt(pack, "/pId") + textAt(pack, "/eId"); }
static json::iterator find(json& packs, const std::string& fullId) {
  return std::ranges::find_if(packs, [&](const json& pack) { return idOf(pack) == fullId; });
}
static const OfferPacksRow* rowNamed(const std::string& id) { return designTables().need<OfferPacks>().GetRow(id); }
static bool hasEnded(const json& pack, int64_t now) { return numberAt(pack, "e") > 0 && numberAt(pack, "e") < now; }

// How often each thing of a pack was offered since the player last bought it. After a certain number of times, its
// price is reduced.
static json& startsOf(Call& call, const std::string& fullId) { return call.player["server"]["offerStarts"][fullId]; }

// If a pack exists once for each currency, its Variant begins with this word: currency["Gold", "Bucks"].
constexpr std::string_view CURRENCIES = "currency";

// A skin that the player has already is exchanged for another skin of the same hero.
static json lackedBy(const json& player, json reward) {
  if (numberAt(reward, "type") != int64_t(RewardType::HeroSkin) || numberAt(reward, "amount") == 0) return reward;
  const std::string hero = reward["param"];
  for (int64_t skin = 1; owns(player, reward); skin++) {
    if (!designTables().need<Skins>().GetRow(hero + "." + std::to_string(skin)))
      throw Refusal{TOO_LATE, "the player has all skins of " + hero};
    reward["amount"] = skin;
  }
  return reward;
}

static json contentsFor(Call& call, const OfferPacksRow& row, const std::string& variant) {
  json contents = json::array(), &starts = startsOf(call, row.OfferId + variant);
  for (const std::string& id : row.Offers) {
    const SingleOfferRow* offer = designTables().need<SingleOffer>().GetRow(id);
    if (!offer) {  // a mistake in the table: refused as TOO_LATE, for which clients show no error
      std::fprintf(stderr, "game server: OfferPacks.json, %s: there is no offer %s\n", row.OfferId.c_str(), id.c_str());
      throw Refusal{TOO_LATE, "nothing to offer"};
    }
    json rewards = json::parse(offer->Rewards.text);
    // The table has a reward for each currency: the one in this variant's currency stays.
    if (row.Variant.starts_with(CURRENCIES))
      std::erase_if(rewards.get_ref<json::array_t&>(), [&](const json& one) { return one["param"] != variant; });
    for (json& one : rewards) {
      if (one.value("param", "") == "Variant") one["param"] = variant;
      one = lackedBy(call.player, certain(call.player, one));
    }
    add(starts[id], 1);
    contents.push_back({{"id", id}, {"r", rewards}, {"p", false}, {"tlp", starts[id]}});
  }
  return contents;
}

// Whether the pack comes in this variant: for a hero, his weapon, or a currency. Most packs are the same for all.
static bool hasVariant(const OfferPacksRow& row, const std::string& variant) {
  if (row.Variant.starts_with(CURRENCIES)) return has(json::parse(row.Variant.substr(CURRENCIES.size())), variant);
  if (row.Variant == "hero") return heroTable().GetRow(variant);
  if (row.Variant != "heroWeapon") return variant.empty();
  const size_t dash = std::min(variant.find('-'), variant.size());
  const HeroesRow* hero = heroTable().GetRow(variant.substr(0, dash));
  return hero && std::ranges::count(hero->OfferWeapons, variant.substr(std::min(dash + 1, variant.size())));
}

static void triggerOffer(Call& call) {
  const OfferPacksRow* row = rowNamed(call.form("offerId"));
  const std::string &variant = call.form("variantId"), fullId = call.form("offerId") + variant;
  json &shop = call.player["shop"], &packs = shop["op"]["o"], &history = shop["op"]["h"];
  const json restrictions = row ? json::parse(row->Restrictions.text, nullptr, false) : json();
  const int64_t offered = history.contains(fullId) ? numberAt(history[fullId], "o") : 0;
  const bool isLast = restrictions.contains("lifetime") && offered >= numberAt(restrictions, "lifetime");
  if (!row || isLast || !hasVariant(*row, variant)) throw Refusal{TOO_LATE, "nothing to offer"};

  const auto former = find(packs, fullId);
  if (former != packs.end() && !hasEnded(*former, call.now)) throw Refusal{TOO_LATE, "it is offered already"};
  if (former != packs.end()) packs.erase(former);
  // The first offer begins the hours in which the first purchase brings a bonus.
  if (history.empty() && numberAt(shop, "fpr") == 0)
    shop["fpr"] = call.now + 3600 * generalNumber("FirstPurchaseRewardDuration");
  add(history[fullId]["o"], 1);
  packs.push_back({{"e", -1},
                   {"pId", row->OfferId},
                   {"eId", variant},
                   {"s", false},
                   {"o", contentsFor(call, *row, variant)},
                   {"bat", 0},
                   {"tcd", call.form("triggerData")}});
  if (call.form("triggerData") == "notActiveShown") shop["op"]["td"]["notActiveShown"] = std::to_string(call.now);
  call.reply["offer"] = packs.back();
}

// ---- Buying

// The store has a product for each hero or currency: offer.hero.sarah.
static json priceFor(const json& price, std::string variant) {
  if (variant.empty() || !price.contains("d")) return price;
  for (char& letter : variant) letter = letter == '-' ? '.' : char(std::tolower(letter));
  json own = price;
  own["d"] = textAt(price, "/d") + "." + variant;
  return own;
}

static void takeOffer(Call& call, const SingleOfferRow& row, const json& pack, const json& offer) {
  const auto priceIn = [&](const Json& cell) { return priceFor(json::parse(cell.text), textAt(pack, "/eId")); };
  const json usual = priceIn(row.Cost), asked = json::parse(call.form("cost"), nullptr, false);
  const bool isOnSale =
      row.SaleTriggered > 0 && numberAt(offer, "tlp") >= row.SaleTriggered && row.SaleCost.text != "{}";
  // Whether he paid the usual price in the store, before the offer was reduced.
  const bool wasPaidBefore = usual.contains("d") && usual["d"] == textAt(asked, "/d");
  if (!usual.contains("d") && offer["r"].size() == 1) requireUse(call, offer["r"][0]);
  payPrice(call, isOnSale && !wasPaidBefore ? priceIn(row.SaleCost) : usual);
  for (const json& reward : offer["r"]) grantSold(call, reward);
  if (row.RemoveAds)
    call.reply["removedAds"] = call.player["adsData"]["battleInterstitialData"]["denyByPurchase"] = true;
}

// Some packs are on offer at any time, or until they are bought; the player's list of offers doesn't have them.
static void purchaseAlwaysOn(Call& call, const std::string& id) {
  const OfferPacksRow* row = rowNamed(id);
  const json triggers = row ? json::parse(row->Triggers.text, nullptr, false) : json();
  const std::string word = triggers.is_object() ? triggers.value("always", "") : "";
  json& history = call.player["shop"]["op"]["h"];
  const bool isBought = history.contains(id) && numberAt(history[id], "pa") > 0;
  if ((word != "always" && word != "notpurchased") || (word == "notpurchased" && isBought) ||
      call.form("offer") != row->Offers.at(0))
    throw Refusal{TOO_LATE, "the offer isn't open: " + id};
  const SingleOfferRow& content = rowOf<SingleOffer>("SingleOffer", row->Offers[0]);
  takeOffer(call, content, json::object(), {{"r", json::parse(content.Rewards.text)}});
  add(history[id]["p"], 1);
  add(history[id]["pa"], 1);
  history[id]["t"] = call.now;
}

static void purchaseOffer(Call& call) {
  const std::string &fullId = call.form("slot"), &id = call.form("offer");
  json& packs = call.player["shop"]["op"]["o"];
  const auto pack = find(packs, fullId);
  if (pack == packs.end()) return purchaseAlwaysOn(call, fullId);
  const SingleOfferRow& row = rowOf<SingleOffer>("SingleOffer", id);
  const bool isPaid = paidAt(call) > 0;  // a paid offer is his, however late the store or his client tells of it
  if (!isPaid && hasEnded(*pack, call.now)) throw Refusal{TOO_LATE, "the offer has ended"};

  json& all = (*pack)["o"];
  const auto isBought = [](const json& offer) { return offer["p"] == true; };
  const auto offer = std::ranges::find_if(all, [&](const json& one) { return one["id"] == id && !isBought(one); });
  if (offer == all.end()) throw Refusal{TOO_LATE, "nothing to buy: " + id};
  takeOffer(call, row, *pack, *offer);

  json& history = call.player["shop"]["op"]["h"][fullId];
  add(history["p"], std::ranges::none_of(all, isBought));
  history["t"] = call.now;
  (*offer)["p"] = true;
  startsOf(call, fullId)[id] = 0;
  if (!std::ranges::all_of(all, isBought)) return;
  add(history["pa"], 1);
  packs.erase(pack);
}

// The player has seen the offer: its time begins now, and only once.
static void offerShown(Call& call) {
  constexpr int64_t CLOCKS_DIFFER = 60;  // seconds
  json& packs = call.player["shop"]["op"]["o"];
  const auto pack = find(packs, call.form("offerId"));
  if (pack == packs.end() || (*pack)["s"] == true) return;
  const OfferPacksRow* row = rowNamed(textAt(*pack, "/pId"));
  const int64_t last = call.now + (row ? row->Duration * 3600 : 0) + CLOCKS_DIFFER;
  (*pack)["s"] = true;
  (*pack)["e"] = call.player["shop"]["op"]["h"][call.form("offerId")]["t"] =
      std::clamp(call.number("expire"), call.now, last);
}

static const Answers OFFER_ANSWERS{
    {"triggerOffer", triggerOffer}, {"purchaseOffer", purchaseOffer}, {"offerShown", offerShown}};

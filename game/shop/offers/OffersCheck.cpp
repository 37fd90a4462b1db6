/*
 * Goes through the tables of the offers and the shop and collects a line of text for each mistake,
 * headed by the table and the row. For each pack it looks up the things it sells, checks that the
 * server can fill in "Variant", and has the conditions parsed while a log listener gathers
 * complaints. The shop's goods are checked last, and an empty list means that nothing was found.
 */
#include "game/shop/offers/OffersCheck.h"

#include "engine/core/Log.h"
#include "framework/content/ConfigurationsModule.h"
#include "framework/content/CurrencyNames.h"
#include "framework/content/tables/ShopTables.h"
#include "framework/server/TextMap.h"
#include "game/flow/events/ShopEvents.h"
#include "game/requests/TableRewards.h"
#include "game/shop/offers/OfferConditions.h"

namespace QV::Meta {

using Reward = Server::RewardDataRaw;
using Server::priceIn, Server::rewardsIn;

// Whether the client names a hero, weapon or currency when it asks the server to start this pack. The server needs that
// name to replace "Variant" in the pack's rewards.
static bool tellsForWhom(const OfferPacksRow& pack) {
  // "implicit-hero" is left out on purpose: its hero is only part of the pack's id, and the
  // variant sent to the server is empty.
  return pack.Variant == "hero" || pack.Variant == "heroWeapon" || pack.Variant.starts_with("currency");
}

static void checkShop(ConfigurationsModule& tables, std::vector<std::string>& mistakes) {
  for (const CrateShopRow& row : tables.need<CrateShop>().rows)
    if (!isBlank(row.MultipleCost.text) && priceIn(row.MultipleCost.text).isInapp())
      mistakes.push_back("CrateShop.json: " + row.SlotName + ": several at once can't be paid with real money");
  for (const CurrencyShopRow& row : tables.need<CurrencyShop>().rows) {
    // Fails in two ways with the same message: the name is no known currency, or the currency
    // belongs to no section of the shop.
    const auto currency = Server::currencyNamed(row.Currency);
    if (!currency || !Gui::CurrencyToSection(*currency))
      mistakes.push_back("CurrencyShop.json: " + row.SlotName + ": the shop has no shelf for " + row.Currency);
  }
}

std::vector<std::string> checkOffers(ConfigurationsModule& tables) {
  std::vector<std::string> mistakes;
  std::string place;
  // Captures `place` by reference, so a complaint is put under the pack whose conditions are being
  // read at that moment. Plain log messages are no mistakes and are passed over.
  const int listener = engine::addLogListener([&](std::string_view text, std::string_view, engine::LogLevel level) {
    if (level != engine::LogLevel::Log)
      mistakes.push_back(place + std::string(text) + "; OfferConditions.cpp has all words");
  });
  for (const OfferPacksRow& pack : tables.need<OfferPacks>().rows) {
    place = "OfferPacks.json: " + pack.OfferId + ": ";
    for (const std::string& id : pack.Offers)
      if (const SingleOfferRow* offer = tables.need<SingleOffer>().GetRow(id); !offer)
        mistakes.push_back(place + "SingleOffer.json has no offer " + id);
      else if (!tellsForWhom(pack) && std::ranges::count(rewardsIn(offer->Rewards.text), "Variant", &Reward::param))
        mistakes.push_back(place + "the server isn't told for whom it is: " + id +
                           R"( must name the hero in place of "Variant")");
    // The results are dropped: both calls are made only for what they log about words they don't
    // know.
    SpecialOfferTrigger::CreateFromConfigs(pack.Triggers.text);
    SpecialOfferRestriction::CreateFromConfigs(pack.Restrictions.text);
  }
  // The listener refers to local variables, so it must be gone before the function returns.
  engine::removeLogListener(listener);
  checkShop(tables, mistakes);
  return mistakes;
}

}  // namespace QV::Meta

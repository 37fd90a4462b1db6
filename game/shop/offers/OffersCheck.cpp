#include "game/shop/offers/OffersCheck.h"

#include "engine/core/Log.h"
#include "framework/content/ConfigurationsModule.h"
#include "framework/content/tables/ShopTables.h"
#include "game/shop/offers/OfferConditions.h"

namespace QV::Meta {

std::vector<std::string> checkOffers(ConfigurationsModule& tables) {
  std::vector<std::string> mistakes;
  std::string place;
  const int listener = engine::addLogListener([&](std::string_view text, std::string_view, engine::LogLevel level) {
    if (level != engine::LogLevel::Log)
      mistakes.push_back(place + std::string(text) + "; OfferConditions.cpp has all words");
  });
  for (const OfferPacksRow& pack : tables.need<OfferPacks>().rows) {
    place = "OfferPacks.json: " + pack.OfferId + ": ";
    for (const std::string& id : pack.Offers)
      if (!tables.need<SingleOffer>().GetRow(id)) mistakes.push_back(place + "SingleOffer.json has no offer " + id);
    SpecialOfferTrigger::CreateFromConfigs(pack.Triggers.text);
    SpecialOfferRestriction::CreateFromConfigs(pack.Restrictions.text);
  }
  engine::removeLogListener(listener);
  return mistakes;
}

}  // namespace QV::Meta

/*
 * Spoils one cell of the game's own tables in each case, and expects checkOffers to report that
 * mistake and no other.
 */
#include "game/shop/offers/OffersCheck.h"

#include <doctest/doctest.h>

#include "framework/content/ConfigurationsModule.h"

TEST_CASE("What the shop could offer to nobody is named") {
  const struct {
    const char *table, *row, *column, *cell, *mistake;
  } CASES[] = {
      {"OfferPacks", "StarterPack", "Offers", R"(["Startr"])", "StarterPack: SingleOffer.json has no offer Startr"},
      {"OfferPacks", "HeroBundle", "Variant", "implicit-hero", "HeroBundle: the server isn't told for whom it is"},
      {"CrateShop", "CrateGold", "MultipleCost", R"({"c": 126, "a": 0, "d": "gold.bag"})",
       "CrateGold: several at once"},
      {"CurrencyShop", "GoldAd", "Currency", "Atoms", "GoldAd: the shop has no shelf for Atoms"}};
  for (const auto& [table, row, column, cell, mistake] : CASES) {
    CAPTURE(std::string(mistake));
    // Loaded anew for each case, so that the spoiled cell of one case can't show up in the next.
    ConfigurationsModule tables("content/Configurations");
    std::string error;
    Sheet sheet = readSheet(tables.pathOf(table), error).value();
    // The sheet's first line holds the column names, and the first cell of each line is the row's
    // id.
    const auto place = std::ranges::find(sheet[0], column) - sheet[0].begin();
    std::ranges::find(sheet, row, [](const auto& line) { return line[0]; })->at(size_t(place)) = cell;
    tables.UpdateConfiguration(table, sheet);
    const std::vector<std::string> mistakes = QV::Meta::checkOffers(tables);
    // Exactly one also means that the tables as they stand must be free of mistakes, or each case
    // fails.
    REQUIRE(mistakes.size() == 1);
    CHECK(mistakes[0].find(mistake) != std::string::npos);
  }
}

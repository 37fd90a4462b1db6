/*
 * Reads crate contents from numbered columns and finds crate rows by their two keys. CountChances
 * needs its columns in the order S1, S2, ... and newLine before each row.
 */
#include "framework/content/tables/ShopTables.h"

TABLE(OfferPacks)
TABLE(SingleOffer)
TABLE(CrateShop)
TABLE(CurrencyShop)
TABLE(CrateConfig)
TABLE(CapsuleConfig)
TABLE(FTUECrates)

static int32_t numberOf(std::string_view header) {
  int32_t number = 0;
  // "S12" gives 12; a header without a readable number gives 0, which fits refuses.
  return header.starts_with('S') && readCell(header.substr(1), number) ? number : 0;
}

bool CountChances::fits(std::string_view header) { return numberOf(header) > 0; }

bool CountChances::read(std::string_view header, std::string_view cell) {
  size_t comma = cell.find(',');
  // With one entry read, only S2 can follow; any other number ends the list without an error.
  ended = ended || numberOf(header) != int32_t(all.size()) + 1 || comma == cell.npos ||
          cell.find(',', comma + 1) != cell.npos;
  if (ended) return true;
  ChanceData data;
  if (!readCell(cell.substr(0, comma), data.chance) || !readCell(cell.substr(comma + 1), data.count)) return false;
  all.push_back(data);
  return true;
}

const CrateConfigRow* CrateConfig::GetRow(std::string_view rewardType, std::string_view rewardCategory) const {
  for (const CrateConfigRow& row : rows)
    if (row.RewardType == rewardType && row.RewardCategory == rewardCategory) return &row;
  return nullptr;
}

/*
 * Turns a region code into a column index and uses that column's weights to draw a flag.
 */
#include "framework/content/tables/CosmeticTables.h"

TABLE(Skins)
TABLE(Trails)
TABLE(DropPads)
TABLE(Icons)
TABLE(Titles)
TABLE(ScrappedCosmetics)
TABLE(Flags)

int32_t RegionChances::regionOf(std::string_view code) {
  auto found = std::find(std::begin(REGIONS), std::end(REGIONS), code);
  return found == std::end(REGIONS) ? -1 : int32_t(found - std::begin(REGIONS));
}

int32_t Flags::GetRandomFlagForRegion(std::string_view region, RandomSession& random) const {
  int32_t place = RegionChances::regionOf(region), sum = 0;
  if (place < 0) return 0;
  for (const FlagsRow& row : rows) sum += row.chances[size_t(place)];
  if (sum <= 0) return 0;
  int32_t left = random.nextInt(0, sum);
  // Each row takes its weight off the draw. With weights 5, 0, 3 and a draw of 6, 1 is left after
  // two rows, so the third wins.
  for (const FlagsRow& row : rows) {
    if (left < row.chances[size_t(place)]) return row.ID;
    left -= row.chances[size_t(place)];
  }
  return 0;
}

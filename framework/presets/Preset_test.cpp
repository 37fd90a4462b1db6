/*
 * Checks with the game's own presets how common and own values combine, how ranks fall into
 * groups, and what a name without a line gives.
 */
#include <doctest/doctest.h>

#include "engine/core/Log.h"
#include "framework/presets/RankGroups.h"

using namespace QV::DataPresets;

TEST_CASE("a preset is what all of its kind have in common, and its own line") {
  const RankPreset& silver = preset<RankPreset>(RankGroup::Silver);
  CHECK(silver.nameLocalization == "ID_Rank_Silver");
  CHECK(silver.iconSprite == "rank-Silver");
  CHECK(!(silver.uiColor == preset<RankPreset>(RankGroup::Gold).uiColor));
  // An enum value and its name lead to the same stored preset, so the addresses are equal.
  CHECK(&silver == &preset<RankPreset>("Silver"));

  const GearQualityPreset &plain = preset<GearQualityPreset>("3"), &plus = preset<GearQualityPreset>("4");
  CHECK(plain.contrast() == plain.color);
  CHECK(plus.contrast() == plus.contrastColorOptional);
}

TEST_CASE("a group has three ranks, but for the first and the last group") {
  using enum RankGroup;
  // The place in this table is the rank: rank 4 gives (4 - 1) / 3 + 1 = 2, which is Silver.
  const RankGroup GROUPS[] = {Rookie, Bronze, Bronze, Bronze,  Silver,  Silver,  Silver,
                              Gold,   Gold,   Gold,   Diamond, Diamond, Diamond, Champion};
  for (int rank = 0; rank <= MAX_RANK; rank++) CHECK(rankGroupOf(rank) == GROUPS[rank]);
}

TEST_CASE("an unknown value is told once, and shows") {
  std::string errors;
  int listener = engine::addLogListener([&](std::string_view text, auto&&...) { errors += text; });
  const CurrencyPreset* pearls = nullptr;
  // The second round finds the preset that the first one stored, so the file isn't asked again and
  // nothing more is logged.
  for (int i = 0; i < 2; i++) pearls = &preset<CurrencyPreset>("Pearls");
  engine::removeLogListener(listener);
  CHECK(errors.find("there is no Pearls") != errors.npos);
  // The first and the last find meet only if the name was logged a single time.
  CHECK(errors.find("Pearls") == errors.rfind("Pearls"));
  // The common line is filled in even for an unknown name, while guiColor, which it doesn't set,
  // stays MISSING.
  CHECK(pearls->localizationId == "ID_CurrencyPearls");
  CHECK(pearls->guiColor == MISSING);
}

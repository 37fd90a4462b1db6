#include "game/shop/piggy/PiggyBankRecord.h"

#include <doctest/doctest.h>

TEST_CASE("a bank that still fills shows each coin that is in it") {
  struct {
    int points, max, whole, now;
  } cases[] = {{53, 100, 1500, 795}, {130, 250, 3600, 1872}, {1, 250, 3, 1}, {250, 250, 3600, 3600}};
  for (const auto& [points, max, whole, now] : cases) {
    CAPTURE(points);
    const QV::Meta::PiggyBankRaw bank{.rewards = {{.amount = whole}}, .pointsToFill = max, .piggyPoints = points};
    CHECK(bank.GetCurrentRewardsPreview().at(0).amount == now);
  }
}

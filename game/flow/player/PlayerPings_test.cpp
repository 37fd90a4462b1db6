/*
 * Checks the ping rules without a network: regions() builds measurements by hand for
 * FillByNetwork, and the party case sets `pings` directly. Covered are the sorting, the smoothing,
 * the waiting times and the choice for a party.
 */
#include "game/flow/player/PlayerPings.h"

#include <doctest/doctest.h>

#include "engine/core/Time.h"

using namespace QV::Meta;
using Measured = std::map<std::string, int32_t>;

static PlayerPings::Regions regions(const Measured& pings) {
  PlayerPings::Regions regions{{.code = "silent"}};
  for (const auto& [code, ping] : pings) regions.push_back({.code = code, .ping = ping, .wasPinged = true});
  return regions;
}

TEST_CASE("the nearest region is the best, and a measurement that reached hardly any changes nothing") {
  PlayerPings pings;
  CHECK(pings.bestRegionPing() == INT32_MAX);
  for (const Measured& pass : {Measured{}, {{"jp", 9}}}) pings.FillByNetwork(regions(pass));
  CHECK(pings.bestRegionId() == "jp");
  pings.FillByNetwork(regions({{"asia", 200}, {"eu", 30}, {"us", 110}}));
  // Neither pass may change the list: the first reached nothing, the second only jp while other
  // regions are known.
  for (const Measured& pass : {Measured{}, {{"jp", 9}}}) pings.FillByNetwork(regions(pass));
  CHECK(pings.sortedPings == decltype(pings.sortedPings){{"eu", 30}, {"us", 110}, {"asia", 200}});
}

TEST_CASE("one slow measurement doesn't make a region slow, and measurements become rarer") {
  PlayerPingsWithHistory pings;
  std::vector<int32_t> shown;
  for (int32_t ping : {50, 60, 300, 55, 58, 62}) {
    pings.FillByNetwork(regions({{"eu", ping}, {"us", 400}}));
    shown.push_back(pings.bestRegionPing());
  }
  CHECK(shown == std::vector<int32_t>{50, 50, 60, 60, 60, 62});
  CHECK_FALSE(pings.needAsk());
  auto asksAfter = [&](int count, double seconds) {
    pings.history.count = count;
    pings.history.lastTime = engine::Time::unscaledNow() - seconds;
    return pings.needAsk();
  };
  CHECK(asksAfter(4, 121));
  CHECK_FALSE(asksAfter(5, 121));
  CHECK(asksAfter(5, 301));
  // Since eu is known too, the old pings stay, but the measurement still restarts the clock that
  // asksAfter had set back by 301 seconds.
  pings.FillByNetwork(regions({{"us", 400}}));  // only this region has answered
  CHECK_FALSE(pings.needAsk());
  pings.Clear();
  CHECK(pings.needAsk());
  // The first 300 fills all five places; only after four pings of 40 is a single 300 left, which
  // is then ignored.
  for (int32_t ping : {300, 40, 40, 40, 40}) pings.FillByNetwork(regions({{"us", ping}}));
  CHECK(pings.bestRegionPing() == 40);
}

TEST_CASE("a party meets where its farthest member is nearest") {
  PlayerPings own, mate, stranger;
  own.pings = {{"a", 40}, {"b", 90}, {"c", 1}};
  mate.pings = {{"a", 120}, {"b", 100}};
  stranger.pings = {{"d", 5}};
  // Region c drops out because mate lacks it; a counts as max(40, 120) = 120 and b as max(90, 100)
  // = 100, so b wins.
  CHECK(PlayerPings::GetBestRegion({&own, nullptr, &mate}) == "b");
  CHECK(PlayerPings::GetBestRegion({&own, &stranger}) == "us");
}

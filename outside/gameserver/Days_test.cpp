#include "outside/gameserver/Days.h"

#include <doctest/doctest.h>

#include <set>

TEST_CASE("a day begins at the player's midnight, and only once") {
  constexpr int64_t HOUR = 3600;
  int64_t midnight = 20000 * DAY - 9 * HOUR;  // in Tokyo
  json player = newPlayer("somebody", midnight - HOUR);
  auto wasRenewed = [&](int64_t utcOffset, int64_t now) {
    player["time"]["utcOffset"] = utcOffset;
    player["freeRewards"]["claimed"] = 3;
    renew(player, now);
    return player["freeRewards"]["claimed"] == 0;
  };
  CHECK(wasRenewed(9 * HOUR, midnight - HOUR));  // the first one
  CHECK_FALSE(wasRenewed(9 * HOUR, midnight - 1));
  CHECK(wasRenewed(9 * HOUR, midnight));
  CHECK(player["assignments"]["daily"]["refresh"] == midnight + DAY);
  CHECK_FALSE(wasRenewed(-10 * HOUR, midnight + HOUR));  // he flew to Hawaii, where it is still yesterday
  CHECK_FALSE(wasRenewed(9 * HOUR, midnight + 2 * HOUR));
  midnight += 20 * HOUR;  // it is eleven o'clock in Greenwich: the farthest places are two days apart
  CHECK(wasRenewed(14 * HOUR, midnight));
  CHECK_FALSE(wasRenewed(-12 * HOUR, midnight));
  CHECK_FALSE(wasRenewed(14 * HOUR, midnight));
}

TEST_CASE("a season begins with the rank of the trophies that are kept, also for who doesn't play") {
  json player = newPlayer("somebody", 0);
  renew(player, 0);
  json& trophies = player["trophies"];
  trophies["trophies"]["Sarah"]["tr"] = 5000;
  trophies["rank"] = rankWith(5000);
  for (int64_t season : {1, 2}) {
    const json former = trophies["rank"];
    renew(player, season * SEASON);
    CHECK(trophies["lastRank"] == former);
    CHECK(trophies["rank"] == rankWith(trophies["trophies"]["Sarah"]["tr"]));
    CHECK(trophies["rank"] < rankWith(5000));
  }
}

TEST_CASE("each week has another hero, and his deals") {
  std::set<std::string> heroes;
  for (int64_t week : {0, 1, 2, 3}) {
    const json rules = eventRules("HeroOfTheWeek", week * WEEK);
    CHECK(rules["shop"][0]["items"][0]["r"]["param"] == rules["hero"]);
    CHECK(heroTable().GetRow(rules["hero"].get<std::string>()));
    heroes.insert(rules["hero"]);
  }
  CHECK(heroes.size() == 4);
}

TEST_CASE("tug of war and scavenger hunt take turns, with a day between them") {
  std::string days;
  for (int64_t day = 0; day < 16; day++) {
    const int64_t noon = (2500 * 8 + day) * DAY + DAY / 2;
    const auto isOn = [noon](const char* event) { return eventTurn(event, noon).start <= noon; };
    days += isOn("TugOfWar") ? 'T' : isOn("ScavengerHunt") ? 'S' : '-';
    CHECK(isOn("HeroOfTheWeek"));
  }
  CHECK(days == "TTT-SSS-TTT-SSS-");
}

TEST_CASE("the next hero of the week comes alone when he is asked for") {
  json player = newPlayer("somebody", 0);
  renew(player, 0);
  const json before = player;
  renewEvent(player, "HeroOfTheWeek", 8 * DAY);
  CHECK(player["eventsData"]["hotw"]["id"] != before["eventsData"]["hotw"]["id"]);
  CHECK(player["assignments"] == before["assignments"]);  // the client would not hear of it
}

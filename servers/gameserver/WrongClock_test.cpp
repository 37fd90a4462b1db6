#include <doctest/doctest.h>

#include "servers/gameserver/Days.h"
#include "servers/gameserver/Newcomer.h"

TEST_CASE("what a clock that ran ahead has put off takes no longer than it ever does, and all else stays") {
  constexpr int64_t NOW = 20000 * DAY;
  for (const int64_t wrong : {NOW + 40 * DAY, NOW}) {
    CAPTURE(wrong);
    json player = newPlayer("anna", wrong);
    renew(player, wrong);
    player["shop"]["cr"]["times"]["CrateFree"] = wrong + 14400;
    player["crates"]["slots"][1] = {{"c", "crate-wood"}, {"t", 0}, {"o", wrong + 15 * 60}};
    player["crates"]["slots"][2] = {{"c", "crate-steel"}, {"t", 0}, {"o", 0}};
    player["alliancePlayerData"]["requestPlayerData"]["clan"]["lockedUntil"] = wrong + 3600;
    const json calendar = player["calendars"]["data"]["welcome"]["c"];
    renew(player, NOW);
    CHECK(player["shop"]["cr"]["times"]["CrateFree"] == NOW + 14400);
    CHECK(player["crates"]["slots"][1]["o"] == NOW + 15 * 60);
    CHECK(player["crates"]["slots"][2]["o"] == 0);
    CHECK(player["alliancePlayerData"]["requestPlayerData"]["clan"]["lockedUntil"] <= NOW + DAY);
    const json after = player["calendars"]["data"]["welcome"]["c"];
    for (size_t tier = 0; tier < calendar["t"].size(); tier++)
      CHECK(after["t"][tier]["t"] == NOW + int64_t(tier) * DAY);
    CHECK(after["eo"] == calendar["eo"].get<int64_t>() - wrong + NOW);
  }
}

TEST_CASE_FIXTURE(Newcomer, "a war of clans that a wrong clock began gives way to today's") {
  const std::string known = server.database().value("SELECT json_extract(record, '$.name') FROM clans LIMIT 1");
  auto war = [&] { return clanNamed(known.c_str())["clanWarId"].get<int64_t>(); };
  pass(40 * DAY);
  const int64_t wrong = war();
  pass(-40 * DAY);
  CHECK(war() == wrong - 40);
  const int64_t points = clanNamed(known.c_str())["clanPoints"];
  pass(6 * 3600);
  CHECK(clanNamed(known.c_str())["clanPoints"] > points);  // its members play on
}

/*
 * Checks how rewards pass through JSON and what they tell of themselves, using short JSON texts as
 * input. A helper parses each text into a fresh reward, and the results are compared as whole
 * strings where the exact format matters, including key order and line breaks.
 */
#include "game/requests/Rewards.h"

#include <doctest/doctest.h>

#include "framework/basics/HeardLog.h"

using namespace QV::Server;

static RewardDataRaw read(const char* json) {
  RewardDataRaw reward;
  Corvane::Core::readJsonText(json, reward);
  return reward;
}

TEST_CASE("rewards are written with what they have, and read from names as well as from numbers") {
  // Each text must come back character for character, so its keys are in alphabetical order, as
  // nlohmann::json writes them, and only type and amount may be 0.
  for (
      const char* json :
      {R"({"amount":0,"type":0})", R"({"amount":100,"param":"Gold","type":4})",
       R"({"amount":0,"maxAmount":9,"minAmount":5,"type":14})",
       R"({"addDetails":"showbig","amount":1,"param":"wood","subRewards":[{"amount":4,"param":"Gold","type":4}],"type":7})"})
    CHECK(Corvane::Core::jsonText(read(json)) == json);
  // A null value and an unknown key are both passed over without spoiling the rest.
  CHECK(read(R"({"type": "ClanFeature", "amount": null, "unknown": {}})").type == RewardType::ClanFeature);

  HeardLog log;
  CHECK(RewardDataRaw::RewardTypeFromString("HeroWeapon") == RewardType::HeroWeapon);
  CHECK(RewardDataRaw::RewardTypeFromString("Castle") == RewardType::PlayerExperience);
  CHECK(log.has("#RewardDataRaw# Unknown while RewardType trying to convert from string [Castle]"));
}

TEST_CASE("what a reward says of itself") {
  CHECK(read(R"({"minAmount": 5, "maxAmount": 5})").isRange());
  CHECK_FALSE(read(R"({"minAmount": 5, "maxAmount": 4})").isRange());
  CHECK_FALSE(read(R"({"amount": 3, "minAmount": 5, "maxAmount": 5})").isRange());

  RewardDataRaw crate = read(
      R"({"type": 7, "amount": 1, "param": "wood", "subRewards": [{"type": 4, "minAmount": 1, "maxAmount": 2, "param": "Gold"}, {"type": 4, "amount": 7, "param": "Atoms"}], "addDetails": "showbig"})");
  CHECK(crate.GetScrappetCurrency("Atoms") == 7);
  CHECK(crate.GetScrappetCurrency("Shards") == -1);
  // The key may be any part of addDetails: "big" is found within "showbig".
  CHECK(crate.IsExtraParameter("big"));
  CHECK(crate.ToAnalyticsData() == R"({"addDetails":"showbig","amount":1,"param":"wood","type":7})");
  CHECK(crate.ToString() ==
        "type: Lootbox, amount: 1, param: wood \nSubrewards:\n"
        "type: Currency, amount: 1 - 2, param: Gold , addDetails \n"
        "type: Currency, amount: 7, param: Atoms , addDetails , addDetails showbig");
}

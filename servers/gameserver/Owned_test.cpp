// Things that a player already has, or has enough of: what he gets in their place, and that they aren't sold to him.
#include <doctest/doctest.h>

#include "framework/content/tables/ShopTables.h"
#include "game/gear/match/GearRecords.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/Newcomer.h"

namespace {
struct Owner : Newcomer {
  Owner() { CHECK(code("pickHero", {{"heroId", "Sarah"}}) == 1); }
  // Returns the reply's `id`: 1 if the request was carried out, otherwise the code of the refusal,
  // such as TOO_LATE.
  int64_t code(const std::string& id, Form form = {}) { return ask(id, std::move(form))["id"]; }
  json record() { return ask("getplayerdata")["playerData"]; }
  json give(RewardType type, int64_t amount, const std::string& what = "") {
    return ask(
        "debugAddReward",
        {{"type", std::to_string(int(type))}, {"amount", std::to_string(amount)}, {"params", what}})["rewards"][0];
  }
};
}  // namespace

TEST_CASE_FIXTURE(Owner, "cards that a hero can't use any more become money") {
  // The rows build on one another. After 1400 cards Sarah lacks 10, so of the next 22 she keeps
  // 10, and 12 become 24 Bucks; then all 5 are exchanged for 10. Zoe's 217 surplus cards bring 25
  // each, 5425 in all.
  struct {
    const char* hero;
    int64_t given, kept, bucks;
  } cases[] = {{"Sarah", 1400, 1400, 0},  // Sarah needs 1410 cards from level 1 to 10
               {"Sarah", 22, 10, 24},
               {"Sarah", 5, 0, 10},
               {"Zoe", 500, 283, 5425}};  // Zoe, who is rarer than Sarah, needs only 283 cards up to level 10
  for (const auto& [hero, given, kept, bucks] : cases) {
    CAPTURE(given);
    const json before = record(), reward = give(RewardType::HeroCard, given, hero), after = record();
    const auto cards = [&hero = hero](const json& player) {
      const json& heroes = player["heroes"]["heroes"];
      return heroes.contains(hero) ? numberAt(heroes[hero], "c") : 0;
    };
    CHECK(cards(after) - cards(before) == kept);
    CHECK(numberAt(after["wallet"]["c"], "Bucks") - numberAt(before["wallet"]["c"], "Bucks") == bucks);
    // The reply names the full amount given; how much of it was exchanged is in `addDetails`,
    // which may be missing if nothing was.
    CHECK(reward["amount"] == given);
    CHECK(reward.value("addDetails", "0") == std::to_string(given - kept));
  }
}

TEST_CASE_FIXTURE(Owner, "nothing is sold for the game's money that a player has, or has enough of") {
  give(RewardType::Currency, 10000, "Shards");
  const Form capsule{{"slot", "Capsule"}, {"count", "1"}, {"cost", R"({"c":3,"a":200})"}};
  // Shows that the order itself is valid, so that the refusal at the end comes from what he owns
  // by then.
  CHECK(code("purchaseCrate", capsule) == 1);
  for (const CapsuleConfigRow& row : designTables().GetConfig<CapsuleConfig>("capsule-style")->rows) {
    // A skin's id ends in its number after the last dot: "Sarah.2" is given as skin 2 of Sarah.
    const size_t dot = row.RewardId.rfind('.');
    if (row.RewardType == "HeroSkin")
      give(RewardType::HeroSkin, std::stoi(row.RewardId.substr(dot + 1)), row.RewardId.substr(0, dot));
    else give(row.RewardType == "Trail" ? RewardType::Trail : RewardType::DropPod, 1, row.RewardId);
  }
  CHECK(code("purchaseCrate", capsule) == TOO_LATE);
}

TEST_CASE_FIXTURE(Owner, "blueprints are sold, and found in crates, as long as their slot can use any") {
  json player = recordOf(server.database(), playerId, server.now());
  json& slots = player["attachments"]["slots"];
  for (json& slot : slots) slot.update({{"level", 8}, {"blueprints", 420}});  // enough for the last level
  json& boots = slots[size_t(WeaponAttachmentSlot::Boots)];
  boots["blueprints"] = 419;
  // certain() chooses the slot here. Twenty draws make it unlikely that a choice among all slots
  // would hit the boots each time.
  for (int i = 0; i < 20; i++) CHECK(certain(player, reward(RewardType::Blueprint, 1))["param"] == "Boots");
  const json price{{"c", 2}, {"a", 150}};
  // Three blueprints for a slot that lacks one: 419 + 3 = 422 is past the 420 needed, so the same
  // deal is refused the second time.
  player["shop"]["daily"]["dd"][0] = {
      {"r", reward(RewardType::Blueprint, 3, "Boots")}, {"c", price}, {"t", 0}, {"p", 3}};
  keepRecord(server.database(), playerId, player);
  const Form deal{{"slot", "0"}, {"cost", price.dump()}};
  CHECK(code("purchaseDeal", deal) == 1);
  const json purse = record()["wallet"];
  CHECK(code("purchaseDeal", deal) == TOO_LATE);
  CHECK(record()["wallet"] == purse);
}

TEST_CASE_FIXTURE(Owner, "cards of a rarity are sold as long as any hero can use them") {
  give(RewardType::ModeSlot, 1, "GroupEvents");
  give(RewardType::Currency, 1000, "ScavengeHuntTokens");
  const EventTurn hunt = eventTurn("ScavengerHunt", server.now());
  // Moves to half a day after the event's start: if it starts in 3 days, the clock goes 3.5 days
  // ahead. If that moment has passed, nothing is added, as time must not run backwards.
  server.ahead += std::max<int64_t>(hunt.start + DAY / 2 - server.now(), 0);
  login();
  record();
  const json items = liveContent("Events")["ScavengerHunt"]["shop"][0]["items"];
  const auto cards =
      std::ranges::find_if(items, [](const json& item) { return item["r"].value("param", "") == "Epic"; });
  REQUIRE(cards != items.end());
  const Form order{{"group", "0"}, {"slot", std::to_string(cards - items.begin())}, {"cost", (*cards)["cost"].dump()}};
  CHECK(code("purchaseScavenge", order) == 1);
  // 5000 cards are far more than the 1410 that Sarah needs up to level 10, so no hero in use of
  // this rarity is left who could use another.
  for (const HeroesRow& hero : heroTable().rows)
    if (hero.Used && rarityOf(hero) == 2) give(RewardType::HeroCard, 5000, hero.Id);
  CHECK(code("purchaseScavenge", order) == TOO_LATE);
}

TEST_CASE_FIXTURE(Owner, "a hero's bundle has a skin that the player lacks") {
  // Gives the number of the skin in the bundle, or the refusal's code in its place.
  const auto offered = [this]() -> json {
    const json reply = ask("debugstartoffer", {{"offerId", "HeroBundle"}, {"variantId", "Sarah"}});
    return reply["id"] == 1 ? reply["offer"]["o"][0]["r"][0]["amount"] : reply["id"];
  };
  CHECK(offered() == 1);
  give(RewardType::HeroSkin, 1, "Sarah");
  CHECK(offered() == 2);
  give(RewardType::HeroSkin, 2, "Sarah");
  CHECK(offered() == 3);
  give(RewardType::HeroSkin, 3, "Sarah");
  // lackedBy() tries the skins from 1 upwards until it finds one that he lacks. With 1 to 3 his,
  // it reaches skin 4, which has no row, and refuses the offer.
  CHECK(offered() == TOO_LATE);
}

/*
 * Checks what a hero's upgrade path gives to a player, a boss and a bot, and that a record of
 * heroes survives reading and writing. One small path is parsed once and then filled into a fresh
 * RuntimePlayer for each purpose, so no boost carries over from one check to the next.
 */
#include "game/heroes/roster/HeroPath.h"

#include <doctest/doctest.h>

#include "framework/content/config/ContentLog.h"
#include "game/heroes/roster/HeroRecords.h"

// Level 1 gives the same boost twice, 10 by name and 5 by the number 0. Level 2 names an unknown
// perk, and the only weapon node is in level 3.
static const char* const PATH = R"({"levels": [
  {"rows": [{"mainNode": {"$type": "passive"}, "leftNode": {"$type": "gadget", "upgradeType": "medkitBoost", "value": 10}},
            {"mainNode": {"$type": "booster", "type": 2}, "rightNode": {"$type": "gadget", "upgradeType": 0, "value": 5}}]},
  {"rows": [{"mainNode": {"$type": "perk", "perk": "NoSuchPerk"}}, {"mainNode": {"$type": "passive"}}]},
  {"rows": [{"mainNode": {"$type": "weapon"}}]}]})";

TEST_CASE("A path adds to the match entry what is unlocked, what a boss has and what a bot could have") {
  std::vector<std::string> errors;
  contentlog::Listener listener([&](const std::string& text) { errors.push_back(text); });
  HeroPath path = HeroPath::fromJson(PATH, PlayerAbility::Grenades, "Heroes, BigBob");
  REQUIRE(errors.size() == 1);
  CHECK(errors[0] == "Heroes, BigBob, level 2, row 1, mainNode: the hero has no perk NoSuchPerk");
  CHECK(path.GetNode(2, 0, 0) == nullptr);
  CHECK(path.weaponTierAt(2) == 0);
  CHECK(path.weaponTierAt(3) == 1);

  HeroPathDataRaw unlocked;
  // Buys the right node of the second row, worth 5. The left node of the first row, worth 10,
  // stays locked, so the boost must be 5 and not 15.
  unlocked.Purchase(1, 1, 2);
  unlocked.Purchase(1, 0, 0);
  unlocked.Purchase(9, 0, 0);  // a node that only a longer path has
  RuntimePlayer player;
  CHECK(path.FillRuntimeData(player, unlocked).passives == 1);
  CHECK(player.gadgetboosts[0] == 5);

  RuntimePlayer boss;
  boss.heroLevel = 1;
  PathCounts counts = path.FillHeroBossRuntime(boss);
  CHECK(counts.passives == 1);
  CHECK(counts.boosterSlots[size_t(BoosterStyleType::Any)] == 1);
  CHECK(boss.gadgetboosts[0] == 15);

  RandomSession random(1);
  for (int i = 0; i < 20; i++) {
    RuntimePlayer bot;
    bot.heroLevel = 2;
    counts = path.FillBotRuntime(bot, random);
    // The path's second passive is in the last row of level 2. A bot of level 2 never gets that row.
    CHECK(counts.passives == 1);
    CHECK(counts.allBoosterSlots() == 1);
  }
}

TEST_CASE("Records of heroes go to the server as they came") {
  // The keys stand in alphabetical order because nlohmann's json writes them so; in another order
  // the comparison of texts below would fail.
  std::string text =
      R"({"heroes":{"Akira":{"c":12,"dpad":"","l":3,"lvlBatt":4,"lvlShown":3,"path":[[{"l":true,"m":true,"r":false}]],"selected":2,)"
      R"("skns":{"2":{"sh":true,"unlck":true}},"trail":"spark","weapons":{"bat":{"Needle":{"bs":2,"bt":7}},"own":["Needle"],"slct":"Needle"}}},)"
      R"("selected":"Akira","startHero":""})";
  HeroesDataRaw heroes = HeroesDataRaw::fromJson(text);
  // The 1 stands for the left node, which is "l" in the text.
  CHECK(heroes.heroes.at("Akira").heroPath.IsPurchased(1, 0, 1));
  CHECK(heroes.ToJson() == text);
  CHECK_THROWS(HeroesDataRaw::fromJson(R"({"selected": 5})"));
}

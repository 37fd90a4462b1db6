/*
 * Runs the reward checker first on the shipped content, which must give no mistakes, and then on
 * one small broken file at a time. Each case is written to a temporary folder that is laid over
 * the content, so the checker reads it in its usual place. The expected text has to turn up in the
 * single mistake that comes back. The content is then set back to the shipped folder, as a file
 * left over from one case would add its mistake to the next.
 */
#include "game/assignments/RewardCheck.h"

#include <doctest/doctest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/core/Content.h"
#include "framework/content/ConfigurationsModule.h"

using engine::Content;

// One table serves every case, as they differ only in the file, what stands in it and the mistake.
// A new rule of the checker needs just a new entry here.
TEST_CASE("What can't be, or doesn't exist, is named where it stands") {
  // Apart from its one flaw, a case has to satisfy the checker, because a second mistake fails it.
  // This is why many carry keys that seem beside the point, such as empty "battleModifiers" or
  // "owed". Files in Configurations are tables: the first row holds the column names, the second
  // their types, and data starts at the third. In the TrophyRoad case with the rows 10, 30 and 20,
  // the last one is therefore reported, as steps must rise.
  const struct {
    // The path is relative to the content folder. The mistake is only a part of the message, which
    // often begins with the way to the flaw: keys and positions counted from 0. In "pass/1/xp", 1
    // is the second step of the pass, the one whose xp is 0. For Achievements.json only the file
    // name is expected, so the rest of that message may change freely.
    const char *file, *content, *mistake;
  } CASES[] = {
      {"live/Offers.json", R"({"deals": [{"r": {}, "c": {"c": 2, "a": -100}, "p": 1}]})",
       "deals/0/c/a: -100 must be 0 or more"},
      {"live/Offers.json", R"({"deals": [{"r": {}, "c": {"c": 2, "a": "100"}, "p": 1}]})",
       "deals/0/c: a price needs how much"},
      {"live/Offers.json", R"({"deals": [{"r": {}, "c": {"c": 77, "a": 100}, "p": 1}]})",
       "deals/0/c: there is no currency 77"},
      {"live/Offers.json", R"({"deals": [{"r": {}, "c": {"c": 126, "a": 0, "d": "gold.bag"}, "p": 1}]})",
       "deals/0/c: real money can't pay for this"},
      {"live/Offers.json", R"({"deals": [{"r": {}, "c": {"v": 0, "a": 1800}, "p": 1}]})",
       "deals/0/c: a price needs a currency"},
      {"live/Offers.json", R"({"deals": [{"r": {}, "v": {"c": 0, "a": 1800}, "p": 1}]})",
       "deals/0: the key \"c\" is missing"},
      {"live/Offers.json", R"({"moneyEvent": {"packs": ["GoldBg"]}})", "CurrencyShop.json has no row \"GoldBg\""},
      {"live/Offers.json", R"({"frenzies": {"weekly": [{"limit": "r-rar"}]}})", "frenzies can't be for r-rar"},
      {"live/Offers.json", R"({"free": {"type": "Blueprint", "amout": 3}})", "free: a reward needs how many"},
      {"live/Offers.json", R"({"free": {"type": "Currency", "amount": -50, "param": "Gold"}})",
       "free: an amount of -50 must be 1 or more"},
      {"live/Offers.json", R"({"free": {"type": "HeroSkin", "amount": 33, "param": "Sarah"}})",
       "free: Skins.json has no Sarah.33"},
      {"live/Offers.json", R"({"free": {"type": "PlayerIco", "amount": 9999}})", "free: there is no PlayerIco 9999"},
      {"live/Offers.json", R"({"free": {"type": "BoosterCard", "amount": 1, "param": "Zo-Rare"}})",
       "free: there is no BoosterCard Zo-Rare"},
      {"live/Offers.json", R"({"free": {"type": "WeaponAttachment", "amount": 1, "param": "#11"}})",
       "free: there is no WeaponAttachment #11"},
      {"live/Assignments.json",
       R"({"daily": {"days": 1, "slots": 1, "all": [{"id": "Kill_Player", "option": "", "tt": 3}]}})",
       "Kill_Player needs how much is to be done"},
      {"live/Assignments.json",
       R"({"daily": {"days": 1, "slots": 1, "all": [{"id": "Run_Meters", "option": "", "t": 300, "one": true}]}})",
       "Run_Meters can't be for one battle"},
      {"live/Battle.json", R"({"sheets": {"Mayhem": {}}, "crates": [["crate-wod", 70]]})",
       "crates: there is no Lootbox crate-wod"},
      {"live/Battle.json", R"({"sheets": {"Mayhem": {}}, "crates": [["crate-wood"]]})",
       "crates: \"crate-wood\" needs its chance"},
      {"live/Battle.json", R"({"sheets": {}})", "sheets lacks Mayhem, the RewardSheet of Mayhem"},
      {"live/Letters.json", R"({"welcome": {"title": "Hello", "gifts": []}, "owed": {}, "toAll": []})",
       "Hello: letters have no 'gifts'"},
      {"live/Letters.json",
       R"({"welcome": {}, "owed": {}, "toAll": [{"title": "Hello", "from": "2027-01-08", "until": "2026-12-08"}]})",
       "Hello: ends on 2026-12-08, before it begins"},
      {"live/Letters.json",
       R"({"welcome": {}, "owed": {}, "toAll": [{"title": "Hello", "from": "2027-02-30", "until": "2027-03-08"}]})",
       "Hello: 2027-02-30 is no day"},
      {"live/Season.json",
       R"({"battleModifiers": {}, "seasons": [{"locId": "New", "hero": "Zoe", "battleModifiers": {}}]})",
       "New needs the day on which it joins the others"},
      {"live/Events.json", R"({"HeroOfTheWeek": {"heroes": ["Zoe"]}})",
       "\"Zoe\" needs the day on which it joins the others"},
      {"live/Season.json",
       R"({"battleModifiers": {}, "ranks": {"base": [{"l": 0, "r": []}]},
           "seasons": [{"from": "2027-02-11", "locId": "New", "hero": "Zoe", "battleModifiers": {}}]})",
       "ranks/base must have 13 ranks"},
      {"live/Season.json",
       R"({"battleModifiers": {}, "pass": [{"xp": 100, "r": {}}, {"xp": 0, "r": {}}],
           "seasons": [{"from": "2027-02-11", "locId": "New", "hero": "Zoe", "battleModifiers": {}}]})",
       "pass/1/xp: 0 must be 1 or more"},
      {"live/Events.json", R"({"TugOfWar": {"r": [{"rt": 9, "rd": "Player", "points": 1}]}})",
       "TugOfWar/r: there is no rule \"rt\": 9"},
      {"live/Events.json", R"({"TugOfWar": {"r": [{"rt": 1, "rd": "Playr", "points": 1}]}})",
       "TugOfWar/r: \"rd\": \"Playr\" must be Player"},
      {"live/Events.json", R"({"TugOfWar": {"r": [{"rt": 4, "rd": "Zoe", "points": 1}]}})",
       "TugOfWar/r: \"rd\": \"Zoe\" must be a hero's look"},
      {"live/Events.json", R"({"TugOfWar": {"r": [{"rt": 7, "rd": "Zoe.99", "points": 1, "rp": 20}]}})",
       "TugOfWar/r: Skins.json has no Zoe.99"},
      {"live/Events.json", R"({"EventMode": {"mode": "survival", "rewards": []}})",
       "EventMode: GameModes.json has no mode survival"},
      {"live/Events.json", R"({"EventMode": {"mode": "Mayhem", "rewards": [0, 0, 0, 0, 0, 0, 0]}})",
       "EventMode: can have 6 rewards at most"},
      {"Configurations/TrophyRoad.json",
       R"([["Trophies", "Reward"], ["int", "json"], ["10", {"type": "Currency", "amount": 5, "param": "Gold"}]])",
       "10: \"Currency\" must be its number, 4"},
      {"Configurations/CrateShop.json", R"([["SlotName", "Crate"], ["string", "string"], ["CrateIron", "crate-iron"]])",
       "CrateIron: there is no Lootbox crate-iron"},
      {"Configurations/SingleOffer.json", R"([["OfferId", "Cost"], ["string", "json"], ["Starter", "{}"]])",
       "Starter: Cost must be a price"},
      {"Configurations/StringConstants.json",
       R"([["Variable", "Value"], ["string", "string"], ["TrophyCrateId", "crate-stel"]])",
       "TrophyCrateId: there is no Lootbox crate-stel"},
      {"Definitions/Achievements.json", R"({"WIN_STREAK": [{"num": "5", "id": "streak-5"}]})", "Achievements.json: "},
      {"Configurations/TrophyRoad.json", R"([["Trophies"], ["int"], ["10"], ["30"], ["20"]])",
       "the step at 20 trophies must stand above that at 30"},
      {"Configurations/capsule-style.json", R"([["RewardType", "RewardId"], [], ["Trail", "Blue_Snw"]])",
       "there is no Trail Blue_Snw"}};
  // The path is relative, so the test has to be started from the folder that contains content.
  ConfigurationsModule tables("content/Configurations");
  // If the shipped content had a mistake of its own, it would be added to the count of the cases
  // below; REQUIRE therefore stops here.
  REQUIRE(QV::Meta::checkRewards(tables) == std::vector<std::string>{});
  // The process number keeps two test runs on the same machine out of each other's folder.
  const auto folder = std::filesystem::temp_directory_path() / ("rewards" + std::to_string(getpid()));
  for (const auto& [file, content, mistake] : CASES) {
    CAPTURE(std::string(mistake));
    // An ofstream creates no folders, and the files stand in live, Configurations or Definitions.
    std::filesystem::create_directories((folder / file).parent_path());
    // The stream is a temporary that closes at the end of this statement, so the whole text is on
    // the disk before the folder is added.
    std::ofstream(folder / file) << content;
    Content::addFolder(folder);
    const std::vector<std::string> mistakes = QV::Meta::checkRewards(tables);
    CHECK(mistakes.size() == 1);
    // With an empty list, at() throws, which doctest reports as a failed check; the loop then
    // still reaches the cleanup below.
    CHECK(mistakes.at(0).find(mistake) != std::string::npos);
    Content::setFolder("content");
    std::filesystem::remove_all(folder);
  }
}

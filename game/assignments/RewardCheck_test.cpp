#include "game/assignments/RewardCheck.h"

#include <doctest/doctest.h>

#include <filesystem>
#include <fstream>

#include "engine/core/Content.h"
#include "framework/content/ConfigurationsModule.h"

using engine::Content;

TEST_CASE("What can't be, or doesn't exist, is named where it stands") {
  const struct {
    const char *file, *text, *mistyped, *mistake;
  } CASES[] = {{"live/Offers.json", R"("c": {"c": 2, "a": 100})", R"("c": {"c": 2, "a": -100})",
                "deals/1/c/a: -100 must be 0 or more"},
               {"live/Letters.json", R"("amount": 200)", R"("amount": -50)", "an amount of -50 must be 1 or more"},
               {"live/Letters.json", R"("rewards": [{"type": "Currency", "amount": 200)",
                R"("gifts": [{"type": "Currency", "amount": 200)", "letters have no 'gifts'"},
               {"live/Letters.json", "2027-01-01", "2026-12-08", "ends on 2026-12-08, before it begins"},
               {"live/Season.json", R"("from": "1970-01-01",)", "", "needs the day on which it joins the others"},
               {"live/Events.json", R"({"hero": "Apex", "from": "1970-01-01"})", R"("Apex")",
                "needs the day on which it joins the others"},
               {"live/Events.json", R"("amount": 3, "param": "Sarah")", R"("amount": 33, "param": "Sarah")",
                "Skins.json has no Sarah.33"},
               {"live/Season.json", R"("PlayerIco", "amount": 40)", R"("PlayerIco", "amount": 140)",
                "there is no PlayerIco 140"},
               {"Configurations/capsule-style.json", "Blue_Snow", "Blue_Snw", "there is no Trail Blue_Snw"},
               {"Configurations/TrophyRoad.json", R"(\"type\": 4)", R"(\"type\": \"Currency\")",
                "\"Currency\" must be its number, 4"}};
  ConfigurationsModule tables("content/Configurations");
  REQUIRE(QV::Meta::checkRewards(tables) == std::vector<std::string>{});
  const auto folder = std::filesystem::temp_directory_path() / ("rewards" + std::to_string(getpid()));
  for (const auto& [file, text, mistyped, mistake] : CASES) {
    CAPTURE(std::string(mistake));
    std::string content = Content::read(std::string("content/") + file).value();
    const size_t at = content.find(text);
    REQUIRE(at != content.npos);
    content.replace(at, std::strlen(text), mistyped);
    std::filesystem::create_directories((folder / file).parent_path());
    std::ofstream(folder / file) << content;
    Content::addFolder(folder);
    const std::vector<std::string> mistakes = QV::Meta::checkRewards(tables);
    CHECK(mistakes.size() == 1);
    CHECK(mistakes.at(0).find(mistake) != std::string::npos);
    Content::setFolder("content");
    std::filesystem::remove_all(folder);
  }
}

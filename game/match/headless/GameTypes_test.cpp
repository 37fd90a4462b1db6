#include <doctest/doctest.h>

#include "game/match/headless/MatchOptions.h"
#include "simulation/field/GameMapData.h"

TEST_CASE("every game type plays to its end, somebody wins, and nothing is logged as an error") {
  for (int type = 0; type < memberCount<GameType>(); type++) {
    std::string mode{nameOf(GameType(type))};
    CAPTURE(mode);
    HeadlessMatch match({.mode = mode, .seed = 3});
    while (!match.isOver()) match.tick();
    CHECK(match.errors == 0);
    if (mode != "Survival") CHECK(match.winner());
  }
}

TEST_CASE("teams have a start of their own on each mode's map") {
  for (const std::string mode : {"TeamDeathmatch", "HeadHunter", "Teambattle", "TeamDominance", "Payload"}) {
    CAPTURE(mode);
    HeadlessMatch match({.mode = mode});
    std::map<int, int> teams;  // by spawn area
    for (const PlayerHolder& holder : match.frame().players()) {
      CHECK(holder.spawnAreaIndex < mapData(match.frame()).playerSpawnAreasByTeam.size());
      CHECK(teams.try_emplace(holder.spawnAreaIndex, holder.team).first->second == holder.team);
    }
  }
}

static std::string answerTo(const std::vector<std::string>& words) {
  try {
    MatchChoice choice;
    takeOptions(words, optionsOf(choice));
    HeadlessMatch match(choice);
  } catch (const std::exception& error) {
    return error.what();
  }
  return "";
}

TEST_CASE("what nobody knows gets one sentence and the list of what there is") {
  for (auto [words, answer] : std::vector<std::pair<std::vector<std::string>, std::string>>{
           {{"--mode", "Chess"}, "--mode can't be 'Chess'; it takes Tutorial, "},
           {{"--map", "../FFA_Map_1"}, "--map can't be '../FFA_Map_1'; it takes 2v2_Map_2, "},
           {{"--effect", "Rain"}, "--effect: there is no effect 'Rain', only None, "},
           {{"--mode", "Payload", "--players", "7"},
            "Payload is played by 2 to 20 players in 2 equal teams, not by 7."},
       }) {
    CHECK(answerTo(words).substr(0, answer.size()) == answer);
  }
  CHECK(answerTo({"--mode", "Survival", "--seed", "7"}) == "");
}

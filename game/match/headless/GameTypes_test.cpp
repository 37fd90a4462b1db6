#include <doctest/doctest.h>

#include "game/match/headless/MatchOptions.h"
#include "simulation/field/GameMapData.h"

TEST_CASE("every game type plays to its end, somebody wins, and nothing is logged as an error") {
  for (int type = 0; type < memberCount<GameType>(); type++) {
    std::string mode{nameOf(GameType(type))};
    CAPTURE(mode);
    HeadlessMatch match({.mode = mode, .seed = 2});
    while (!match.isOver()) match.tick();
    CHECK(match.errors == 0);
    if (mode != "Survival") CHECK(match.winner());
  }
}

TEST_CASE("teams have a start of their own on each mode's map") {
  for (const std::string mode : {"TeamDeathmatch", "HeadHunter", "Teambattle", "TeamDominance", "Payload"}) {
    CAPTURE(mode);
    HeadlessMatch match({.mode = mode});
    std::map<int, int> teams;  // by start
    for (const PlayerHolder& holder : match.frame().Players()) {
      CHECK(holder.spawnAreaIndex < mapData(match.frame()).playerSpawnAreasByTeam.size());
      CHECK(teams.try_emplace(holder.spawnAreaIndex, holder.team).first->second == holder.team);
    }
  }
}

static std::string answerTo(std::vector<std::string> words) {
  std::vector<char*> arguments;
  for (std::string& word : words) arguments.push_back(word.data());
  try {
    MatchOptions(arguments).start(0);
  } catch (const std::exception& error) {
    return error.what();
  }
  return "";
}

TEST_CASE("what nobody knows gets one sentence and the list of what there is") {
  for (auto [words, answer] : std::vector<std::pair<std::vector<std::string>, std::string>>{
           {{"--mode", "Chess"}, "There is no mode 'Chess'. There are: Deathmatch, "},
           {{"--map", "../FFA_Map_1"}, "There is no map '../FFA_Map_1'. There are: 2v2_Map_2, "},
           {{"--speed"}, "There is no option '--speed'. There are:\n  --mode NAME "},
           {{"--seed"}, "--seed needs a value"},
           {{"--seed", "7x"}, "--seed: '7x' is no number from 0 to "},
           {{"--mode", "Payload", "--players", "7"},
            "Payload is played by 2 to 20 players in 2 equal teams, not by 7."},
           {{"--replay", "nothing"}, "nothing can't be read."},
       }) {
    CHECK(answerTo(words).substr(0, answer.size()) == answer);
  }
  CHECK(answerTo({"--mode", "Survival", "--seed", "7"}) == "");
}

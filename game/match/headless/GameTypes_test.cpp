/*
 * Guards the rules of whole matches and the choices that build them. The first test plays matches
 * to their end and compares checksums with stored ones, or rewrites the store when MEND is set.
 * The second looks at the spawn areas of freshly built matches. The last feeds option words
 * through takeOptions() and the HeadlessMatch constructor, and reads the message of what they
 * throw.
 */
#include <doctest/doctest.h>

#include <fstream>

#include "game/match/headless/MatchOptions.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"

// Each game type's match must end with the checksum that endings.txt has for it. So a rule that changed by mistake is
// noticed, and one that was meant to change shows in its commit.
TEST_CASE("every game type plays to its end, as before, somebody wins, and nothing is logged as an error") {
  using enum GameType;
  using enum BattleEffect;
  // With these, practised heroes and good bots, most rules take part. Tutorial and Survival allow no effects.
  std::map<GameType, std::array<BattleEffect, 2>> effects = {{Deathmatch, {HeroBosses, SuperDangerZone}},
                                                             {TeamDeathmatch, {ReturningNPCs, CoinSpider}},
                                                             {HeadHunter, {ZombieBoss, Car}},
                                                             {Teambattle, {BigHealing, DoubleDash}},
                                                             {TeamDominance, {DashAllDay, FreeKevlar}},
                                                             {Tournament, {ToxicZombies, FieryZombies}},
                                                             {Plunder, {CoinsSurge, CoinsInGrid}},
                                                             {Tutorial2, {Mortars, ReturningZombies}},
                                                             {Payload, {Sickness, CoinGift}}};
  const std::string file = "game/match/headless/endings.txt";
  std::map<std::string, uint64_t> before, now;  // checksums
  std::ifstream lines(file);
  // A missing file leaves the map empty, which the comparison below treats like missing lines.
  for (std::string mode; lines >> mode;) lines >> std::hex >> before[mode];
  std::string changed;
  for (int type = 0; type < memberCount<GameType>(); type++) {
    std::string mode{nameOf(GameType(type))};
    CAPTURE(mode);
    // The seeds differ by type but are fixed, so the same rules give the same checksum. A type
    // without an entry gets two zero effects from operator[].
    HeadlessMatch match(
        {.mode = mode, .seed = 3 + type, .difficulty = 10, .heroLevel = 20, .effects = effects[GameType(type)]});
    while (!match.isOver()) match.tick();
    CHECK(match.errors == 0);
    // A player who falls in Survival leaves no winner; see HeadlessMatch::hear().
    if (mode != "Survival") CHECK(match.winner());
    now[mode] = match.checksum();
    // A type that has no line yet reads as 0 here, and so is reported as changed.
    if (now[mode] != before[mode]) changed += " " + mode;
  }
  if (std::getenv("MEND")) {
    std::ofstream mended(file);
    // The map is sorted by name, so the order of the lines stays the same from one rewrite to the
    // next.
    for (const auto& [mode, checksum] : now) mended << mode << ' ' << std::hex << checksum << '\n';
    CHECK(mended.flush().good());
  } else if (!changed.empty()) {
    FAIL_CHECK("These matches end otherwise than " << file << " says:" << changed << R"(
If you meant to change the rules, numbers or state of matches, run `MEND=ON ./test GameTypes`, which writes the file anew,
and commit it with your change. If not, your change does more than you meant.)");
  }
}

TEST_CASE("teams have a start of their own on each mode's map") {
  for (const std::string mode : {"TeamDeathmatch", "HeadHunter", "Teambattle", "TeamDominance", "Payload"}) {
    CAPTURE(mode);
    HeadlessMatch match({.mode = mode});
    std::map<int, int> teams;  // by spawn area
    for (const PlayerHolder& holder : match.frame().players()) {
      CHECK(holder.spawnAreaIndex < mapData(match.frame()).playerSpawnAreasByTeam.size());
      // try_emplace keeps the first team seen in an area: if team 0 has area 2, a player of team 1
      // there gets 0 back and fails. One team may use several areas.
      CHECK(teams.try_emplace(holder.spawnAreaIndex, holder.team).first->second == holder.team);
    }
  }
}

static std::string answerTo(const std::vector<std::string>& words) {
  try {
    MatchChoice choice;
    // Both this and the constructor may throw. No tick is played, so an empty answer means that
    // the match could be built.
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
    // The list behind the sentence depends on the content, so just the start is compared.
    CHECK(answerTo(words).substr(0, answer.size()) == answer);
  }
  CHECK(answerTo({"--mode", "Survival", "--seed", "7"}) == "");
}

/*
 * Plays short matches by hand to pin down who wins and when. The start helper makes a match in
 * which everybody lives, with the slots split into teams in order; die marks slots dead and then
 * runs CheckGameEnded once, so several deaths count as simultaneous. The cases then compare the
 * frame's state and the raised events with what the mode's rules demand.
 */
#include "simulation/combat/EndGame.h"

#include <doctest/doctest.h>

#include "simulation/model/Events.h"
#include "simulation/model/TestMatch.h"

namespace {
// Everybody lives, in teams of `teamSize`.
Frame& start(TestMatch& match, GameType type, int teamSize = 1) {
  match.config.gameType = type;
  match.config.modeData.teamSize = uint8_t(teamSize);
  Frame& f = match.start<>();
  for (PlayerHolder& holder : f.players()) {
    holder.state = PlayerState::Live;
    // With a teamSize of 2, slots 0 and 1 form team 0, and slots 2 and 3 form team 1.
    holder.team = uint8_t(holder.player.slot() / teamSize);
  }
  return f;
}

int die(Frame& f, std::initializer_list<int> slots) {
  for (int slot : slots) f.Global().playerHolders[slot].state = PlayerState::Dead;
  return EndGame::CheckGameEnded(f, {1, 2}, 3);
}
}  // namespace

TEST_CASE("the last one alive wins, and whoever hasn't spawned counts as alive") {
  TestMatch match(4);
  Frame& f = start(match, GameType::Deathmatch);
  f.Global().playerHolders[3].state = PlayerState::NotSpawned;
  CHECK(die(f, {0, 1}) == 2);
  CHECK_FALSE(f.Global().gameEnded);
  CHECK(die(f, {3}) == 1);
  auto ends = match.raised<EventGameEnd>();
  REQUIRE(ends.size() == 1);
  CHECK(ends[0].winner == PlayerRef(2));
  CHECK(f.Global().playerHolders[2].modeData.deathmatch().endPlace == 1);
  // Nobody is alive now, so a fresh count would give 0 as well; the missing second event is what
  // shows the early return.
  CHECK(die(f, {2}) == 0);  // the match has ended already
  CHECK(match.raised<EventGameEnd>().empty());
}

TEST_CASE("the last one alive beside the payload wins for his whole team") {
  TestMatch match(4);
  Frame& f = start(match, GameType::Payload, 2);
  f.Global().playerHolders[3].modeData.payload().assists = 7;
  CHECK(die(f, {0, 1, 2}) == 1);
  CHECK(f.Global().playerHolders[3].modeData.assists() == 7);
  auto ends = match.raised<EventTeamGameEnd>();
  REQUIRE(ends.size() == 1);
  CHECK(ends[0].winnerTeam == 1);
}

TEST_CASE("a team battle goes over rounds; draws count for nobody") {
  TestMatch match(4);
  match.config.modeData.mode = TeamBattleModeData{.wins = 2};
  Frame& f = start(match, GameType::Teambattle, 2);
  TeamBattleGame& battle = f.Global().modeSpecific.teamBattle();
  auto round = [&](std::initializer_list<int> dead) {
    // The counter and the restart come before the deaths: recordRound stores under round - 1, and
    // CheckGameEnded returns at once while gameEnded is still set from the round before.
    battle.round++;
    EndGame::SetGameRestarted(f);
    for (PlayerHolder& holder : f.players()) holder.state = PlayerState::Live;
    die(f, dead);
    return match.raised<EventTeamGameEnd>();
  };
  CHECK(round({0, 1}).empty());
  CHECK(round({0, 1, 2, 3}).empty());
  CHECK(round({2, 3}).empty());
  // The rounds so far went to team 1, nobody and team 0, so this is team 1's second win and meets
  // wins = 2.
  auto ends = round({0, 1});
  REQUIRE(ends.size() == 1);
  CHECK(ends[0].winnerTeam == 1);
}

TEST_CASE("head hunters win by kills: at once, or when the time is up") {
  TestMatch match(4);
  match.config.modeData.mode = HeadHunterModeData{.killsToWin = 5, .reviveAllowed = true};
  Frame& f = start(match, GameType::HeadHunter, 2);
  f.Global().playerHolders[0].killed = 2;
  f.Global().playerHolders[2].killed = 1;
  f.Global().playerHolders[3].killed = 1;
  // Both teams have 2 kills, fewer than 5, so nothing ends without force.
  die(f, {0});
  CHECK_FALSE(f.Global().gameEnded);
  EndGame::CheckEndHeadhunters(f, {}, -1, true);  // a draw: nobody wins
  CHECK(match.raised<EventTeamGameEnd>().at(0).winnerTeam == -1);

  EndGame::SetGameRestarted(f);
  // Brings team 1 to 4 + 1 = 5 kills, the goal.
  f.Global().playerHolders[3].killed = 4;
  die(f, {0});
  CHECK(match.raised<EventTeamGameEnd>().at(0).winnerTeam == 1);
}

TEST_CASE("without respawn the hunt ends when only the leader can still reach the goal") {
  TestMatch match(3);
  match.config.modeData.mode = HeadHunterModeData{.killsToWin = 2};
  Frame& f = start(match, GameType::HeadHunter);
  f.Global().playerHolders[0].killed = 1;
  die(f, {1});
  CHECK_FALSE(f.Global().gameEnded);  // players 0 and 2 are left, and player 0 still lacks a kill
  f.Global().playerHolders[0].killed = 2;
  // Player 0 now has the 2 kills and is the sole contender, so he wins the match; otherwise the
  // single survivor would just end the round.
  die(f, {2});
  CHECK(match.raised<EventGameEnd>().at(0).winner == PlayerRef(0));
}

/*
 * Decides after a death whether the round or the match is over, and closes it. CheckGameEnded
 * picks a check by game type; the check counts survivors or kills, calls SetGameEnded and then
 * raises an event through endRound, winGame or winTeamGame. While the gameEnded flag is set,
 * further checks return at once, until SetGameRestarted clears it. PreinitGame and
 * SetGameRestarted each switch back one of the two system groups that SetGameEnded switched.
 */
#include "simulation/combat/EndGame.h"

#include "simulation/field/PlayZone.h"
#include "simulation/model/Events.h"
#include "simulation/model/Frame.h"
#include "simulation/model/RuntimeConfig.h"

namespace {
// Equals uint8_t(-1), so the -1 that checkEndTeams uses when no team is left turns into DRAW in
// the cast for recordRound.
constexpr uint8_t DRAW = 255;

struct Scene {  // where the deciding death happened
  Vec2 position;
  Fixed h;
};

void endRound(Frame& f, bool useKillCam, Scene scene) {
  f.Config().SetRoundTimers(f);
  for (auto [entity, body] : f.each<Body2D>()) body.velocity = {};
  f.raise(EventRoundEnd{.playKillCam = useKillCam, .cameraLookPoint = scene.position, .cameraLookH = scene.h});
}

void winGame(Frame& f, PlayerRef winner, Scene scene) {
  f.raise(EventGameEnd{.winner = winner, .cameraLookPoint = scene.position, .cameraLookH = scene.h});
}

void winTeamGame(Frame& f, int team, Scene scene) {
  f.raise(EventTeamGameEnd{.winnerTeam = team, .cameraLookPoint = scene.position, .cameraLookH = scene.h});
}

// Ends the match when at most one player is alive: calls `win` with that player, or with null if nobody is left.
template <class Win> int checkLastStanding(Frame& f, Win&& win) {
  int alive = 0;
  PlayerHolder* last = nullptr;
  for (PlayerHolder& holder : f.players())
    if (holder.alive()) {
      alive++;
      last = &holder;
    }
  if (alive > 1) return alive;
  EndGame::SetGameEnded(f);
  win(last);
  return alive;
}

int checkEndPlayers(Frame& f, Scene scene) {
  return checkLastStanding(f, [&](PlayerHolder* winner) {
    if (winner) winner->modeData.deathmatch().endPlace = 1;
    winGame(f, winner ? winner->player : PlayerRef(), scene);
  });
}

int checkEndPayload(Frame& f, Scene scene) {
  return checkLastStanding(f, [&](PlayerHolder* winner) { winTeamGame(f, winner ? winner->team : -1, scene); });
}

int checkTournamentEnd(Frame& f, Scene scene) {
  int alive = checkEndPlayers(f, scene);
  // checkEndPlayers may have ended the match already; without the first test a round end would be
  // raised on top of it.
  if (!f.Global().gameEnded && PlayZone::IsRoundEnd(f, alive)) {
    EndGame::SetGameEnded(f);
    endRound(f, false, {});
  }
  return alive;
}

// Records who won this round, and returns how many rounds that team has won so far.
int recordRound(Frame& f, TeamBattleGame& game, uint8_t winner) {
  auto results = f.list(game.results);
  while (results.size() < game.round) results.add(DRAW);  // draws may take a match beyond its planned rounds
  int wins = 0;
  // Looks at the earlier rounds; this one is the + 1 in the return. In round 4, with 1, DRAW, 0
  // recorded and team 1 winning, it finds one earlier win, results[3] becomes 1 and 2 is returned.
  // A draw counts no earlier rounds and gives 1.
  for (int round = 0; round + 1 < game.round; round++) wins += winner != DRAW && results[round] == winner;
  if (game.round > 0) results[game.round - 1] = winner;
  return wins + 1;
}

// The last team standing wins the round. A team that has won `rounds` rounds wins the match.
int checkEndTeams(Frame& f, Scene scene, int rounds) {
  uint64_t teams = 0;
  int winner = -1;
  for (const PlayerHolder& holder : f.players())
    if (holder.alive()) {
      // One bit per team, so teammates count once: survivors of teams 0, 1 and 1 set two bits, and
      // popcount gives 2. The modulo keeps the shift below 64.
      teams |= uint64_t(1) << (holder.team % 64);
      winner = holder.team;
    }
  int alive = std::popcount(teams);
  if (alive > 1) return alive;

  for (PlayerHolder& holder : f.players())
    if (auto* place = holder.modeData.get<TeamDeathmatchSpecific>(); place && holder.team == winner)
      place->endPlace = 1;
  auto* battle = f.Global().modeSpecific.get<TeamBattleGame>();
  int wins = battle ? recordRound(f, *battle, uint8_t(winner)) : 1;
  EndGame::SetGameEnded(f);
  if (wins < rounds) endRound(f, true, scene);
  else winTeamGame(f, winner, scene);
  return alive;
}

// Without respawn, the match ends once one player has kills enough and no other can catch up; the round ends when at
// most one is alive.
void checkLastHunter(Frame& f, Scene scene, int killsToWin) {
  int target = killsToWin, alive = 0, contenders = 0;
  for (const PlayerHolder& holder : f.players()) {
    // The bar rises with the best score: with 3 to win and somebody on 5, the others must be able
    // to reach 5.
    target = std::max<int>(target, holder.killed);
    alive += holder.alive();
  }
  const PlayerHolder* leader = nullptr;
  for (const PlayerHolder& holder : f.players()) {
    // A live player can gain at most one kill for each other player alive, a dead one none. With 2
    // to win and two alive, a player on 1 kill counts (1 + 1) and one on 0 doesn't (0 + 1). The
    // comparison comes last, so it adds 1 or 0.
    contenders += holder.killed + (holder.state == PlayerState::Live ? alive - 1 : 0) >= target;
    if (holder.killed >= target) leader = &holder;
  }
  // A sole contender who still lacks kills leaves the leader null, and the hunt goes on while two
  // are alive.
  if (contenders == 1 && leader) {
    EndGame::SetGameEnded(f);
    winGame(f, leader->player, scene);
  } else if (alive <= 1) {
    EndGame::SetGameEnded(f);
    endRound(f, false, {});
  }
}
}  // namespace

void EndGame::CheckEndHeadhunters(Frame& f, Vec2 lastDeathPosition, Fixed h, bool force) {
  auto* hunt = f.Config().modeData.as<HeadHunterModeData>();
  if (!hunt || f.Global().gameEnded) return;
  Scene scene{lastDeathPosition, h};
  if (!hunt->reviveAllowed) return checkLastHunter(f, scene, hunt->killsToWin);

  int best = -1, winner = -1;  // -1: nobody, as in a draw
  bool reached = false;
  for (int team = 0; team < f.Config().GetTeamCount(f) && !reached; team++) {
    int kills = f.teamScore(team);
    reached = kills >= hunt->killsToWin;
    // A tie at the top resets the winner and a higher score sets it again: scores 2, 2, 3 give
    // team 0, then -1, then team 2. The loop stops at the first team that reaches the goal.
    if (reached || kills > best) winner = team;
    else if (kills == best) winner = -1;
    best = std::max(best, kills);
  }
  if (!reached && !force) return;
  SetGameEnded(f);
  if (f.Config().IsTeamGame()) winTeamGame(f, winner, scene);
  else winGame(f, winner < 0 ? PlayerRef() : PlayerRef(winner), scene);
}

int EndGame::CheckGameEnded(Frame& f, Vec2 lastDeathPosition, Fixed h) {
  if (f.Global().gameEnded) return 0;
  Scene scene{lastDeathPosition, h};
  switch (f.Config().gameType) {
    case GameType::TeamDominance:
    case GameType::Plunder:
    case GameType::Tutorial2:
    case GameType::Survival: return 0;  // the systems of these game types end their matches
    case GameType::HeadHunter: CheckEndHeadhunters(f, lastDeathPosition, h, false); return 0;
    case GameType::Tournament: return checkTournamentEnd(f, scene);
    case GameType::Payload: return checkEndPayload(f, scene);
    case GameType::TeamDeathmatch: return checkEndTeams(f, scene, 1);
    case GameType::Teambattle: {
      auto* battle = f.Config().modeData.as<TeamBattleModeData>();
      return checkEndTeams(f, scene, battle ? battle->wins : 1);
    }
    default: return checkEndPlayers(f, scene);
  }
}

void EndGame::SetGameEnded(Frame& f) {
  f.Global().gameEnded = true;
  f.switchResting(Systems::UNTIL_CLEAN_UP, false);
  f.switchResting(Systems::UNTIL_NEXT_ROUND, false);
}

// gameEnded stays set here, so deaths before the restart still end nothing in CheckGameEnded.
void EndGame::PreinitGame(Frame& f) { f.switchResting(Systems::UNTIL_CLEAN_UP, true); }

void EndGame::SetGameRestarted(Frame& f) {
  f.Global().gameEnded = false;
  f.switchResting(Systems::UNTIL_NEXT_ROUND, true);
}

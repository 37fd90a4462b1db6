/*
 * Steers a running match to a chosen end for the player in slot 0. Once a second, after some
 * normal play, bringAbout() either writes fitting scores into the verified frame and sends the
 * command that ends the time, or sends a command that kills somebody. It repeats this until the
 * game has ended.
 */
#include "game/match/headless/Verdict.h"

#include <algorithm>

#include "lockstep/session/Session.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

static constexpr int FIRST = 0;     // slot of the player for whom the verdict is
static constexpr int AFTER = 6;     // seconds of normal play before the end is brought about
static constexpr uint8_t MANY = 9;  // points

// Gives each player some kills, and each player of the winning team one more.
static void giveKills(Frame& f, int winner) {
  // Both teams get the same spread of 0, 1 and 2, so in teams of three the winners have 6 kills
  // against 3. A winner of -1 matches no team, which leaves equal teams level.
  for (PlayerHolder& holder : f.players()) holder.killed = uint8_t(holder.inTeamIndex % 3 + (holder.team == winner));
}

// Splits 240 seconds, in ticks, among the players of a side. At 60 ticks a second and three a
// side, each winner gets 4801 and each other player 2400; in a draw all get 2400.
static void giveTime(Frame& f, int winner) {
  const int share = 240 * f.updateRate() / std::max(1, f.PlayerCount() / 2);
  for (PlayerHolder& holder : f.players())
    holder.modeData.dominance().scoredPoinst = uint16_t(holder.team == winner ? share + 1 : share / 2);
}

// Side, part of the path and position are set together, so that they agree: neutral at the middle
// for a draw, else at the second checkpoint of the winner's path.
static void push(Frame& f, int winner) {
  const PayloadGame& game = f.Global().modeSpecific.payloadGame();
  auto& mech = f.need<Payload>(game.mechRef);
  const PayloadPath& path = mapData(f).payloadPath;
  const bool isDrawn = winner < 0;
  mech.side = mech.controlingTeam = isDrawn ? Payload::NEUTRAL : uint8_t(winner);
  mech.pathPart = isDrawn ? 0 : 2;
  f.need<Transform2D>(game.mechRef).Position =
      isDrawn ? path.middlePoint : path.paths[size_t(winner)].checkpoints.at(1).position;
}

static void giveCoins(Frame& f, bool isWon) {
  auto& ladder = f.Global().modeSpecific.plunderData().leaderboard;
  const auto end = ladder.begin() + f.PlayerCount();
  const auto own = std::find(ladder.begin(), end, PlayerRef(FIRST));
  // Moves him to the first or last place and keeps the others in their order. The coins then fall
  // by MANY with each place, to match the ladder: among 10 players the first has 90 and the last
  // 9.
  isWon ? std::rotate(ladder.begin(), own, own + 1) : std::rotate(own, own + 1, end);
  for (int place = 0; place < f.PlayerCount(); place++)
    f.Global().playerHolders[ladder[size_t(place)]].modeData.plundering().coins =
        uint16_t(MANY * (f.PlayerCount() - place));
}

// Gives players the points that lead to this verdict. False: the mode has no points, and the last one alive wins.
static bool givePoints(Frame& f, Verdict verdict) {
  const int own = f.Global().playerHolders[FIRST].team;
  // Teams are numbered 0 and 1, so 1 - own is the other one; -1 stands for neither.
  const int winner = verdict == Verdict::Drawn ? -1 : verdict == Verdict::Won ? own : 1 - own;
  switch (f.Config().gameType) {
    case GameType::HeadHunter: giveKills(f, winner); return true;
    case GameType::TeamDominance: giveTime(f, winner); return true;
    case GameType::Payload: push(f, winner); return true;
    case GameType::Plunder: giveCoins(f, verdict == Verdict::Won); return true;
    default: return false;
  }
}

void bringAbout(Verdict verdict, Session& session) {
  Frame& f = static_cast<Frame&>(session.verified());
  const PlayerHolder& own = f.Global().playerHolders[FIRST];
  if (verdict == Verdict::Open || f.Global().gameEnded || own.state == PlayerState::NotSpawned) return;
  const int since = f.Number - f.Global().mapData.roundStartFrame;
  // At 60 ticks a second this lets through ticks 360, 420, 480 and so on of the round.
  if (since < AFTER * f.updateRate() || since % f.updateRate()) return;
  auto send = [&](const Command& command) { session.SendCommand(CommandFactories(f.Config()).write(command)); };
  // The points are written anew each second, which replaces whatever play has changed since.
  if (givePoints(f, verdict)) return send(DebugCommandOutOfTime{});
  const bool isLost = verdict == Verdict::Lost, isAlive = f.get<LiveData>(own.character) && own.alive();
  const bool hasMates = std::ranges::any_of(f.players(), [&](const PlayerHolder& holder) {
    return holder.player != own.player && holder.team == own.team && holder.alive();
  });
  // The first flag is set only while he must lose and still lives, the second only if he must lose
  // in a team game and has living mates.
  send(DebugKillSomeone{FIRST, isLost && isAlive, isLost && f.Config().IsTeamGame() && hasMates});
}

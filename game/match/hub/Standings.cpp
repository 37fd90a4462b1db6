#include "game/match/hub/Standings.h"

#include "simulation/model/RuntimeConfig.h"
#include "simulation/rules/DominanceSpecificSystem.h"

namespace QV::Game {

std::optional<int32_t> endFrameOf(const Frame& f) {
  const ModeSpecificData& mode = f.Global().modeSpecific;
  if (const auto* plunder = mode.get<PlunderSpecificData>()) return plunder->endFrame;
  if (const auto* lesson = mode.get<Tutorial2Data>()) return lesson->endFrame;
  if (const auto* limited = mode.get<TimeLimitedGame>()) return limited->endFrame;
  if (const auto* payload = mode.get<PayloadGame>()) return payload->endFrame;
  return {};
}

int heldPercent(const Frame& f, int team) {
  int points = 0;
  for (const PlayerHolder& holder : f.players())
    if (const auto* own = holder.modeData.get<DominanceSpecific>(); own && holder.team == team)
      points += own->scoredPoinst;
  return points * 100 / (f.updateRate() * DominanceSpecificSystem::SECONDS_TO_WIN);
}

std::vector<CoinPlace> coinLadder(const Frame& f) {
  std::vector<CoinPlace> ladder;
  const auto* plunder = f.Global().modeSpecific.get<PlunderSpecificData>();
  for (int i = 0; plunder && i < f.PlayerCount(); i++) {
    const PlayerRef player = plunder->leaderboard[size_t(i)];
    if (!player.valid()) continue;
    const PlayerHolder& holder = f.Global().playerHolders[player];
    const auto* own = holder.modeData.get<PlunderSpecific>();
    ladder.push_back({.player = player,
                      .place = i + 1,
                      .coins = own ? own->coins : 0,
                      .lostCoins = own ? own->lostCoins : 0,
                      .isEliminated = holder.state == PlayerState::Dead && !f.Config().AllowRespawn()});
  }
  return ladder;
}

}  // namespace QV::Game

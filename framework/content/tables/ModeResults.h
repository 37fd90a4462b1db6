#pragma once
// Who has won, and what becomes of his win streak. The server decides it; end screens work it out themselves, to show
// it before the server's reply.

#include "framework/content/tables/ModeTables.h"
#include "simulation/enums/GameMatchResult.h"
#include "simulation/enums/GameType.h"

// Whether the mode has two sides, one of which wins. In such a mode, a player's place isn't his rank: it is 1 for a
// win, 2 for a draw and 3 for a loss, as in GameMatchResult.
inline bool isWinLoose(const GameModesRow& mode) {
  const auto type = named<GameType>(mode.BaseMode);
  return mode.Teams == 2 && (type == GameType::HeadHunter || type == GameType::Teambattle ||
                             type == GameType::TeamDominance || type == GameType::Payload);
}

// Places count from 1. Below 0: the player left before the end. If the mode has no WinLosePlace, all who stay to the
// end win.
inline GameMatchResult resultOfPlace(const GameModesRow& mode, int64_t place) {
  const std::vector<int32_t>& limits = mode.WinLosePlace;
  if (place < 0) return GameMatchResult::Lost;
  if (limits.size() < 2 || place <= limits[0]) return GameMatchResult::Win;
  return place >= limits[1] ? GameMatchResult::Lost : GameMatchResult::Draw;
}

// What counts as the place of a player who left before the end.
inline int64_t lastPlace(const GameModesRow& mode) {
  return isWinLoose(mode) ? int64_t(GameMatchResult::Lost) : mode.Teams;
}

// The best third of a losing side keep their win streaks.
inline int64_t streakAfter(const GameModesRow& mode, int64_t place, int64_t inTeamPlace, int64_t before) {
  const GameMatchResult result = resultOfPlace(mode, place);
  if (result == GameMatchResult::Win) return before + 1;
  const bool isAmongTheBest = isWinLoose(mode) && inTeamPlace <= (mode.TeamSize + 2) / 3;
  return result == GameMatchResult::Draw || isAmongTheBest ? before : 0;
}

#pragma once
// Events that open the windows about the player's progress. Any code may publish them:
//
//   m_EventAggregator->Publish(OpenTrophyRoad{level});

#include <optional>

namespace QV::Events {

struct OpenTrophyRoad {      // the road's screen
  std::optional<int> level;  // the step to look at; none: where the player stands
};
struct OpenPlayerLevels {    // the screen of the player's levels
  std::optional<int> level;  // the level to look at; none: the player's own
};
struct OpenSeasonPass {};    // the pass's screen
struct OpenLeaderboards {};  // the screen that ranks players

}  // namespace QV::Events

#pragma once
#include <string>

namespace QV::Events {

// Opens the profile's dialog: of anybody whom the player has met.
struct OpenProfile {
  std::string playerId;  // none: the player himself
};

}  // namespace QV::Events

#pragma once
#include "engine/core/Object.h"

namespace Corvane::Core {

// The address of the relay, which connects players for a match. Empty: there is no relay, and battles are against bots.
class RelayAddress : public engine::Component {
 public:
  std::string address;
  FIELDS(address)
};

}  // namespace Corvane::Core

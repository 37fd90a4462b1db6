#pragma once
#include "engine/core/Object.h"

namespace Corvane::Core {

// The address of the relay, where players meet; empty: there is none, and battles are against bots.
class RelayAddress : public engine::Component {
 public:
  std::string address;
  FIELDS(address)
};

}  // namespace Corvane::Core

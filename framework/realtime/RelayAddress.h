#pragma once
#include "engine/core/Object.h"

namespace Corvane::Core {

// Where others are met; empty: nowhere, and battles are against bots.
class RelayAddress : public engine::Component {
 public:
  std::string address;
  FIELDS(address)
};

}  // namespace Corvane::Core

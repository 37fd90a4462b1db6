#pragma once
#include "engine/core/Object.h"

namespace Corvane::Core {

// The faults of a window's buttons and lists, in words and with their paths: buttons that nobody listens to, hidden
// ones too, buttons that no finger reaches, and lists without room.
std::vector<std::string> deadButtons(const engine::Object& window);

}  // namespace Corvane::Core

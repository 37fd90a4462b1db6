#pragma once
#include "engine/core/Object.h"

namespace Corvane::Core {

// Buttons of a window that nobody listens to, also while they aren't seen, those that no finger reaches, and lists
// without room. Each is told with its path.
std::vector<std::string> deadButtons(const engine::Object& window);

}  // namespace Corvane::Core

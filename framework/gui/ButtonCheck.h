#pragma once
#include "engine/core/Object.h"

namespace Corvane::Core {

// Describes the faults of a window's buttons and lists, each with its path: buttons that nobody listens to (also hidden
// ones), buttons that no finger reaches, and lists whose area is empty, so that no entry can be seen.
std::vector<std::string> deadButtons(const engine::Object& window);

}  // namespace Corvane::Core

#pragma once
#include <cstddef>

namespace Corvane::Core {

size_t livingSubscriptions();  // to all subjects and events of the program; see engine/core/Living.h

}  // namespace Corvane::Core

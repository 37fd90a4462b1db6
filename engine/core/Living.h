#pragma once
// How much lives now. Compared at two moments that should be alike, the numbers tell whether something was left over.

#include <cstddef>

namespace engine {

size_t livingReferables();  // objects, components, scenes and services

}  // namespace engine

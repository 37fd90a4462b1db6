#pragma once
// Counts what is in memory now. Counts of two moments that should be alike tell whether something was left over.

#include <cstddef>

namespace engine {

size_t livingReferables();  // objects, components, scenes and services

}  // namespace engine

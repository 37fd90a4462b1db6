#pragma once
// Counts what is in memory now. If two counts differ that should be equal, something wasn't freed.

#include <cstddef>

namespace engine {

size_t livingReferables();  // objects, components, scenes and services

}  // namespace engine

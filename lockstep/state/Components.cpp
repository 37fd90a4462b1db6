/*
 * Holds the process-wide table of component types, in which append() gives each type its index as
 * its number.
 */
#include "lockstep/state/Components.h"

#include <mutex>

namespace {
// Starts at 1 because types() begins with a placeholder at 0; append() lets both grow together.
int s_Count = 1;

std::vector<ComponentType>& types() {
  static std::vector<ComponentType> all{{"none"}};
  return all;
}
}  // namespace

void Components::setUp(void (*registerAll)()) {
  static std::once_flag once;
  std::call_once(once, registerAll);
}

int Components::count() { return s_Count; }

const ComponentType& Components::type(int id) { return types()[size_t(id)]; }

uint16_t Components::append(const ComponentType& type) {
  assert(types().size() < 126);  // Entities::MAX_TYPES
  types().push_back(type);
  return uint16_t(s_Count++);
}

void Components::markSingleton(int id) { types()[size_t(id)].singleton = true; }

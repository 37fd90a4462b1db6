/*
 * Shows a number of tiles by copying the first child until there are enough, switching surplus
 * ones off for later use, and then filling those that are shown.
 */
#include "framework/gui/Tiles.h"

#include "engine/core/ComponentClass.h"

namespace Corvane::Core {

COMPONENT(Tiles)

void Tiles::show(int count, const std::function<void(int, engine::Object&)>& fill) {
  auto& tiles = object().children();
  assert(!tiles.empty() && "its child in the template is the example");
  while (int(tiles.size()) < count) tiles[0]->copy(&object(), m_Container);
  for (int i = 0; i < int(tiles.size()); i++) tiles[size_t(i)]->setActive(i < count);
  for (int i = 0; i < count; i++) fill(i, *tiles[size_t(i)]);
}

}  // namespace Corvane::Core

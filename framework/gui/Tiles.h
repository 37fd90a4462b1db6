#pragma once
#include "engine/core/Object.h"

namespace engine {
class Container;
}

namespace Corvane::Core {

// Shows a few things of one kind, without scrolling. Each tile is a copy of the child in the template:
//
//   Rewards Row 800x200 spacing=20 + Tiles
//     Reward reward-tile
//
// The window's code fills in the tiles: m_Rewards->show<RewardTile>(rewards);
class Tiles : public engine::Component {
 public:
  NEEDS(m_Container)
  void show(int count, const std::function<void(int index, engine::Object& tile)>& fill);
  template <class Tile, class Items> void show(const Items& items) {
    show(int(items.size()), [&](int i, engine::Object& tile) { tile.get<Tile>()->show(items[size_t(i)]); });
  }
  engine::Object& tile(int index) const {
    assert(size_t(index) < object().children().size() && "no tile of that number was shown");
    return *object().children()[size_t(index)];
  }

 private:
  engine::Ref<engine::Container> m_Container;
};

}  // namespace Corvane::Core

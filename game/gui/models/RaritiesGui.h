#pragma once
#include <algorithm>

#include "engine/core/Palette.h"

namespace QV::Gui {

struct RaritiesGui {
  static engine::Color GetUiColor(int rarity) {
    static constexpr std::string_view NAMES[] = {"common", "rare", "epic", "legendary"};
    return *engine::paletteColor(NAMES[std::clamp(rarity, 0, 3)]);
  }
};

}  // namespace QV::Gui

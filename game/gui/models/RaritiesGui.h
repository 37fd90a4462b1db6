#pragma once
#include "framework/presets/GamePresets.h"
#include "game/heroes/LegendBase.h"

namespace QV::Gui {

struct RaritiesGui {
  static engine::Color GetUiColor(int rarity) {
    return DataPresets::preset<DataPresets::RarityPreset>(Meta::Rarity(std::clamp(rarity, 0, 3))).uiColor;
  }
};

}  // namespace QV::Gui

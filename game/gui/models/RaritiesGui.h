#pragma once
#include "engine/interface/Image.h"
#include "framework/presets/GamePresets.h"
#include "game/heroes/LegendBase.h"

namespace QV::Gui {

struct RaritiesGui {
  static engine::Color GetUiColor(int rarity) {
    return DataPresets::preset<DataPresets::RarityPreset>(Meta::Rarity(std::clamp(rarity, 0, 3))).uiColor;
  }
  static engine::Color GetTextColor(int rarity) {  // paler: for words on a dark plate
    return DataPresets::preset<DataPresets::RarityPreset>(Meta::Rarity(std::clamp(rarity, 0, 3))).textColor;
  }
  // Marks tell the rarity to players who can't tell its colours apart: none for a common thing, four for a legendary
  // one.
  static void ShowMarks(const std::vector<engine::Ref<engine::Image>>& marks, int rarity) {
    for (size_t i = 0; i < marks.size(); i++) marks[i]->object().setActive(rarity > 0 && int(i) <= rarity);
  }
};

}  // namespace QV::Gui

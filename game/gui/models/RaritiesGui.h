#pragma once
#include "engine/interface/Image.h"
#include "framework/presets/GamePresets.h"
#include "game/heroes/LegendBase.h"

namespace QV::Gui {

struct RaritiesGui {
  static engine::Color GetUiColor(int rarity) {
    return DataPresets::preset<DataPresets::RarityPreset>(Meta::Rarity(std::clamp(rarity, 0, 3))).uiColor;
  }
  // Marks tell the rarity to whoever doesn't see its colours apart: none for what is common, four for what is
  // legendary.
  static void ShowMarks(const std::vector<engine::Ref<engine::Image>>& marks, int rarity) {
    for (size_t i = 0; i < marks.size(); i++) marks[i]->object().setActive(rarity > 0 && int(i) <= rarity);
  }
};

}  // namespace QV::Gui

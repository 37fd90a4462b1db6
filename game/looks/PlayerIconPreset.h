#pragma once
#include "framework/presets/Preset.h"

namespace QV::DataPresets {

// What is seen on a player's picture, by its id. Those of heroes show them.
struct PlayerIconPreset {
  static constexpr std::string_view KIND = "PlayerIcons";
  std::string mesh;  // of whoever has a head, that alone is seen
  FIELDS(mesh)

  // Some come with a frame of their own: 10061 is picture 61 in it.
  static constexpr int SPECIAL = 10000;
  static constexpr bool isSpecial(int iconId) { return iconId >= SPECIAL; }
  static constexpr int pictureOf(int iconId) { return isSpecial(iconId) ? iconId - SPECIAL : iconId; }
};

}  // namespace QV::DataPresets

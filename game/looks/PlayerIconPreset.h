#pragma once
#include "framework/presets/Preset.h"

namespace QV::DataPresets {

// The mesh that a player's icon shows. The preset's name is the number that pictureOf() returns; icons that show a hero
// have no preset.
struct PlayerIconPreset {
  static constexpr std::string_view KIND = "PlayerIcons";
  std::string mesh;  // if it has a head, only the head is shown
  FIELDS(mesh)

  // Some icons have a special border: icon 10061 is picture 61 with this border.
  static constexpr int SPECIAL = 10000;
  static constexpr bool isSpecial(int iconId) { return iconId >= SPECIAL; }
  static constexpr int pictureOf(int iconId) { return isSpecial(iconId) ? iconId - SPECIAL : iconId; }
};

}  // namespace QV::DataPresets

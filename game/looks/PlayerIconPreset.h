#pragma once
#include "framework/presets/Preset.h"

namespace QV::DataPresets {

// What is seen on a player's picture, by its id. Those of heroes show them.
struct PlayerIconPreset {
  static constexpr std::string_view KIND = "PlayerIcons";
  std::string mesh;  // of who has a head, that alone is seen
  FIELDS(mesh)
};

}  // namespace QV::DataPresets

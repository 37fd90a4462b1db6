#pragma once
#include "framework/presets/Preset.h"

namespace QV::DataPresets {

// What is hunted in a scavenger hunt, and what it looks like.
struct ScavengeHuntTheme {
  static constexpr std::string_view KIND = "ScavengeHuntThemes", USUAL = "Scrapyard";
  engine::Color themeColor = MISSING;
  std::string ingameModel;      // a token in a match: a mesh
  std::string token;            // the same in menus, a mesh; also its sign, a sprite
  std::string heap;             // a heap of tokens, in menus: a mesh
  std::string currencyNameLoc;  // what tokens are called

  static const ScavengeHuntTheme& of(std::string_view id) {  // an unknown id is logged, and gives the usual theme
    const auto& theme = preset<ScavengeHuntTheme>(id.empty() ? USUAL : id);
    return theme.themeColor == MISSING ? preset<ScavengeHuntTheme>(USUAL) : theme;
  }
  FIELDS(themeColor, ingameModel, token, heap, currencyNameLoc)
};

}  // namespace QV::DataPresets

#pragma once
#include "framework/presets/Preset.h"

namespace QV::DataPresets {

// What is hunted in a scavenger hunt, and what it looks like.
struct ScavengeHuntTheme {
  static constexpr std::string_view KIND = "ScavengeHuntThemes", USUAL = "Scrapyard";
  engine::Color themeColor = MISSING;
  std::string ingameModel;      // mesh of a token in a match
  std::string token;            // name of a token's mesh in menus, and of its icon
  std::string heap;             // mesh of a heap of tokens, in menus
  std::string currencyNameLoc;  // what tokens are called

  static const ScavengeHuntTheme& of(std::string_view id) {  // an unknown id is logged, and gives the usual theme
    const auto& theme = preset<ScavengeHuntTheme>(id.empty() ? USUAL : id);
    return theme.themeColor == MISSING ? preset<ScavengeHuntTheme>(USUAL) : theme;
  }
  FIELDS(themeColor, ingameModel, token, heap, currencyNameLoc)
};

}  // namespace QV::DataPresets

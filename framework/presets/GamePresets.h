#pragma once
// The kinds of presets (Preset.h) that many windows read. In their fields, a localization is the id of a text, a sprite
// the name of a small image, and a texture the name of a menu picture.

#include "framework/presets/Preset.h"

ENUM(RankGroup, uint8_t, Rookie, Bronze, Silver, Gold, Diamond, Champion)
ENUM(CrateAnimation, uint8_t, jump, shake, shakeJump, jumpRotate)

namespace QV::DataPresets {
using engine::Color;

struct RarityPreset {
  static constexpr std::string_view KIND = "Rarities";
  std::string nameLocalization;
  Color uiColor = MISSING, textColor = MISSING;
  std::string randomCardSilhouetteHero;  // the hero whose silhouette stands for any hero of this rarity
  FIELDS(nameLocalization, uiColor, textColor, randomCardSilhouetteHero)
};

struct CurrencyPreset {
  static constexpr std::string_view KIND = "Currencies";
  std::string localizationId, iconSpriteSmall, iconBigTexture, mesh;
  Color guiColor = MISSING;
  std::string notEnoughCurrencyTipLocalizationId;  // may be empty
  FIELDS(localizationId, iconSpriteSmall, iconBigTexture, mesh, guiColor, notEnoughCurrencyTipLocalizationId)
};

struct RankPreset {
  static constexpr std::string_view KIND = "Ranks";
  std::string nameLocalization, iconSprite, iconBigTexture;
  Color uiColor = MISSING, uiColorSecondary = MISSING;
  FIELDS(nameLocalization, iconSprite, iconBigTexture, uiColor, uiColorSecondary)
};

struct HeroClassPreset {
  static constexpr std::string_view KIND = "HeroClasses";
  std::string classNameLoc, classDescLoc, classSprite;
  Color classColor = MISSING;
  FIELDS(classNameLoc, classDescLoc, classSprite, classColor)
};

struct MapInfo {
  static constexpr std::string_view KIND = "Maps";
  std::string mapLocId, iconTextureId;
  FIELDS(mapLocId, iconTextureId)
};

struct GameModifierPreset {
  static constexpr std::string_view KIND = "GameModifiers";
  std::string nameLocalization, descriptionLocalization, iconSprite;
  FIELDS(nameLocalization, descriptionLocalization, iconSprite)
};

struct GadgetPreset {
  static constexpr std::string_view KIND = "Gadgets";
  std::string localizationId, iconSprite;
  FIELDS(localizationId, iconSprite)
};

// A cause of death in a match that isn't a weapon.
struct SpecialKillPreset {
  static constexpr std::string_view KIND = "SpecialKills";
  std::string localizationId, iconSprite;
  FIELDS(localizationId, iconSprite)
};

struct UpgradePreset {
  static constexpr std::string_view KIND = "WeaponUpgrades";
  std::string localizationId, iconBasicMain;
  FIELDS(localizationId, iconBasicMain)
};

struct CustomizationCategoryPreset {
  static constexpr std::string_view KIND = "CustomizationCategories";
  std::string nameLocalization, iconSprite;
  FIELDS(nameLocalization, iconSprite)
};

struct GearTypePreset {
  static constexpr std::string_view KIND = "GearTypes";
  std::string locId, iconName;
  FIELDS(locId, iconName)
};

// A preset's name is the quality's number, from 0. The highest qualities have a contrasting colour beside their own.
struct GearQualityPreset {
  static constexpr std::string_view KIND = "GearQualities";
  std::string locId;
  Color color = MISSING, contrastColorOptional{0, 0, 0, 1};  // black: none
  Color contrast() const { return contrastColorOptional == Color{0, 0, 0, 1} ? color : contrastColorOptional; }
  FIELDS(locId, color, contrastColorOptional)
};

struct CratePreset {
  static constexpr std::string_view KIND = "Crates";
  std::string nameLocalization, mesh;
  Color guiColor = MISSING, guiContrastColor = MISSING;
  // sizeScale: of the crate's picture; particlesStrength: of the sparks around it.
  float sizeScale = 1, particlesStrength = 0.5f;
  int32_t visualRarity = 0;
  CrateAnimation modelOpenAnimation{};  // how the crate moves until it bursts open
  FIELDS(nameLocalization, mesh, guiColor, guiContrastColor, sizeScale, particlesStrength, visualRarity,
         modelOpenAnimation)
};

}  // namespace QV::DataPresets

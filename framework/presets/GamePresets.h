#pragma once
// The kinds of presets (Preset.h) that many windows read. Localizations are ids of texts; sprites are small, textures
// are menu pictures.

#include "framework/presets/Preset.h"

ENUM(RankGroup, uint8_t, Rookie, Bronze, Silver, Gold, Diamond, Champion)
ENUM(CrateAnimation, uint8_t, jump, shake, shakeJump, jumpRotate)

namespace QV::DataPresets {
using engine::Color;

struct RarityPreset {
  static constexpr std::string_view KIND = "Rarities";
  std::string nameLocalization;
  Color uiColor = MISSING, textColor = MISSING;
  std::string randomCardSilhouetteHero;  // stands for any hero of this rarity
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

// What somebody died of, if it wasn't a weapon.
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

// A preset's name is the quality's number, from 0. The highest have a contrasting colour beside their own.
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
  float sizeScale = 1, particlesStrength = 0.5f;  // of its picture, and of what sparkles around it
  int32_t visualRarity = 0;
  CrateAnimation modelOpenAnimation{};  // what it does until it bursts open
  FIELDS(nameLocalization, mesh, guiColor, guiContrastColor, sizeScale, particlesStrength, visualRarity,
         modelOpenAnimation)
};

}  // namespace QV::DataPresets

#pragma once
// What a crate looks like, by its id. The looks are in Crates.presets; an unknown crate has those of
// "unimplemented-crate".

#include "engine/core/Vector.h"
#include "framework/presets/GamePresets.h"

namespace Corvane::Core {
class LocalizationModule;
}

namespace QV::Gui {

struct CratesGui {
  static bool IsCapsule(std::string_view crateId) { return crateId.find("capsule") != crateId.npos; }
  static const DataPresets::CratePreset& GetPreset(const std::string& crateId);
  // "Golden", or "Golden crate".
  static std::string GetName(const std::string& crateId, bool fullName, const Corvane::Core::LocalizationModule& texts);
  static engine::Color GetGuiColor(const std::string& crateId) { return GetPreset(crateId).guiColor; }
  static engine::Color GetGuiContrastColor(const std::string& crateId) { return GetPreset(crateId).guiContrastColor; }
  static int GetVisualRarity(const std::string& crateId) { return GetPreset(crateId).visualRarity; }
  static const std::string& GetMesh(const std::string& crateId) { return GetPreset(crateId).mesh; }
  static CrateAnimation GetOpening(const std::string& crateId) { return GetPreset(crateId).modelOpenAnimation; }
  // How large the crate is shown beside others; 1: as its mesh is.
  static float GetSizeScale(const std::string& crateId) { return GetPreset(crateId).sizeScale; }
};

}  // namespace QV::Gui

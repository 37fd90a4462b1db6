/*
 * Finds a crate's preset by its id and builds its display name from it. Both go through GetPreset,
 * so an id without a preset still gets a name.
 */
#include "game/crates/CratesGui.h"

#include "engine/core/Recipes.h"
#include "framework/texts/LocalizationModule.h"

namespace QV::Gui {
using DataPresets::CratePreset;

const CratePreset& CratesGui::GetPreset(const std::string& crateId) {
  const auto all = engine::Recipes::need(".presets", CratePreset::KIND);
  // A null tree counts as knowing no crate, so the fallback preset is used then, too.
  const bool isKnown = all && std::any_of(all->node.children.begin(), all->node.children.end(),
                                          [&](const engine::TreeNode& line) { return line.name == crateId; });
  return DataPresets::preset<CratePreset>(isKnown ? crateId : "unimplemented-crate");
}

std::string CratesGui::GetName(const std::string& crateId, bool fullName,
                               const Corvane::Core::LocalizationModule& texts) {
  const std::string name = texts.Localize(GetPreset(crateId).nameLocalization);
  return fullName ? texts.LocalizeFormat(IsCapsule(crateId) ? "ID_CapsuleX" : "ID_CrateX", name) : name;
}

}  // namespace QV::Gui

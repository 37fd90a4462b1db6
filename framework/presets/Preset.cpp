/*
 * Fills a preset of any type by the names of its fields. readPreset() runs fill() first with the
 * line of the kind, then with the preset's own line, so that own values replace the common ones.
 */
#include "framework/presets/Preset.h"

#include "engine/core/Recipes.h"

namespace QV::DataPresets {

static void fill(const engine::Recipe& recipe, const engine::TreeNode& line, std::string_view name,
                 const engine::RecordType& type, void* preset) {
  const auto fields = type.fieldNames();
  for (const engine::TreeNode::Word& word : line.words) {
    const auto field = std::find(fields.begin(), fields.end(), word.key);
    if (field == fields.end()) {
      recipe.complain(word.line, recipe.node.name + " have no " + (word.key.empty() ? word.value.text : word.key));
      continue;
    }
    engine::Value value = word.value;
    // Changes a copy, because other presets read the same recipe. For Silver, ID_Rank_* becomes
    // ID_Rank_Silver; only the first star is replaced.
    if (size_t star = value.text.find('*'); star != value.text.npos) value.text.replace(star, 1, name);
    const size_t at = size_t(field - fields.begin());
    // A value that can't be read is logged, and the words after it still count.
    try {
      type.types[at]->read(value, type.addressesIn(preset)[at]);
    } catch (const std::runtime_error& error) {
      recipe.complain(word.line, error.what());
    }
  }
}

void readPreset(std::string_view kind, std::string_view name, const engine::RecordType& type, void* preset) {
  const auto recipe = engine::Recipes::need(".presets", kind);
  if (!recipe) return;
  fill(*recipe, recipe->node, name, type, preset);
  const auto& lines = recipe->node.children;
  const auto own = std::find_if(lines.begin(), lines.end(), [&](auto& line) { return line.name == name; });
  if (own != lines.end()) fill(*recipe, *own, name, type, preset);
  else if (!lines.empty()) recipe->complain(recipe->node.line, "there is no " + std::string(name));
}

}  // namespace QV::DataPresets

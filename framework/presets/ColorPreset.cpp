/*
 * Reads the file of colours into one shared object and answers lookups in it. load() pairs each
 * field with the line of the same name and logs what doesn't fit, but goes on, so a mistake costs
 * one colour and not the rest.
 */
#include "framework/presets/ColorPreset.h"

#include "engine/core/Content.h"
#include "engine/core/FieldType.h"
#include "engine/core/Log.h"
#include "engine/core/Tree.h"

namespace QV::Graphic {

using engine::Color;

// The unqualified read() in load() finds this one for lists of colours, and those of the engine
// for the other types.
static void read(const engine::Value& from, std::vector<Color>& to) {
  to.resize(from.items.size());
  for (size_t i = 0; i < to.size(); i++) engine::read(from.items[i], to[i]);
}

static ColorPreset load() {
  ColorPreset colors;
  const std::string file = engine::Content::find("Game", ".colors").value_or("Game.colors");
  auto mistake = [&](int line, const std::string& what) {
    engine::logError(file + ":" + std::to_string(line) + ": " + what);
  };
  // Points into tree, which therefore has to live as long as this map. If a name stands twice in
  // the file, the later line counts.
  std::map<std::string, const engine::TreeNode*, std::less<>> lines;
  const auto tree = engine::parseTree(engine::Content::read(file).value_or(""), mistake);
  for (const engine::TreeNode& line : tree) lines[line.name] = &line;

  const auto names = engine::recordType<ColorPreset>().fieldNames();
  // Counts along with withFields(): names and fields have to come in the same order, and the comma
  // fold below keeps to it.
  size_t next = 0;
  auto fill = [&](auto& color) {
    const std::string_view name = names[next++];
    auto found = lines.find(name);
    if (found == lines.end()) return mistake(0, "misses " + std::string(name));
    const engine::TreeNode& line = *found->second;
    // Lines that are used leave the map, so those left at the end have names that no field has.
    lines.erase(found);
    try {
      if (line.words.size() != 1) throw std::runtime_error("expects a name and a colour");
      read(line.words[0].value, color);
    } catch (const std::runtime_error& error) {
      mistake(line.line, error.what());
    }
  };
  colors.withFields([&](auto&... each) { (fill(each), ...); });
  for (auto& [name, line] : lines) mistake(line->line, "no colour of the game is called " + name);
  return colors;
}

const ColorPreset& ColorPreset::get() {
  static const ColorPreset colors = load();
  return colors;
}

Color ColorPreset::GetInPartyColor(int index) const {
  // The negative goes first, since cast to size_t it would become a huge place.
  const size_t place = size_t(std::max(index, 0));
  return place < playerInTeamColors.size() ? playerInTeamColors[place] : playerFriendly;
}

Color ColorPreset::GetClanRankColor(int rank) const {
  return clanRankColors.at(size_t(std::clamp(rank, 0, int(clanRankColors.size()) - 1)));
}

Color ColorPreset::GetTaskColor(std::string_view groupCode) const {
  return taskGroupColors.at(groupCode == "M" ? 2 : groupCode == "W" ? 1 : 0);
}

engine::Gradient ColorPreset::GetDamageParticleGradient(bool friendly, DamageType damageType) const {
  if (damageType != DamageType::Poison) return {};
  return friendly ? friendlyPoison : enemyPoison;
}

std::string ColorPreset::hex(Color color) {
  // Rounds to the nearest step: 0.5 gives 127.5 + 0.5 = 128, written as 80. The clamp keeps each
  // part to two digits, so that the text fits its eight characters with the closing zero.
  auto byte = [](float part) { return int(engine::clamp01(part) * 255 + 0.5f); };
  char text[8];
  std::snprintf(text, sizeof text, "#%02X%02X%02X", byte(color.r), byte(color.g), byte(color.b));
  return text;
}

std::string ColorPreset::ColorText(std::string_view text, Color color) {
  return "<color=" + hex(color) + ">" + std::string(text) + "</color>";
}

}  // namespace QV::Graphic

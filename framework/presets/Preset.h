#pragma once
// A preset says what something in the game, such as a rank, is called and what it looks like. *.presets files have a
// line for each preset:
//
//   Ranks      nameLocalization=ID_Rank_* iconSprite=rank-*     what all have in common; * is the value's name
//     Silver   uiColor=#c6cfe2
//
//   m_Name->setText(translated(preset<RankPreset>(RankGroup::Silver).nameLocalization));

#include <map>
#include <string>

#include "engine/core/FieldType.h"

namespace QV::DataPresets {

// Fills a preset of that kind. The log names what is missing.
void readPreset(std::string_view kind, std::string_view name, const engine::RecordType& type, void* preset);

// Like preset(), for code that has to change a preset, as a live event does.
template <class T> T& changeablePreset(std::string_view name) {
  static std::map<std::string, T, std::less<>> known;
  auto found = known.find(name);
  if (found == known.end()) {
    found = known.emplace(name, T()).first;
    readPreset(T::KIND, name, engine::recordType<T>(), &found->second);
  }
  return found->second;
}
// An unknown value has a preset, too: it shows the id of the missing text in place of a name, and the colour MISSING.
template <class T> const T& preset(std::string_view name) { return changeablePreset<T>(name); }
template <class T, class Value> const T& preset(Value value) requires std::is_enum_v<Value> {
  return preset<T>(nameOf(value));
}

inline constexpr engine::Color MISSING{1, 0, 1, 1};

}  // namespace QV::DataPresets

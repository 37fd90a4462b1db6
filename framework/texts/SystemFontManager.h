#pragma once
#include <unordered_set>

namespace Corvane::Core {

// Finds characters that no typeface of the program has, such as those of players' names, in the fonts of the device.
class SystemFontManager {
 public:
  explicit SystemFontManager(std::vector<std::string> fontsLocations = deviceFonts());
  static std::vector<std::string> deviceFonts();

  void PreloadText(std::string_view text);
  void UnloadFonts();

 private:
  std::u32string wanted(std::string_view text) const;
  void giveUp(std::u32string_view characters);

  std::vector<std::string> m_FontsLocations, m_LoadedFonts;
  std::unordered_set<char32_t> m_MissingChars;  // no font has them: they are never looked for again
};

}  // namespace Corvane::Core

#pragma once
#include "framework/core/FontAsset.h"

namespace Corvane::Core {

// Finds characters that no font of the program has, such as those of players' names, in the fonts of the phone.
class SystemFontManager {
 public:
  explicit SystemFontManager(std::shared_ptr<FontAsset> systemFont, std::vector<std::string> fontsLocations = deviceFonts());

  void PreloadText(std::string_view text);
  void UnloadFonts();

 private:
  std::u32string filtered(std::string_view text) const;
  std::u32string loadFont(const std::string& path, std::u32string_view requested);  // what is missing then
  void giveUp(std::u32string_view characters);

  std::vector<std::string> m_FontsLocations;
  std::map<std::string, std::shared_ptr<FontAsset>> m_LoadedFonts;  // by the file
  std::shared_ptr<FontAsset> m_SystemFont;
  std::unordered_set<char32_t> m_MissingChars;  // no font has them: they are never looked for again
};

}  // namespace Corvane::Core

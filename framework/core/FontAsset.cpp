/*
 * Finds font files and tells which characters are lacking, in two ways. A FontAsset knows only
 * what AddCharacters gave it, so a freshly loaded one has no characters, whatever its file holds.
 * missingInFile asks the file itself through FreeType.
 */
#include "framework/core/FontAsset.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <filesystem>

#include "engine/core/Content.h"
#include "engine/core/Log.h"

namespace Corvane::Core {
namespace fs = std::filesystem;

std::shared_ptr<FontAsset> FontAsset::load(const std::string& fontFile) {
  std::optional<std::string> file = engine::Content::find(fontFile);
  // The program's content comes first. Device fonts are compared without folder and extension, and
  // the last match in sorted order wins: of a.otf and a.ttf in one folder, a.ttf.
  if (!file)
    for (const std::string& path : deviceFonts())
      if (fs::path(path).stem() == fontFile) file = path;
  if (!file) return nullptr;
  return std::make_shared<FontAsset>(fs::path(*file).stem(), *file);
}

bool FontAsset::HasCharacter(char32_t character) const {
  // Asking fall-backs by isIn keeps two fonts that name each other from calling back and forth
  // without end.
  return isIn(character) || std::any_of(fallbacks.begin(), fallbacks.end(), [&](auto& font) { return font->isIn(character); });
}

std::u32string FontAsset::GetMissingChars(std::u32string_view characters) const {
  std::u32string missing;
  for (char32_t character : characters)
    if (!HasCharacter(character)) missing += character;
  return missing;
}

static FT_Library fontLibrary() {
  static FT_Library library = [] {
    FT_Library opened = nullptr;
    FT_Init_FreeType(&opened);
    return opened;
  }();
  return library;
}

std::u32string missingInFile(const std::string& fontFile, std::u32string_view characters) {
  FT_Face face = nullptr;
  if (!fontLibrary() || FT_New_Face(fontLibrary(), fontFile.c_str(), 0, &face) != 0) {
    engine::logError("Can not load font: " + fontFile);
    return std::u32string(characters);
  }
  std::u32string missing;
  // FreeType gives index 0 for a character without a glyph.
  for (char32_t character : characters)
    if (FT_Get_Char_Index(face, character) == 0) missing += character;
  FT_Done_Face(face);
  return missing;
}

std::vector<std::string> deviceFonts() {
  std::vector<std::string> fonts;
  for (const char* folder : {"/system/fonts", "/usr/share/fonts"}) {
    std::error_code error;
    // With an error code nothing is thrown: a folder that doesn't exist or can't be read on is
    // left, and the next one is tried.
    for (fs::recursive_directory_iterator it(folder, error), end; !error && it != end; it.increment(error))
      if (std::string type = it->path().extension(); type == ".ttf" || type == ".otf" || type == ".ttc") fonts.push_back(it->path());
  }
  // Folders are walked in no fixed order; sorting keeps the choice in load the same each time.
  std::sort(fonts.begin(), fonts.end());
  return fonts;
}

}  // namespace Corvane::Core

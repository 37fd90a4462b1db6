/*
 * Adds font files of the device as fallbacks for characters that the program's own typeface lacks.
 * PreloadText() collects these characters, tries the listed fonts in order and stops as soon as
 * all are covered. What is left after at least one font was tried is remembered and not searched
 * for again. The added paths are remembered too, so that UnloadFonts() can remove them.
 */
#include "framework/texts/SystemFontManager.h"

#include <filesystem>

#include "engine/core/Log.h"
#include "engine/core/Utf8.h"
#include "engine/pictures/Typeface.h"
#include "framework/basics/Unicode.h"

namespace Corvane::Core {

// In the order in which they are tried.
static const std::string FONTS_PRIORITY[] = {
    "Roboto-Regular.ttf",      "NotoSansCJK-Regular.ttc",        "NotoNaskhArabic-Regular.ttf",
    "NotoNaskh-Regular.ttf",   "NotoSansDevanagari-Regular.otf", "NotoSansDevanagari-Regular.ttf",
    "DroidSans.ttf",           "NotoSansJP-Regular.otf",         "NotoSansHans-Regular.otf",
    "NotoSansThai-Regular.ttf"};

SystemFontManager::SystemFontManager(std::vector<std::string> fontsLocations)
    : m_FontsLocations(std::move(fontsLocations)) {}

std::vector<std::string> SystemFontManager::deviceFonts() {
  namespace fs = std::filesystem;
  std::vector<std::string> fonts;
  for (const char* folder : {"/system/fonts", "/usr/share/fonts"}) {
    std::error_code error;
    // With the error code, a folder that is absent or can't be read ends its loop instead of
    // throwing, and the next folder is still searched.
    for (fs::recursive_directory_iterator it(folder, error), end; !error && it != end; it.increment(error))
      fonts.push_back(it->path());
  }
  // Folders are read in no defined order; sorting makes a search for the first match repeatable.
  std::sort(fonts.begin(), fonts.end());
  return fonts;
}

// The characters that the program can't draw, each with its other cases: a name may be shown in capitals.
std::u32string SystemFontManager::wanted(std::string_view text) const {
  std::u32string all;
  for (char32_t character : engine::characters(text))
    if (character >= 31) all += {character, engine::lowerCase(character), engine::upperCase(character)};
  all = distinct(all);
  const engine::Typeface& typeface = engine::Typeface::named("body");
  std::erase_if(all, [&](char32_t character) { return m_MissingChars.contains(character) || typeface.has(character); });
  return all;
}

void SystemFontManager::PreloadText(std::string_view text) {
  std::u32string missing = wanted(text);
  if (missing.empty()) return;
  engine::logInfo("Preloading \"" + engine::utf8(missing) + "\" .");
  bool isAnyTried = false;
  for (const std::string& name : FONTS_PRIORITY) {
    auto path = std::find_if(m_FontsLocations.begin(), m_FontsLocations.end(),
                             [&](auto& path) { return path.find(name) != path.npos; });
    if (path == m_FontsLocations.end()) {
      engine::logWarning("Font " + name + " not found in system fonts.");
      continue;
    }
    isAnyTried = true;
    try {
      engine::FontFile font(*path);
      // Takes the characters this font has off the list. If there were none, the font isn't added,
      // as it would be of no use here.
      if (std::erase_if(missing, [&](char32_t character) { return font.has(character); }) == 0) continue;
    } catch (const std::exception& error) {  // a damaged file lacks every character
      engine::logWarning("Font " + *path + " can't be read: " + error.what());
      continue;
    }
    engine::Typeface::addFallback(*path);
    m_LoadedFonts.push_back(*path);
    if (missing.empty()) return;
  }
  // If no listed font is on the device, nothing is marked as missing, and a later call searches
  // again.
  if (isAnyTried) giveUp(missing);
}

void SystemFontManager::giveUp(std::u32string_view characters) {
  std::string codes;
  for (char32_t character : characters) {
    char code[16];
    std::snprintf(code, sizeof code, character > 0xFFFF ? "U+%08X " : "U+%04X ", unsigned(character));
    codes += code;
    // From now on wanted() leaves this character out, so it is neither searched for nor reported
    // again.
    m_MissingChars.insert(character);
  }
  engine::logError("Characters: \n" + codes + " \nwere not found in any system fonts");
}

void SystemFontManager::UnloadFonts() {
  engine::logInfo("Unload fonts");
  // The list is emptied before the fonts are removed, so a second call removes nothing.
  // m_MissingChars stays as it is.
  for (const std::string& path : std::exchange(m_LoadedFonts, {})) engine::Typeface::removeFallback(path);
}

}  // namespace Corvane::Core

#include "framework/core/SystemFontManager.h"

#include "engine/core/Log.h"
#include "framework/core/Unicode.h"

namespace Corvane::Core {

// In the order in which they are tried.
static const std::string FONTS_PRIORITY[] = {
    "Roboto-Regular.ttf",        "NotoSansCJK-Regular.ttc",        "NotoNaskhArabic-Regular.ttf",    "NotoNaskh-Regular.ttf",
    "NotoSansDevanagari-Regular.otf", "NotoSansDevanagari-Regular.ttf", "DroidSans.ttf",
    "NotoSansJP-Regular.otf",    "NotoSansHans-Regular.otf",       "NotoSansThai-Regular.ttf"};

SystemFontManager::SystemFontManager(std::shared_ptr<FontAsset> systemFont, std::vector<std::string> fontsLocations)
    : m_FontsLocations(std::move(fontsLocations)), m_SystemFont(std::move(systemFont)) {
  m_SystemFont->fallbacks.clear();
}

// Each character with its other cases: a name may be shown in capitals.
std::u32string SystemFontManager::filtered(std::string_view text) const {
  std::u32string all;
  for (char32_t character : characters(text))
    if (character >= 31) all += {character, lowerCase(character), upperCase(character)};
  std::u32string wanted = distinct(all);
  std::erase_if(wanted, [this](char32_t character) { return m_MissingChars.contains(character); });
  return wanted;
}

void SystemFontManager::PreloadText(std::string_view text) {
  std::u32string wanted = m_SystemFont->GetMissingChars(filtered(text));
  if (wanted.empty()) return;
  engine::logInfo("Preloading \"" + utf8(wanted) + "\" .");
  std::u32string missing = wanted;
  if (!m_SystemFont->sourceFontFile.empty()) {
    missing = missingInFile(m_SystemFont->sourceFontFile, wanted);
    std::erase_if(wanted, [&](char32_t character) { return missing.find(character) != missing.npos; });
    m_SystemFont->AddCharacters(wanted);
  }
  bool isAnyTried = false;
  for (const std::string& name : FONTS_PRIORITY) {
    if (missing.empty()) return;
    auto path = std::find_if(m_FontsLocations.begin(), m_FontsLocations.end(), [&](auto& path) { return path.find(name) != path.npos; });
    if (path == m_FontsLocations.end()) {
      engine::logWarning("Font " + name + " not found in system fonts.");
      continue;
    }
    missing = loadFont(*path, missing);
    isAnyTried = true;
  }
  if (isAnyTried && !missing.empty()) giveUp(missing);
}

std::u32string SystemFontManager::loadFont(const std::string& path, std::u32string_view requested) {
  std::u32string missing = missingInFile(path, requested), found;
  for (char32_t character : requested)
    if (missing.find(character) == missing.npos) found += character;
  if (found.empty()) return missing;
  std::shared_ptr<FontAsset>& font = m_LoadedFonts[path];
  if (!font) m_SystemFont->fallbacks.push_back(font = std::make_shared<FontAsset>(path.substr(path.rfind('/') + 1), path));
  font->AddCharacters(found);
  return missing;
}

void SystemFontManager::giveUp(std::u32string_view characters) {
  std::string codes;
  for (char32_t character : characters) {
    char code[16];
    std::snprintf(code, sizeof code, character > 0xFFFF ? "U+%08X " : "U+%04X ", unsigned(character));
    codes += code;
    m_MissingChars.insert(character);
  }
  engine::logError("Characters: \n" + codes + " \nwere not found in any system fonts");
}

void SystemFontManager::UnloadFonts() {
  engine::logInfo("Unload fonts");
  m_LoadedFonts.clear();
  m_SystemFont->fallbacks.clear();
}

}  // namespace Corvane::Core

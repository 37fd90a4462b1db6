/*
 * Loads the list of languages, the critical texts and the translation files from the content, and
 * finds the language for a device or a name. A missing file gives an empty optional; a JSON file
 * that can't be read into its record is logged and then treated the same way. The lookups return
 * pointers into the `languages` vector, so they hold only as long as the definitions live and the
 * vector isn't changed.
 */
#include "framework/texts/Languages.h"

#include "engine/core/Content.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/pictures/Typeface.h"
#include "framework/content/config/JsonRecord.h"

namespace Corvane::Core {

using Language = LanguagesDefinitions::Language;

template <class T> static std::optional<T> loadRecord(const char* path) {
  auto file = engine::Content::find(path, ".json");
  auto text = file ? engine::Content::read(*file) : std::nullopt;
  if (!text) return std::nullopt;
  try {
    T record;
    readJsonText(*text, record);
    return record;
  } catch (...) {
    engine::logCaught(*file);
    return std::nullopt;
  }
}

static std::string lower(std::string_view text) {
  std::string result(text);
  for (char& c : result) c = char(std::tolower(static_cast<unsigned char>(c)));
  return result;
}

// If a font is missing, the language can still be read in part.
void Language::loadFonts() const {
  // The try stands inside the loop, so that a first font that fails doesn't keep the second from
  // being loaded.
  for (const std::string& file : {fontFile, secondaryFontFile})
    if (!file.empty()) try {
        engine::Typeface::addFallback(file);
      } catch (...) {
        engine::logCaught("the fonts of " + languageName);
      }
}

void Language::UnloadFonts() const {
  for (const std::string& file : {fontFile, secondaryFontFile})
    if (!file.empty()) engine::Typeface::removeFallback(file);
}

std::optional<Texts> Language::loadTexts() const {
  auto file = engine::Content::find(textFile, ".txt");
  auto text = file ? engine::Content::read(*file) : std::nullopt;
  return text ? std::optional(parseTexts(*text)) : std::nullopt;
}

bool Language::Supports(std::string_view languageCode, std::string_view countryCode, bool ignoreCountry) const {
  return std::any_of(regions.begin(), regions.end(), [&](std::string_view region) {
    // "de-at" is split into "de" and "at"; a region without a dash, such as "de", has an empty
    // country. Only the arguments are put into lower case, so `regions` must be written in lower
    // case.
    size_t dash = std::min(region.find('-'), region.size());
    std::string_view country = region.substr(std::min(region.size(), dash + 1));
    return region.substr(0, dash) == lower(languageCode) && (ignoreCountry || country == lower(countryCode));
  });
}

std::optional<LanguagesDefinitions> LanguagesDefinitions::load() {
  return loadRecord<LanguagesDefinitions>("Definitions/Language/Languages");
}

const Language* LanguagesDefinitions::GetLanguage(std::string_view languageCode, std::string_view countryCode) const {
  // A match of language and country anywhere in the list beats an earlier match of the language
  // alone. With pt-pt listed before pt-br, a device set to pt-BR gets the second, and one set to
  // pt-AO the first.
  for (bool ignoreCountry : {false, true})
    for (const Language& language : languages)
      if (!language.isQaLanguage && language.Supports(languageCode, countryCode, ignoreCountry)) return &language;
  engine::logWarning("Can not find language for " + std::string(languageCode) + "-" + std::string(countryCode));
  return nullptr;
}

const Language* LanguagesDefinitions::GetLanguageByName(std::string_view languageName) const {
  for (const Language& language : languages)
    if (!language.isQaLanguage && language.name == languageName) return &language;
  return nullptr;
}

std::optional<CriticalLocalizations> CriticalLocalizations::load() {
  using ById = decltype(localizations);
  auto texts = loadRecord<ById>("Definitions/Language/Critical Localization");
  return texts ? std::optional(CriticalLocalizations{*texts}) : std::nullopt;
}

bool CriticalLocalizations::Contains(const std::string& localizationId, const std::string& languageKey) const {
  auto found = localizations.find(localizationId);
  return found != localizations.end() && found->second.contains(languageKey);
}

std::string CriticalLocalizations::GetTranslation(const std::string& localizationId,
                                                  const std::string& languageKey) const {
  if (Contains(localizationId, languageKey)) return localizations.at(localizationId).at(languageKey);
  engine::logInfo("#Localization# No translation for id \"" + localizationId + "\" or no language \"" + languageKey +
                  "\"");
  return localizationId;
}

Texts parseTexts(std::string_view text) {
  Texts texts;
  while (!text.empty()) {
    std::string_view line = text.substr(0, text.find_first_of("\r\n"));
    // Only one character is dropped after the line, so "\r\n" leaves an empty line, which is
    // skipped for want of " = ". The minimum covers a last line without a line break.
    text.remove_prefix(std::min(text.size(), line.size() + 1));
    // The first " = " splits: "a = b = c" has the key "a" and the value "b = c". Further blanks
    // stay part of key or value, and a later line with the same key wins.
    if (size_t split = line.find(" = "); split != line.npos)
      texts.insert_or_assign(std::string(line.substr(0, split)), line.substr(split + 3));
  }
  return texts;
}

std::string LocaleTools::GetDeviceLanguage() { return engine::Device::get().language; }
std::string LocaleTools::GetDeviceCountry() { return engine::Device::get().country; }

}  // namespace Corvane::Core

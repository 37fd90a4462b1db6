#pragma once
// The languages of the game, in content/Definitions/Language: Languages.json lists them, one .txt file each holds their
// texts, and Critical Localization.json those that must be readable before anything is downloaded.

#include <optional>
#include <unordered_map>

#include "tools/names/Fields.h"

namespace Corvane::Core {

using Texts = std::unordered_map<std::string, std::string>;

struct LanguagesDefinitions {
  struct Language {
    std::string name;      // "en": names the language in critical texts, in the saved settings and to the server
    std::string textFile;  // name of a .txt file in the content
    std::string fontFile, secondaryFontFile;  // files with characters that the usual typefaces lack; empty: none
    std::string languageName;                 // in the language itself
    std::string localizationId;               // id of the text with its translated name
    bool isQaLanguage = false;                // for tests: players can't choose it
    std::vector<std::string> regions;         // "de-at"
    FIELDS(name, textFile, fontFile, secondaryFontFile, languageName, localizationId, isQaLanguage, regions)

    std::vector<std::string> assets() const { return {textFile}; }  // the language can't be shown without these files
    void loadFonts() const;
    void UnloadFonts() const;
    std::optional<Texts> loadTexts() const;
    bool Supports(std::string_view languageCode, std::string_view countryCode, bool ignoreCountry) const;
  };
  bool useDirectLanguageNames = true;
  std::vector<Language> languages;              // the first is the default
  std::vector<std::string> additionalFallback;  // fonts for every language
  FIELDS(useDirectLanguageNames, languages, additionalFallback)

  static std::optional<LanguagesDefinitions> load();  // none, if there is no such file
  const Language* GetLanguage(std::string_view languageCode, std::string_view countryCode) const;
  const Language* GetLanguageByName(std::string_view languageName) const;
  const Language* GetDefaultLanguage() const { return languages.empty() ? nullptr : &languages[0]; }
};

struct CriticalLocalizations {
  std::map<std::string, std::map<std::string, std::string>> localizations;  // by the text's id, then by language

  static std::optional<CriticalLocalizations> load();
  bool Contains(const std::string& localizationId, const std::string& languageKey) const;
  std::string GetTranslation(const std::string& localizationId, const std::string& languageKey) const;
};

// Reads lines "key = value" and skips others. "\n" in a value stands for a line break, which is made when it is shown.
Texts parseTexts(std::string_view text);

struct LocaleTools {
  static std::string GetDeviceLanguage();
  static std::string GetDeviceCountry();
  static std::string GetDeviceLocale() { return GetDeviceLanguage() + "-" + GetDeviceCountry(); }
};

}  // namespace Corvane::Core

/*
 * Finds a language by name, whatever its case, among all defined ones, and sets it in the given
 * module once that is initialized.
 */
#include "framework/texts/TestLanguages.h"

#include <algorithm>
#include <stdexcept>

namespace Corvane::Core {

const std::vector<LanguagesDefinitions::Language>& allLanguages() {
  static const auto definitions = LanguagesDefinitions::load();
  // The definitions are loaded once and live as long as the program, so references to a language
  // stay valid; value() throws if none were loaded.
  return definitions.value().languages;
}

std::vector<std::string> languageNames() {
  std::vector<std::string> names;
  for (const auto& language : allLanguages()) names.push_back(language.name);
  return names;
}

static engine::Task<bool> speakInTime(LocalizationModule& texts, const LanguagesDefinitions::Language& language) {
  co_await texts.waitForInit.task();
  const auto* offered = texts.GetLanguageByName(language.name);  // windows compare languages by their addresses
  bool isSet = co_await texts.ChangeLanguageAsync(offered ? offered : &language, true);
  co_return isSet;
}

// As this is no coroutine, an unknown name throws at the call itself, before there is a task to
// await.
engine::Task<bool> speak(LocalizationModule& texts, std::string_view name) {
  const auto isSame = [](char one, char other) { return std::tolower(uint8_t(one)) == std::tolower(uint8_t(other)); };
  for (const auto& language : allLanguages())
    if (std::ranges::equal(language.name, name, isSame)) return speakInTime(texts, language);
  throw std::runtime_error("there is no language " + std::string(name));
}

}  // namespace Corvane::Core

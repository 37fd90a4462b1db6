#pragma once
// For programs that check texts: they can also use the languages that no player can choose, such as the trial one.

#include "framework/texts/LocalizationModule.h"

namespace Corvane::Core {

const std::vector<LanguagesDefinitions::Language>& allLanguages();
std::vector<std::string> languageNames();
engine::Task<bool> speak(LocalizationModule& texts, std::string_view name);  // throws if there is no such language

}  // namespace Corvane::Core

/*
 * Gathers the distinct characters of the added texts and hands each batch to the localization
 * module once its system font is ready. It also checks names against a table read from the
 * content. That table must be read first: without it, only an empty text passes.
 */
#include "framework/texts/FontPreloadManager.h"

#include "engine/core/Content.h"
#include "engine/core/Utf8.h"
#include "framework/texts/LocalizationModule.h"

namespace QV {
using engine::characters;

FontPreloadManager::FontPreloadManager(Corvane::Core::LocalizationModule& module) : m_LocalizationModule(&module) {}

void FontPreloadManager::AddText(std::string_view text) {
  for (char32_t character : characters(text))
    if (m_Registered.insert(character).second) m_CharsToPreload += character;
}

void FontPreloadManager::Commit() {
  if (!m_CharsToPreload.empty()) (void)commitWhenReady(engine::utf8(std::exchange(m_CharsToPreload, {})));
}

engine::Task<> FontPreloadManager::commitWhenReady(std::string text) {
  // `text` is a parameter held by value, so it outlives the caller's string during this wait.
  co_await m_LocalizationModule->waitForSystemFont.task();
  m_LocalizationModule->RequestSystemText(text);
}

void FontPreloadManager::InitAllowedNameCharacters() {
  if (!m_NameAllowed.empty()) return;
  // One flag for each code point up to 0x10FFFF. If the file is missing, all stay false.
  m_NameAllowed.resize(0x110000);
  auto file = engine::Content::find("Settings/AllowedCharacters", ".txt");
  for (char32_t character : characters(file ? engine::Content::read(*file).value_or("") : ""))
    m_NameAllowed[character] = character != '\n' && character != '\r';
}

bool FontPreloadManager::ContainOnlyAllowedCharacters(std::string_view text) const {
  std::u32string all = characters(text);
  return std::all_of(all.begin(), all.end(),
                     [this](char32_t character) { return !m_NameAllowed.empty() && m_NameAllowed[character]; });
}

}  // namespace QV

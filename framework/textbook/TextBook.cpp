/*
 * Shows the game's texts, or samples of formatted numbers, page by page. InitAsync connects the
 * buttons and draws the first page once the localization is ready. Paging and a change of language
 * both end in show(), which builds the lines anew, so they are in the current language. m_Shown
 * remembers the page in between.
 */
#include "framework/textbook/TextBook.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/core/Engine.h"
#include "engine/core/Input.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "framework/modules/SceneLoader.h"
#include "framework/texts/LocalizationModule.h"
#include "framework/texts/NumberFormatting.h"
#include "framework/texts/TestLanguages.h"

namespace Corvane::Core {

COMPONENT(TextEntry)
COMPONENT(TextBook)

engine::Task<> TextBook::InitAsync() {
  m_Language->clicked.add(this, [this] { speakNext(); });
  m_Former->clicked.add(this, [this] { show(m_Shown - 1); });
  m_Next->clicked.add(this, [this] { show(m_Shown + 1); });
  m_Other->clicked.add(
      this, [this] { (void)m_Loader->SwitchScenes({m_Scene->object().scene().name()}, {m_OtherScene}, true); });
  m_Localization->LanguageChanged.add(this, [this] { show(m_Shown); });
  co_await m_Localization->waitForInit.task();
  show(0);
}

void TextBook::DoUpdate() {
  if (engine::Input::wentDown(engine::Key::Back)) engine::Engine::current().quit();
}

void TextBook::speakNext() {
  std::vector<std::string> languages;
  for (const auto& language : allLanguages())
    if (engine::Content::find(language.textFile)) languages.push_back(language.name);
  // The last language is followed by the first: with 3 languages, index 2 leads to (2 + 1) % 3 =
  // 0. Only languages whose text file is present take part.
  const auto present = std::ranges::find(languages, m_Localization->currentLanguage().name) - languages.begin();
  (void)speak(*m_Localization, languages[size_t(present + 1) % languages.size()]);
}

std::vector<TextBook::Line> TextBook::texts() const {
  std::vector<Line> lines;
  for (const std::string& id : m_Localization->ids()) lines.emplace_back(id, m_Localization->Localize(id));
  return lines;
}

std::vector<TextBook::Line> TextBook::numbers() const {
  using F = NumberFormatting;
  const LocalizationModule& texts = *m_Localization;
  return {{"Whole", F::Format(1234567)},
          {"Decimals", F::Format(1234.567f)},
          {"Percent", F::FormatPercent(0.125f)},
          {"Suffix", F::FormatSuffix(12345)},
          {"Roman", F::FormatRoman(1994)},
          {"Days", F::FormatTime(180000, texts)},
          {"Minutes", F::FormatTime(61, texts)},
          {"Clock", F::FormatTimeOfDay(13, texts)},
          {"Date", F::FormatDate(0)}};
}

void TextBook::show(int page) {
  // Any kind other than "texts" shows the numbers.
  std::vector<Line> lines = m_Kind == "texts" ? texts() : numbers();
  // Rounds up: 25 lines with 10 entries make (25 + 9) / 10 = 3 pages. Without lines there is still
  // one page, so the remainder below has a divisor.
  int perPage = int(m_Entries.size()), pages = std::max(1, (int(lines.size()) + perPage - 1) / perPage);
  // Paging wraps around at both ends: of 3 pages, -1 becomes 2 and 3 becomes 0.
  m_Shown = (page + pages) % pages;
  m_Page->setText(m_Localization->currentLanguage().languageName + " " + std::to_string(m_Shown + 1) + "/" +
                  std::to_string(pages));
  for (int i = 0; i < perPage; i++) {
    size_t line = size_t(m_Shown * perPage + i);
    // On the last page the entries without a line are hidden, and shown again when a fuller page
    // comes.
    m_Entries[size_t(i)]->object().setActive(line < lines.size());
    if (line >= lines.size()) continue;
    m_Entries[size_t(i)]->m_Id->setText(lines[line].first);
    m_Entries[size_t(i)]->m_Text->setText(lines[line].second);
  }
}

}  // namespace Corvane::Core

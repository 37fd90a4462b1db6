/*
 * Leafs through a row of pages by switching them on and off. Buttons, arrow keys, a resized screen
 * and takePictures() go through show(), which alone sets the first page and keeps it in range.
 * speak() makes its texts from remembered originals, so that one imitation is never built upon
 * another. The pages are off from onFilled() until onStarted() shows the first.
 */
#include "engine/gallery/Gallery.h"

#include <filesystem>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Input.h"
#include "engine/core/ScriptedRun.h"

namespace engine {

COMPONENT(Gallery)

namespace {
// The tables run in the order of LATIN: C is at index 2 and gives Ц. What is not in LATIN comes
// back unchanged.
std::string inCyrillic(char c) {
  static constexpr std::string_view LATIN = "abcdefghijklmnopqrstuvwxyz";
  static constexpr const char* LOWER[] = {"а", "б", "ц", "д", "е", "ф", "г", "ж", "и", "й", "к", "л", "м",
                                          "н", "о", "п", "ю", "р", "с", "т", "у", "в", "ш", "х", "ы", "з"};
  static constexpr const char* UPPER[] = {"А", "Б", "Ц", "Д", "Е", "Ф", "Г", "Ж", "И", "Й", "К", "Л", "М",
                                          "Н", "О", "П", "Ю", "Р", "С", "Т", "У", "В", "Ш", "Х", "Ы", "З"};
  size_t letter = LATIN.find(char(std::tolower(c)));
  if (letter == LATIN.npos) return {c};
  return std::isupper((unsigned char)c) ? UPPER[letter] : LOWER[letter];
}

// Imitates a translation of `text`: Words::Cyrillic replaces its letters, Words::Longer doubles about every second one.
// Tags stay as they are.
std::string translated(const std::string& text, Words words) {
  std::string result;
  int letters = 0;
  bool isTag = false;
  for (char c : text) {
    // The tag begins before its < is looked at and ends after its >, so both brackets stay as they
    // are.
    isTag |= c == '<';
    bool isLetter = !isTag && std::isalpha((unsigned char)c);
    letters = isLetter ? letters + 1 : 0;
    result += isLetter && words == Words::Cyrillic ? inCyrillic(c) : std::string{c};
    // Of five letters in a row the second, fourth and fifth are doubled: Coins becomes Cooinnss.
    if (isLetter && words == Words::Longer && letters % 5 % 2 == 0) result += char(std::tolower(c));
    isTag &= c != '>';
  }
  return result;
}

}  // namespace

// Pages are switched off until they are shown.
void Gallery::onFilled() {
  for (auto& page : m_Pages->children()) page->setActive(false);
}

void Gallery::onStarted() {
  m_Next->clicked.add(this, [this] { show(m_First + 1); });
  m_Former->clicked.add(this, [this] { show(m_First - 1); });
  m_Words->clicked.add(this, [this] { speak(Words((int(m_Spoken) + 1) % memberCount<Words>())); });
  Screen::get().resized.add(this, [this] { show(m_First); });
  show(0);
}

void Gallery::onFrame() {
  if (Input::wentDown(Key::Right)) show(m_First + 1);
  if (Input::wentDown(Key::Left)) show(m_First - 1);
  if (Input::wentDown(Key::Back)) goBack();
}

// Closes the window that a page shows; if none is open, quits the program.
void Gallery::goBack() {
  Object* close = m_Pages->find("Window/Close", Search::ActiveOnly);
  close ? close->get<Button>()->click() : Engine::current().quit();
}

// At least 1, or the loop in takePictures() would never advance.
int Gallery::shownCount() const { return std::max(1, int(object().rect()->size().x / 1080)); }

std::string Gallery::show(int first) {
  // With five pages and two shown, the first can be 3 at most; show(4) shows the same as show(3).
  m_First = std::clamp(first, 0, std::max(0, pageCount() - shownCount()));
  auto& pages = m_Pages->children();
  for (int i = 0; i < pageCount(); i++) pages[size_t(i)]->setActive(i >= m_First && i < m_First + shownCount());
  std::string name = pages[size_t(m_First)]->name();
  m_Name->setText(name + "  <color=dim>" + std::to_string(m_First + 1) + "/" + std::to_string(pageCount()));
  return name;
}

void Gallery::speak(Words words) {
  m_Spoken = words;
  for (Label* label : m_Pages->all<Label>()) {
    // emplace() leaves an existing entry alone, so the text from the first call stays the
    // original.
    auto& original = m_Originals.emplace(label->id(), label->text()).first->second;
    label->setText(translated(original, words));
  }
}

void takePictures(Engine& engine, const std::string& folder) {
  std::filesystem::create_directories(folder);
  ScriptedRun run(engine, 0.1);
  if (!run.until("Gallery")) return engine.quit();
  auto& gallery = *engine.scenes.active().all<Gallery>()[0];
  // The last step may be clamped: of five pages, two at a time, the third picture shows the fourth
  // and fifth and is named after the fourth.
  for (Words words : {Words::English, Words::Longer, Words::Cyrillic})
    for (int first = 0; first < gallery.pageCount(); first += gallery.shownCount()) {
      std::string name = gallery.show(first);
      gallery.speak(words);
      run.wait(0.3);
      run.picture(folder + "/" + name + (words == Words::English ? "" : "-" + std::string(nameOf(words))) + ".png");
    }
  engine.quit();
}

}  // namespace engine

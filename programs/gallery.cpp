// Shows every element, style, size and icon of the interface on pages; --picture FOLDER writes them as PNG files
// rooms: engine
#include <filesystem>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Input.h"
#include "engine/core/ScriptedRun.h"
#include "engine/core/Template.h"
#include "engine/interface/Button.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Label.h"
#include "engine/interface/ScrollView.h"
#include "engine/window/Program.h"

using namespace engine;

namespace {

// Other words for all texts of a page, to see whether it holds them.
ENUM(Words, uint8_t, English, Longer, Cyrillic)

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

// Tags stay as they are; longer words repeat every third letter or so.
std::string translated(const std::string& text, Words words) {
  std::string result;
  int letters = 0;
  bool isTag = false;
  for (char c : text) {
    isTag |= c == '<';
    bool isLetter = !isTag && std::isalpha((unsigned char)c);
    letters = isLetter ? letters + 1 : 0;
    result += isLetter && words == Words::Cyrillic ? inCyrillic(c) : std::string{c};
    if (isLetter && words == Words::Longer && letters % 5 % 2 == 0) result += char(std::tolower(c));
    isTag &= c != '>';
  }
  return result;
}

// As many pages side by side as the window has room for.
class Gallery : public Component {
 public:
  void onStarted() override {
    m_Next->clicked.add(this, [this] { show(m_First + 1); });
    m_Former->clicked.add(this, [this] { show(m_First - 1); });
    m_Words->clicked.add(this, [this] { speak(Words((int(m_Spoken) + 1) % memberCount<Words>())); });
    Screen::get().resized.add(this, [this] { show(m_First); });
    show(0);
  }
  void onFrame() override {
    if (Input::wentDown(Key::Right)) show(m_First + 1);
    if (Input::wentDown(Key::Left)) show(m_First - 1);
    if (Input::wentDown(Key::Back)) Engine::current().quit();
  }

  int pageCount() const { return int(m_Pages->children().size()); }
  int shownCount() const { return std::max(1, int(object().rect()->size().x / 1080)); }
  std::string show(int first) {
    first = std::clamp(first, 0, std::max(0, pageCount() - shownCount()));
    m_First = first;
    for (int i = 0; i < pageCount(); i++)
      m_Pages->children()[size_t(i)]->setActive(i >= first && i < first + shownCount());
    Object& page = *m_Pages->children()[size_t(first)];
    m_Name->setText(page.name() + "  <color=dim>" + std::to_string(first + 1) + "/" + std::to_string(pageCount()));
    return page.name();
  }
  void speak(Words words) {
    m_Spoken = words;
    for (Label* label : m_Pages->all<Label>()) {
      auto& original = m_Originals.emplace(label->id(), label->text()).first->second;
      label->setText(translated(original, words));
    }
  }
  FIELDS(m_Pages, m_Name, m_Former, m_Next, m_Words)

 private:
  Ref<Object> m_Pages;
  Ref<Label> m_Name;
  Ref<Button> m_Former, m_Next, m_Words;
  int m_First = 0;
  Words m_Spoken = Words::English;
  std::unordered_map<uint64_t, std::string> m_Originals;
};
COMPONENT(Gallery)

// All icons of the icon typeface in a list that makes only the rows that are seen.
class IconList : public Component {
 public:
  void onStarted() override {
    auto names = iconNames();
    m_Rows->show(int(names.size()), [names](int index, Object& cell) {
      cell.below<Image>()->setSprite(names[size_t(index)]);
      cell.below<Label>()->setText(names[size_t(index)]);
    });
  }
  FIELDS(m_Rows)

 private:
  Ref<RowList> m_Rows;
};
COMPONENT(IconList)

// Every page in English, in longer words and in another script.
void takePictures(Engine& engine, const std::string& folder) {
  std::filesystem::create_directories(folder);
  ScriptedRun run(engine);
  run.until("Gallery");
  auto& gallery = *engine.scenes.active().all<Gallery>()[0];
  for (Words words : {Words::English, Words::Longer, Words::Cyrillic})
    for (int first = 0; first < gallery.pageCount(); first += gallery.shownCount()) {
      std::string name = gallery.show(first);
      gallery.speak(words);
      run.wait(0.03);
      run.picture(folder + "/" + name + (words == Words::English ? "" : "-" + std::string(nameOf(words))) + ".png");
    }
  engine.quit();
}

}  // namespace

int main(int argc, char** argv) {
  std::vector<char*> others;
  std::string folder;
  for (int i = 0; i < argc; i++) {
    if (std::string_view(argv[i]) == "--picture" && i + 1 < argc) folder = argv[++i];
    else others.push_back(argv[i]);
  }
  return runProgram(int(others.size()), others.data(), {.title = "Gallery", .isHidden = !folder.empty()}, [&](Engine& engine) {
    (void)engine.scenes.load("Gallery", Scenes::Load::Alone);
    if (!folder.empty()) takePictures(engine, folder);
  });
}

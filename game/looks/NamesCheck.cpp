/*
 * Reads source and content files line by line and gathers the names that nothing defines. The
 * constructor loads the known text ids; read() then takes one file at a time, with m_File and
 * m_Line telling the helpers where they are. Texts, sprites, sounds and constants are judged at
 * once, but words and JSON keys are just collected, because a key may come before the code that
 * uses it. So checkKeys must run after the last read().
 */
#include "game/looks/NamesCheck.h"

#include <filesystem>
#include <regex>
#include <set>
#include <unordered_set>

#include "engine/core/Content.h"
#include "engine/core/Palette.h"
#include "engine/core/Recipes.h"
#include "engine/pictures/Sprite.h"
#include "framework/content/ConfigurationsModule.h"
#include "framework/texts/Languages.h"
#include "tools/json/json.h"

namespace fs = std::filesystem;
using namespace Corvane::Core;

namespace {
class NamesCheck {
 public:
  NamesCheck() {
    // Lets JSON keys be named after a language.
    for (const auto& language : LanguagesDefinitions::load().value_or(LanguagesDefinitions()).languages)
      readWords(language.name);
    const auto english = LanguagesDefinitions::Language{.textFile = "English"}.loadTexts().value_or(Texts());
    for (const auto& [id, text] : english) m_Texts.insert(id);
    const auto critical = CriticalLocalizations::load();
    const std::string file = engine::Content::read(engine::Content::folder("live") + "/Texts.json").value_or("");
    const auto sent = nlohmann::json::parse(file, nullptr, false);
    // Ids come from three sources. If either of the last two can't be read, an id absent from
    // m_Texts may still exist, so readTexts then reports none.
    m_KnowsTexts = critical && sent.contains("en");
    if (!m_KnowsTexts) return;
    for (const auto& [id, texts] : critical->localizations) m_Texts.insert(id);
    for (const auto& [id, text] : sent["en"].items()) m_Texts.insert(id);
  }
  void read(const fs::path& path) {
    const std::string text = engine::Content::read(path.string()).value_or("");
    const bool isCode = path.extension() == ".cpp" || path.extension() == ".h", isJson = path.extension() == ".json";
    m_Line = 0;
    m_File = path.string();
    // Must come after m_File is set, as readCells opens that file, and before the lines, since
    // readKeys treats a sheet's quotes differently.
    const bool isSheet = isJson && readCells();
    for (std::string_view rest = text; !rest.empty();) {
      std::string_view line = rest.substr(0, rest.find('\n'));
      // The last line may have no line break, so one more than its length could go past the end.
      rest.remove_prefix(std::min(line.size() + 1, rest.size()));
      m_Line++;
      // In code, the rest after // is cut off unless a colon stands before it, as in an address
      // within a string. In other files, a line whose first sign is # is a comment and is skipped.
      const size_t note = isCode ? line.find("//") : line.find_first_not_of(' ');
      if (isCode && note != line.npos && (note == 0 || line[note - 1] != ':')) line = line.substr(0, note);
      if (!isCode && note != line.npos && line[note] == '#') continue;
      readTexts(line);
      if (isCode) readOthers(line);
      else readSprites(line);
      if (isCode) readWords(line);
      if (isJson) readKeys(line, isSheet);
      // A call that readConstants can match ends with these two signs, so this spares the other
      // lines the slow regex.
      if (isCode && line.find("\")") != line.npos) readConstants(std::string(line));
    }
  }
  // Finds misspelt keys of JSON documents, once all files are read.
  void checkKeys() {
    for (const Key& key : m_Keys) {
      bool isKnown = true;
      // A key made of several words, such as Map#2, is known if its parts Map and 2 both are,
      // wherever they were found.
      eachWord(key.name, [&](const std::string& word) { isKnown &= m_Words.contains(word); });
      if (!isKnown) mistakes.push_back(key.place + ": the code knows no key " + key.name);
    }
  }
  std::vector<std::string> mistakes;

 private:
  struct Key {
    std::string name, place;
  };

  template <class Each> static void eachWord(std::string_view text, Each each) {
    const auto isPart = [](char sign) { return std::isalnum((unsigned char)sign) || sign == '_'; };
    for (auto at = std::ranges::find_if(text, isPart); at != text.end();) {
      const auto end = std::find_if_not(at, text.end(), isPart);
      each(std::string(at, end));
      at = std::find_if(end, text.end(), isPart);
    }
  }
  void readWords(std::string_view text) {
    eachWord(text, [this](std::string word) { m_Words.insert(std::move(word)); });
  }
  // Remembers what a table names, such as a weapon or a mode: it may be a key elsewhere. Cells with spaces are notes
  // for people. Returns false if the file is no table.
  bool readCells() {
    std::string error;
    const auto sheet = readSheet(m_File, error);
    if (!sheet) return false;
    // The table's own name, such as Weapons, may be a key too.
    readWords(fs::path(m_File).stem().string());
    for (const auto& row : *sheet)
      for (const std::string& cell : row)
        if (cell.find_first_of(" {[") == cell.npos) readWords(cell);
    return true;
  }
  void readKeys(std::string_view line, bool isSheet) {
    for (size_t end = line.find("\":"); end != line.npos; end = line.find("\":", end + 1)) {
      std::string_view key = line.substr(0, end);
      // In a sheet, a \ stands before each quote of a cell's document; elsewhere, before one that people read.
      if (key.ends_with('\\') && !isSheet) continue;
      if (key.ends_with('\\')) key.remove_suffix(1);
      key.remove_prefix(key.rfind('"') + 1);
      const bool isText = key.starts_with("ID_");  // readTexts checks these
      if (!isText) m_Keys.push_back({std::string(key), m_File + ":" + std::to_string(m_Line)});
    }
  }

  // Checks the ids of texts in this line. An id that ends with _, or is followed by + or *, is only the beginning of
  // one: it is enough if any text's id begins like that.
  void readTexts(std::string_view line) {
    for (size_t at = line.find("ID_"); at != line.npos; at = line.find("ID_", at + 3)) {
      // Without such a sign before it, ID_ is part of a longer word, such as GRID_SIZE.
      if (at == 0 || !std::strchr("\"=[ ", line[at - 1])) continue;
      size_t end = at;
      while (end < line.size() && (std::isalnum((unsigned char)line[end]) || std::strchr("_-", line[end]))) end++;
      const std::string id(line.substr(at, end - at));
      const std::string_view after = line.substr(end);
      const bool isBeginning =
          id.ends_with('_') || after.starts_with("\" +") || after.starts_with("\") +") || after.starts_with("*");
      // The ids are sorted, so the first one not below `id` is `id` itself if it exists, and
      // otherwise one that begins with it if there is any: one search serves both cases.
      const auto next = m_Texts.lower_bound(id);
      const bool isKnown = next != m_Texts.end() && (isBeginning ? next->starts_with(id) : *next == id);
      if (!isKnown && m_KnowsTexts) complain("text", id);
    }
  }

  void readOthers(std::string_view line) {
    using engine::Content, engine::Recipes;
    ask(line, "paletteColor(", "colour", [](auto& name) { return engine::paletteColor(name).has_value(); });
    ask(line, "setSprite(", "sprite", [](auto& name) { return name.empty() || engine::Sprite::find(name); });
    ask(line, "PlaySound(", "sound",
        [](auto& name) { return Recipes::find(".sounds", name) || Content::find(name, ".template"); });
  }
  void readSprites(std::string_view line) {
    constexpr std::string_view SPRITE = " sprite=";
    const size_t at = line.find(SPRITE);
    if (at == line.npos) return;
    const std::string_view rest = line.substr(at + SPRITE.size());
    const std::string name(rest.substr(0, rest.find(' ')));
    if (!engine::Sprite::find(name)) complain("sprite", name);
  }
  // Checks the names in a call of `function`. A name that is put together with + can't be known here.
  template <class Known>
  void ask(std::string_view line, std::string_view function, const char* kind, const Known& isKnown) {
    const size_t call = line.find(function);
    // A quote right before the call means that it is itself text, as in the calls of ask() above.
    if (call == line.npos || (call > 0 && line[call - 1] == '"')) return;
    std::string_view rest = line.substr(call + function.size());
    if (rest.find('+') != rest.npos) return;
    // Takes the strings in the rest of the line in turn, so both names of a choice such as isOn ?
    // "A" : "B" are checked.
    for (size_t at = rest.find('"'); at != rest.npos; at = rest.find('"')) {
      rest.remove_prefix(at + 1);
      const std::string name(rest.substr(0, rest.find('"')));
      if (!isKnown(name)) complain(kind, name);
      rest.remove_prefix(std::min(name.size() + 1, rest.size()));
    }
  }
  // Checks names of single values in the design tables: number("XpPoolSize"), generalNumber(tables(), hasVip ? "A" :
  // "B"), need<DecimalNumbers>().GetRow("A"). An unknown name would give 0 or an empty text.
  void readConstants(const std::string& line) {
    // Captures the function or row type, then one name, or two for a choice. Arguments before them
    // may hold empty brackets, such as tables(). A number() called on an object matches as
    // .number, which SHEETS lacks, so it is passed over.
    static const std::regex CALL(
        R"re((\.number|\w+)(?:>\(\)\.GetRow)?\((?:[^"()]|\(\))*(?:"([\w-]+)" : )?"([\w-]+)"\))re");
    static const std::map<std::string, const char*> SHEETS{
        {"number", "GeneralNumbers"},         {"generalNumber", "GeneralNumbers"},
        {"GeneralNumbers", "GeneralNumbers"}, {"stringConstant", "StringConstants"},
        {"textConstant", "StringConstants"},  {"numberList", "StringConstants"},
        {"list", "StringConstants"},          {"StringConstants", "StringConstants"},
        {"DecimalNumbers", "DecimalNumbers"}};
    for (std::sregex_iterator call(line.begin(), line.end(), CALL), end; call != end; ++call)
      if (auto sheet = SHEETS.find((*call)[1]); sheet != SHEETS.end())
        for (const std::string name : {(*call)[2], (*call)[3]})
          if (!name.empty() && !rowsOf(sheet->second).contains(name)) complain(sheet->second, name);
  }
  // Reads a sheet on its first use and keeps the first cell of each row. A sheet that can't be
  // read stays empty, so the names asked of it are reported.
  const std::set<std::string>& rowsOf(const char* sheet) {
    std::set<std::string>& names = m_Rows[sheet];
    std::string error;
    if (names.empty())
      for (const auto& row :
           readSheet(engine::Content::folder("Configurations") + "/" + sheet + ".json", error).value_or(Sheet()))
        if (!row.empty()) names.insert(row[0]);
    return names;
  }
  void complain(const char* kind, const std::string& name) {
    mistakes.push_back(m_File + ":" + std::to_string(m_Line) + ": there is no " + kind + " " + name);
  }

  std::set<std::string> m_Texts;            // ids
  bool m_KnowsTexts = false;                // the files with texts could be read
  std::unordered_set<std::string> m_Words;  // of all code, and of the tables' cells
  std::vector<Key> m_Keys;
  std::map<std::string, std::set<std::string>> m_Rows;  // names of the rows, by the name of their sheet
  std::string m_File;
  int m_Line = 0;
};
}  // namespace

std::vector<std::string> checkNames(const std::vector<std::string>& folders) {
  NamesCheck check;
  const std::set<std::string> KINDS{".cpp", ".h", ".template", ".scene", ".presets", ".json"};
  for (const std::string& folder : folders)
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
      // Words of a test would count as the code's: Comt in NamesCheck_test.cpp would then be a
      // known key.
      const bool isTest = entry.path().stem().string().ends_with("_test");
      if (!isTest && KINDS.contains(entry.path().extension())) check.read(entry.path());
    }
  check.checkKeys();
  return std::move(check.mistakes);
}

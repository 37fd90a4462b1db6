/*
 * Compares every language with the first one in the list and collects each mistake as a line of
 * the form "place: what". run() first parses the three JSON files and stops if one can't be read,
 * since the later checks build on them. Then it checks the definitions, the text file of each
 * language, and the two files that hold texts of all languages. Both kinds of text become
 * PlacedTexts, so that compare() serves for both.
 */
#include "framework/texts/TranslationCheck.h"

#include <algorithm>
#include <map>
#include <regex>
#include <set>
#include <sstream>

#include "engine/core/Content.h"
#include "engine/core/Utf8.h"
#include "framework/texts/Languages.h"
#include "tools/json/json.h"

namespace Corvane::Core {
namespace {
using engine::Content;
using Language = LanguagesDefinitions::Language;

// A text with the place that a complaint about it names. Texts from the shared JSON files have no
// line number there, but the file and the language.
struct PlacedText {
  std::string id, text;
  std::string place;  // "downloads/Language/German.txt:62"
};
using PlacedTexts = std::vector<PlacedText>;
using ByTwoNames = std::map<std::string, std::map<std::string, std::string>>;

// The parts that a translation keeps as they are: "{0}", "<b>", "</b>", also unclosed ones. "{0}" counts once, however
// often it comes.
std::multiset<std::string> partsOf(const std::string& text) {
  std::multiset<std::string> parts;
  // In "<b>Hi {0}" the first part starts at 0 and ends after the ">", at 3; the next search starts
  // there and finds "{0}". A closing sign without an opening one is a part by itself.
  for (size_t at = text.find_first_of("{}<>"); at != text.npos;) {
    const bool isOpening = text[at] == '{' || text[at] == '<';
    // An unclosed part ends before the next blank or bracket, or with the text: "{1:D2, {0}" gives
    // "{1:D2," and "{0}".
    size_t end = isOpening ? std::min(text.find_first_of(" {}<>", at + 1), text.size()) : at + 1;
    if (isOpening && end < text.size() && (text[end] == '}' || text[end] == '>')) end++;
    const std::string part = text.substr(at, end - at);
    // Tags count each time, so a translation that drops one of two "<b>" is noticed, while it may
    // repeat "{0}" freely.
    if (part[0] != '{' || !parts.contains(part)) parts.insert(part);
    at = text.find_first_of("{}<>", end);
  }
  return parts;
}

// The parts that only the first list has, with blanks between them.
std::string without(const std::multiset<std::string>& parts, const std::multiset<std::string>& others) {
  std::vector<std::string> own;
  // set_difference needs sorted input, which a multiset gives, and it respects counts: two "<b>"
  // against one leave one.
  std::ranges::set_difference(parts, others, std::back_inserter(own));
  std::string words;
  for (const std::string& part : own) words += (words.empty() ? "" : " ") + part;
  return words;
}

// Serves for a single run, because run() moves the collected mistakes out.
class TranslationCheck {
 public:
  std::vector<std::string> run() {
    const std::string list = pathOf("Definitions/Language/Languages"),
                      critical = pathOf("Definitions/Language/Critical Localization"), sent = pathOf("live/Texts");
    // This is only parsed to get a syntax error with its place; the languages themselves come from
    // LanguagesDefinitions::load().
    nlohmann::json languages;
    ByTwoNames criticalTexts, sentTexts;
    read(list, languages);
    read(critical, criticalTexts);
    read(sent, sentTexts);
    // With a broken file its map would be empty, and each language would seem to lack all its
    // texts.
    if (!m_Mistakes.empty()) return std::move(m_Mistakes);
    const auto definitions = LanguagesDefinitions::load();
    if (!definitions || definitions->languages.empty()) return {list + ": there are no languages"};
    m_Languages = definitions->languages;

    checkLanguages(list);
    checkFiles();
    ByTwoNames byLanguage;
    // The critical file is sorted by id and then language, the sent one by language and then id.
    // Turning the first around lets checkShared() take both.
    for (const auto& [id, texts] : criticalTexts)
      for (const auto& [language, text] : texts) byLanguage[language][id] = text;
    checkShared(byLanguage, critical);
    checkShared(sentTexts, sent);
    return std::move(m_Mistakes);
  }

 private:
  void complain(const std::string& place, const std::string& what) { m_Mistakes.push_back(place + ": " + what); }

  // If the file isn't found, its plain name still serves as the place in the complaint.
  static std::string pathOf(const std::string& name) { return Content::find(name, ".json").value_or(name + ".json"); }
  template <class T> void read(const std::string& file, T& to) try {
    // A missing file is read as "", which the parser refuses, so it is reported like a syntax
    // error. Values of a wrong type throw in get_to() and end up in the same handler.
    nlohmann::json::parse(Content::read(file).value_or("")).get_to(to);
  } catch (const nlohmann::json::exception& error) {
    complain(file, error.what());
  }

  void checkLanguages(const std::string& file) {
    // The whole region must match, in small letters and with a hyphen: "fr-ca" passes, "fr_CA"
    // doesn't.
    static const std::regex REGION("[a-z]+-[a-z0-9]+");
    for (const Language& language : m_Languages) {
      const std::string place = file + ": " + language.name;
      if (!Content::find(language.textFile, ".txt"))
        complain(place, "its textFile \"" + language.textFile + "\" is no .txt file");
      if (language.languageName.empty()) complain(place, "needs its languageName, by which players choose it");
      const auto isOwn = [&](const std::string& region) { return region.starts_with(language.name); };
      if (!language.isQaLanguage && std::ranges::none_of(language.regions, isOwn))
        complain(place, "no device speaks it by itself: none of its regions begins with " + language.name);
      for (const std::string& region : language.regions)
        if (!std::regex_match(region, REGION)) complain(place, region + " is no region such as de-at");
    }
  }

  void checkFiles() {
    std::set<std::string> files;
    PlacedTexts english;
    for (const Language& language : m_Languages) {
      const std::string file = Content::find(language.textFile, ".txt").value_or("");
      // Languages may share a file, which is then checked once. A file that isn't found has
      // already been named by checkLanguages().
      if (file.empty() || !files.insert(file).second) continue;
      const PlacedTexts texts = readTexts(file);
      // The first file with texts becomes the model. It is also compared with itself, which can
      // only reveal its empty texts.
      if (english.empty()) english = texts;
      compare(english, texts, file);
    }
    for (const std::string& file : Content::all("", ".txt"))
      if (file.find("/Language/") != file.npos && !files.contains(file))
        complain(file, "no language of Languages.json has this textFile");
  }

  // Reads a file as parseTexts() does, and names its mistakes.
  PlacedTexts readTexts(const std::string& file) {
    constexpr std::string_view BOM = "\uFEFF";  // some editors write it first: it would belong to the first id
    PlacedTexts texts;
    std::set<std::string> ids;
    bool isUtf8 = true;
    std::istringstream lines(Content::read(file).value_or(""));
    int number = 1;
    for (std::string line; std::getline(lines, line); number++) {
      // getline() cuts at "\n" only, so the "\r" of a Windows line end would otherwise count as
      // part of the text.
      if (line.ends_with('\r')) line.pop_back();
      const std::string place = file + ":" + std::to_string(number);
      // Bytes that aren't valid UTF-8 don't survive the way to characters and back. Only the first
      // such line is reported, or a wrongly saved file would fill the list.
      if (isUtf8 && (engine::utf8(engine::characters(line)) != line || line.starts_with(BOM))) {
        complain(place, "the file isn't saved as UTF-8 without BOM");
        isUtf8 = false;
      }
      const size_t split = line.find(" = ");
      // Other lines without " = " are notes and are skipped.
      if (split == line.npos) {
        if (line.starts_with("ID_")) complain(place, "between an id and its text stands \" = \", with both blanks");
        continue;
      }
      const std::string id = line.substr(0, split);
      if (!ids.insert(id).second) complain(place, id + " stands there twice");
      // The 3 is the length of " = ". Only the first one splits: "ID_A = x = y" has the text "x =
      // y". A repeated id is kept as well, so its text is also compared.
      texts.push_back({id, line.substr(split + 3), place});
    }
    return texts;
  }

  // Checks a file with the texts of all languages. Only languages for tests (isQaLanguage) may be missing from it.
  void checkShared(const ByTwoNames& byLanguage, const std::string& file) {
    for (const auto& [name, texts] : byLanguage)
      if (std::ranges::find(m_Languages, name, &Language::name) == m_Languages.end())
        complain(file, "there is no language " + name);
    PlacedTexts english;
    for (const Language& language : m_Languages) {
      const std::string place = file + ": " + language.name;
      const auto texts = byLanguage.find(language.name);
      // Any other language that is missing goes on with an empty list, so compare() reports that
      // it lacks all texts.
      if (texts == byLanguage.end() && language.isQaLanguage) continue;
      PlacedTexts own;
      if (texts != byLanguage.end())
        for (const auto& [id, text] : texts->second) own.push_back({id, text, place});
      if (english.empty()) english = own;
      compare(english, own, place);
    }
  }

  // Each language has all texts that English has, with the same places to fill in.
  void compare(const PlacedTexts& english, const PlacedTexts& translated, const std::string& whose) {
    // The views point into the two lists, which outlive this call. If English has an id twice,
    // emplace() keeps the first text.
    std::map<std::string_view, std::string_view> originals;
    for (const PlacedText& text : english) originals.emplace(text.id, text.text);
    std::set<std::string_view> ids;
    for (const PlacedText& text : translated) {
      ids.insert(text.id);
      const auto original = originals.find(text.id);
      // Each text gets one complaint at most: the parts are compared only if English knows the id
      // and the text isn't empty.
      if (original == originals.end()) complain(text.place, "English has no " + text.id);
      else if (text.text.empty()) complain(text.place, text.id + " is empty");
      else compareParts(text, std::string(original->second));
    }
    std::vector<std::string> missing;
    for (const PlacedText& text : english)
      if (!ids.contains(text.id)) missing.push_back(text.id);
    // Missing texts have no line of their own, so one complaint gives their number and the first
    // in the order of the English list.
    if (!missing.empty())
      complain(whose, "lacks " + std::to_string(missing.size()) + " of " + std::to_string(english.size()) +
                          " texts, the first is " + missing.front());
  }
  void compareParts(const PlacedText& text, const std::string& original) {
    const auto own = partsOf(text.text), wanted = partsOf(original);
    // The difference is taken both ways: "<B>" for "<b>" makes wrong "<B>" and lacking "<b>",
    // which is told as "has <B> in place of <b>".
    const std::string wrong = without(own, wanted), lacking = without(wanted, own);
    if (wrong.empty() && lacking.empty()) return;
    complain(text.place, text.id + (wrong.empty()     ? " lacks " + lacking
                                    : lacking.empty() ? " has " + wrong + ", which English lacks"
                                                      : " has " + wrong + " in place of " + lacking));
  }

  std::vector<std::string> m_Mistakes;
  std::vector<Language> m_Languages;  // English is the first
};
}  // namespace

std::vector<std::string> checkTranslations() { return TranslationCheck().run(); }

}  // namespace Corvane::Core

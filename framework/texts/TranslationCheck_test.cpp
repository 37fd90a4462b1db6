/*
 * Writes a small set of language files without mistakes, then spoils one spot at a time and
 * compares all that checkTranslations() tells with the expected text. Each row of the table is one
 * such change. A JSON file with a syntax error is tried separately at the end.
 */
#include "framework/texts/TranslationCheck.h"

#include <doctest/doctest.h>

#include <map>

#include "framework/basics/TestFolder.h"

using namespace Corvane::Core;

TEST_CASE("each mistake in a language is told with its place") {
  const std::string LANGUAGES = "Definitions/Language/Languages.json", FRENCH = "Language/French.txt",
                    CRITICAL = "Definitions/Language/Critical Localization.json", SENT = "live/Texts.json";
  // The set also holds what must not count as a mistake: a line of notes, Windows line ends,
  // another order of the texts, "{0}" used twice, two languages with one file, and a language for
  // tests that is missing from the sent texts.
  const std::map<std::string, std::string> SOUND{
      {LANGUAGES, R"({"languages": [
        {"name": "en", "languageName": "English", "textFile": "Language/English", "regions": ["en-us"]},
        {"name": "trial", "languageName": "Trial", "textFile": "Language/English", "isQaLanguage": true},
        {"name": "fr", "languageName": "Français", "textFile": "Language/French", "regions": ["fr-fr", "fr-ca"]}]})"},
      {CRITICAL, R"({"ID_Terms": {"en": "Hi <b>you</b>", "fr": "Toi, <b>salut</b>", "trial": "<b>x</b>"}})"},
      {SENT, "{\"en\": {\"ID_Letter\": \"Dear {0}\"},\n\"fr\": {\"ID_Letter\": \"{0}!\"}}"},
      {"Definitions/Language/English.txt", "Notes\nID_Zoo = Zoo\nID_Left = <b>{0}</b> of {1:D2}\nID_Bye = Bye\n"},
      {FRENCH, "ID_Bye = Salut\r\nID_Left = De {1:D2}, {0}: <b>{0}</b>\r\nID_Zoo = Zoo\r\n"}};
  const TestFolder folder;
  const auto mistakesWith = [&](const std::string& changed, std::string_view former, const std::string& now) {
    // All files are written anew on each call, which undoes the change of the call before.
    for (auto [file, text] : SOUND) {
      // Only the first occurrence is replaced. The former text must be in the file, or replace()
      // throws.
      if (file == changed) text.replace(text.find(former), former.size(), now);
      folder.write(file, text);
    }
    std::string told;
    for (const std::string& mistake : checkTranslations())
      told += mistake.substr(folder.path.string().size() + 1) + "|";
    return told;
  };
  // No file has an empty name, so nothing is changed here, and the set must pass as it is.
  CHECK(mistakesWith("", "", "") == "");

  struct Row {
    std::string file;
    const char *former, *now;
    std::string told;
  };
  // Some changes cause two mistakes: with "rf" for "fr" there is an unknown language, and French
  // lacks its text. In the row with two lost texts ID_Zoo is named first, since English has it
  // before ID_Left.
  for (const Row& row : {
           Row{FRENCH, "{1:D2}", "{1:D2", FRENCH + ":2: ID_Left has {1:D2, in place of {1:D2}|"},
           {FRENCH, "</b>", "", FRENCH + ":2: ID_Left lacks </b>|"},
           {FRENCH, "<b>", "<B>", FRENCH + ":2: ID_Left has <B> in place of <b>|"},
           {FRENCH, "Salut", "{0}", FRENCH + ":1: ID_Bye has {0}, which English lacks|"},
           {FRENCH, "Salut", "", FRENCH + ":1: ID_Bye is empty|"},
           {FRENCH, "Salut", "Prot\xe9g\xe9", FRENCH + ":1: the file isn't saved as UTF-8 without BOM|"},
           {FRENCH, "= Zoo", "= Zoo\nID_Zo = Zoo", FRENCH + ":4: English has no ID_Zo|"},
           {FRENCH, "= Zoo", "= Zoo\nID_Zoo = Parc", FRENCH + ":4: ID_Zoo stands there twice|"},
           {FRENCH, "ID_Left = De {1:D2}, {0}: <b>{0}</b>\r\nID_Zoo = Zoo", "",
            FRENCH + ": lacks 2 of 3 texts, the first is ID_Zoo|"},
           {CRITICAL, ", \"fr\": \"Toi, <b>salut</b>\"", "",
            CRITICAL + ": fr: lacks 1 of 1 texts, the first is ID_Terms|"},
           {CRITICAL, "<b>x", "x", CRITICAL + ": trial: ID_Terms lacks <b>|"},
           {SENT, "\"fr\"", "\"rf\"",
            SENT + ": there is no language rf|" + SENT + ": fr: lacks 1 of 1 texts, the first is ID_Letter|"},
           {LANGUAGES, "Language/French", "French.txt",
            LANGUAGES + ": fr: its textFile \"French.txt\" is no .txt file|" + FRENCH +
                ": no language of Languages.json has this textFile|"},
           {LANGUAGES, "Français", "", LANGUAGES + ": fr: needs its languageName, by which players choose it|"},
           {LANGUAGES, "fr-ca", "fr_CA", LANGUAGES + ": fr: fr_CA is no region such as de-at|"},
           {LANGUAGES, "\"fr-fr\", \"fr-ca\"", "\"rf-fr\"",
            LANGUAGES + ": fr: no device speaks it by itself: none of its regions begins with fr|"},
       }) {
    CAPTURE(row.now);
    CHECK(mistakesWith(row.file, row.former, row.now) == row.told);
  }
  // Without the comma the parser stumbles over "fr" in the second line. Its wording belongs to the
  // JSON library, so only the file and the line are checked.
  const std::string unparted = mistakesWith(SENT, "},\n", "}\n");
  CAPTURE(unparted);
  CHECK(unparted.starts_with(SENT + ": "));
  CHECK(unparted.find("line 2") != unparted.npos);
}

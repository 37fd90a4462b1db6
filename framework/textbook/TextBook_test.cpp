/*
 * Checks the translations, the tool that makes the trial language, and the text book itself. The
 * first test compares the project's language files with each other, the second runs the tool on a
 * small folder of its own, and the third plays taps and keys through two scenes and then reads the
 * log. placesOf serves the first test by reducing a text to its placeholders and tags.
 */
#include "framework/textbook/TextBook.h"

#include <doctest/doctest.h>
#include <unistd.h>

#include <filesystem>

#include "engine/core/Content.h"
#include "engine/core/Device.h"
#include "engine/core/ScriptedRun.h"
#include "engine/interface/Label.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/TestFolder.h"
#include "framework/modules/Project.h"
#include "framework/modules/SceneLoader.h"
#include "framework/texts/Languages.h"

using namespace Corvane::Core;

static std::string placesOf(const std::string& text) {  // what a translation must keep: "{0}{1}<b>"
  std::vector<std::string> places;
  for (size_t at = 0; (at = text.find_first_of("{<", at)) != text.npos; at++)
    places.push_back(text.substr(at, text.find_first_of("}>", at) - at + 1));
  // A translation may need another order of words, so the places are sorted: "<b>{1}</b> {0}"
  // gives "</b><b>{0}{1}", wherever they stood.
  std::sort(places.begin(), places.end());
  std::string all;
  for (const std::string& place : places) all += place;
  return all;
}

TEST_CASE("every language has all texts, with the same places for names and numbers") {
  auto definitions = LanguagesDefinitions::load();
  auto critical = CriticalLocalizations::load();
  REQUIRE(definitions);
  REQUIRE(critical);
  Texts standard = definitions->GetDefaultLanguage()->loadTexts().value();
  // The critical texts are kept apart from the language files, and an id may stand in only one of
  // them.
  for (auto& [id, text] : standard) CHECK_MESSAGE(!critical->localizations.contains(id), id, " stands in two files");
  for (auto& language : definitions->languages) {
    if (!engine::Content::find(language.textFile)) continue;  // the language is downloaded later, and may lack texts
    Texts texts = language.loadTexts().value();
    for (auto& [id, text] : standard) CHECK_MESSAGE(placesOf(texts[id]) == placesOf(text), language.name, ": ", id);
    // An id that the default language lacks makes the sizes differ.
    CHECK(texts.size() == standard.size());
    // The critical texts hold all languages in one file, so here the English entry is the measure.
    for (auto& [id, translations] : critical->localizations)
      CHECK_MESSAGE(placesOf(translations[language.name]) == placesOf(translations["en"]), language.name, ": ", id);
  }
}

TEST_CASE("the trial language is written into the critical texts, whatever stands after it") {
  const TestFolder folder;
  const std::string file = "content/Definitions/Language/Critical Localization.json";
  folder.write("content/Definitions/Language/English.txt", "ID_Go = Go\n");
  // The old trial text has a comma and escaped quotes, and another language after it, so its end
  // is not easy to find. The second id has no trial text yet.
  folder.write(file, R"({"ID_Hi": {"en": "A \"b\"", "trial": "old, \"er\"", "fr": "c"}, "ID_No": {"en": "d"}})");
  std::filesystem::create_directories(folder.path / "tools");
  std::filesystem::copy("tools/trial-language", folder.path / "tools/trial-language");
  REQUIRE(std::system((folder.path / "tools/trial-language").c_str()) == 0);
  const auto texts = CriticalLocalizations::load().value().localizations;
  // The old text is replaced, the quotes survive, and the other languages stay as they were.
  CHECK(texts.at("ID_Hi") == std::map<std::string, std::string>{{"en", "A \"b\""}, {"fr", "c"}, {"trial", "Α \"β\""}});
  CHECK(texts.at("ID_No").at("trial") == "δ");
}

TEST_CASE("a scripted run goes through start, another language, another scene and the end, and the log tells it") {
  HeardLog log;
  // The process id keeps runs at the same time out of each other's folder. The former folder is
  // put back at the end, because the device object is shared with other tests.
  std::string former = std::exchange(engine::Device::get().dataFolder,
                                     std::filesystem::temp_directory_path() / ("textbook" + std::to_string(getpid())));
  std::filesystem::remove_all(engine::Device::get().dataFolder);
  std::filesystem::create_directories(engine::Device::get().dataFolder);
  // The second run must start in English again: the first run switches to the trial language, but no run starts in a
  // language for tests.
  for (std::string language : {"English", "English"}) {
    // Each pass has a new engine but the same data folder, so the second one starts with whatever
    // the first has stored.
    engine::Engine engine;
    engine::ScriptedRun run(engine);
    engine::Screen::get().resize(540, 960);
    Project::start().container().get<SceneLoader>().LoadScenes({"Texts"});
    CHECK(run.run("until Texts/Page\nwait 0.5") == 0);
    // The heading begins with the language's name, which tells the language in use.
    auto heading = [&](const char* scene) {
      return engine.scenes.find(scene)->find("Page")->get<engine::Label>()->text();
    };
    CHECK(heading("Texts").starts_with(language));
    // The language is changed in the first scene and checked in the second, so it must outlast the
    // change of scenes. The Back key then makes the book quit.
    CHECK(run.run("tap Texts/Language\nwait 0.5\ntap Texts/Other\nuntil Numbers/Page\nwait 0.5\nkey Back\nwait 0.1") ==
          0);
    CHECK_FALSE(heading("Numbers").starts_with(language));
    CHECK(engine.isQuitting());
  }
  // The listener was created before both engines, so a problem in either run fails the test.
  CHECK(log.problems.empty());
  // If the log can't be read, the empty text makes the steps below fail one by one.
  std::string told = engine::Content::read(engine::Device::get().dataFolder + "/log.txt").value_or("");
  size_t at = 0;
  for (const char* step : {"InstallBindings", "Using system language", "Scene Texts loading finished",
                           "translations for language \\\"trial\\\"", "On scene destroy 'Texts'",
                           "Scene Numbers loading finished", "quits", "On scene destroy 'Numbers'"}) {
    // Each search starts where the former step was found, so the steps must come in this order.
    // After a miss, `at` is npos and the remaining steps fail too.
    at = told.find(step, at);
    CHECK_MESSAGE(at != told.npos, step);
  }
  std::filesystem::remove_all(engine::Device::get().dataFolder);
  engine::Device::get().dataFolder = former;
}

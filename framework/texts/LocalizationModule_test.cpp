/*
 * Runs the localization module in an engine, on a small project that the fixture writes into a
 * test folder, and checks the choice of language, late downloads, the order of lookup and the
 * labels. Further cases cover the system fonts, the forms of numbers and times, and the characters
 * allowed in names. Time moves only through engine->step(), so a test must step before it looks at
 * anything that waits for a frame or a download. Device settings are shared between tests, so the
 * fixture sets them before it starts the project and puts them back at the end.
 */
#include "framework/texts/LocalizationModule.h"

#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/interface/Label.h"
#include "engine/pictures/Typeface.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/TestFolder.h"
#include "framework/basics/Unicode.h"
#include "framework/modules/Project.h"
#include "framework/texts/FontPreloadManager.h"
#include "framework/texts/NumberFormatting.h"

using namespace Corvane::Core;

namespace {
// All texts are there at once, except those of Portugal: they arrive when a test completes `portugal`.
struct SlowLoader : AssetsLoader {
  engine::Task<bool> PreDownload(std::vector<std::string> keys, DownloadArgs) override {
    // The first key is the language's text file, as assets() lists nothing else. Once `hasNetwork`
    // is set, later attempts succeed without looking at `portugal`.
    if (keys[0] != "Portugal" || hasNetwork) co_return true;
    bool isThere = co_await portugal.task();
    co_return isThere;
  }
  engine::Completion<bool> portugal;
  bool hasNetwork = false;
};
COMPONENT(SlowLoader)

struct Fixture {
  // Members are destroyed in reverse order, so the engine goes before the folder whose files it
  // reads and before the log.
  HeardLog log;
  TestFolder folder;
  std::optional<engine::Engine> engine;
  LocalizationModule* module = nullptr;

  Fixture() {
    engine::Device::get().language = "pt";
    engine::Device::get().country = "AO";
    folder.write("Project.template",
                 "Project off + CoreManager + ModuleManager\n  Modules\n    Store PersistenceModule\n    Languages "
                 "LocalizationModule\n");
    // Each entry serves a case: "nonsense" is a region without a dash, "qa" fits the device
    // exactly but must be passed over, "pt" stands before "br" and so wins when the country is
    // ignored, and "lost" names a text file that isn't written.
    folder.write("Definitions/Language/Languages.json", R"({"useDirectLanguageNames": false, "languages": [
      {"name": "en", "textFile": "English", "languageName": "English", "localizationId": "ID_English", "regions": ["en-us", "nonsense"]},
      {"name": "qa", "textFile": "English", "isQaLanguage": true, "regions": ["pt-ao"]},
      {"name": "pt", "textFile": "Portugal", "regions": ["pt-pt"]},
      {"name": "br", "textFile": "Brazil", "regions": ["pt-br"]},
      {"name": "lost", "textFile": "Nowhere", "regions": []}]})");
    // In this raw string, JSON turns the two backslashes into one, so the text ends in a backslash
    // and an "n", not in a line break.
    folder.write("Definitions/Language/Critical Localization.json",
                 R"({"ID_Error": {"en": "Oh no", "pt": "Erro\\n"}})");
    // The file mixes both kinds of line ends, a line without " = ", a repeated key and a value
    // that contains " = ". Its ID_Error must never be seen, since the critical texts have an
    // English one.
    folder.write("English.txt",
                 "# A note\r\nID_Ok = Ok\r\nID_Ok = Fine = good\r\nID_Two = {0} of {1:D2}\\n{{!}} {2}\n\nID_Error = "
                 "never\nID_Sent = old\nID_English = English");
    folder.write("Portugal.txt", "ID_Ok = Certo\n ID_Space =  x \nno=text");
    folder.write("Brazil.txt", "ID_Ok = Beleza");
    start();
  }
  ~Fixture() {
    engine::Device::get().language = "en";
    engine::Device::get().country = "US";
  }
  // Also serves as a restart: the folder stays, so a new engine finds the files as the test has
  // left them. The old engine is destroyed before the next is made, and `module` is cleared first,
  // as it would point into the old one. The steps let initialize() get past the frame that
  // setLanguage() waits for.
  void start() {
    module = nullptr;
    engine.reset();
    engine.emplace();
    module = &Project::start().container().get<LocalizationModule>();
    engine->step(0.1);
    engine->step(0.1);
  }
  // Runs the change to its end and returns its result. An unknown name passes null on, which gives
  // false. `task` must outlive `running`, because the coroutine reaches the captured variables
  // through the lambda.
  bool change(const char* name) {
    bool isChanged = false;
    auto task = [&]() -> engine::Task<> {
      isChanged = co_await module->ChangeLanguageAsync(module->GetLanguageByName(name));
    };
    auto running = task();
    for (int i = 0; i < 3; i++) engine->step(0.1);
    CHECK(running.isDone());
    return isChanged;
  }
};
}  // namespace

TEST_CASE_FIXTURE(Fixture, "the device's language is taken, then the one that the player chose") {
  CHECK(module->WasInitialized());
  // The device is set to the Portuguese of Angola. Only a test language is made for that region, and test languages are
  // never chosen for a device. So it gets the usual Portuguese.
  CHECK(module->currentLanguage().name == "pt");
  // pt-br now matches exactly and wins, although "pt" comes earlier in the list. systemLanguage()
  // asks the device anew at each call and leaves the current language alone.
  engine::Device::get().country = "BR";
  CHECK(module->systemLanguage().name == "br");
  // No region begins with "xx", so the first language of the list is taken.
  engine::Device::get().language = "xx";
  CHECK(module->systemLanguage().name == "en");

  std::string heard;
  Project::current().container().get<EventAggregator>().GetEvent<LanguageChangedEvent>().Subscribe(
      [&](auto& event) { heard += event.newLanguage + " "; });
  module->LanguageChanged.add([&] { heard += module->Localize("ID_Ok"); });
  CHECK(change("en"));
  // The event comes before LanguageChanged, and the new texts are already in place when the
  // listeners are called.
  CHECK(heard == "en Fine = good");
  // The three refusals have different causes: "en" is in use already, "qa" isn't found by name,
  // and "lost" has no text file. None of them may reach the listeners or alter the current
  // language.
  CHECK_FALSE(change("en"));
  CHECK_FALSE(change("qa"));
  CHECK_FALSE(change("lost"));
  CHECK(heard == "en Fine = good");
  CHECK(module->currentLanguage().name == "en");
  start();
  CHECK(module->currentLanguage().name == "en");
  // Of the five languages, only the QA one is left out.
  CHECK(module->GetLanguages().size() == 4);
}

TEST_CASE_FIXTURE(Fixture, "until the first language is there, the player reads the default one, or chooses") {
  // doctest runs the whole case once for each subcase, with a new fixture each time. In
  // `expected`, the current language's name comes first, then the text that is shown.
  bool chooses = false, isThere = false;
  std::string expected;
  SUBCASE("it comes") { isThere = true, expected = "pt Certo"; }
  SUBCASE("it can't be had") { expected = "pt Fine = good"; }
  SUBCASE("he has chosen another one, and it can't be had") { chooses = true, expected = "br Beleza"; }
  SUBCASE("he has chosen another one, and it comes") { chooses = isThere = true, expected = "br Beleza"; }
  // The fixture has already started with the usual loader, so the template is replaced and the
  // project started again. No language has been saved, so the device's Portuguese is chosen once
  // more.
  folder.write(
      "Project.template",
      "Project off + CoreManager + ModuleManager\n  Loader SlowLoader\n  Modules\n    Store PersistenceModule\n"
      "    Languages LocalizationModule\n");
  start();
  // The download is still open, yet the texts can be used: the default language fills in.
  CHECK(module->Localize("ID_Ok") == "Fine = good");
  // Brazil's file is there at once, so this change is finished while the one for Portugal still
  // waits.
  if (chooses) CHECK(change("br"));
  SlowLoader& loader = *Project::current().container().get<AssetsLoader>().object().get<SlowLoader>();
  // This wakes initialize(). If the player has chosen "br", neither result may touch it: on
  // success the current language is no longer the first one, and on failure the dictionary is
  // already filled.
  loader.portugal.complete(isThere);
  engine->step(0.1);
  engine->step(0.1);
  const auto shown = [this] { return module->currentLanguage().name + " " + module->Localize("ID_Ok"); };
  CHECK(shown() == expected);
  // ID_Error is in Critical Localization.json, so its Portuguese text needs no download.
  if (!chooses) CHECK(module->Localize("ID_Error") == "Erro\\n");
  // Portuguese can be downloaded now. The module does so by itself, unless the player has chosen another language.
  loader.hasNetwork = true;
  // 40 steps of 0.1 make 4 seconds, enough for the first pause of 1 second, the new attempt and
  // the frame before the listeners are told.
  for (int i = 0; i < 40; i++) engine->step(0.1);
  CHECK(shown() == (chooses ? expected : "pt Certo"));
}

TEST_CASE_FIXTURE(Fixture, "critical texts come before those of the server, and these before the language's") {
  // The parser trims nothing: the key keeps its leading blank, and of "=  x " only the blank that
  // belongs to " = " is taken away.
  CHECK(module->Localize(" ID_Space") == " x ");
  CHECK(module->Localize("ID_Error") == "Erro\\n");  // in critical texts, "\n" doesn't become a line break
  change("en");
  // The server's ID_Error loses to the critical text, while its ID_Sent hides the "old" of
  // English.txt until the server's texts are taken away below.
  module->MergeServerLocalizations({{"ID_Error", "server"}, {"ID_Sent", "new\\n"}});
  module->MergeServerLocalizations({{"ID_Sent", "newer\\n"}});
  CHECK(module->Localize("ID_Error") == "Oh no");
  CHECK(module->Localize("ID_Sent") == "newer\\n");
  module->SetServerLocalizations(std::nullopt);
  CHECK(module->Localize("ID_Sent") == "old");
  CHECK(module->Localize("") == "");
  CHECK(module->Localize("ID_Unknown") == "ID_Unknown");
  // Localize() makes the line break first, then formatText() fills the places: 7 with "D2" becomes
  // "07", the doubled braces become single ones, and "{2}" stays because there are only two
  // arguments.
  CHECK(module->LocalizeFormat("ID_Two", "x", 7) == "x of 07\n{!} {2}");
  // With useDirectLanguageNames off, the name is looked up by its id, ID_English.
  CHECK(module->GetLanguageGuiName(module->currentLanguage()) == "English");
}

TEST_CASE("characters that no typeface has are found in the device's fonts, and asked for once") {
  HeardLog log;
  TestFolder folder;
  // The test needs the DejaVu font at this path; the link gives it the file name that the manager
  // is told to use.
  std::filesystem::create_symlink("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
                                  folder.path / "Roboto-Regular.ttf");
  SystemFontManager manager({folder.path / "Roboto-Regular.ttf"});
  const engine::Typeface& typeface = engine::Typeface::named("body");
  CHECK_FALSE(typeface.has(U'\u0561'));
  // The bytes D5 A1 are U+0561, and F0 93 80 80 are U+13000. The first is found in the linked
  // font, the second is reported in the log.
  manager.PreloadText("a\xD5\xA1 \xF0\x93\x80\x80");  // an Armenian letter and a hieroglyph
  CHECK(typeface.has(U'\u0561'));
  CHECK(typeface.has(U'\u0531'));  // its capital
  CHECK(log.has("U+00013000 "));
  log.lines.clear();
  // These characters have been dealt with, even the hieroglyph that wasn't found, so nothing is
  // logged again.
  manager.PreloadText("A\xD5\xA1\xF0\x93\x80\x80");
  CHECK(log.lines.empty());
  manager.UnloadFonts();
  CHECK_FALSE(typeface.has(U'\u0561'));
}

TEST_CASE("numbers and times have one form everywhere") {
  using F = NumberFormatting;
  // Some pairs show a limit or a tie: 12.5% becomes 12% and 37.5% becomes 38%, so a half goes to
  // the even number. 999.996 rounds up into a new group of digits. 3725 seconds count down as
  // 62:05, as minutes don't turn into hours. A store price takes its currency sign, separators and
  // number of decimals from the sample beside it.
  const std::pair<std::string, std::string> cases[] = {
      {F::Format(1234567), "1 234 567"},
      {F::Format(-1000), "-1 000"},
      {F::Format(1234.565f), "1 234.57"},
      {F::Format(0.1f), "0.1"},
      {F::Format(-0.001f), "0"},
      {F::Format(999.996f), "1 000"},
      {F::Format(3e9f), "3 000 000 000"},
      {F::Format00(2), "2.0"},
      {F::FormatN0(0.5f), "1"},
      {F::FormatSigned(5), "+5"},
      {F::FormatSigned(-0.5f), "-0.5"},
      {F::FormatPercent(0.1234f), "12.3%"},
      {F::FormatPercentRounded(0.125f), "12%"},
      {F::FormatPercentRounded(0.375f), "38%"},
      {F::FormatSignPercentRounded(0.001f), "+0%"},
      {F::FormatPercentSigned(0.0005f), "0%"},
      {F::FormatPercentSigned(-0.05f), "-5%"},
      {F::FormatRoman(1994), "MCMXCIV"},
      {F::FormatRoman(10001), "10 001"},
      {F::FormatRoman(4000), "MMMM"},
      {F::FormatSuffix(9999), "9 999"},
      {F::FormatSuffix(12345), "12.3k"},
      {F::FormatSuffix(-25000), "-25k"},
      {F::FormatSuffix(2e16f), "20P"},
      {F::FormatMegaBytes(1572864), "1.5 MB"},
      {F::FormatDate(951782400), "Feb 29, 2000"},
      {F::FormatTimeCountdown(3725), "62:05"},
      {F::FormatTimeDayTime(1500), "25:00"},
      {F::FormatStorePrice(1234.5f, "$1,299.99"), "$1,234.50"},
      {F::FormatStorePrice(0.3f, "2,99 \u20AC"), "0,30 \u20AC"},
      {F::FormatStorePrice(33.3f, "\u00A51,200"), "\u00A533"},
      {F::FormatStorePrice(0.45f, "KWD 2.990"), "KWD 0.450"},
      {F::FormatStorePrice(1234.56f, "1 299,99 \u20AC"), "1 234,56 \u20AC"},
      {F::FormatStorePrice(7, "\u00A5500"), "\u00A57"}};
  for (auto& [written, expected] : cases) {
    std::string plain = written;  // with a blank for each no-break space
    // In UTF-8 a no-break space has two bytes, hence the 2.
    for (size_t at; (at = plain.find("\u00A0")) != plain.npos;) plain.replace(at, 2, " ");
    CHECK(plain == expected);
  }
  CHECK(NumberTools::ConvertToFloat("-2.5") == -2.5f);
  CHECK_THROWS(NumberTools::ConvertToInt("12x"));
  CHECK(NumberTools::ForceConvertToInt("x", 3) == 3);
  // 13% lies nearer to 15% than to 10%.
  CHECK(NumberTools::RoundPercentTo5(0.13f) == doctest::Approx(0.15f));
  CHECK(TimeTools::GetRelevantSeconds(-7200) == 60);
}

TEST_CASE_FIXTURE(Fixture, "durations have up to two units, and the clock the language's form") {
  // The file is replaced after the start, which is early enough, because loadTexts() reads it only
  // when the language is changed.
  folder.write("Brazil.txt",
               "ID_XDaysYHoursShort = {0}d {1}h\nID_XHoursShort = {0}h\nID_XHoursYMinutesShort = {0}h "
               "{1}m\nID_XMinutesYSecondsShort = {0}m {1}s\nID_XSecondsShort = {0}s\nID_PM = {0}{1}pm");
  change("br");
  using F = NumberFormatting;
  // 90061 seconds are 1 day, 1 hour, 1 minute and 1 second; only the two largest units are
  // written.
  CHECK(F::FormatTime(90061, *module) == "1d 1h");
  // Exactly one day stays in hours, and below exactly one minute stays in seconds, so no second
  // unit of zero appears.
  CHECK(F::FormatTime(86400, *module) == "24h");
  CHECK(F::FormatTime(61, *module) == "1m 1s");
  CHECK(F::FormatTime(60, *module) == "60s");
  CHECK(F::FormatTimeShort(7300, *module) == "2h");
  CHECK(F::FormatTimeOfDay(13, *module) == "13:00");
  // The place {1} of ID_PM receives the no-break space, so a translation decides whether there is
  // one.
  CHECK(F::FormatTime12(13, *module) == "1\u00A0pm");
}

TEST_CASE("what a text has several times is looked for once") { CHECK(distinct(U"abab") == U"ab"); }

TEST_CASE_FIXTURE(Fixture, "labels follow the language, and those that are hidden when they are shown again") {
  folder.write("Menu.scene",
               "Menu LocalizationReferencePicker\n  Title Label + Localize localizationId=ID_Ok\n  Hidden Label + "
               "Localize localizationId=ID_Ok\n");
  (void)engine->scenes.load("Menu", engine::Scenes::Load::Beside);
  engine->step(0.1);
  auto shown = [&](const char* name) { return engine->scenes.find("Menu")->find(name)->get<engine::Label>()->text(); };
  CHECK(shown("Title") == "Certo");
  engine::Object& hidden = *engine->scenes.find("Menu")->find("Hidden");
  // A label that is not active misses the change and keeps its Portuguese text until it is active
  // again.
  hidden.setActive(false);
  change("en");
  CHECK(shown("Title") == "Fine = good");
  CHECK(shown("Hidden") == "Certo");
  hidden.setActive(true);
  CHECK(shown("Hidden") == "Fine = good");
}

TEST_CASE_FIXTURE(Fixture, "names have only allowed characters, and theirs are prepared once") {
  // C3 A9 is one character, é, so the check must go by characters and not by bytes. The line
  // breaks only separate entries.
  folder.write("Settings/AllowedCharacters.txt", "abc\n\xC3\xA9\n");
  QV::FontPreloadManager manager(*module);
  manager.InitAllowedNameCharacters();
  CHECK(manager.ContainOnlyAllowedCharacters("ca\xC3\xA9"));
  CHECK_FALSE(manager.ContainOnlyAllowedCharacters("a b"));
  manager.AddText("\xF0\x93\x80\x81");
  // No step is needed before looking at the log: the fixture's start has already completed
  // waitForSystemFont.
  manager.Commit();
  CHECK(log.has("U+00013001 "));
  log.lines.clear();
  // The manager remembers characters after a commit, so nothing new is collected and the second
  // commit has nothing to request.
  manager.AddText("\xF0\x93\x80\x81");
  manager.Commit();
  CHECK(log.lines.empty());
}

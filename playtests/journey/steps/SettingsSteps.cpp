// The settings, a change of language, and the question before the game ends.
#include "framework/modules/Project.h"
#include "framework/texts/TestLanguages.h"
#include "playtests/journey/steps/Step.h"
#include "playtests/journey/steps/Traveller.h"

// Changes to another language, which must be downloaded first, and back.
static bool changeLanguage(Traveller& player) {
  auto& texts = Corvane::Core::Project::current().container().get<Corvane::Core::LocalizationModule>();
  const auto languages = texts.GetLanguages();
  const auto* before = &texts.currentLanguage();
  const auto* other = languages.front() == before ? languages.back() : languages.front();
  const bool isOffered = std::ranges::find(languages, before) != languages.end();  // a language for tests isn't offered
  bool isChanged = true;
  for (const auto* language : {other, before}) {
    if (language == before && !isOffered) {
      (void)speak(texts, before->name);
      player.run.wait(1);
      break;
    }
    if (!player.press("SettingsWidget/Settings") || !player.press("SettingsDialog/Window/Rows/Language/Choose"))
      return false;
    player.run.wait(0.5);
    isChanged = player.pressWords(texts.GetLanguageGuiName(*language)) && isChanged;
    if (player.run.until("DownloadDialog", 1)) {
      player.picture("download");
      player.press("DownloadDialog/Window/Answers/Yes");
    }
    player.run.wait(1);
    player.isHome();  // closes the dialogs that the menu opens by itself after the change
    isChanged = &texts.currentLanguage() == language && isChanged;
    if (language == other) player.picture("language");
  }
  return isChanged;
}

// The back key on the main screen first asks whether he wants to leave the game. He doesn't.
static bool staysAfterAll(Traveller& player) {
  constexpr const char* NO = "GenericDialog/Window/Cancel";
  player.leave();
  if (!player.run.until(NO)) return false;
  player.picture("way out");
  return player.run.tap(NO) && player.run.gone("GenericDialog") && player.goHome();
}

static const Habit OTHER_LANGUAGE{"another language", Habit::Tries, [] { return 1; }, changeLanguage};
static const Habit WAY_OUT{"way out", Habit::Tries, [] { return 1; }, staysAfterAll};
static const Step SETTINGS{"settings", "battles", Step::Everybody, [](Traveller& player) {
                             return player.openAndClose("SettingsWidget/Settings", "SettingsDialog");
                           }};
static const Step LANGUAGE{"language changed", "settings", Step::Everybody, changeLanguage};

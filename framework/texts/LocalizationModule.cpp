/*
 * Chooses the language at the start, loads its texts and fonts, switches to another on request and
 * looks up texts by id. The start reads the definitions and the critical texts, then fetches the
 * language's files; the default texts serve until they arrive, and failed downloads are tried
 * again. Both the start and a later change go through setLanguage(), which replaces the dictionary
 * and tells the listeners. `m_CurrentLanguage` points into `m_Definition`, and after a wait its
 * address shows whether the player has switched meanwhile.
 */
#include "framework/texts/LocalizationModule.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/pictures/Typeface.h"
#include "framework/content/config/JsonRecord.h"

namespace Corvane::Core {

COMPONENT(LocalizationModule)
JSON_RECORD(LocalizationDataRaw)

using Language = LanguagesDefinitions::Language;

static void log(const std::string& text) { engine::logInfo("#Localization# " + text); }
static void logError(const std::string& text) { engine::logError("#Localization# " + text); }
static std::string inQuotes(const std::string& text) { return "\"" + text + "\""; }

void LocalizationModule::Construct(AssetsLoader& assetsLoader, PersistenceModule& persistenceModule) {
  m_AssetsLoader = &assetsLoader;
  m_PersistenceModule = &persistenceModule;
}

// ---- The start

void LocalizationModule::Init(ModuleManager& moduleManager) { (void)initialize(moduleManager); }

engine::Task<> LocalizationModule::initialize(ModuleManager& moduleManager) {
  m_Definition = LanguagesDefinitions::load();
  if (!m_Definition || m_Definition->languages.empty()) {
    logError("Missing \"Definitions/Language/Languages\" file inside project!");
    co_return;
  }
  m_CurrentLanguage = &startLanguage();
  // This must come before any texts are put in place, because preloadCriticalTexts() reads the
  // critical texts without checking that they are there.
  if (!initCritical()) co_return;
  for (const std::string& font : m_Definition->additionalFallback) engine::Typeface::addFallback(font);
  const Language& first = *m_CurrentLanguage;
  const auto fetch = [this, &first] {
    return m_AssetsLoader->PreDownload(first.assets(),
                                       {.debugName = "language assets: " + first.name, .backgroundDownload = true});
  };
  const auto useDefaultTexts = [this] {  // critical texts are in the player's language all the same
    if (!m_Dictionary.empty()) return;   // the player has chosen another language meanwhile
    m_Dictionary = m_Definition->GetDefaultLanguage()->loadTexts().value_or(Texts());
    preloadCriticalTexts();
  };
  const auto download = fetch();
  if (!download.isDone()) {  // the game doesn't wait for the download, to which the player may have to agree first
    useDefaultTexts();
    waitForInit.complete(true);
  }
  bool isThere = co_await download;
  log("Setting initial language " + inQuotes(m_CurrentLanguage->name));
  // If default texts were set before the wait, or the player's choice filled the dictionary during
  // it, useDefaultTexts() changes nothing. The null pointer means that there is no earlier
  // language whose fonts must be unloaded.
  if (!isThere) useDefaultTexts();
  else if (m_CurrentLanguage == &first) co_await setLanguage(first, nullptr);
  waitForInit.complete(true);
  // The names may come from Localize(), so this has to follow the filling of the dictionary.
  preloadLanguageNames();
  BaseModule::Init(moduleManager);

  // Without a network, the player's language stays chosen, and is fetched as soon as the server can be reached.
  constexpr double LONGEST_PAUSE = 8;  // seconds
  // The pauses are 1, 2, 4, 8, 8 ... seconds. The loop ends when the files are there or the player
  // has switched. The language is compared again after the download, since the switch may happen
  // while it runs, and the player's choice must not be overwritten.
  for (double pause = 1; !isThere && m_CurrentLanguage == &first; pause = std::min(2 * pause, LONGEST_PAUSE)) {
    co_await engine::unscaledSeconds(pause);
    isThere = co_await fetch();
    if (isThere && m_CurrentLanguage == &first) co_await setLanguage(first, nullptr);
  }
}

const Language& LocalizationModule::startLanguage() const {
  std::string saved = m_PersistenceModule->Load<LocalizationDataRaw>().languageCode;
  // A saved name that is no longer in the list, or that belongs to a QA language, isn't found, and
  // the device's language is used.
  if (const Language* language = GetLanguageByName(saved)) {
    log("Loading previous language " + inQuotes(saved));
    return *language;
  }
  const Language& language = systemLanguage();
  log("Using system language " + inQuotes(language.name));
  return language;
}

const Language& LocalizationModule::systemLanguage() const {
  log("System/Device language/country setting: " + LocaleTools::GetDeviceLocale());
  const Language* language =
      m_Definition->GetLanguage(LocaleTools::GetDeviceLanguage(), LocaleTools::GetDeviceCountry());
  // The default can be dereferenced because initialize() goes no further with an empty list.
  return language ? *language : *m_Definition->GetDefaultLanguage();
}

bool LocalizationModule::initCritical() {
  m_CriticalLocalization = CriticalLocalizations::load();
  if (!m_CriticalLocalization) {
    logError("Missing \"Definitions/Language/Critical Localization\" file inside project!");
    return false;
  }
  // Coroutines that wait to request characters, such as the one in QV::FontPreloadManager, may go
  // on from here.
  waitForSystemFont.complete(true);
  return true;
}

// ---- Another language

// Listeners hear of the change in the next frame, when texts and fonts are in place.
engine::Task<bool> LocalizationModule::setLanguage(const Language& language, const Language* previous) {
  log("Loading translation file (LoadTranslations start)");
  // The texts are loaded before anything is changed, so that a missing file leaves the current
  // language, its dictionary and its fonts as they were.
  auto texts = language.loadTexts();
  if (!texts) {
    logError("Cannot find text asset for " + inQuotes(language.name));
    co_return false;
  }
  // Texts that the translation lacks are shown in the default language.
  if (auto first = m_Definition->GetDefaultLanguage()->loadTexts()) texts->merge(*first);
  log("Clear dictionary and parse translations for language " + inQuotes(language.name));
  m_CurrentLanguage = &language;
  m_Dictionary = std::move(*texts);
  log("Translations parsed, unload text file (LoadTranslations end)");
  // The old fonts go before the new ones come. In the other order, a file that both languages use
  // would be removed right after it was added.
  if (previous && !previous->fontFile.empty()) {
    log("Unloading fonts of " + inQuotes(previous->name));
    previous->UnloadFonts();
  }
  if (!language.fontFile.empty()) {
    log("Start loading font for " + inQuotes(language.name));
    language.loadFonts();
  }
  // This collects the texts of `m_CurrentLanguage`, so it must follow the assignment above.
  preloadCriticalTexts();
  co_await engine::nextFrame();
  log("Language changed event fired after frame");
  Publish(LanguageChangedEvent{language.name});
  LanguageChanged();
  log("All loaded (SetLanguage end)");
  co_return true;
}

engine::Task<bool> LocalizationModule::ChangeLanguageAsync(const Language* language, bool forced) {
  if (!language) {
    logError("Language provided is null.");
    co_return false;
  }
  if (language == m_CurrentLanguage) {
    log("Language " + inQuotes(language->name) + " is already set.");
    co_return false;
  }
  AssetsLoader::DownloadArgs args{"language assets: " + language->name, "ID_DownloadRequiredToChangeLanguage", !forced};
  bool isThere = co_await m_AssetsLoader->PreDownload(language->assets(), args);
  if (!isThere) co_return false;
  // `m_CurrentLanguage` is read only after the download, so the fonts to unload are those of the
  // language in use by then, which may differ from the one at the call.
  bool isSet = co_await setLanguage(*language, m_CurrentLanguage);
  if (!isSet) co_return false;
  // Translated names change with the language and may need other characters. Direct names stay the
  // same and were prepared at the start.
  if (!m_Definition->useDirectLanguageNames) preloadLanguageNames();
  // Saving comes last, so that a choice that was declined or couldn't be loaded isn't taken up at
  // the next start.
  saveLanguage(language->name);
  co_return true;
}

void LocalizationModule::ChangeLanguage(std::string newLanguageName, bool forced) {
  // An unknown name becomes null here, which ChangeLanguageAsync() refuses with an error. The
  // other branch saves the name unchecked; startLanguage() looks it up at the next start.
  if (waitForInit.isDone()) (void)ChangeLanguageAsync(GetLanguageByName(newLanguageName), forced);
  else saveLanguage(newLanguageName);
}

void LocalizationModule::saveLanguage(const std::string& name) { m_PersistenceModule->Save(LocalizationDataRaw{name}); }

std::vector<const Language*> LocalizationModule::GetLanguages() const {
  std::vector<const Language*> languages;
  for (const Language& language : m_Definition->languages)
    if (!language.isQaLanguage) languages.push_back(&language);
  return languages;
}

std::string LocalizationModule::GetLanguageGuiName(const Language& language) const {
  return m_Definition->useDirectLanguageNames ? language.languageName : Localize(language.localizationId);
}

const Language* LocalizationModule::GetLanguageByName(std::string_view name) const {
  return m_Definition ? m_Definition->GetLanguageByName(name) : nullptr;
}

// ---- Texts

std::string LocalizationModule::Localize(const std::string& key) const {
  if (!m_CriticalLocalization) {
    logError("Critical Localizations are not loaded yet!");
    return key;
  }
  if (m_CriticalLocalization->Contains(key, m_CurrentLanguage->name))
    return m_CriticalLocalization->GetTranslation(key, m_CurrentLanguage->name);
  if (m_ServerLocalized)
    if (auto found = m_ServerLocalized->find(key); found != m_ServerLocalized->end()) return found->second;
  auto found = m_Dictionary.find(key);
  // A missing text shows its key. That is logged as an error only before waitForInit is done, when
  // the text may just not have been loaded yet.
  if (found == m_Dictionary.end()) {
    if (!waitForInit.isDone())
      logError("Please wait for Localization initialization to use this function, key " + inQuotes(key));
    return key;
  }
  std::string text = found->second;
  // Only texts of the dictionary get this far, so critical and server texts keep "\n" as two
  // characters. Each replacement shortens the text by one, and the search goes on from the new
  // line break, which can't match again.
  for (size_t at = 0; (at = text.find("\\n", at)) != text.npos;) text.replace(at, 2, "\n");
  return text;
}

std::vector<std::string> LocalizationModule::ids() const {
  std::vector<std::string> all;
  for (auto& [id, text] : m_Dictionary) all.push_back(id);
  for (auto& [id, texts] : m_CriticalLocalization->localizations) all.push_back(id);
  // An id can be in both maps. unique() drops only equal neighbours, so the sort must come first.
  std::sort(all.begin(), all.end());
  all.erase(std::unique(all.begin(), all.end()), all.end());
  return all;
}

void LocalizationModule::MergeServerLocalizations(const Texts& texts) {
  // Texts of earlier calls stay unless their key comes again, whereas SetServerLocalizations()
  // replaces the whole set.
  if (!m_ServerLocalized) m_ServerLocalized.emplace();
  for (auto& [key, text] : texts) m_ServerLocalized->insert_or_assign(key, text);
}

// ---- Characters

void LocalizationModule::preloadCriticalTexts() {
  log("Preload system font with critical localisation");
  std::string all;
  // Ids without a text in the current language add nothing here; Localize() looks for those in the
  // server's texts and the dictionary.
  for (auto& [id, texts] : m_CriticalLocalization->localizations)
    if (auto text = texts.find(m_CurrentLanguage->name); text != texts.end()) all += text->second;
  RequestSystemText(all);
}

void LocalizationModule::preloadLanguageNames() {
  log("Preload system font with language names");
  std::string all;
  for (const Language* language : GetLanguages()) all += GetLanguageGuiName(*language);
  RequestSystemText(all);
}

}  // namespace Corvane::Core

#pragma once
// Turns the ids of texts, such as "ID_Victory", into the player's language.
//
//   m_Title->setText(m_Localization->Localize("ID_Victory"));
//   m_Time->setText(m_Localization->LocalizeFormat("ID_XDaysShort", days));
//
// Localize() searches in this order: Critical Localization.json, whose texts need no download; the texts that the
// server sent; the language's own file.

#include "engine/core/Event.h"
#include "framework/modules/AssetsLoader.h"
#include "framework/modules/DataAccessObject.h"
#include "framework/texts/FormatText.h"
#include "framework/texts/Languages.h"
#include "framework/texts/SystemFontManager.h"

namespace Corvane::Core {

struct LanguageChangedEvent {
  std::string newLanguage;
};

struct LocalizationDataRaw {
  std::string languageCode;  // Language::name of the language that the player chose, such as "en"
  FIELDS(languageCode)
};

class LocalizationModule : public BaseModule {
 public:
  using Language = LanguagesDefinitions::Language;
  void Construct(AssetsLoader& assetsLoader, PersistenceModule& persistenceModule);
  void Init(ModuleManager& moduleManager) override;

  std::string Localize(const std::string& key) const;
  template <class... Arguments>
  std::string LocalizeFormat(const std::string& keyFormat, const Arguments&... arguments) const {
    const TextArgument all[] = {TextArgument(arguments)..., TextArgument("")};
    return formatText(Localize(keyFormat), {all, sizeof...(arguments)});
  }

  std::vector<std::string> ids() const;  // of all texts, sorted

  void SetServerLocalizations(std::optional<Texts> texts) { m_ServerLocalized = std::move(texts); }
  void MergeServerLocalizations(const Texts& texts);  // the newer ones win

  std::vector<const Language*> GetLanguages() const;  // those that can be chosen
  std::string GetLanguageGuiName(const Language& language) const;
  const Language* GetLanguageByName(std::string_view name) const;
  const Language& currentLanguage() const { return *m_CurrentLanguage; }
  const Language& systemLanguage() const;

  // False: the language is in use already, or the player declined its download, or it can't be loaded.
  engine::Task<bool> ChangeLanguageAsync(const Language* language, bool forced = false);
  // Before waitForInit is done, the choice takes effect at the next start.
  void ChangeLanguage(std::string newLanguageName, bool forced = false);

  // Makes sure that all characters of a text can be drawn.
  void RequestSystemText(std::string_view text) { m_SystemFontManager.PreloadText(text); }
  void UnloadSystemFonts() { m_SystemFontManager.UnloadFonts(); }

  engine::Event<> LanguageChanged;             // after LanguageChangedEvent
  engine::Completion<bool> waitForInit;        // there are texts, if only in the default language
  engine::Completion<bool> waitForSystemFont;  // RequestSystemText works

 private:
  engine::Task<> initialize(ModuleManager& moduleManager);
  bool initCritical();
  const Language& startLanguage() const;
  engine::Task<bool> setLanguage(const Language& language, const Language* previous);
  void preloadCriticalTexts();
  void preloadLanguageNames();
  void saveLanguage(const std::string& name);

  engine::Ref<AssetsLoader> m_AssetsLoader;
  engine::Ref<PersistenceModule> m_PersistenceModule;
  std::optional<LanguagesDefinitions> m_Definition;
  std::optional<CriticalLocalizations> m_CriticalLocalization;
  const Language* m_CurrentLanguage = nullptr;
  SystemFontManager m_SystemFontManager;
  Texts m_Dictionary;
  std::optional<Texts> m_ServerLocalized;
};

}  // namespace Corvane::Core

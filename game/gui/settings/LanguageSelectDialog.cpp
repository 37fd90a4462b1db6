#include "framework/gui/WindowKit.h"
#include "game/flow/player/PlayerManager.h"

namespace QV::Gui {

class LanguageSelectBoxGui : public GUIElement {
 public:
  void show(const LocalizationModule::Language* language) {
    name = language->name;
    get<Label>()->setText(m_Localization->GetLanguageGuiName(*language));
    bool isChosen = language == &m_Localization->currentLanguage();
    get<Image>()->setColor(*paletteColor(isChosen ? "friend" : "raised"));
    get<Label>()->setColor(*paletteColor(isChosen ? "ink" : "white"));
  }
  std::string name;
};
COMPONENT(LanguageSelectBoxGui)

class LanguageSelectDialog : public GUIDialog {
 public:
  NEEDS(m_PlayerManager)
  void Initialize() override { m_Languages->show<LanguageSelectBoxGui>(m_Localization->GetLanguages()); }
  Task<> choose(Ref<LanguageSelectBoxGui> entry) {
    if (entry->name == m_Localization->currentLanguage().name) co_return;
    auto wait = Wait();
    co_await m_PlayerManager->ChangeLanguage(entry->name);
    Initialize();  // marks the new language
  }
  FIELDS(m_Languages)

 private:
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<RowList> m_Languages;
};
COMPONENT(LanguageSelectDialog)
OPERATION(LanguageSelectDialog, choose)

}  // namespace QV::Gui

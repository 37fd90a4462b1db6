#include "game/gui/lessons/MenuTutorialBase.h"

namespace QV::Gui {

// After the battle that fills the player's first crate: tells what tokens are good for, once all of them are counted.
class MenuEndScreenTokensIntroTutorial : public MenuTutorialBase {
 public:
  Meta::TutorialId tutorialId() const override { return Meta::TutorialId::EndScreenExplainTokens; }
  void ConnectEvents() override {
    MenuTutorialBase::ConnectEvents();
    hear(m_HighlightElementsOverlay->tapped, [this] { m_IsRead = true; });
  }

 protected:
  bool isLearned() const override { return m_IsRead; }
  Way way() const override {
    if (m_IsRead) return {};
    const bool isCounting = !at("EndMenuScreen/Skip").empty();
    return {{isCounting ? Elements() : at("EndMenuScreen/Crates"), translated("ID_TutorialEndScreenTokensMsg1"),
             Leading::Tell}};
  }

 private:
  bool m_IsRead = false;
};
COMPONENT(MenuEndScreenTokensIntroTutorial)

}  // namespace QV::Gui

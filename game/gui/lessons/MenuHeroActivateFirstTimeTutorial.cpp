/*
 * Leads the player from the main screen to the list of heroes, where he activates a hero and then
 * chooses him. The hero is picked once, at construction, so the lesson stays with him after he is
 * activated.
 */
#include "framework/content/tables/HeroTables.h"
#include "game/gui/lessons/MenuTutorialBase.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {

// The lesson in which the player activates his second hero, and chooses him for the next battle.
class MenuHeroActivateFirstTimeTutorial : public MenuTutorialBase {
 public:
  void Construct(Meta::LegendsManager& legends) { m_ForHero = legends.canActivateAnyHero(); }
  Meta::TutorialId tutorialId() const override { return Meta::TutorialId::HeroActivateFirstTime; }
  Meta::PlayerLegend* hero() const override { return m_ForHero; }

 protected:
  // Owning the hero is enough to have learned the lesson, but way() goes on until he is also
  // selected, so the last step is still shown after activation.
  bool isLearned() const override { return m_ForHero->isOwned(); }
  Way way() const override {
    if (m_ForHero->isSelected()) return {};
    return {
        {at("BottomWidget/Heroes", "MainScreen"),
         translated("ID_TutorialHeroActivateFirstTimeMsg1", m_ForHero->name())},
        {at("LegendsScreen/Select/Activate"), translated("ID_TutorialHeroActivateFirstTimeMsg2", m_ForHero->name())},
        {at("LegendsScreen/Select/Choose"), translated("ID_TutorialHeroActivateFirstTimeMsg3")}};
  }

 private:
  Ref<Meta::PlayerLegend> m_ForHero;
};
COMPONENT(MenuHeroActivateFirstTimeTutorial)

}  // namespace QV::Gui

/*
 * Leads the player through the hero's screens to a node on his path and has him unlock it, then
 * suggests the way back to the main screen. Whether the node is unlocked decides which of the two
 * ways is given.
 */
#include "framework/content/tables/HeroTables.h"
#include "game/gui/lessons/MenuTutorialBase.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {

// The lesson about the first upgrade on the path of the chosen hero. This upgrade is free.
class MenuHeroUpgradeFirstTimeTutorial : public MenuTutorialBase {
 public:
  // The lesson keeps to the hero who is selected now.
  void Construct(Meta::LegendsManager& legends) { m_ForHero = legends.selected; }
  Meta::TutorialId tutorialId() const override { return Meta::TutorialId::HeroUpgradeFirstTime; }
  Meta::PlayerLegend* hero() const override { return m_ForHero; }

 protected:
  // Only this one node counts; unlocking another doesn't end the lesson.
  bool isLearned() const override { return m_ForHero->IsHeroPathNodeUnlocked({1, 0, 0}); }
  Way way() const override {
    if (isLearned()) return wayHome();
    return {{at("BottomWidget/Heroes", "MainScreen"), translated("ID_TutorialHeroUpgradeFirstTimeMsg4")},
            {at("LegendsScreen/Details"), translated("ID_TutorialHeroUpgradeFirstTimeMsg5")},
            {at("HeroDetailsScreen/Buttons/Upgrade"), translated("ID_TutorialHeroUpgradeFirstTimeMsg6")},
            {buttonAt("HeroPathScreen/Glow"), translated("ID_TutorialHeroUpgradeFirstTimeMsg7")},
            {at("UpgradeNodeDialog/Unlock"), translated("ID_TutorialHeroUpgradeFirstTimeMsg8")}};
  }

 private:
  // The steps are listed from the screen nearest to home to the farthest, so the player takes them
  // from last to first.
  Way wayHome() const {
    const std::string text = translated("ID_TutorialHeroUpgradeFirstTimeMsg9");
    return {{at("BottomWidget/Home", "LegendsScreen"), text, Leading::Suggest},
            {at("HeroDetailsScreen/Back"), text, Leading::Suggest},
            {at("HeroPathScreen/Back"), text, Leading::Suggest}};
  }
  Ref<Meta::PlayerLegend> m_ForHero;
};
COMPONENT(MenuHeroUpgradeFirstTimeTutorial)

}  // namespace QV::Gui

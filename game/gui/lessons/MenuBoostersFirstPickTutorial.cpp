/*
 * Leads the player from the hero's path back to the hero's details, to a free booster slot, and on
 * to a card and its Equip button. The boosters on record decide when the lesson ends, so it needs
 * no event of its own.
 */
#include "game/gui/lessons/MenuTutorialBase.h"
#include "game/heroes/BoostersManager.h"

namespace QV::Gui {

// The player's first slot for boosters comes with a booster. This lesson shows how to put it in.
class MenuBoostersFirstPickTutorial : public MenuTutorialBase {
 public:
  NEEDS(m_BoostersManager)
  Meta::TutorialId tutorialId() const override { return Meta::TutorialId::BoosterSlotUnlocked; }

 protected:
  bool isLearned() const override {
    // An empty name is an empty slot. One booster in a slot of any hero is enough.
    return std::ranges::any_of(m_BoostersManager->record().equipped, [](const auto& hero) {
      return std::ranges::any_of(hero.second, [](const std::string& booster) { return !booster.empty(); });
    });
  }
  Way way() const override {
    if (isLearned()) return {};
    return {{at("HeroPathScreen/Back"), translated("ID_TutorialBoostersFirstPickMsg2")},
            {buttonAt("HeroDetailsScreen/BoosterSlots/Free"), translated("ID_TutorialBoostersFirstPickMsg3")},
            {at("BoosterDeckScreen/Cards/Card"), translated("ID_TutorialBoostersFirstPickMsg4")},
            {at("BoosterDetailsDialog/Equip"), translated("ID_TutorialBoostersFirstPickMsg5")}};
  }

 private:
  Ref<Meta::BoostersManager> m_BoostersManager;
};
COMPONENT(MenuBoostersFirstPickTutorial)

}  // namespace QV::Gui

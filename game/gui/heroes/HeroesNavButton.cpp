#include "game/gui/widgets/BottomButtonGui.h"

#include "engine/interface/Image.h"
#include "game/flow/player/SettingsManager.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {

// The button at the bottom that leads to the heroes. It counts the heroes with whom something can be done. Arrows tell
// that a hero can be upgraded, stars that a new one can be activated.
class HeroesNavButton : public BottomButtonGui {
 public:
  NEEDS(m_LegendsManager)
  void Initialize() override {
    BottomButtonGui::Initialize();
    m_Indicator->setActive(m_LegendsManager->ShowHeroesUpgradeArrows());
    const bool isNew = m_LegendsManager->canActivateAnyHero();
    for (auto* icon : m_Indicator->all<Image>()) {
      icon->setSprite(isNew ? "star" : "arrow-up-bold");
      icon->setColor(*paletteColor(isNew ? "reward" : "good"));
    }
  }
  void ConnectEvents() override {
    BottomButtonGui::ConnectEvents();
    refreshOn<Meta::LegendsManager, Events::HeroDataChanged, Events::HeroPathUpdatedEvent>();
  }
  FIELDS(m_Indicator)

 private:
  int news() const override { return m_LegendsManager->HeroesWithRedBadgeToShow(); }
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Object> m_Indicator;
};
COMPONENT(HeroesNavButton)

}  // namespace QV::Gui

#include "game/gui/widgets/BottomButtonGui.h"

#include "game/flow/player/SettingsManager.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {

// The way to the heroes tells how many of them wait for something.
class HeroesNavButton : public BottomButtonGui {
 public:
  void Construct(Meta::LegendsManager& legends) { m_LegendsManager = legends; }
  void ConnectEvents() override {
    BottomButtonGui::ConnectEvents();
    RefreshOn<Meta::LegendsManager, Events::HeroDataChanged, Events::HeroPathUpdatedEvent>();
  }

 private:
  int news() const override { return m_LegendsManager->HeroesWithRedBadgeToShow(); }
  Ref<Meta::LegendsManager> m_LegendsManager;
};
COMPONENT(HeroesNavButton)

}  // namespace QV::Gui

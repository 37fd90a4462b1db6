#include "game/gear/GearEvents.h"
#include "game/gui/widgets/MainScreenButtonBase.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"

namespace QV::Gui {

// The way from the main screen to what the chosen hero wears, once there is something to wear.
class MainScreenGearButton : public MainScreenButtonBase {
 public:
  NEEDS(m_Gear, m_LegendsManager)
  bool isUnlocked() const override { return !m_Gear->record().items.empty(); }
  void Initialize() override {
    SetNotification(m_Gear->ShowGearRedBadgeForHero(m_LegendsManager->selected->definitionName()));
  }
  void ConnectEvents() override {
    refreshOn<Events::WeaponAttachmentsChanged, Events::WeaponAttachmentsSlotLeveledUp, Events::BlueprintBalanceChanged,
              Meta::LegendsManager::LegendOrSkinChanged>();
  }
  void press() { m_EventAggregator->Publish(Events::OpenWeapons{m_LegendsManager->selected, 1}); }

 private:
  Ref<Meta::WeaponAttachmentsManager> m_Gear;
  Ref<Meta::LegendsManager> m_LegendsManager;
};
COMPONENT(MainScreenGearButton)
OPERATION(MainScreenGearButton, press)

}  // namespace QV::Gui

#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gui/widgets/MainScreenButtonBase.h"

namespace QV::Gui {

// The main screen's button for the chosen hero's gear. It appears when the player has a piece. GearMiniEquipBoxGui
// on the same object shows what the hero wears.
class MainScreenGearButton : public MainScreenButtonBase {
 public:
  NEEDS(m_Gear)
  bool isUnlocked() const override { return !m_Gear->record().items.empty(); }

 private:
  Ref<Meta::WeaponAttachmentsManager> m_Gear;
};
COMPONENT(MainScreenGearButton)

}  // namespace QV::Gui

#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gui/widgets/MainScreenButtonBase.h"

namespace QV::Gui {

// The way from the main screen to what the chosen hero wears, once there is something to wear. GearMiniEquipBoxGui
// beside it shows that.
class MainScreenGearButton : public MainScreenButtonBase {
 public:
  NEEDS(m_Gear)
  bool isUnlocked() const override { return !m_Gear->record().items.empty(); }

 private:
  Ref<Meta::WeaponAttachmentsManager> m_Gear;
};
COMPONENT(MainScreenGearButton)

}  // namespace QV::Gui

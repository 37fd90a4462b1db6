#include "framework/presets/GamePresets.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gui/lessons/MenuTutorialBase.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {

// The lesson in which the player equips his first piece of gear, and upgrades the piece's slot once for free. Then he
// may try the gear in a battle.
class MenuGearEquipAndLevelTutorial : public MenuTutorialBase {
 public:
  NEEDS(m_WeaponAttachmentsManager)
  void Construct(Meta::LegendsManager& legends) {
    m_ForHero = legends.selected;
    m_HadRaised = !m_WeaponAttachmentsManager->ftueAllSlotsAreDefaultLevel();
  }
  Meta::TutorialId tutorialId() const override { return Meta::TutorialId::GearEquipAndLevel; }
  // Once the player has learned it, the cross of the piece's window closes the hero's loadout, too, but only once.
  void ConnectEvents() override {
    MenuTutorialBase::ConnectEvents();
    hear(Button::anyClicked(), [this](Button& pressed) {
      if (isLearned() && at("GearEquipDialog/Close") == Elements{&pressed.object()} && !std::exchange(m_IsClosed, true))
        m_GuiModule->HideAllDialogs();
    });
  }

 protected:
  bool isLearned() const override { return wornIn() && !m_WeaponAttachmentsManager->ftueAllSlotsAreDefaultLevel(); }
  Way way() const override {
    if (isLearned()) return wayToBattle();
    const auto worn = wornIn();
    const std::string slot =
        worn ? translated(DataPresets::preset<DataPresets::GearTypePreset>(*worn).locId) : std::string();
    return {{at("MainScreen/Gear"), translated("ID_TutorialGearEquipAndLevelMsg1")},
            {at("WeaponsDialog/TabButtons/Gear"), translated("ID_TutorialGearEquipAndLevelMsg1")},
            {worn ? childOf("WeaponsDialog/Slots", int(*worn)) : at("WeaponsDialog/Pieces/Piece"),
             translated("ID_TutorialGearEquipAndLevelMsg2"), Leading::Frame, "GEAR_TUTORIAL_DIALOG_OPENED"},
            {at("GearEquipDialog/ToEquip/Equip"), translated("ID_TutorialGearEquipAndLevelMsg3"), Leading::Frame,
             "GEAR_TUTORIAL_GEAR_SELECTED"},
            {at("GearEquipDialog/ToUpgrade/Upgrade"), translated("ID_TutorialGearEquipAndLevelMsg4", slot),
             Leading::Frame, "GEAR_TUTORIAL_GEAR_EQUIPPED", at("GearEquipDialog/Stats")}};
  }

 private:
  Way wayToBattle() const {
    const std::string text = translated("ID_TutorialGearEquipAndLevelMsg5");
    return {{at("MainScreen/Play"), translated("ID_TutorialGearEquipAndLevelMsg6"), Leading::Suggest,
             "GEAR_TUTORIAL_BOTTOM_X_TAPPED"},
            {at("WeaponsDialog/Close"), text, Leading::Suggest},
            {at("GearEquipDialog/Close"), text, Leading::Suggest,
             m_HadRaised ? "GEAR_TUTORIAL_GEAR_EQUIPPED" : "GEAR_TUTORIAL_SLOT_LEVEL_UPPPED"}};
  }
  std::optional<WeaponAttachmentSlot> wornIn() const {  // the first slot that isn't empty
    for (int i = 0; i < Meta::WeaponAttachmentsManager::SLOTS; i++)
      if (m_WeaponAttachmentsManager->GetSlot(WeaponAttachmentSlot(i))
              .GetEquippedAttachment(m_ForHero->definitionName()))
        return WeaponAttachmentSlot(i);
    return std::nullopt;
  }

  Ref<Meta::WeaponAttachmentsManager> m_WeaponAttachmentsManager;
  Ref<Meta::PlayerLegend> m_ForHero;
  bool m_IsClosed = false;
  bool m_HadRaised = false;  // whether the player had upgraded a gear slot before this lesson
};
COMPONENT(MenuGearEquipAndLevelTutorial)

}  // namespace QV::Gui

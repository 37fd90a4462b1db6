#include "game/gui/widgets/GearMiniEquipBoxGui.h"

#include "framework/presets/ColorPreset.h"
#include "framework/presets/GamePresets.h"
#include "game/gear/GearEvents.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gear/match/GearQualities.h"
#include "game/heroes/OpenHeroWindows.h"

namespace QV::Gui {

COMPONENT(GearMiniEquipBoxGui)
OPERATION(GearMiniEquipBoxGui, press)

void GearMiniEquipBoxGui::DoInit(Meta::PlayerLegend& hero) {
  m_Hero = hero;
  Initialize();
}

void GearMiniEquipBoxGui::Initialize() {
  const std::string& heroId = hero().definitionName();
  m_Hexas->show(Meta::WeaponAttachmentsManager::SLOTS, [&](int i, Object& hex) {
    const AttachmentRaw* worn = m_Gear->GetSlot(WeaponAttachmentSlot(i)).GetEquippedAttachment(heroId);
    using DataPresets::GearQualityPreset;
    hex.get<Image>()->setColor(worn ? DataPresets::preset<GearQualityPreset>(std::to_string(worn->quality)).color
                                    : Graphic::ColorPreset::get().waHexPurple.withAlpha(0.3f));
    hex.get<Label>()->setText(std::string(size_t(gearPluses(worn ? worn->quality : -1)), '+'));
  });
  m_News->setActive(m_Gear->ShowGearRedBadgeForHero(heroId));
}

void GearMiniEquipBoxGui::ConnectEvents() {
  refreshOn<Events::WeaponAttachmentsChanged, Events::WeaponAttachmentsSlotLeveledUp, Events::BlueprintBalanceChanged,
            Meta::LegendsManager::LegendOrSkinChanged>();
}

void GearMiniEquipBoxGui::press() { m_EventAggregator->Publish(Events::OpenWeapons{&hero(), 1}); }

}  // namespace QV::Gui

/*
 * Draws a sign for each gear slot of a hero and a mark for news about the gear. Each refresh,
 * whether from DoInit or from an event in ConnectEvents, asks the gear manager again, so no copy
 * of the worn pieces can grow stale. showWornGear depends only on its arguments and the presets.
 */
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

void showWornGear(Object& sign, const AttachmentRaw* piece) {
  using DataPresets::GearQualityPreset;
  // A piece with an empty id counts as an empty slot, just like null.
  const bool isWorn = piece && !piece->id.empty();
  sign.get<Image>()->setColor(isWorn ? DataPresets::preset<GearQualityPreset>(std::to_string(piece->quality)).color
                                     : Graphic::ColorPreset::get().waHexPurple.withAlpha(0.3f));
  // One plus sign for each that gearPluses counts: 2 gives "++". An empty slot asks with quality
  // -1.
  sign.get<Label>()->setText(std::string(size_t(gearPluses(isWorn ? piece->quality : -1)), '+'));
}

void GearMiniEquipBoxGui::DoInit(Meta::PlayerLegend& hero) {
  m_Hero = hero;
  Initialize();
}

void GearMiniEquipBoxGui::Initialize() {
  const std::string& heroId = hero().definitionName();
  m_Hexas->show(Meta::WeaponAttachmentsManager::SLOTS, [&](int i, Object& hex) {
    showWornGear(hex, m_Gear->GetSlot(WeaponAttachmentSlot(i)).GetEquippedAttachment(heroId));
  });
  // For a hero who isn't owned, the gear manager isn't asked at all.
  m_News->setActive(hero().isOwned() && m_Gear->ShowGearRedBadgeForHero(heroId, hero().levelClampedGui()));
}

void GearMiniEquipBoxGui::ConnectEvents() {
  refreshOn<Events::WeaponAttachmentsChanged, Events::WeaponAttachmentsSlotLeveledUp, Events::BlueprintBalanceChanged,
            Meta::LegendsManager::LegendOrSkinChanged>();
}

void GearMiniEquipBoxGui::press() { m_EventAggregator->Publish(Events::OpenWeapons{&hero(), 1}); }

}  // namespace QV::Gui

#include "game/gui/heroes/HeroParts.h"

#include "game/gui/models/HeroImage.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/heroes/OpenHeroWindows.h"

namespace QV::Gui {

COMPONENT(HeroAbilityGui)
OPERATION(HeroAbilityGui, tell)

void HeroAbilityGui::Initialize(const std::string& kind, Meta::HeroText text) {
  m_What->setText(kind);
  m_Named->setText(text.name);
  m_Icon->setSprite(text.icon);
  m_Text = std::move(text);
}

void HeroAbilityGui::tell() {
  m_Elements->ShowTooltip(*object().above<GUIWindow>(), object().position(), m_Text.description, {.offset = {0, 70}},
                          m_Text.icon);
}

COMPONENT(HeroWeaponGui)

void HeroWeaponGui::Initialize(const WeaponConcreteTier& weapon) {
  m_Gun->setMesh(weapon.skinName);
  m_Named->setText(Text("ID_Weapon_" + weapon.skinName));
}

COMPONENT(UpgradeLineGui)

void UpgradeLineGui::Initialize(int current, int heroMax, int totalMax) {
  const float whole = float(std::max(totalMax, 1));
  m_Track->setAmount(float(current) / whole);
  m_Possible->setAmount(float(heroMax) / whole);
  m_Value->setText(NumberFormatting::Format(current));
  m_Most->setText(current < heroMax ? "/" + NumberFormatting::Format(heroMax) : "");
}

COMPONENT(BoosterSlotGui)
OPERATION(BoosterSlotGui, press)

void BoosterSlotGui::show(Meta::PlayerLegend& hero, int slot) {
  m_Hero = hero, m_Slot = slot;
  const Meta::BoosterSlot place = m_BoostersManager->GetSlots(hero).at(size_t(slot));
  const auto booster = m_BoostersManager->GetEquippedBooster(hero, slot);
  const bool isUsed = place.isUnlocked && booster;
  get<Image>()->setColor(isUsed ? RaritiesGui::GetUiColor(booster->booster->rarity) : Color{0, 0, 0, 0.5f});
  m_Plus->setActive(place.isUnlocked && !booster);
  m_Free->setActive(place.isUnlocked && !booster && m_BoostersManager->HasAnyFreeBoosterForSlot(hero, slot));
  m_Lock->setActive(!place.isUnlocked);
  m_From->setText(place.node ? Text("ID_LevelX", place.node->level) : Text("ID_Locked"));
  m_Booster->object().setActive(isUsed);
  if (isUsed) m_Booster->setSprite("booster-" + booster->booster->fullId);
  m_Tier->object().setActive(isUsed);
  m_Tier->setText(isUsed ? Text("ID_TierX", booster->tier) : " ");
  m_Style->object().setActive(place.style != BoosterStyleType::Any && !isUsed);
  m_Style->setSprite("booster-" + std::string(nameOf(place.style)));
}

void BoosterSlotGui::press() {
  if (m_BoostersManager->GetSlots(*m_Hero).at(size_t(m_Slot)).isUnlocked)
    return m_EventAggregator->Publish(Events::OpenBoosterDeck{m_Hero, m_Slot});
  m_EventAggregator->Publish(GenericDialogData::CreateDialog(
      "ID_BoostersLocked", "ID_GenericUnlockSlotToUnlockBoosters", "ID_Continue", nullptr));
}

}  // namespace QV::Gui

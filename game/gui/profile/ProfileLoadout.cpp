#include "game/gui/profile/ProfileLoadout.h"

#include "game/gui/models/RaritiesGui.h"
#include "game/gui/widgets/GearMiniEquipBoxGui.h"
#include "game/heroes/HeroTexts.h"
#include "game/heroes/roster/BoosterCatalogue.h"
#include "game/heroes/roster/WeaponCatalogue.h"

namespace QV::Gui {
using Category = Meta::CustomizationsManager::Category;

COMPONENT(LoadoutElementGui)
COMPONENT(SimpleBoosterSlotGui)
COMPONENT(ProfileLoadoutGui)

void LoadoutElementGui::describe(const std::string& name, Color color, bool isWeapon) {
  m_Gun->object().setActive(isWeapon);
  m_Thing->object().setActive(!isWeapon);
  m_Name->setText(name);
  m_Name->setColor(color);
  m_Glow->setShadowColor(color.withAlpha(0.45f));
}

void LoadoutElementGui::showWeapon(const ProfileHero& hero) {
  const WeaponConcreteTier* weapon = m_LegendsManager->weapons().GetWeaponTierByName(hero.data.selectedWeapon);
  const std::string& look = weapon ? weapon->skinName : hero.hero->startWeapon().skinName;
  m_Gun->setMesh(look);
  describe(translated("ID_Weapon_" + look), *paletteColor("friend"), true);
}

const Meta::Cosmetic& LoadoutElementGui::cosmetic(Category category, const std::string& id) const {
  const Meta::Cosmetic* known = m_Looks->GetCustomization(category, id);
  return known ? *known : m_Looks->GetDefault(category);
}
void LoadoutElementGui::showTrail(const ProfileHero& hero) {
  const Meta::Cosmetic& trail = cosmetic(Category::Trails, hero.data.selectedTrail);
  m_Thing->showTrail(trail.id, hero.skinName());
  describe(translated("ID_Trail_" + trail.id), RaritiesGui::GetUiColor(trail.rarity));
  m_Name->setColor(RaritiesGui::GetTextColor(trail.rarity));
}
void LoadoutElementGui::showDropPod(const ProfileHero& hero) {
  const Meta::Cosmetic& pod = cosmetic(Category::DropPods, hero.data.selectedDropPod);
  const bool isHere = m_LegendsManager->hasLook(pod.id);  // false: it is being downloaded
  m_Thing->showThing(isHere ? pod.id : m_Looks->GetDefault(Category::DropPods).id);
  describe(translated("ID_DropPod_" + pod.id), RaritiesGui::GetUiColor(pod.rarity));
  m_Name->setColor(RaritiesGui::GetTextColor(pod.rarity));
}

void SimpleBoosterSlotGui::show(const Meta::PlayerProfileHeroData::Booster& worn) {
  const BoosterBase* booster = m_BoostersManager->catalogue().find(worn.id);
  object().setActive(booster);
  if (!booster) return;
  const Meta::HeroText text = boosterText(*m_LegendsManager, *booster, worn.tier);
  m_Plate->setColor(RaritiesGui::GetUiColor(booster->rarity));
  m_Icon->setSprite(text.icon);
  m_Style->setSprite("booster-" + std::string(nameOf(booster->styleType)));
  m_Tier->setText(translated("ID_TierX", worn.tier));
  m_Name->setText(text.name);
}

// Refreshes the window when a missing look, such as the drop pod's, has been downloaded.
void ProfileLoadoutGui::ConnectEvents() { refreshOn<Meta::LegendsManager>(); }
void ProfileLoadoutGui::Initialize() {
  if (!m_Hero) return;
  const Meta::PlayerLegend& hero = *m_Hero->hero;
  m_Who->show(m_Hero->skinName());
  m_Title->setText(translated("ID_XsLoadout", hero.name()));
  m_Rarity->setText(hero.rarityName());
  m_Rarity->get<Image>()->setColor(RaritiesGui::GetUiColor(int(hero.rarity())));
  m_WeaponElement->showWeapon(*m_Hero);
  m_TrailElement->showTrail(*m_Hero);
  m_PodElement->showDropPod(*m_Hero);
  m_Gear->show(Meta::WeaponAttachmentsManager::SLOTS, [this](int slot, Object& sign) {
    showWornGear(sign, m_Hero->data.GetWeaponAttachmentForSlot(size_t(slot)));
  });
  m_Boosters->show<SimpleBoosterSlotGui>(m_Hero->data.selectedBoosters);
  constexpr float HEIGHT = 1060, WITHOUT_BOOSTERS = 810;
  const bool hasBoosters =
      std::ranges::any_of(m_Hero->data.selectedBoosters, [](auto& slot) { return !slot.id.empty(); });
  m_Sheet->setSize({m_Sheet->size().x, hasBoosters ? HEIGHT : WITHOUT_BOOSTERS});
}

}  // namespace QV::Gui

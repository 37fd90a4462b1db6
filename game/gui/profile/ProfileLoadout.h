#pragma once
#include "engine/world/MeshImage.h"
#include "game/gui/models/LookImage.h"
#include "game/gui/profile/ProfileHeroes.h"
#include "game/heroes/BoostersManager.h"
#include "game/looks/CustomizationsManager.h"

namespace QV::Gui {

// A weapon, a trail or a drop pod. If the player has chosen none, or one that the tables don't know, the default one is
// shown.
class LoadoutElementGui : public GUIElement {
 public:
  NEEDS(m_LegendsManager, m_Looks)
  void showWeapon(const ProfileHero& hero);
  void showTrail(const ProfileHero& hero);
  void showDropPod(const ProfileHero& hero);
  FIELDS(m_Glow, m_Name, m_Gun, m_Thing)

 private:
  void describe(const std::string& name, Color color, bool isWeapon = false);
  const Meta::Cosmetic& cosmetic(Meta::CustomizationsManager::Category category, const std::string& id) const;

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::CustomizationsManager> m_Looks;
  Ref<Image> m_Glow;
  Ref<Label> m_Name;
  Ref<MeshImage> m_Gun;
  Ref<LookImage> m_Thing;
};

class SimpleBoosterSlotGui : public GUIElement {
 public:
  NEEDS(m_LegendsManager, m_BoostersManager)
  void show(const Meta::PlayerProfileHeroData::Booster& booster);
  FIELDS(m_Plate, m_Icon, m_Style, m_Tier, m_Name)

 private:
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::BoostersManager> m_BoostersManager;
  Ref<Image> m_Plate, m_Icon, m_Style;
  Ref<Label> m_Tier, m_Name;
};

// The weapon, trail and drop pod that a player uses with one of his heroes: a sheet over his profile.
class ProfileLoadoutGui : public GUIElement {
 public:
  void show(const ProfileHero& hero) {
    m_Hero = hero;
    object().setActive(true);
  }
  void hide() { object().setActive(false); }
  bool isShown() const { return object().isSwitchedOn(); }
  void Initialize() override;
  void ConnectEvents() override;
  FIELDS(m_Sheet, m_Who, m_Title, m_Rarity, m_WeaponElement, m_TrailElement, m_PodElement, m_Gear, m_Boosters)

 private:
  std::optional<ProfileHero> m_Hero;
  Ref<Rect> m_Sheet;
  Ref<HeroBustGui> m_Who;
  Ref<Label> m_Title, m_Rarity;
  Ref<LoadoutElementGui> m_WeaponElement, m_TrailElement, m_PodElement;
  Ref<Tiles> m_Gear, m_Boosters;
};

}  // namespace QV::Gui

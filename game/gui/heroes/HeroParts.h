#pragma once
// Parts of windows that show something of a hero.

#include "engine/world/MeshImage.h"
#include "framework/gui/Window.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/heroes/BoostersManager.h"
#include "game/heroes/HeroTexts.h"

namespace QV::Gui {

// An ability. A press tells what it does.
class HeroAbilityGui : public GUIElement {
 public:
  void Construct(GUIReference<SpecialElementsOverlay> elements) { m_Elements = elements; }
  void Initialize(const std::string& kind, Meta::HeroText text);
  void tell();
  using GUIElement::Initialize;
  FIELDS(m_Icon, m_What, m_Named)

 private:
  GUIReference<SpecialElementsOverlay> m_Elements;
  Meta::HeroText m_Text;
  Ref<Image> m_Icon;
  Ref<Label> m_What, m_Named;
};

class HeroWeaponGui : public GUIElement {
 public:
  void Initialize(const WeaponConcreteTier& weapon);
  using GUIElement::Initialize;
  FIELDS(m_Gun, m_Named)

 private:
  Ref<MeshImage> m_Gun;
  Ref<Label> m_Named;
};

// How much a hero has, how much he could have, and what the best of all heroes has.
class UpgradeLineGui : public GUIElement {
 public:
  void Initialize(int current, int heroMax, int totalMax);
  using GUIElement::Initialize;
  FIELDS(m_Track, m_Possible, m_Value, m_Most)

 private:
  Ref<Bar> m_Track;
  Ref<Image> m_Possible;
  Ref<Label> m_Value, m_Most;
};

class BoosterSlotGui : public GUIElement {
 public:
  void Construct(Meta::BoostersManager& boosters) { m_BoostersManager = boosters; }
  void show(Meta::PlayerLegend& hero, int slot);
  void press();
  FIELDS(m_Plus, m_Free, m_Booster, m_Tier, m_Lock, m_From, m_Style)

 private:
  Ref<Meta::BoostersManager> m_BoostersManager;
  Ref<Meta::PlayerLegend> m_Hero;
  int m_Slot = 0;
  Ref<Object> m_Plus, m_Free, m_Lock;
  Ref<Image> m_Booster, m_Style;
  Ref<Label> m_Tier, m_From;
};

}  // namespace QV::Gui

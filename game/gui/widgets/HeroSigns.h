#pragma once
// What a hero can do and what he holds, in a picture and a name. To add it, write in a .template file:
// `Active ability-sign`, `Weapon weapon-sign`

#include "engine/world/MeshImage.h"
#include "framework/gui/WindowKit.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/heroes/HeroTexts.h"

namespace QV::Gui {

// Writes a new text character by character. If the label already shows this text, nothing happens.
void reveal(Label& label, const std::string& text, float aLetter = 0.03f, float delay = 0);

// An ability. A press tells what it does.
class HeroAbilityGui : public GUIElement {
 public:
  NEEDS(m_Elements)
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
  NEEDS(m_Elements)
  void Initialize(const WeaponConcreteTier& weapon);
  void tell();
  using GUIElement::Initialize;
  FIELDS(m_Gun, m_Named)

 private:
  GUIReference<SpecialElementsOverlay> m_Elements;
  std::string m_Weapon;
  Ref<MeshImage> m_Gun;
  Ref<Label> m_Named;
};

}  // namespace QV::Gui

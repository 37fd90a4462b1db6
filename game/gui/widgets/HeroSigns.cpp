#include "game/gui/widgets/HeroSigns.h"
#include "game/heroes/roster/WeaponCatalogue.h"

namespace QV::Gui {

void reveal(Label& label, const std::string& text, float aLetter, float delay) {
  if (label.text() == text) return;
  label.setText(text);
  label.setVisibleCharacters(0);
  // The tween runs during the delay, too, as if letters came before the first one. If it waited, an earlier tween that
  // still writes into this label would show letters of the new text.
  const int before = int(std::lround(delay / aLetter)), letters = before + label.characterCount();
  tweenValue(
      &label, [] { return 0; }, [&label, before](int now) { label.setVisibleCharacters(std::max(now - before, 0)); },
      letters, aLetter * float(letters))
      .ease(Ease::Linear)
      .atOnce()
      .unscaled()
      .onKill([&label] { label.setVisibleCharacters(-1); });
}

COMPONENT(HeroAbilityGui)
OPERATION(HeroAbilityGui, tell)

void HeroAbilityGui::Initialize(const std::string& kind, Meta::HeroText text) {
  if (text.description != m_Text.description) m_Elements->TryHideTooltip(m_Text.description);
  m_What->setText(kind);
  m_Named->setWrapped(text.name.find(' ') != text.name.npos);  // one long word becomes smaller instead
  reveal(*m_Named, text.name);
  m_Icon->setSprite(text.icon);
  m_Text = std::move(text);
}

void HeroAbilityGui::tell() { m_Elements->ShowTooltip(object(), m_Text.description, {.title = m_Text.name}); }

COMPONENT(HeroWeaponGui)
OPERATION(HeroWeaponGui, tell)

void HeroWeaponGui::Initialize(const WeaponConcreteTier& weapon) {
  const std::string held = "ID_Weapon_" + weapon.skinName;
  if (held != m_Weapon) m_Elements->TryHideTooltip(m_Weapon);
  m_Weapon = held;
  m_Gun->setMesh(weapon.skinName);
  if (Object* what = object().find("What"))
    what->get<Label>()->setText(translated("ID_WeaponType_" + std::string(nameOf(weapon.type.weaponType))));
  reveal(*m_Named, translated(m_Weapon));
}

void HeroWeaponGui::tell() {
  m_Elements->ShowTooltip(object(), translated(m_Weapon + "_Desc"), {.title = translated(m_Weapon), .id = m_Weapon});
}

}  // namespace QV::Gui

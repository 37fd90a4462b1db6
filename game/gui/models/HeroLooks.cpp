/*
 * Makes the HeroLook of a player's hero from his skin, the weapon he uses and the colour of his
 * rarity.
 */
#include "game/gui/models/HeroLooks.h"

#include "engine/core/Palette.h"

namespace QV::Gui {

engine::Color colorOf(Meta::Rarity rarity) {
  // Indexed by the rarity's value, so the names must keep the order of Meta::Rarity.
  constexpr const char* COLORS[] = {"common", "rare", "epic", "legendary"};
  return *engine::paletteColor(COLORS[size_t(rarity)]);
}

HeroLook lookOf(const Meta::PlayerLegend& hero) {
  const WeaponConcreteTier& weapon = hero.usedWeapon();
  // A hero who is neither active nor ready for it stands in the dark with empty hands.
  const bool isLit = hero.IsActiveOrReadyToActivate();
  return {.skin = hero.skinName(),
          .weapon = isLit ? weapon.skinName : "",
          .isDual = weapon.type.weaponType == WeaponType::DualWield,
          .color = colorOf(hero),
          .isOwned = isLit};
}

}  // namespace QV::Gui

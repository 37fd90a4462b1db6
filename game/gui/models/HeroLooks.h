#pragma once
#include "game/gui/models/HeroImage.h"
#include "game/heroes/PlayerLegend.h"

namespace QV::Gui {

engine::Color colorOf(Meta::Rarity rarity);
inline engine::Color colorOf(const Meta::LegendBase& hero) { return colorOf(hero.rarity()); }

// As the player sees his hero, with the weapon that he holds: m_Hero->show(lookOf(*selected));
HeroLook lookOf(const Meta::PlayerLegend& hero);

}  // namespace QV::Gui

/*
 * Fills a hero's card from his three stages: not found, found but not owned, and owned. The card
 * keeps the hero and the callback, so that a press can hand that same hero back to the list.
 */
#include "game/gui/heroes/HeroCardGui.h"

#include "game/gui/heroes/HeroParts.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {

COMPONENT(HeroCardGui)
OPERATION(HeroCardGui, press)

void HeroCardGui::show(Meta::PlayerLegend& hero, bool isChosen, std::function<void(Meta::PlayerLegend&)> pressed) {
  m_Hero = hero;
  m_Pressed = std::move(pressed);
  const bool isFound = hero.isFound();
  // The rarity colour is for owned heroes; one who is merely found keeps the plain colour, though
  // his face is already shown in full.
  get<Image>()->setColor(hero.isOwned() ? RaritiesGui::GetUiColor(int(hero.rarity())) : *paletteColor("raised"));
  m_Face->setMesh(hero.skinName());
  m_Face->setColor(isFound ? *paletteColor("white") : Color{0.25f, 0.28f, 0.4f, 1});
  m_Name->setText(hero.name());
  m_Level->setText(NumberFormatting::Format(hero.level()));
  m_Level->object().setActive(hero.isOwned());
  m_Cards->setAmount(cardsInBar(hero));
  m_Counted->setText(hero.cardsProgressText(" / "));
  m_Cards->object().setActive(isFound);
  m_Ready->setActive(hero.CanShowBadge(false));
  // This compares addresses, so the card must be given the roster's own object and not a copy of
  // the hero. It is separate from isChosen, which the caller decides.
  m_Fights->setActive(&hero == hero.all().selected);
  m_Lock->setActive(!isFound);
  m_Chosen->setActive(isChosen);
}

}  // namespace QV::Gui

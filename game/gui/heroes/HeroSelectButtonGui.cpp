/*
 * Shows how far a player is with one hero and turns a press into the next step. SetLook draws the
 * state, and press asks the hero again instead of relying on what was drawn. Both prefer a running
 * calendar to the hero's usual unlock place, so the text and the window that opens agree only
 * while wayTo and press keep the same order.
 */
#include "game/gui/heroes/HeroSelectButtonGui.h"

#include "game/flow/events/OpenProgressWindows.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gui/models/HeroImage.h"
#include "game/heroes/OpenHeroWindows.h"

namespace QV::Gui {

COMPONENT(HeroSelectButtonGui)
OPERATION(HeroSelectButtonGui, press)

void HeroSelectButtonGui::SetLook(Meta::PlayerLegend& hero) {
  m_Hero = hero;
  m_Choose->setActive(hero.isOwned() && !hero.isSelected());
  m_Chosen->setActive(hero.isSelected());
  m_Activate->setActive(hero.canBeActivated());
  m_Locked->setActive(!hero.isOwned() && !hero.canBeActivated());
  // A calendar or a reached trophy level matters only until the hero is found. After that, the
  // texts are about his cards.
  m_Upper->setText(translated(hero.isFound() ? "ID_HowToActivate" : isWaiting(hero) ? "ID_UnlockNow" : "ID_Locked"));
  m_Lower->setText(hero.isFound() ? hero.cardsProgressText() + " " + translated("ID_HeroCards") : wayTo(hero));
  showCalendar(hero.isFound() ? nullptr : calendarOf(hero));
}

void HeroSelectButtonGui::ConnectEvents() {
  hear<Events::CalendarsChanged>([this](auto&) {
    // Calendars can change before the first SetLook, when there is no hero to draw yet.
    if (m_Hero) SetLook(*m_Hero);
  });
}

void HeroSelectButtonGui::showCalendar(const Meta::RuningCalendar* calendar) {
  constexpr float BESIDE_PICTURE = 100;
  // The manager is optional, but a calendar can only come from calendarOf, which gives nullptr
  // without a manager. A calendar here thus means that the manager exists.
  const auto prize = calendar ? m_CalendarsManager->prizeOf(*calendar) : std::nullopt;
  m_Picture->setPicture(calendar ? calendar->mainTier().ui.specialIconTexture : "");
  m_Prize->object().setActive(prize.has_value());
  if (prize) m_Prize->show(*prize);
  m_Locked->get<Image>()->setColor(*paletteColor(calendar ? "epic" : "raised"));
  m_Words->setOffsets({calendar ? BESIDE_PICTURE : 0, 0}, {});
}

// Whether the hero is a prize in a running calendar, or on the part of the trophy road that the player has reached.
bool HeroSelectButtonGui::isWaiting(const Meta::PlayerLegend& hero) const {
  const Meta::UnlockPlace way = hero.unlockPlace();
  // Reaching the exact number is enough: with 500 trophies needed, a player who has 500 is already
  // there.
  return calendarOf(hero) ||
         (way.place == Meta::UnlockVatiant::TrophyRoad && m_TrophyRoadManager &&
          m_TrophyRoadManager->TrophiesForLevel(way.level) <= m_TrophyRoadManager->currentTrophies());
}

std::string HeroSelectButtonGui::wayTo(const Meta::PlayerLegend& hero) const {
  if (calendarOf(hero)) return translated("ID_HeroFindInCalendar");
  const Meta::UnlockPlace way = hero.unlockPlace();
  switch (way.place) {
    case Meta::UnlockVatiant::PlayerLevel: return translated("ID_HeroFindAtLevelX", way.level);
    case Meta::UnlockVatiant::TrophyRoad:
      // The number is always above zero here, since isWaiting has ruled out a reached level. With
      // 500 needed and 380 owned, the text says 120.
      return m_TrophyRoadManager && !isWaiting(hero)
                 ? translated("ID_XTrophiesToGo",
                              NumberFormatting::Format(m_TrophyRoadManager->TrophiesForLevel(way.level) -
                                                       m_TrophyRoadManager->currentTrophies()))
                 : translated("ID_HeroFindOnTrophyRoad");
    case Meta::UnlockVatiant::LegendaryPass: return translated("ID_HeroFindInPass");
    default: return translated("ID_HeroFindInShop");
  }
}

// Needs a hero from SetLook. The checks run from owned down to not found, and each returns, so the
// unlock place counts only for a hero who is neither found nor in a calendar.
void HeroSelectButtonGui::press() {
  if (m_Hero->isOwned()) {
    m_LegendsManager->Select(*m_Hero);
    PlaySound(m_HeroSelectSound);
    return object().above<GUIMenu>()->open("MainScreen");
  }
  if (m_Hero->canBeActivated()) return m_EventAggregator->Publish(Events::ActivateHero{m_Hero});
  if (m_Hero->isFound()) return m_EventAggregator->Publish(Events::OpenHowToActivate{m_Hero});
  if (const auto* calendar = calendarOf(*m_Hero))
    return m_EventAggregator->Publish(Events::OpenCalendar{calendar->calendarId});
  const Meta::UnlockPlace way = m_Hero->unlockPlace();  // where the player can get the hero: that window opens
  switch (way.place) {
    case Meta::UnlockVatiant::PlayerLevel: return m_EventAggregator->Publish(Events::OpenPlayerLevels{way.level});
    case Meta::UnlockVatiant::TrophyRoad: return m_EventAggregator->Publish(Events::OpenTrophyRoad{way.level});
    case Meta::UnlockVatiant::LegendaryPass: return m_EventAggregator->Publish(Events::OpenSeasonPass());
    default: return m_EventAggregator->Publish(Events::OpenShop());
  }
}

}  // namespace QV::Gui

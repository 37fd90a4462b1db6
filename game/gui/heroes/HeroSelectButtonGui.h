#pragma once
#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "framework/pictures/RemoteImage.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/TrophyRoadManager.h"
#include "game/progression/calendars/CalendarsManager.h"

namespace QV::Gui {

// What a player can do with a hero next. A press does it, or says what has to be done before.
class HeroSelectButtonGui : public GUIElement {
 public:
  NEEDS(m_LegendsManager, m_TrophyRoadManager, m_CalendarsManager)
  void SetLook(Meta::PlayerLegend& hero);
  void ConnectEvents() override;
  void press();
  FIELDS(m_Choose, m_Chosen, m_Activate, m_Locked, m_Prize, m_Picture, m_Words, m_Upper, m_Lower, m_HeroSelectSound)

 private:
  void showCalendar(const Meta::RuningCalendar* calendar);  // nullptr: no calendar has the hero
  bool isWaiting(const Meta::PlayerLegend& hero) const;     // the player only has to claim the hero
  std::string wayTo(const Meta::PlayerLegend& hero) const;  // tells how the player can get the hero
  const Meta::RuningCalendar* calendarOf(const Meta::PlayerLegend& hero) const {  // nullptr: no calendar has the hero
    return m_CalendarsManager ? m_CalendarsManager->GetHeroInCalendarIfFound(hero) : nullptr;
  }

  Ref<Meta::LegendsManager> m_LegendsManager;
  OptionalRef<Meta::TrophyRoadManager> m_TrophyRoadManager;
  OptionalRef<Meta::CalendarsManager> m_CalendarsManager;
  Ref<SoundEntryBase> m_HeroSelectSound;
  Ref<Meta::PlayerLegend> m_Hero;
  Ref<Object> m_Choose, m_Chosen, m_Activate, m_Locked;
  Ref<RewardThingGui> m_Prize;
  Ref<RemoteImage> m_Picture;  // in place of the prize, if the calendar has a picture
  Ref<Rect> m_Words;
  Ref<Label> m_Upper, m_Lower;
};

}  // namespace QV::Gui

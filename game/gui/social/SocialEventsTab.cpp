/*
 * Lists the current events as panels and, when there are none, tells the player why.
 * SocialEventsTab takes the events from FriendsManager and gives each to a SocialEventPanelGui,
 * which keeps the card for its countdown and for the press.
 */
#include "framework/gui/WindowKit.h"
#include "game/flow/events/HomeEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/LiveEventLook.h"
#include "game/gui/widgets/RoadGoalGui.h"
#include "game/gui/widgets/ShopTagGui.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/social/FriendsManager.h"

namespace QV::Gui::Social {

// A panel for an event that runs for some days. A press opens the event's window.
class SocialEventPanelGui : public GUIElement {
 public:
  NEEDS(m_PlayerManager)
  void show(const LiveEventCard& event) {
    // The type is used as the index, so the colours have to follow the order of SocialEventType,
    // and a new type needs a colour here.
    constexpr const char* COLORS[] = {"epic", "reward", "enemy", "rare", "legendary"};  // by SocialEventType
    m_Event = event;
    get<Image>()->setColor(*paletteColor(COLORS[size_t(event.type)]));
    m_Name->setText(event.name);
    m_Text->setText(event.text);
    showEvent(event, *m_Thing, *m_Picture);
    // A new event without anything to claim gets only the news mark. One with a reward gets both
    // marks.
    m_News->setActive(event.canClaim || event.isNew);
    m_Claim->setActive(event.canClaim);
    m_Value->show(event.value);
    // Reads m_Event at each call, so a panel that is filled again counts down to the new event's
    // end.
    m_Left->Initialize([this] { return m_PlayerManager->serverTime.secondsUntil(m_Event.endTimestamp); });
  }
  void press() {
    if (m_Event.open) m_Event.open();
  }
  FIELDS(m_Name, m_Text, m_Thing, m_Picture, m_News, m_Claim, m_Value, m_Left)

 private:
  Ref<Meta::PlayerManager> m_PlayerManager;
  LiveEventCard m_Event;
  Ref<Label> m_Name, m_Text;
  Ref<RewardThingGui> m_Thing;
  Ref<RemoteImage> m_Picture;
  Ref<Object> m_News, m_Claim;
  Ref<ShopValueHexaPartGui> m_Value;
  Ref<TimeUpdater> m_Left;
};
COMPONENT(SocialEventPanelGui)
OPERATION(SocialEventPanelGui, press)

class SocialEventsTab : public GUITab {
 public:
  NEEDS(m_FriendsManager, m_ModeSlotsManager, m_Road)
  void Initialize() override {
    const auto events = m_FriendsManager->GetCurrentEvents();
    m_Events->show<SocialEventPanelGui>(events);
    m_NoEvents->object().setActive(events.empty());
    constexpr auto& GROUP = Meta::PlayerModeSlotsRaw::EVENT_GROUP;
    const bool isUnlocked = m_ModeSlotsManager->IsUnlocked(GROUP);
    // An unlocked mode simply has no events now. If it is ready to unlock, the text points to the
    // trophy road, and otherwise it tells about unlocking.
    m_NoEvents->setText(translated(isUnlocked                                   ? "ID_NoEventsAtThisMomentNote"
                                   : m_ModeSlotsManager->IsReadyToUnlock(GROUP) ? "ID_MODE_LOCK_CLAIM_TROPHY_ROAD"
                                                                                : "ID_UnlockEventsNote"));
    // The goal on the road is shown only if the list is empty, the mode is locked and there is a
    // road. In other cases -1 stands for no goal.
    m_UntilOpen->show(m_Road && events.empty() && !isUnlocked ? m_Road->IndexOfModeReward(GROUP) : -1);
  }
  void ConnectEvents() override { refreshOn<Events::MainScreenButtonsChanged>(); }
  FIELDS(m_Events, m_NoEvents, m_UntilOpen)

 private:
  Ref<Meta::FriendsManager> m_FriendsManager;
  Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  OptionalRef<Meta::TrophyRoadManager> m_Road;
  Ref<RowList> m_Events;
  Ref<Label> m_NoEvents;
  Ref<RoadGoalGui> m_UntilOpen;
};
COMPONENT(SocialEventsTab)

}  // namespace QV::Gui::Social

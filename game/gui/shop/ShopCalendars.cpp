// The shop's section with all calendars that run now, whatever feature they belong to. A press on one opens its window.
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/LiveEventLook.h"
#include "game/gui/widgets/RewardStrips.h"
#include "game/gui/widgets/ShopSectionGui.h"
#include "game/social/FriendsManager.h"

namespace QV::Gui {

class ShopCalendarGui : public GUIElement {
 public:
  NEEDS(m_PlayerManager)
  void show(const LiveEventCard& calendar) {
    m_Open = calendar.open;
    showEvent(calendar, *m_Thing, *m_Picture);
    m_Value->show(calendar.value);
    m_Title->setText(calendar.name);
    m_Text->setText(calendar.text);
    m_Rewards->show(calendar.rewards);
    m_Look->setText(translated(calendar.canClaim ? "ID_Claim" : "ID_Details"));
    m_Look->get<Image>()->setColor(*paletteColor(calendar.canClaim ? "action" : "friend"));
    m_News->setActive(calendar.isNew);
    m_Left->Initialize([this, end = double(calendar.endTimestamp)] {
      return int(end - m_PlayerManager->serverTime.currentTimeStamp());
    });
  }
  void press() { m_Open(); }
  FIELDS(m_Thing, m_Picture, m_Value, m_Title, m_Text, m_Rewards, m_Look, m_News, m_Left)

 private:
  Ref<Meta::PlayerManager> m_PlayerManager;
  std::function<void()> m_Open;
  Ref<RewardThingGui> m_Thing;
  Ref<RemoteImage> m_Picture;
  Ref<ShopValueHexaPartGui> m_Value;
  Ref<Label> m_Title, m_Text, m_Look;
  Ref<ScrollingRewardsGui> m_Rewards;
  Ref<Object> m_News;
  Ref<TimeUpdater> m_Left;
};
COMPONENT(ShopCalendarGui)
OPERATION(ShopCalendarGui, press)

class ShopCalendarsGui : public ShopSectionGui {
 public:
  NEEDS(m_FriendsManager)
  ShopSection section() const override { return ShopSection::Calendars; }
  bool isThere() const override { return !calendars().empty(); }
  ShopTag tag() const override {
    return ShopGui::GetTag(std::ranges::any_of(calendars(), &LiveEventCard::canClaim), false);
  }
  bool hasNews() const override { return std::ranges::any_of(calendars(), &LiveEventCard::isNew); }
  void Initialize() override { m_Cards->show<ShopCalendarGui>(calendars()); }
  void ConnectEvents() override { refreshOn<Events::LiveEventsChanged>(); }
  FIELDS(m_Cards)

 private:
  std::vector<LiveEventCard> calendars() const {
    std::vector<LiveEventCard> events = m_FriendsManager->GetCurrentEvents();
    std::erase_if(events, [](const LiveEventCard& card) { return card.type != SocialEventType::Calendar; });
    return events;
  }
  Ref<Meta::FriendsManager> m_FriendsManager;
  Ref<Tiles> m_Cards;
};
COMPONENT(ShopCalendarsGui)

}  // namespace QV::Gui

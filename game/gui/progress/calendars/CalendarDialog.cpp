#include "engine/core/Log.h"
#include "framework/pictures/LinkedPictures.h"
#include "framework/pictures/RemoteImage.h"
#include "game/flow/player/Wallet.h"
#include "game/gui/widgets/PriceButtonGui.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/gui/widgets/ShopTagGui.h"
#include "game/gui/widgets/StepCard.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/calendars/CalendarsManager.h"

namespace QV::Gui::Calendars {

// A card for one step of a calendar, such as a day. It shows the reward, and when it can be claimed or what it costs.
class CalendarRecordGui : public GUIElement {
 public:
  NEEDS(m_CalendarsManager, m_LegendsManager)
  void FirstInitialize() override { m_Behind->object().setSiblingIndex(0); }  // behind the card's other parts
  void show(const Meta::RuningCalendar& calendar, int tier) {
    using enum RewardBoxGui::State;
    const Meta::CalendarTier& shown = calendar.tiers[size_t(tier)];
    const bool isDays = calendar.calendarType == int(Meta::CalendarType::RealDays);
    const bool isSpent = m_CalendarsManager->isSpent(shown);
    const bool isTaken = tier < calendar.claimed || isSpent;
    const bool canTake = tier == calendar.claimed && m_CalendarsManager->CanBuyAnything(calendar);
    const bool isPriced = canTake && !shown.cost.isFree();  // then only a press on the price claims the reward
    m_Take = [this, id = calendar.calendarId, tier] { (void)claim(id, tier); };
    const RewardBoxGui::State state = isTaken ? Claimed : isPriced ? Offered : canTake ? Claimable : Locked;
    get<StepCard>()->show(rewardToShow(shown), state, state == Claimable ? m_Take : nullptr);
    m_Day->setText(translated(isDays ? "ID_DayX" : "ID_RewardX", tier + 1));
    m_Day->setAlpha(isTaken ? 0.5f : 1);
    m_Behind->setPicture(isLink(shown.ui.bgTextureId) ? shown.ui.bgTextureId : "");
    m_Value->show(shown.ui.value);
    const Meta::CalendarTier& main = calendar.mainTier();
    const bool isToldAbove = &shown == &main && main.ui.dialogHeader.empty();
    const std::string text =
        isToldAbove ? "" : calendar.GetDescriptionLocalized(*m_Localization, *m_LegendsManager, tier);
    const std::string price = isPriced || isTaken ? "" : Meta::Wallet::textOf(shown.cost);  // what it will cost
    if (m_Description) m_Description->setText(text.empty() ? price : text);
    m_Price->object().setActive(isPriced);
    m_Price->show(shown.cost);
    const bool isAhead = !isTaken && m_CalendarsManager->GetNodeAvailableIn(calendar, tier) > 0;
    m_Opens->object().setActive(isAhead);
    if (isAhead)
      m_Opens->Initialize([this, id = calendar.calendarId, tier] {
        const Meta::RuningCalendar* now = m_CalendarsManager->GetRunningCalendar(id);
        return now ? int(m_CalendarsManager->GetNodeAvailableIn(*now, tier)) : 0;
      });
  }
  void buy() { m_Take(); }
  FIELDS(m_Day, m_Behind, m_Value, m_Description, m_Price, m_Opens)

 private:
  // The reward that stands for a day. On special days it is the hero, as players come back for him.
  static Server::RewardDataRaw rewardToShow(const Meta::CalendarTier& tier) {
    const auto hero = std::ranges::find(tier.rewards, Server::RewardType::HeroCard, &Server::RewardDataRaw::type);
    if (tier.ui.type == Meta::CalendarTierUiData::Special && hero != tier.rewards.end()) return *hero;
    return tier.rewards.empty() ? Server::RewardDataRaw() : tier.rewards.front();
  }
  Task<> claim(std::string calendarId, int tier) {
    auto wait = Wait();
    co_await m_CalendarsManager->PurchaseCalendar(calendarId, tier);
  }

  Ref<Meta::CalendarsManager> m_CalendarsManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Label> m_Day;
  Ref<RemoteImage> m_Behind;
  Ref<ShopValueHexaPartGui> m_Value;
  OptionalRef<Label> m_Description;  // only large days have room for it
  std::function<void()> m_Take;
  Ref<PriceButtonGui> m_Price;
  Ref<TimeUpdater> m_Opens;
};
COMPONENT(CalendarRecordGui)
OPERATION(CalendarRecordGui, buy)

class CalendarDialog : public GUIDialog {
 public:
  NEEDS(m_CalendarsManager, m_LegendsManager)
  void ShowFor(const Events::OpenCalendar& wanted) {
    const Meta::RuningCalendar* calendar = m_CalendarsManager->GetRunningCalendar(wanted.calendarId);
    if (!calendar || !isActive(*calendar))
      return logError("#CALENDAR# Tried to show CalendarDialog when calendar " + wanted.calendarId + " data is " +
                      (calendar ? "expired" : "null"));
    m_ShowForCalendarId = wanted.calendarId;
    ShowDialog();
    m_CalendarsManager->SetCalendarSeen(wanted.calendarId);
  }

  void Initialize() override {
    const Meta::RuningCalendar* calendar = shown();
    if (!calendar) return m_Days->show(0, nullptr);
    m_Title->setText(calendar->GetTitleLocalized(*m_Localization, *m_LegendsManager));
    const std::string header = calendar->mainTier().ui.dialogHeader;
    m_Praise->setText(header.empty() ? calendar->GetDescriptionLocalized(*m_Localization, *m_LegendsManager)
                                     : translated(header));
    m_Timer->object().setActive(calendar->GetExpireTime() >= 0);
    m_Timer->Initialize([this, id = calendar->calendarId] {
      const Meta::RuningCalendar* now = m_CalendarsManager->GetRunningCalendar(id);
      return now ? m_CalendarsManager->secondsToEnd(*now) : 0;
    });
    m_Picture->setPicture(calendar->mainTier().ui.specialIconTexture);
    if (const auto prize = m_CalendarsManager->prizeOf(*calendar)) m_Prize->show(*prize);
    m_Days->show(
        int(calendar->tiers.size()),
        [this](int tier, Object& row) {
          if (const Meta::RuningCalendar* now = shown()) row.get<CalendarRecordGui>()->show(*now, tier);
        },
        [this, calendar](int tier) {
          const bool isSmall = calendar->tiers[size_t(tier)].ui.type == Meta::CalendarTierUiData::Small;
          Object& kind = isSmall ? *m_Day : *m_BigDay;
          return RowList::Kind{kind, kind.rect()->size().y};
        });
    if (std::exchange(m_IsNew, false)) m_Days->scrollTo(calendar->claimed);
  }
  void ConnectEvents() override {
    hear<Events::CalendarsChanged>([this](auto&) { shown() ? Initialize() : HideDialog(); });
  }
  void DisconnectEvents() override {
    m_ShowForCalendarId.clear();
    m_IsNew = true;
  }
  void showPrize() {
    const Meta::RuningCalendar* calendar = shown();
    if (!calendar || calendar->tiers.empty()) return;
    const int wanted = calendar->mainTier().ui.dialogHeaderScrollToIndex;
    const int tier = wanted < 0 ? calendar->tiers.front().ui.mainTierIndex : wanted;
    m_Days->rollTo(std::clamp(tier, 0, int(calendar->tiers.size()) - 1));
  }
  FIELDS(m_Title, m_Praise, m_Timer, m_Prize, m_Picture, m_Days, m_Day, m_BigDay)

 private:
  bool isActive(const Meta::RuningCalendar& calendar) const {
    return std::ranges::count(m_CalendarsManager->GetAllActiveCalendars(), &calendar);
  }
  const Meta::RuningCalendar* shown() const {  // nullptr: the calendar is over
    for (const Meta::RuningCalendar* calendar : m_CalendarsManager->GetAllActiveCalendars())
      if (m_ShowForCalendarId.empty() || calendar->calendarId == m_ShowForCalendarId) return calendar;
    return nullptr;
  }

  Ref<Meta::CalendarsManager> m_CalendarsManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  std::string m_ShowForCalendarId;
  bool m_IsNew = true;
  Ref<Label> m_Title, m_Praise;
  Ref<TimeUpdater> m_Timer;
  Ref<RewardThingGui> m_Prize;
  Ref<RemoteImage> m_Picture;  // in place of m_Prize, if the calendar has a picture
  Ref<RowList> m_Days;
  Ref<Object> m_Day, m_BigDay;
};
COMPONENT(CalendarDialog)
OPERATION(CalendarDialog, showPrize)
OPENED_BY(CalendarDialog, Events::OpenCalendar)

}  // namespace QV::Gui::Calendars

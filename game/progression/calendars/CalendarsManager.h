#pragma once
// The player's calendars: what he may take from them, what is new, and what ends.
//
//   for (const RuningCalendar* calendar : m_Calendars->GetAllActiveCalendars()) ...
//   const bool isTaken = co_await m_Calendars->PurchaseCalendar(calendar->calendarId, calendar->claimed);

#include <set>

#include "game/flow/events/ILiveEvent.h"
#include "game/flow/events/IShopShelf.h"
#include "game/flow/events/Notifications.h"
#include "game/flow/player/PlayerPart.h"
#include "game/progression/calendars/CalendarRecords.h"
#include "game/requests/StoreServices.h"

namespace QV {
class IGameClock;
class IOffers;
}  // namespace QV

namespace QV::Events {
struct CalendarsChanged {
  std::set<std::string> affectedCalendarsIds;
  bool someExpired = false;
};
struct CalendarSeen {
  std::string calendarId;
};
struct OpenCalendar {  // opens the calendar's dialog
  std::string calendarId;
};
}  // namespace QV::Events

namespace QV::Server {
struct ShopResponse;
}

namespace QV::Meta {

class LegendsManager;
class PlayerLegend;

class CalendarsManager : public GameManager,
                         public PlayerPart<CalendarsManager, CalendarsRaw>,
                         public INotificationProvider,
                         public ILiveEvent,
                         public IShopShelf,
                         public Server::IStoreSeller {
 public:
  NEEDS(m_ServerModule, m_Localization, m_LegendsManager, m_Offers, m_Clock, m_ShopManager)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;

  bool isCalendarsFeatureUnlocked() const;  // calendars are unlocked together with the shop
  std::vector<const RuningCalendar*> GetAllActiveCalendars() const;
  const RuningCalendar* GetBestNewCalendar() const;  // that the player hasn't seen
  const RuningCalendar* GetRunningCalendar(const std::string& calendarId) const;
  const RuningCalendar* GetHeroInCalendarIfFound(const PlayerLegend& hero) const;

  // Seconds until a tier can be taken; 0 or less: it can be taken now.
  int64_t GetNodeAvailableIn(const RuningCalendar& calendar, int tier) const;
  bool isSpent(const CalendarTier& tier) const;  // it has a price, but only holds what the player has already
  bool CanBuyAnything(const RuningCalendar& calendar) const;
  bool CanClaimForFree(const RuningCalendar& calendar) const;
  int secondsToEnd(const RuningCalendar& calendar) const;
  // The main tier's reward, or what comes instead, if the player has it from elsewhere.
  std::optional<RewardDataRaw> prizeOf(const RuningCalendar& calendar) const;

  bool CanShowRedBadge(const RuningCalendar& calendar) const;
  bool HaveAnyRedBadge() const;
  bool needsShopBadge() const override { return HaveAnyRedBadge(); }
  void SetCalendarSeen(const std::string& calendarId);
  engine::Task<bool> PurchaseCalendar(std::string calendarId, int tier);  // `tier` must be the next one

  void addGoods(std::map<std::string, MakePurchase>& byProduct) override;
  std::vector<LocalNotificationDefinition> ScheduleNotifications(bool allowed) override;
  std::vector<LiveEventCard> running() const override;

 protected:
  void OnLoaded() override;

 private:
  struct OfWeek : DataAccessObject<OfWeek, WeekCalendarRaw> {
    WeekCalendarRaw& data() { return m_RawData; }
    const WeekCalendarRaw& data() const { return m_RawData; }

   protected:
    void OnLoaded() override {
      if (m_RawData.calendar) m_RawData.calendar->calendarId = m_RawData.hotwId;
    }
  };
  struct Planned : DataAccessObject<Planned, Server::NotificationToPlan> {
    bool shouldLoadNull() const override { return true; }
    void LoadObject(const AnyRecord& data) override {
      data ? DataAccessObject::LoadObject(data) : Load({});  // the server has no notification to plan any more
    }
    const Server::NotificationToPlan& data() const { return m_RawData; }
  };
  int64_t now() const;
  int64_t clockOf(const RuningCalendar& calendar) const;
  std::vector<const RuningCalendar*> all() const;  // also those that are over
  RuningCalendar* find(const std::string& calendarId);
  void UpdateCalendar(const Server::ShopResponse& reply);
  void tell(const Events::CalendarsChanged& change);
  engine::Routine TimeCheckRoutine();

  OfWeek m_OfWeek;
  Planned m_Notification;
  engine::Running m_Check;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<LegendsManager> m_LegendsManager;
  engine::OptionalRef<IOffers> m_Offers;
  engine::OptionalRef<IGameClock> m_Clock;
  engine::OptionalRef<Server::IPayDesk> m_ShopManager;
};

}  // namespace QV::Meta

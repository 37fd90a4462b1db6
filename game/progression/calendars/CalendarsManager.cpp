/*
 * Holds the player's calendars and answers which are active, what can be taken from them and what
 * deserves a badge. Data comes from the player's loaded data and from the replies to claims and to
 * the refresh of the hero of the week. all() joins both sources, GetAllActiveCalendars filters
 * them, and nearly every other question builds on these two. While the menu is open, a routine
 * compares the state once a second and publishes what has changed. Purchases are checked here
 * first and then go through the shop manager, whose reply returns by way of UpdateCalendar.
 */
#include "game/progression/calendars/CalendarsManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/pictures/LinkedPictures.h"
#include "framework/texts/LocalizationModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/IGameClock.h"
#include "game/flow/events/IOffers.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/RewardToCome.h"
#include "game/requests/ProgressRequests.h"
#include "game/requests/PurchaseRequests.h"

namespace QV::Meta {
using engine::logError;

COMPONENT(CalendarsManager)

void CalendarsManager::Construct(PlayerManager& playerManager) {
  receive(playerManager, "playerData/calendars");
  playerManager.AddDataObject<WeekCalendarRaw>(m_OfWeek, "playerData/eventsData/hotw");
  playerManager.AddDataObject<Server::NotificationToPlan>(m_Notification, "notifications/calendar");
}

engine::Task<> CalendarsManager::InitAsync() {
  hear<Server::CalendarClaimAction>([this](const auto& claim) { UpdateCalendar(*claim.serverResult); });
  // RefreshHotwAction brings the next hero of the week ("Hotw") and his calendar.
  hear<Server::RefreshHotwAction>([this](const Server::RefreshHotwAction& next) {
    m_OfWeek.Load(next.serverResult->playerData.as<WeekCalendarRaw>());
    tell({{m_OfWeek.data().hotwId}});
  });
  // The old routine is stopped first, so that entering the menu twice in a row doesn't leave two
  // of them running. Each new one starts without memory and reports all active calendars again.
  hear<Events::GameFlowEnterMenu>([this](auto&) {
    m_Check.stop();
    m_Check = start(TimeCheckRoutine());
  });
  hear<Events::GameFlowLeaveMenu>([this](auto&) { m_Check.stop(); });
  co_return;
}

// Besides the first load, UpdateCalendar calls this after each reply, because a freshly read
// record has no calendarId yet.
void CalendarsManager::OnLoaded() {
  for (auto& [id, calendar] : m_RawData.calendars) {
    if (!calendar.current) continue;
    calendar.current->calendarId = id;
    for (const CalendarTier& tier : calendar.current->tiers)
      for (const std::string& picture : {tier.ui.bgTextureId, tier.ui.specialIconTexture})
        (void)Corvane::Core::preDownloadPicture(picture);
  }
}

// The calendar of the hero of the week is kept apart until the player takes something from it. Then it joins the other
// calendars.
void CalendarsManager::UpdateCalendar(const Server::ShopResponse& reply) {
  // A shop reply that carries no calendar changes nothing and publishes nothing.
  if (reply.calendarId.empty() || reply.calendarData.text.empty()) return;
  m_RawData.calendars[reply.calendarId] = reply.calendarData.as<CalendarDataRaw>();
  OnLoaded();
  // Without this, the untouched copy could come back in all() once the claimed calendar has no
  // `current` any more, since all() then no longer takes it as known.
  if (m_OfWeek.data().hotwId == reply.calendarId) m_OfWeek.data().calendar.reset();
  tell({{reply.calendarId}});
}

void CalendarsManager::tell(const Events::CalendarsChanged& change) {
  m_EventAggregator->Publish(change);
  m_EventAggregator->Publish(Events::LiveEventsChanged());
}

// ---- Which calendars there are

int64_t CalendarsManager::now() const { return int64_t(m_PlayerManager->serverTime.currentTimeStamp()); }
// Gives the clock in which the calendar's availableFrom and lastSeen are measured. Its expiry is
// in server time whatever the type, so IsExpired and IsActive get now() instead. Without a game
// clock, server time stands in.
int64_t CalendarsManager::clockOf(const RuningCalendar& calendar) const {
  const bool isByPlaying = calendar.calendarType == int(CalendarType::GameTime) && m_Clock;
  return isByPlaying ? m_Clock->GetTotalGameTime() : now();
}
int CalendarsManager::secondsToEnd(const RuningCalendar& calendar) const {
  return m_PlayerManager->serverTime.secondsUntil(calendar.GetExpireTime());
}

bool CalendarsManager::isCalendarsFeatureUnlocked() const { return m_Offers && m_Offers->shopUnlocked(); }

// The pointers lead into m_RawData and m_OfWeek, so they mustn't be kept beyond the next load or
// claim. Expired calendars are still included, except for that of the hero of the week.
std::vector<const RuningCalendar*> CalendarsManager::all() const {
  std::vector<const RuningCalendar*> all;
  for (const auto& [id, calendar] : m_RawData.calendars)
    if (calendar.current) all.push_back(&*calendar.current);
  const WeekCalendarRaw& week = m_OfWeek.data();
  const auto known = m_RawData.calendars.find(week.hotwId);
  const bool isKnown = known != m_RawData.calendars.end() && known->second.current;
  if (week.calendar && !isKnown && !week.calendar->IsExpired(now())) all.push_back(&*week.calendar);
  return all;
}

std::vector<const RuningCalendar*> CalendarsManager::GetAllActiveCalendars() const {
  if (!isCalendarsFeatureUnlocked()) return {};
  auto active = all();
  std::erase_if(active, [this](const RuningCalendar* calendar) {
    // A calendar whose last open tier is a paid one with nothing new for the player has no more to
    // offer and is left out. nextTier() is tested first, which also rules out back() on an empty
    // list.
    const bool isLast = calendar->nextTier() && calendar->nextTier() == &calendar->tiers.back();
    return !calendar->IsActive(now()) || (isLast && isSpent(calendar->tiers.back()));
  });
  return active;
}

const RuningCalendar* CalendarsManager::GetBestNewCalendar() const {
  const RuningCalendar* best = nullptr;
  // Only calendars that the player has never looked at take part. Null means that there is none.
  for (const RuningCalendar* calendar : GetAllActiveCalendars())
    if (calendar->lastSeen < 1 && (!best || calendar->IsBetter(*best))) best = calendar;
  return best;
}

// The cast is sound because all() points to members of this object, which isn't const here.
RuningCalendar* CalendarsManager::find(const std::string& calendarId) {
  return const_cast<RuningCalendar*>(GetRunningCalendar(calendarId));
}
const RuningCalendar* CalendarsManager::GetRunningCalendar(const std::string& calendarId) const {
  for (const RuningCalendar* calendar : all())
    if (calendar->calendarId == calendarId) return calendar;
  logError("#CALENDAR# " + calendarId + " data not found");
  return nullptr;
}

// Looks at the first reward of each tier and wants both the hero's name and his StartSkin, so a
// tier with another skin of the same hero doesn't match.
const RuningCalendar* CalendarsManager::GetHeroInCalendarIfFound(const PlayerLegend& hero) const {
  for (const RuningCalendar* calendar : GetAllActiveCalendars())
    for (const CalendarTier& tier : calendar->tiers)
      if (!tier.rewards.empty() && tier.rewards.front().param == hero.definitionName() &&
          tier.rewards.front().amount == hero.getConfig().StartSkin)
        return calendar;
  return nullptr;
}

// ---- What may be taken

int64_t CalendarsManager::GetNodeAvailableIn(const RuningCalendar& calendar, int tier) const {
  // A tier that opens at 600 seconds of play gives 150 after 450 seconds. Zero or less means open,
  // but -1 is also the answer for a tier that doesn't exist, so callers have to check for that
  // themselves.
  const CalendarTier* wanted = calendar.tierAt(tier);
  return wanted ? wanted->UnlockIn(clockOf(calendar)) : -1;
}
bool CalendarsManager::isSpent(const CalendarTier& tier) const {
  auto isOwned = [this](const Server::RewardDataRaw& reward) { return m_PlayerManager->data.IsRewardOwned(reward); };
  // A free tier is never spent, even if the player owns everything in it. A paid tier without
  // rewards counts as spent, since all_of is true for an empty list.
  return !tier.cost.isFree() && std::ranges::all_of(tier.rewards, isOwned);
}
bool CalendarsManager::CanBuyAnything(const RuningCalendar& calendar) const {
  const CalendarTier* next = calendar.nextTier();
  return next && !isSpent(*next) && GetNodeAvailableIn(calendar, calendar.claimed) <= 0;
}
bool CalendarsManager::CanClaimForFree(const RuningCalendar& calendar) const {
  return CanBuyAnything(calendar) && calendar.nextTier()->cost.isFree();
}

bool CalendarsManager::CanShowRedBadge(const RuningCalendar& calendar) const {
  // A new offer gets the badge before anything can be taken, as long as it has an end that lies
  // ahead. With expireOffer below 0 this test fails and the rules below decide.
  if (calendar.claimed == 0 && now() < calendar.expireOffer && calendar.lastSeen < 1) return true;
  const CalendarTier* next = calendar.nextTier();
  if (!next || !CanBuyAnything(calendar)) return false;
  // A free present keeps the badge until it is taken. A paid one keeps it only until the player
  // looks: opened at 1000 and last seen at 900 it shows, seen at 1100 it doesn't.
  return next->cost.isFree() || calendar.lastSeen < next->availableFrom;
}
bool CalendarsManager::HaveAnyRedBadge() const {
  return std::ranges::any_of(GetAllActiveCalendars(), [this](const auto* one) { return CanShowRedBadge(*one); });
}

void CalendarsManager::SetCalendarSeen(const std::string& calendarId) {
  RuningCalendar* calendar = find(calendarId);
  if (!calendar) return;
  // Stored before the events go out, so that listeners who ask for the badge again get the new
  // answer. The server is sent the same value.
  calendar->lastSeen = clockOf(*calendar);
  m_ServerModule->BufferAction(Server::CalendarSeenCommand(calendarId, calendar->lastSeen));
  m_EventAggregator->Publish(Events::CalendarSeen{calendarId});
  m_EventAggregator->Publish(Events::LiveEventsChanged());
}

engine::Task<bool> CalendarsManager::PurchaseCalendar(std::string calendarId, int tier) {
  const RuningCalendar* calendar = GetRunningCalendar(calendarId);
  std::string mistake;
  // The order of the tests matters: the first one catches a null calendar and the second a missing
  // next tier, and the later ones use both without asking again.
  if (!calendar || calendar->IsExpired(now())) mistake = "try purchase not exist or expired calendar";
  else if (tier != calendar->claimed || !calendar->nextTier())
    mistake = "try purchase wrong tier " + std::to_string(tier) + " != " + std::to_string(calendar->claimed);
  else if (!CanBuyAnything(*calendar))
    mistake = "not available yet " + std::to_string(calendar->nextTier()->availableFrom) +
              " != " + std::to_string(clockOf(*calendar));
  if (!mistake.empty()) logError("#CALENDAR# " + mistake);
  if (!mistake.empty() || !m_ShopManager) co_return false;
  // Everything needed from `calendar` is read before the wait. The reply may replace the record
  // through UpdateCalendar, and the pointer wouldn't hold after that.
  auto claim =
      std::make_shared<Server::CalendarClaimAction>(*m_ShopManager, calendar->nextTier()->cost, calendarId, tier);
  co_return co_await m_ShopManager->buy(claim);
}

void CalendarsManager::addGoods(std::map<std::string, MakePurchase>& byProduct) {
  for (const RuningCalendar* calendar : all())
    for (size_t tier = 0; tier < calendar->tiers.size(); tier++) {
      // Goes through expired calendars as well, and through all their tiers, not just the next
      // one. Tiers that aren't paid by in-app purchase, or have no product id, are skipped.
      const Server::Cost& cost = calendar->tiers[tier].cost;
      if (!cost.isInapp() || cost.inappId.empty()) continue;
      // The maker keeps copies of the id and the tier's index, not pointers, because the records
      // may be replaced before the purchase happens. If two tiers share a product id, emplace
      // keeps the first.
      const bool isNew =
          byProduct
              .emplace(cost.inappId,
                       [this, id = calendar->calendarId, tier](const Server::Cost& price) {
                         return std::make_shared<Server::CalendarClaimAction>(*m_ShopManager, price, id, int(tier));
                       })
              .second;
      if (!isNew) logError("#IAP# there are two or more calendars with same in app id");
    }
}

// ---- What the player is told

std::optional<RewardDataRaw> CalendarsManager::prizeOf(const RuningCalendar& calendar) const {
  const CalendarTier& main = calendar.mainTier();
  if (main.rewards.empty()) return std::nullopt;
  const RewardDataRaw& prize = main.rewards.front();
  // Once the main tier is spent, its prize is shown as it stands. Otherwise rewardToCome works out
  // from the player's data what he would get.
  return isSpent(main) ? prize : rewardToCome(prize, m_PlayerManager->data, *m_LegendsManager);
}

std::vector<LiveEventCard> CalendarsManager::running() const {
  std::vector<LiveEventCard> cards;
  for (const RuningCalendar* calendar : GetAllActiveCalendars()) {
    // Spent tiers are removed from a copy, and the copy serves for the list of rewards alone.
    // Texts, value and claim state come from the full calendar, since mainTierIndex and `claimed`
    // are positions in its complete list of tiers.
    RuningCalendar left = *calendar;
    std::erase_if(left.tiers, [this](const CalendarTier& tier) { return isSpent(tier); });
    cards.push_back(
        {.type = SocialEventType::Calendar,
         .id = "-calendar:" + calendar->calendarId,
         .name = calendar->GetTitleLocalized(*m_Localization, *m_LegendsManager),
         .shortName = calendar->GetTitleShortLocalized(*m_Localization),
         .text = calendar->GetDescriptionLocalized(*m_Localization, *m_LegendsManager),
         .prize = prizeOf(*calendar),
         .picture = calendar->mainTier().ui.specialIconTexture,
         .value = calendar->GetValue(),
         .endTimestamp = std::max<int64_t>(calendar->GetExpireTime(), 0),
         .canClaim = CanClaimForFree(*calendar),
         .isNew = CanShowRedBadge(*calendar),
         .open = [this, id = calendar->calendarId] { m_EventAggregator->Publish(Events::OpenCalendar{id}); },
         .rewards = rewardsToCome(left.GetAllRewards(true), m_PlayerManager->data, *m_LegendsManager)});
  }
  return cards;
}

// Publishes CalendarsChanged: at first for all calendars, then for each that begins, ends or has something new to take.
engine::Routine CalendarsManager::TimeCheckRoutine() {
  // The client asks for new data this many seconds after a calendar's gift is due, so that the server surely has it.
  constexpr int64_t ASK_AFTER = 5;
  std::set<std::string> active, withPresent;
  // The wait is the loop's step, so the `continue` further down still pauses for a second.
  // Unscaled seconds keep the check going when game time is slowed or paused.
  for (int64_t askedFor = 0;; co_await engine::unscaledSeconds(1)) {
    Events::CalendarsChanged changed;
    std::set<std::string> activeNow, withPresentNow;
    for (const RuningCalendar* calendar : GetAllActiveCalendars()) {
      const std::string& id = calendar->calendarId;
      activeNow.insert(id);
      if (CanBuyAnything(*calendar)) withPresentNow.insert(id);
      // Comparing the two truth values with > is true only for a change from no to yes: a calendar
      // is reported when its present becomes available, not when the present has been taken.
      if (!active.contains(id) || withPresentNow.contains(id) > withPresent.contains(id))
        changed.affectedCalendarsIds.insert(id);
    }
    // Whatever was active a second ago and isn't now counts as ended, whether its time ran out or
    // its last tier was taken.
    for (const std::string& id : active)
      if (!activeNow.contains(id)) {
        changed.affectedCalendarsIds.insert(id);
        changed.someExpired = true;
      }
    active = std::move(activeNow);
    withPresent = std::move(withPresentNow);
    if (!changed.affectedCalendarsIds.empty()) tell(changed);
    const int64_t planned = m_Notification.data().when;
    // Asks once for each planned time: with 1000 planned, the request goes out at 1006, and
    // askedFor then holds 1000 until the server plans another time. 0 means that nothing is
    // planned.
    if (planned == askedFor || planned == 0 || planned + ASK_AFTER >= now()) continue;
    m_PlayerManager->planQuietRefresh();
    askedFor = planned;
  }
}

std::vector<LocalNotificationDefinition> CalendarsManager::ScheduleNotifications(bool allowed) {
  const Server::NotificationToPlan& planned = m_Notification.data();
  // A time that has already passed gives no notification. The planned server time is carried over
  // to the engine's clock by the remaining seconds: 600 seconds ahead on the server is 600 seconds
  // ahead here, even if the two clocks differ.
  if (!allowed || !isCalendarsFeatureUnlocked() || planned.when <= now()) return {};
  return {{.triggerTime = int64_t(engine::Time::date()) + planned.when - now(),
           .tileId = planned.title,
           .descriptionId = planned.text}};
}

}  // namespace QV::Meta

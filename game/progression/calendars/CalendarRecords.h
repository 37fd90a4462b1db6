#pragma once
// A calendar is a row of presents, one after the other: for each day that the player comes back, or for time that he
// has played. Some have a price. The server decides who has one.

#include "framework/content/Cost.h"
#include "game/requests/Rewards.h"

namespace Corvane::Core {
class LocalizationModule;
}

namespace QV::Meta {
using Server::RewardDataRaw;

class LegendsManager;
class PlayerLegend;

ENUM(CalendarType, int32_t, RealDays, RealTime, GameTime)  // GameTime: its tiers come by seconds played
ENUM(TierLimitType, int32_t, FromTrigger, FromPurchase, FromCalendarStart)

struct CalendarTierUiData {
  enum Look { Small, Big, Special };
  int32_t type = Small;
  std::string bgTextureId = "purple";  // with a dot in it: a remote picture
  int32_t value = -1;                  // how many percent it is worth; EARLY_UNLOCK comes before all others
  std::string extraText, specialIconTexture;
  std::string calendarName, calendarNameShort;  // texts
  int32_t mainTierIndex = 0;                    // of the first tier: which one the calendar is praised for
  std::string dialogHeader;                     // a text; none: there is no header
  int32_t dialogHeaderScrollToIndex = -1;       // where a tap on the prize leads; -1: to the main tier
};

struct CalendarTier {
  Server::Cost cost;
  std::vector<RewardDataRaw> rewards;
  int64_t availableFrom = -1;  // by the calendar's clock; below 0: always
  CalendarTierUiData ui;

  const PlayerLegend* heroOf(const LegendsManager& heroes) const;  // whom it brings, or his cards; none: nobody
  bool isHeroFound(const LegendsManager& heroes) const;            // whom it brings: then money comes instead
  int64_t UnlockIn(int64_t now) const { return availableFrom < 0 ? -1 : availableFrom - now; }
};

struct RuningCalendar {
  static constexpr int EARLY_UNLOCK = -500;  // a value
  std::string calendarId;
  int32_t calendarType = 0, tierTimeLimit = 0;
  std::vector<CalendarTier> tiers;
  int32_t claimed = 0;                                                // so many tiers; it is the next one's index
  int64_t expireOffer = -1, activeExpire = -1, lastActiveExpire = 0;  // below 0: never
  int64_t lastSeen = 0;                                               // by the calendar's clock; below 1: never

  // The offer ends until the first tier is taken, then the calendar. Times are the server's.
  int64_t GetExpireTime() const { return claimed != 0 ? activeExpire : expireOffer; }
  bool IsExpired(int64_t now) const { return GetExpireTime() >= 0 && GetExpireTime() < now; }
  bool IsActive(int64_t now) const { return nextTier() && !IsExpired(now); }

  const CalendarTier* nextTier() const { return tierAt(claimed); }  // none: all are taken
  const CalendarTier* tierAt(int index) const {
    return index >= 0 && size_t(index) < tiers.size() ? &tiers[size_t(index)] : nullptr;
  }
  const CalendarTier& mainTier() const;
  int GetValue() const { return mainTier().ui.value; }
  bool IsBetter(const RuningCalendar& other) const;  // to be offered

  // Both for a tier, or for the whole calendar by its main one.
  std::string GetTitleLocalized(const Corvane::Core::LocalizationModule& localization, const LegendsManager& heroes,
                                std::optional<int> forTier = std::nullopt) const;
  std::string GetDescriptionLocalized(const Corvane::Core::LocalizationModule& localization,
                                      const LegendsManager& heroes, std::optional<int> forTier = std::nullopt) const;
  std::string GetTitleShortLocalized(const Corvane::Core::LocalizationModule& localization) const;
  std::vector<RewardDataRaw> GetAllRewards(bool summedTogether) const;
};

struct CalendarDataRaw {
  std::optional<RuningCalendar> current;
  int32_t offeredCount = 0, activateCount = 0;
  int64_t lastFinishTime = 0;
};
struct CalendarsRaw {
  std::map<std::string, CalendarDataRaw> calendars;  // by their ids
};
struct WeekCalendarRaw {  // that the hero of the week brings
  std::string hotwId;
  std::optional<RuningCalendar> calendar;
};

}  // namespace QV::Meta

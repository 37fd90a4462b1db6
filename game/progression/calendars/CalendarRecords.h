#pragma once
// A calendar is a row of presents, one after the other: for each day that the player comes back, or for time that he
// has played. Some presents have a price. The server decides which calendars a player has.

#include "framework/content/Cost.h"
#include "game/requests/Rewards.h"

namespace Corvane::Core {
class LocalizationModule;
}

namespace QV::Meta {
using Server::RewardDataRaw;

class LegendsManager;
class PlayerLegend;

ENUM(CalendarType, int32_t, RealDays, RealTime, GameTime)  // GameTime: tiers open after so many seconds of play
ENUM(TierLimitType, int32_t, FromTrigger, FromPurchase, FromCalendarStart)

struct CalendarTierUiData {
  enum Look { Small, Big, Special };
  int32_t type = Small;
  std::string bgTextureId = "purple";  // a name with a dot in it stands for a remote picture
  int32_t value = -1;                  // what it is worth, in percent of its price, or EARLY_UNLOCK
  std::string extraText, specialIconTexture;
  std::string calendarName, calendarNameShort;  // ids of texts
  int32_t mainTierIndex = 0;                    // in tier 0 only: index of the tier that represents the calendar
  std::string dialogHeader;  // id of the dialog's headline; empty: the calendar's description stands there
  int32_t dialogHeaderScrollToIndex = -1;  // a tap on the reward at the top scrolls to this tier; -1: to the main one
};

struct CalendarTier {
  Server::Cost cost;
  std::vector<RewardDataRaw> rewards;
  int64_t availableFrom = -1;  // seconds of play for GameTime calendars, else server time; below 0: always
  CalendarTierUiData ui;

  // The hero whom the tier brings, or whose cards it brings; null: it brings other things.
  const PlayerLegend* heroOf(const LegendsManager& heroes) const;
  bool isHeroFound(const LegendsManager& heroes) const;  // the player has the tier's hero, and gets money instead
  int64_t UnlockIn(int64_t now) const { return availableFrom < 0 ? -1 : availableFrom - now; }
};

struct RuningCalendar {
  static constexpr int EARLY_UNLOCK = -500;  // a tier's `value` that is no percentage: windows show "Early unlock"
  std::string calendarId;
  int32_t calendarType = 0, tierTimeLimit = 0;
  std::vector<CalendarTier> tiers;
  int32_t claimed = 0;  // how many tiers; also the index of the next one
  // When the offer ends (expireOffer) and when the calendar ends (activeExpire), by the server's clock; below 0: never.
  // lastActiveExpire isn't used.
  int64_t expireOffer = -1, activeExpire = -1, lastActiveExpire = 0;
  // When the player last looked at it: seconds of play for GameTime calendars, else server time; below 1: never.
  int64_t lastSeen = 0;

  // Until the first tier is taken, the end of the offer counts, then the end of the calendar. Times are the server's.
  int64_t GetExpireTime() const { return claimed != 0 ? activeExpire : expireOffer; }
  bool IsExpired(int64_t now) const { return GetExpireTime() >= 0 && GetExpireTime() < now; }
  bool IsActive(int64_t now) const { return nextTier() && !IsExpired(now); }

  const CalendarTier* nextTier() const { return tierAt(claimed); }  // none: all are taken
  const CalendarTier* tierAt(int index) const {
    return index >= 0 && size_t(index) < tiers.size() ? &tiers[size_t(index)] : nullptr;
  }
  const CalendarTier& mainTier() const;
  int GetValue() const { return mainTier().ui.value; }
  bool IsBetter(const RuningCalendar& other) const;  // whether it is offered before `other`

  // Texts of a tier; without `forTier`, those of the main tier, which stand for the whole calendar.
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
struct WeekCalendarRaw {  // the calendar that the hero of the week brings
  std::string hotwId;
  std::optional<RuningCalendar> calendar;
};

}  // namespace QV::Meta

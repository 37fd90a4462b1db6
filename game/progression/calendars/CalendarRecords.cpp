/*
 * Maps the calendar records to the short keys of their JSON form and works out what windows show
 * of a calendar: its title, description, rank among other calendars and list of rewards. Most of
 * it rests on mainTier, the tier that speaks for the whole calendar, and on the first reward of a
 * tier, which decides whether a text names a hero or an amount of currency. Nothing here changes a
 * calendar.
 */
#include "game/progression/calendars/CalendarRecords.h"

#include "engine/core/Log.h"
#include "framework/presets/ColorPreset.h"
#include "framework/presets/GamePresets.h"
#include "framework/server/ReplyRecord.h"
#include "framework/texts/LocalizationModule.h"
#include "framework/texts/NumberFormatting.h"
#include "game/heroes/LegendsManager.h"
#include "game/requests/RewardRecord.h"

namespace QV::Meta {

template <class Each> void fields(CalendarTierUiData& r, Each each) {
  each("type", r.type);
  each("bgTextureId", r.bgTextureId);
  each("value", r.value);
  each("extraText", r.extraText);
  each("specialIconTexture", r.specialIconTexture);
  each("calendarName", r.calendarName);
  each("calendarNameShort", r.calendarNameShort);
  each("mainTierIndex", r.mainTierIndex);
  each("dialogHeader", r.dialogHeader);
  each("dialogHeaderScrollToIndex", r.dialogHeaderScrollToIndex);
}
template <class Each> void fields(CalendarTier& r, Each each) {
  each("c", r.cost);
  each("r", r.rewards);
  each("t", r.availableFrom);
  each("ui", r.ui);
}
// calendarId has no key of its own. For the calendars in CalendarsRaw it is the key of the map,
// and CalendarsManager::OnLoaded copies it from there.
template <class Each> void fields(RuningCalendar& r, Each each) {
  each("tp", r.calendarType);
  each("ndt", r.tierTimeLimit);
  each("t", r.tiers);
  each("cl", r.claimed);
  each("eo", r.expireOffer);
  each("ea", r.activeExpire);
  each("eal", r.lastActiveExpire);
  each("st", r.lastSeen);
}
template <class Each> void fields(CalendarDataRaw& r, Each each) {
  each("c", r.current);
  each("oc", r.offeredCount);
  each("ac", r.activateCount);
  each("ft", r.lastFinishTime);
}
template <class Each> void fields(CalendarsRaw& r, Each each) { each("data", r.calendars); }
template <class Each> void fields(WeekCalendarRaw& r, Each each) {
  each("id", r.hotwId);
  each("cal", r.calendar);
}
JSON_RECORD(CalendarDataRaw)
JSON_RECORD(CalendarsRaw)
JSON_RECORD(WeekCalendarRaw)

const CalendarTier& RuningCalendar::mainTier() const {
  // Static, so that the returned reference stays valid for a calendar without tiers. If the index
  // in tier 0 points outside the list, tier 0 itself is the main one.
  static const CalendarTier NONE;
  const CalendarTier* main = tiers.empty() ? nullptr : tierAt(tiers.front().ui.mainTierIndex);
  return main ? *main : tiers.empty() ? NONE : tiers.front();
}

bool RuningCalendar::IsBetter(const RuningCalendar& other) const {
  // EARLY_UNLOCK is a negative number but ranks above each percentage, so it can't be compared by
  // size. Against a value of 300 it wins from either side: the first test below says yes for it,
  // the second says no for the 300. Equal values are decided by the earlier end.
  const int own = GetValue(), its = other.GetValue();
  if (own == its) return GetExpireTime() < other.GetExpireTime();
  return own == EARLY_UNLOCK || (its != EARLY_UNLOCK && own > its);
}

// ---- Texts. They may have a placeholder for the hero or thing that the tier brings.

const PlayerLegend* CalendarTier::heroOf(const LegendsManager& heroes) const {
  using enum Server::RewardType;
  if (rewards.empty()) return nullptr;
  const RewardDataRaw& reward = rewards.front();
  return reward.type == HeroCard || reward.type == HeroSkin ? heroes.GetPlayerLegend(reward.param) : nullptr;
}

bool CalendarTier::isHeroFound(const LegendsManager& heroes) const {
  const PlayerLegend* hero = heroOf(heroes);
  // heroOf returns null when there are no rewards, so front() is reached only with at least one.
  return hero && hero->isFound() && rewards.front().type == Server::RewardType::HeroSkin && rewards.front().amount <= 0;
}

std::string RuningCalendar::GetTitleLocalized(const LocalizationModule& localization, const LegendsManager& heroes,
                                              std::optional<int> forTier) const {
  // An index outside the tiers gives null and thus an empty title. It doesn't fall back to the
  // main tier.
  const CalendarTier* tier = forTier ? tierAt(*forTier) : &mainTier();
  if (!tier || tier->ui.calendarName.empty()) return "";
  const PlayerLegend* hero = tier->heroOf(heroes);
  return hero ? localization.LocalizeFormat(tier->ui.calendarName, hero->name())
              : localization.Localize(tier->ui.calendarName);
}

std::string RuningCalendar::GetTitleShortLocalized(const LocalizationModule& localization) const {
  const std::string& id = mainTier().ui.calendarNameShort;
  return id.empty() ? "" : localization.Localize(id);
}

std::string RuningCalendar::GetDescriptionLocalized(const LocalizationModule& localization,
                                                    const LegendsManager& heroes, std::optional<int> forTier) const {
  const CalendarTier* tier = forTier ? tierAt(*forTier) : &mainTier();
  // A missing tier leads to an empty id, so the return below also makes sure that `tier` isn't
  // null from there on.
  const std::string id = tier ? tier->ui.extraText : "";
  if (id.empty()) return "";
  if (const PlayerLegend* hero = tier->heroOf(heroes))
    return localization.LocalizeFormat(tier->isHeroFound(heroes) ? "ID_CalendarHeroFound" : id, hero->name(),
                                       Wallet::textOf(tier->cost));
  // The order of the cases matters: a hero's text is filled with his name and the price, a
  // "Tiered" one with the number of tiers, and only what is left is looked at by reward type.
  if (id.find("Tiered") != id.npos) return localization.LocalizeFormat(id, int(tiers.size()));
  const RewardDataRaw& reward = tier->rewards.empty() ? RewardDataRaw() : tier->rewards.front();
  if (reward.type != Server::RewardType::Currency) return localization.Localize(id);
  const auto& look = DataPresets::preset<DataPresets::CurrencyPreset>(reward.param);
  const auto colored = [&look](const std::string& text) {
    return Graphic::ColorPreset::ColorText(text, look.guiColor);
  };
  // The currency text sets the first amount against the later ones, for which tier 1 stands. Tiers
  // of 100, 20, 20 and 20 give 100, 20 and 3 further presents; a single tier gives 0 for both
  // later values.
  const int later = tiers.size() > 1 && !tiers[1].rewards.empty() ? tiers[1].rewards.front().amount : 0;
  return localization.LocalizeFormat(
      id,
      colored(localization.LocalizeFormat("ID_XOfYCurrency", NumberFormatting::Format(reward.amount),
                                          localization.Localize(look.localizationId))),
      colored(NumberFormatting::Format(later)), int(tiers.size()) - 1);
}

std::vector<RewardDataRaw> RuningCalendar::GetAllRewards(bool summedTogether) const {
  using enum Server::RewardType;
  std::vector<RewardDataRaw> all;
  for (const CalendarTier& tier : tiers)
    for (const RewardDataRaw& reward : tier.rewards) {
      // These kinds stay separate entries even when summing. For a hero skin, for example,
      // `amount` is compared with the hero's StartSkin elsewhere, so adding two of them up would
      // make no sense.
      const bool isOneOfAKind = reward.type == HeroSkin || reward.type == Trail || reward.type == DropPod ||
                                reward.type == PlayerTitle || reward.type == PlayerIco;
      // Looks through the rewards of all earlier tiers too: 50 and 70 of the same currency in two
      // tiers become one entry of 120 when summed, and stay two entries otherwise.
      const auto same = std::ranges::find_if(all, [&reward](const RewardDataRaw& other) {
        return other.type == reward.type && other.param == reward.param;
      });
      if (summedTogether && !isOneOfAKind && same != all.end()) same->amount += reward.amount;
      else all.push_back({.type = reward.type, .amount = reward.amount, .param = reward.param});
    }
  return all;
}

}  // namespace QV::Meta

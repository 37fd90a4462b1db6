#include "servers/gameserver/Calendars.h"

#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"

// ---- Calendars

// Returns the calendar from which the player claims a reward. If it belongs to the hero of the week,
// keepCalendarOfWeek() lets the player keep it after that week.
static json& calendarOf(Call& call, const std::string& id) {
  json& all = call.player["calendars"]["data"];
  if (textAt(call.player, "/eventsData/hotw/id") == id) keepCalendarOfWeek(call.player);
  if (!all.contains(id)) throw Refusal{TOO_LATE, "this calendar is over"};
  return all[id];
}

static int64_t clockOf(const Call& call, const json& calendar) {
  if (calendar["tp"] != BY_PLAYING) return call.now;
  const json& played = call.player["battleAnalytics"]["gt"];
  return numberAt(played, "ba") + numberAt(played, "ma");
}

// Until the first gift is taken, the offer's end ("eo") counts; afterwards, the calendar's own end ("ea"). Below 0: it
// has no end.
static bool isOver(const json& calendar, int64_t now) {
  const int64_t end = numberAt(calendar, calendar["cl"] == 0 ? "eo" : "ea");
  return end >= 0 && end < now;
}

static void claimCalendar(Call& call) {
  countMenuTime(call);
  const std::string& id = call.form("calendarid");
  json& calendar = calendarOf(call, id);
  json& running = calendar["c"];
  if (call.number("slot") != running["cl"]) throw Refusal{NOT_VALID, "the days are claimed one after the other"};
  const json tier = running["t"].at(running["cl"].get<size_t>());
  if (numberAt(tier, "t") > clockOf(call, running) || isOver(running, call.now))
    throw Refusal{TOO_LATE, "this is not the day"};
  const bool hasAll = std::ranges::all_of(tier["r"], [&](const json& one) { return owns(call.player, one); });
  if (numberAt(tier["c"], "a") > 0 && hasAll) throw Refusal{TOO_LATE, "the player has this"};
  payPrice(call, tier["c"]);
  add(running["cl"], 1);
  for (const json& reward : tier["r"]) grantUnlessOwned(call, reward);
  call.reply.update({{"calendarId", id}, {"calendarData", calendar}});
}

// A notification on the phone, which calls the player back when a calendar's next present is ready. Presents that he
// can take today don't count.
json calendarNotice(const json& player, int64_t now) {
  for (const auto& [id, calendar] : player["calendars"]["data"].items()) {
    const json &running = calendar["c"], &days = running["t"];
    const auto isPresent = [&](size_t day) { return day < days.size() && numberAt(days[day]["c"], "a") == 0; };
    for (auto day = size_t(numberAt(running, "cl")); isPresent(day) && !isOver(running, now); day++)
      if (const int64_t when = numberAt(days[day], "t"); when > now)
        return {
            {"title", "ID_NotificationTitleCalendar"}, {"text", "ID_NotificationDescriptionCalendar"}, {"when", when}};
  }
  return nullptr;
}

// ---- Frenzies: each week has its own, at the weekend

constexpr char FIRST[] = "ftue_frenzy";
constexpr int64_t BEGINS = DAY, LASTS = 3 * DAY;  // from Friday to Sunday, as weeks begin on Thursdays

static json frenzyOf(int64_t week) {
  const json& all = liveContent("Offers")["frenzies"]["weekly"];
  json frenzy = all[size_t(week) % all.size()];
  frenzy["endTime"] = week * WEEK + BEGINS + LASTS;
  return frenzy;
}

json frenziesAt(int64_t now) {
  const int64_t week = now / WEEK, start = week * WEEK + BEGINS;
  json frenzies{{"ftue", liveContent("Offers")["frenzies"]["first"]},
                {"frenzies", json::object()},
                {"next", {{"type", 0}, {"time", now < start ? start : start + WEEK}}}};
  if (liveContent("Offers")["frenzies"]["weekly"].empty()) frenzies["next"] = nullptr;
  else if (now >= start && now < start + LASTS) frenzies["frenzies"]["week" + std::to_string(week)] = frenzyOf(week);
  return frenzies;
}

// Percent off a hero's upgrade.
int64_t frenzyDiscount(const Call& call, const std::string& frenzyId, const std::string& heroId) {
  if (frenzyId.empty()) return 0;
  json frenzy;
  if (frenzyId == FIRST) {
    frenzy = liveContent("Offers")["frenzies"]["first"];
    add(frenzy["endTime"], numberAt(call.player["eventsData"], "eut"));
  } else
    for (const int64_t time : {call.now, commandedAt(call)})
      if (const json all = frenziesAt(time)["frenzies"]; all.contains(frenzyId)) frenzy = all[frenzyId];
  if (numberAt(frenzy, "endTime") < commandedAt(call)) throw Refusal{NOT_VALID, "this frenzy is over"};
  const HeroesRow& hero = rowOf<Heroes>("Heroes", heroId);
  constexpr const char* RARITIES[] = {"common", "rare", "epic", "legendary"};
  const std::string limit = textAt(frenzy, "/limit");
  const bool isMeant =
      limit.empty() || limit == "c-" + hero.Class || limit == std::string("r-") + RARITIES[rarityOf(hero)];
  if (!isMeant) throw Refusal{NOT_VALID, "this frenzy is for other heroes"};
  return numberAt(frenzy, "percentDiscount");
}

static const Answers CALENDAR_ANSWERS{
    {"claimcalendar", claimCalendar},
    {"calendarseen",
     [](Call& call) {
       json& week = call.player["eventsData"]["hotw"];
       const bool isOfWeek = textAt(week, "/id") == call.form("id") && week.contains("cal");
       (isOfWeek ? week["cal"] : call.player["calendars"]["data"].at(call.form("id"))["c"])["st"] = call.number("time");
     }},
    {"eventinfoshown", [](Call& call) { call.player["eventsData"]["st"][call.form("eid")] = call.number("expire"); }},
};

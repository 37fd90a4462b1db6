// A server's clock may run ahead for a while. Once it is right again, waits that it has made too long are cut to their
// usual length.
#include "framework/content/tables/ClanTables.h"
#include "framework/content/tables/ShopTables.h"
#include "servers/gameserver/Calendars.h"
#include "servers/gameserver/Days.h"

static json* find(json& record, const char* path) {
  const json::json_pointer place(path);
  return record.contains(place) ? &record[place] : nullptr;
}
static void limit(json* record, const std::string& time, int64_t latest) {
  if (record && numberAt(*record, time.c_str()) > latest) (*record)[time] = latest;
}

// A calendar's gifts come a day after one another. If a wrong clock has put them off for longer, they move back.
static void limitCalendar(json* calendar, int64_t now) {
  if (!calendar || numberAt(*calendar, "tp") == BY_PLAYING) return;
  const auto next = size_t(numberAt(*calendar, "cl"));
  json& tiers = calendar->at("t");
  const int64_t ahead = next < tiers.size() ? numberAt(tiers[next], "t") - now - int64_t(next) * DAY : 0;
  if (ahead <= 0) return;
  for (json& tier : tiers) add(tier["t"], -ahead);
  for (const char* end : {"eo", "ea"})
    if (numberAt(*calendar, end) > 0) add((*calendar)[end], -ahead);
}

void forgetWrongClock(json& player, int64_t now) {
  for (const CrateShopRow& row : designTables().need<CrateShop>().rows)
    // EveryMinutes holds seconds, in spite of its name.
    limit(find(player, "/shop/cr/times"), row.SlotName, now + row.EveryMinutes);
  for (const CurrencyShopRow& row : designTables().need<CurrencyShop>().rows)
    limit(find(player, "/shop/cd/times"), row.SlotName, now + row.Delay);

  json& slots = player["crates"]["slots"];
  int64_t unlocking = 0;  // seconds for all crates, one after the other
  for (const json& slot : slots)
    if (numberAt(slot, "o") > 0) unlocking += 60 * minutesOf(slot);
  for (json& slot : slots) limit(&slot, "o", now + unlocking);

  limit(find(player, "/modeSlots/es"), "ct", now + EVENT_MODE_RESTS);
  if (json* asked = find(player, "/alliancePlayerData/requestPlayerData"))
    for (json& clan : *asked)
      limit(&clan, "lockedUntil", now + 3600 * rowOf<ClanConstants>("ClanConstants", "JoinRequestAgainDuration").Value);
  if (json* calendars = find(player, "/calendars/data"))
    for (json& calendar : *calendars) limitCalendar(find(calendar, "/c"), now);
  limitCalendar(find(player, "/eventsData/hotw/cal"), now);
}

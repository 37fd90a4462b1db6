// Rewards for coming back each day, and what the player has seen of events that begin by themselves.
#include "outside/gameserver/Granting.h"

static void claimCalendar(Call& call) {
  const std::string& id = call.form("calendarid");
  // at() throws for an unknown calendar, where operator[] would add one to the record.
  json& calendar = call.player["calendars"]["data"].at(id);
  json& running = calendar["c"];
  // cl counts the claimed days and is also the index of the next one: after two claims only slot 2
  // is accepted.
  if (call.number("slot") != running["cl"]) throw Refusal{NOT_VALID, "the days are claimed one after the other"};
  json& tier = running["t"].at(running["cl"].get<size_t>());
  // Both ends belong to the span: a claim at exactly t or exactly ea is accepted.
  if (numberAt(tier, "t") > call.now || numberAt(running, "ea") < call.now)
    throw Refusal{NOT_VALID, "this is not the day"};
  payPrice(call, tier["c"]);
  add(running["cl"], 1);
  grantAll(call, tier["r"]);
  call.reply.update({{"calendarId", id}, {"calendarData", calendar}});
}

static const Answers ANSWERS{
    {"claimcalendar", claimCalendar},
    {"calendarseen",
     [](Call& call) { call.player["calendars"]["data"].at(call.form("id"))["c"]["st"] = call.number("time"); }},
    {"eventinfoshown", [](Call& call) { call.player["eventsData"]["st"][call.form("eid")] = call.number("expire"); }},
};

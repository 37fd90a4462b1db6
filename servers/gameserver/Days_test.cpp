/*
 * The tests feed made-up times, in seconds of UTC, to renew() and its companions and check what
 * changes in a player's JSON record. Many call renew() a first time so that the record has its
 * tasks, deals and season, then write marker values into it and renew again at a later time. The
 * steps of such a test share one record, so their order matters. Others ask without a player which
 * season, event, mode or map a given time has. Tables and live content are read too, so some
 * expected numbers depend on that content.
 */
#include "servers/gameserver/Days.h"

#include <doctest/doctest.h>

#include <chrono>
#include <set>

#include "framework/content/tables/ModeTables.h"
#include "framework/content/tables/ProgressTables.h"
#include "servers/gameserver/Assignments.h"
#include "servers/gameserver/Calendars.h"
#include "servers/gameserver/ChangedContent.h"
#include "servers/gameserver/Granting.h"

TEST_CASE("a day begins at the player's midnight, and only once") {
  constexpr int64_t HOUR = 3600;
  // Tokyo is 9 hours ahead, so its day 20000 begins 9 hours before that of UTC.
  int64_t midnight = 20000 * DAY - 9 * HOUR;  // in Tokyo
  json player = newPlayer("somebody", midnight - HOUR);
  // The 3 is a marker: a day that begins sets it back to 0, and if none begins, it stays. The
  // record remembers the days begun by earlier calls, so the checks below can't be reordered.
  auto wasRenewed = [&](int64_t utcOffset, int64_t now) {
    player["time"]["utcOffset"] = utcOffset;
    player["freeRewards"]["claimed"] = 3;
    renew(player, now);
    return player["freeRewards"]["claimed"] == 0;
  };
  CHECK(wasRenewed(9 * HOUR, midnight - HOUR));  // his first day
  CHECK_FALSE(wasRenewed(9 * HOUR, midnight - 1));
  CHECK(wasRenewed(9 * HOUR, midnight));
  CHECK(player["assignments"]["daily"]["refresh"] == midnight + DAY);
  // In Hawaii it is 06:00 of day 19999, while day 20000 has already begun for him in Tokyo.
  // Neither the step back nor the return to Tokyo may count as a new day, or he could collect a
  // day's gifts again by changing his time zone.
  CHECK_FALSE(wasRenewed(-10 * HOUR, midnight + HOUR));  // he flew to Hawaii, where it is still yesterday
  CHECK_FALSE(wasRenewed(9 * HOUR, midnight + 2 * HOUR));
  // 20 hours after midnight in Tokyo, it is 11:00 UTC: already tomorrow in UTC+14, still yesterday in UTC-12.
  midnight += 20 * HOUR;
  // Here it is 01:00 of day 20001, a day he hasn't had yet. In UTC-12 it is 23:00 of day 19999,
  // and going back to UTC+14 brings him to day 20001 a second time.
  CHECK(wasRenewed(14 * HOUR, midnight));
  CHECK_FALSE(wasRenewed(-12 * HOUR, midnight));
  CHECK_FALSE(wasRenewed(14 * HOUR, midnight));
}

// The expected numbers are those of a cut to 4000 in all, in proportion: of 8000 trophies, Sarah
// keeps 6000 * 4000 / 8000 = 3000 and Zoe 1000. The second season starts from 4000 and must leave
// them as they are, which a plain halving wouldn't.
TEST_CASE("a season begins with so many trophies as are carried over, and with their rank") {
  json player = newPlayer("somebody", 0);
  renew(player, 0);
  json& trophies = player["trophies"];
  trophies["trophies"] = {{"Sarah", {{"tr", 6000}}}, {"Zoe", {{"tr", 2000}}}};
  // The trophies were written straight into the record, so the rank has to be set to match them.
  trophies["rank"] = rankWith(8000);
  for (int64_t season : {1, 2}) {
    // A copy, since `trophies` refers into the record and renew() overwrites the rank there.
    const json former = trophies["rank"];
    renew(player, season * SEASON);
    CHECK(trophies["lastRank"] == former);
    CHECK(trophies["trophies"]["Sarah"]["tr"] == 3000);
    CHECK(trophies["trophies"]["Zoe"]["tr"] == 1000);
    CHECK(trophies["rank"] == rankWith(4000));
  }
}

TEST_CASE("steps of the trophy road that were reached come by letter, if the trophies that are left don't reach them") {
  json player = newPlayer("somebody", 0);
  renew(player, 0);
  player["trophies"]["trophies"]["Sarah"]["tr"] = 5000;
  const auto& road = designTables().need<TrophyRoad>().rows;
  // Of 5000 trophies 4000 are left, so the steps above 4000 and up to 5000 are out of reach in the
  // new season. Those up to 4000 aren't counted, as he still reaches them.
  const auto tooFar =
      std::ranges::count_if(road, [](const TrophyRoadRow& row) { return row.Trophies > 4000 && row.Trophies <= 5000; });
  // Without such a step in the table, the checks below would compare 0 with 0 and prove nothing.
  REQUIRE(tooFar > 0);
  renew(player, SEASON);
  CHECK(player["server"]["owed"].size() == size_t(tooFar));
  // The second season cuts nothing more, so the number of claimed steps must be that of the steps
  // sent before: none is added and none is forgotten.
  renew(player, 2 * SEASON);
  CHECK(player["trophyRoad"]["cl"].size() == size_t(tooFar));
}

TEST_CASE("a player's statistics of the season begin anew with it, but whoever is winning goes on") {
  json player = newPlayer("somebody", 0);
  renew(player, 0);
  json &statistics = player["battleAnalytics"], &hero = player["heroes"]["heroes"]["Sarah"];
  // The same 9 everywhere makes it plain which numbers the season sets back and which it leaves
  // alone.
  statistics.update({{"bda", {{"kh", 9}}}, {"bds", {{"kh", 9}}}, {"gt", {{"ba", 9}, {"ma", 9}, {"bs", 9}, {"ms", 9}}}});
  statistics["ws"] = {{"c", 3}, {"b", 7}, {"s", 5}};
  statistics["gameModeAnalyticsMap"]["Plunder"] = {{"played", 9}, {"wins", 4}, {"sp", 9}, {"sw", 4}};
  hero["weapons"]["bat"]["Vanguard"] = {{"bt", 9}, {"bs", 9}};
  renew(player, SEASON);
  CHECK(statistics["bds"].empty());
  CHECK(statistics["bda"]["kh"] == 9);
  CHECK(statistics["gt"] == json{{"ba", 9}, {"ma", 9}, {"bs", 0}, {"ms", 0}});
  // `s` falls from 5 to 3, the present value of `c`, and not to 0, because a row of wins that is
  // still going on counts for the new season, too. `b` keeps its 7.
  CHECK(statistics["ws"] == json{{"c", 3}, {"b", 7}, {"s", 3}});
  CHECK(statistics["gameModeAnalyticsMap"]["Plunder"] == json{{"played", 9}, {"wins", 4}, {"sp", 0}, {"sw", 0}});
  CHECK(hero["weapons"]["bat"]["Vanguard"] == json{{"bt", 9}, {"bs", 0}});
}

TEST_CASE("weekly and monthly tasks stay until the player's own midnight, as their countdown says") {
  constexpr int64_t HOUR = 3600, WEST = 8 * HOUR;
  json player = newPlayer("somebody", 0);
  player["time"]["utcOffset"] = -WEST;
  // He is 8 hours behind UTC, so his week ends 8 hours after week 100 has begun in UTC. The
  // renewals before `midnight` lie within these 8 hours, where a week counted in UTC would already
  // have changed the tasks.
  const int64_t midnight = 100 * WEEK + WEST;
  renew(player, midnight - 1);
  CHECK(player["assignments"]["weekly"]["refresh"] == midnight);
  // Progress as a marker: it survives as long as the task does, and a new task begins with 0.
  player["assignments"]["weekly"]["a"][0]["p"] = 5;
  renew(player, midnight - HOUR);
  CHECK(player["assignments"]["weekly"]["a"][0]["p"] == 5);
  renew(player, midnight);
  CHECK(player["assignments"]["weekly"]["a"][0]["p"] == 0);
  CHECK(player["assignments"]["weekly"]["refresh"] == midnight + WEEK);
}

TEST_CASE("tasks for a class are for players who have a hero of it, and nobody has one twice") {
  json player = newPlayer("somebody", 0);
  json& heroes = player["heroes"]["heroes"];
  heroes = {{"Sarah", {{"l", 1}}}, {"Lockheart", {{"l", 0}}}};  // Lockheart has been found, but isn't activated
  std::set<std::string> options;
  // 70 days are ten weeks and more than two seasons of 28 days, so the daily, weekly and longer
  // lists are all drawn several times.
  for (int day = 0; day < 70; day++) {
    renew(player, day * DAY);
    for (const auto& [group, rules] : liveContent("Assignments").items()) {
      json& tasks = player["assignments"][group]["a"];
      // The list is checked as it was drawn, then again after its first task was swapped, since a
      // swap could bring in a double just as well.
      for (const bool isSwapped : {false, true}) {
        CAPTURE(tasks.dump());
        if (isSwapped) replaceAssignment(tasks[0], player["assignments"][group], rules["all"], player);
        std::set<std::string> different;
        for (const json& task : tasks) {
          different.insert(std::string(task["id"]) + std::string(task["option"]));
          options.insert(task["option"]);
        }
        CHECK(different.size() == rules["slots"]);
      }
    }
  }
  // This shows that tasks for a class do turn up in that time; otherwise the absence of the other
  // two would mean nothing.
  CHECK(options.contains("Striker"));
  CHECK_FALSE(options.contains("Brute"));
  CHECK_FALSE(options.contains("Assassin"));
}

TEST_CASE("a task that was swapped away doesn't come back as long as the list has others") {
  // The states in which a swap may find the record: all slots open; one task claimed, which leaves
  // null in the list; no `had` in it; and a list drawn before the heroes below were his, so that a
  // swap has more to choose from than the draw had.
  enum { Whole, Claimed, FromBefore, BeforeHisHeroes };
  for (const char* group : {"daily", "weekly"})
    for (const int record : {Whole, Claimed, FromBefore, BeforeHisHeroes})
      for (int64_t turn = 0; turn < 20; turn++) {
        CAPTURE(group);
        CAPTURE(record);
        CAPTURE(turn);
        json player = newPlayer("somebody", 0);
        const json& rules = liveContent("Assignments")[group];
        // The time at which the group's list number `turn` begins. For BeforeHisHeroes it is
        // called twice with the same time, and the second call finds nothing new to begin.
        const auto begin = [&] { renew(player, turn * rules["days"].get<int64_t>() * DAY); };
        if (record == BeforeHisHeroes) begin();
        for (const char* hero : {"Sarah", "BigBob", "Lockheart"}) player["heroes"]["heroes"][hero]["l"] = 1;
        begin();
        json &tasks = player["assignments"][group], &open = tasks["a"];
        std::set<std::string> given;
        // It also records the task, so the loop over `open` fills `given` with the first list, and
        // each swap adds to it.
        const auto isNew = [&](const json& task) {
          return given.insert(std::string(task["id"]) + std::string(task["option"])).second;
        };
        for (const json& task : open) CHECK(isNew(task));
        // From the top down, as the window shows them. The tasks from `lIndex` on are for owners of the pass.
        size_t i = record == Whole ? open.size() : rules["lIndex"].get<size_t>();
        // If `lIndex` were 3, entry 2 would become null and the loop would go on with 1 and 0. The
        // swaps must cope with the null that stays in the list.
        if (record == Claimed) open[--i] = nullptr;
        while (i-- > 0) {
          // It is erased before every swap, so the tasks swapped away in this loop are recorded
          // nowhere in `had`, and still none of them may come back.
          if (record == FromBefore) tasks.erase("had");
          replaceAssignment(open[i], tasks, rules["all"], player);
          CHECK(isNew(open[i]));
        }
      }
}

TEST_CASE("once all tasks of the list have been there, a swap brings the one that was swapped away longest ago") {
  const auto nameOf = [](const json& task) { return std::string(task["id"]) + std::string(task["option"]); };
  for (const char* group : {"daily", "weekly", "monthly"}) {
    json player = newPlayer("somebody", 0);
    renew(player, 0);
    json &tasks = player["assignments"][group], &open = tasks["a"];
    std::string last;
    // The swaps go round the first three slots, often enough to use up a short list. Say swap 0
    // takes A out of slot 0: then swap 1 may bring neither the task it removes from slot 1 nor A.
    // `last` is empty at first, which no task's name equals.
    for (size_t swap = 0; swap < 50; swap++) {
      CAPTURE(swap);
      json& one = open[swap % 3];
      const std::string before = nameOf(one);
      replaceAssignment(one, tasks, liveContent("Assignments")[group]["all"], player);
      CHECK(nameOf(one) != before);
      CHECK(nameOf(one) != last);
      last = before;
    }
  }
}

TEST_CASE("deals have boosters that a slot takes") {
  for (const int level : {1, 2, 3}) {
    CAPTURE(level);
    json player = newPlayer("somebody", 0);
    player["heroes"]["heroes"] = {{"Sarah", newHero(*heroTable().GetRow("Sarah"), level)}};
    player["heroBoosters"]["unl"] = true;
    std::set<int32_t> types;
    // What a day offers varies, so the types are gathered over 100 days. This finds both a type
    // that should be missing and one that should be there. The reward's `param` is itself JSON in
    // a string, hence the parsing.
    for (int64_t day = 0; day < 100; day++) {
      renew(player, day * DAY);
      for (const json& deal : player["shop"]["daily"]["dd"])
        if (deal["r"]["type"] == RewardType::BoosterCard)
          types.insert(
              rowOf<Boosters>("Boosters", json::parse(std::string(deal["r"]["param"]))["id"].get<std::string>()).Type);
    }
    CHECK(types == (level < 3 ? std::set{0} : std::set{0, 1}));  // the path's first defensive slot comes at level 3
  }
}

TEST_CASE("each week has another hero, and his deals") {
  std::set<std::string> heroes;
  for (int64_t week : {0, 1, 2, 3}) {
    const json rules = eventRules("HeroOfTheWeek", week * WEEK);
    // The shop's first item must give the very hero whose week it is, and he must have a row in
    // the hero table.
    CHECK(rules["shop"][0]["items"][0]["r"]["param"] == rules["hero"]);
    CHECK(heroTable().GetRow(rules["hero"].get<std::string>()));
    heroes.insert(rules["hero"]);
  }
  CHECK(heroes.size() == 4);
}

TEST_CASE("whoever joins those that take turns changes none that has begun, is the next, and then all have theirs") {
  // The day is 2027-07-01. The newcomer's date, 7 July, is the last day of the week that begins
  // here, the last of the hunt of 5 to 7 July, and within the season. In all three cases he thus
  // joins while turn 0 runs, and must wait for turn 1.
  constexpr int64_t BEGIN = 21000 * DAY;  // a season and a week begin on this day, and soon after them a scavenger hunt
  const json name = "Riko", later = "2027-07-07";
  const struct {
    const char *file, *list;
    json joins;
    std::function<json(int64_t)> shownAt;
    int64_t every;
  } CASES[] = {{"Season",
                "/seasons",
                {{"locId", name}, {"hero", name}, {"ssnUi", json::object()}, {"battleModifiers", json::object()}},
                [](int64_t now) { return seasonOf(now)["locId"]; },
                SEASON},
               {"Events",
                "/HeroOfTheWeek/heroes",
                {{"hero", name}},
                [](int64_t now) { return eventRules("HeroOfTheWeek", now)["hero"]; },
                WEEK},
               {"Events",
                "/ScavengerHunt/themes",
                {{"theme", name}},
                [](int64_t now) { return eventRules("ScavengerHunt", now)["theme"]; },
                8 * DAY}};
  for (const auto& [file, list, joins, shownAt, every] : CASES) {
    CAPTURE(list);
    const auto shown = [&](int from, int count) {
      json all = json::array();
      // Five days after its beginning, each kind of turn is running: a season, a week, and the
      // hunt, which has days 4 to 6 of its 8.
      for (int turn = from; turn < from + count; turn++) all.push_back(shownAt(BEGIN + 5 * DAY + turn * every));
      return all;
    };
    json all = liveContent(file)[json::json_pointer(list)];
    const json before = shown(-3, 4);
    // He is put in the second place and not at the end, so that counting through the list by
    // position alone would shift the turns of those after him, also in the past.
    all.insert(all.begin() + 1, joins)->emplace("from", later);
    // From here on the live content has the longer list, so `before` had to be taken earlier. It
    // covers turns -3 to 0, which must stay the same.
    const ChangedContent more(file, list, all);
    CHECK(shown(-3, 4) == before);
    // As many turns as the list has entries, from turn 1 on. If all differ, everybody in the list
    // had exactly one.
    const json after = shown(1, int(all.size()));
    CHECK(after[0] == name);
    CHECK(std::set<json>(after.begin(), after.end()).size() == all.size());
  }
}

// The modes and maps that the slots show, and those of the event, which has a slot of its own.
static json modesAt(int64_t time) {
  json slots = modeSlotsOf(time)["c"];
  const std::string ofEvent = liveContent("Events")["EventMode"]["mode"];
  // The event is shown on the first map of its mode, so that mode needs a row with at least one
  // map.
  slots["event"] = {{"mode", ofEvent}, {"map", designTables().need<GameModes>().GetRow(ofEvent)->Maps[0]}};
  return slots;
}

TEST_CASE("no place has what the event offers, too") {
  for (int64_t hour = 0; hour < 30 * 24; hour++) {
    const json slots = modesAt(20000 * DAY + hour * 3600);
    // The same mode is allowed elsewhere on another map; just the pair of both must not appear
    // twice.
    for (const auto& [place, slot] : slots.items())
      if (place != "event") CHECK((slot["mode"] != slots["event"]["mode"] || slot["map"] != slots["event"]["map"]));
  }
}

TEST_CASE("four friends have a mode for all of them at any time, from the first one for friends on") {
  for (int64_t hour = 0; hour < 30 * 24; hour++) {
    const json slots = modeSlotsOf(20000 * DAY + hour * 3600)["c"];
    // Slots of Group2 don't count here, so a mode for four must be in one of the others at every
    // hour. Each row's SlotID has to be a key of `slots`, because looking up a missing key in a
    // const json is undefined.
    CHECK(std::ranges::any_of(designTables().need<ModeSlots>().rows, [&](const ModeSlotsRow& row) {
      const std::string name = slots[std::to_string(row.SlotID)]["mode"];
      const GameModesRow* mode = designTables().need<GameModes>().GetRow(name);
      return row.UnlockGroup != "Group2" && mode && mode->TeamSize >= 4;
    }));
  }
}

TEST_CASE("whoever plays at the same hour each day meets all modes within a week") {
  std::map<int64_t, std::set<std::string>> met;  // by hour
  std::set<std::string> all;
  // Each hour of the day is seen seven times, once a day. Slots that repeat after 24 hours would
  // show such a player the same modes day after day, and this is what the test guards against.
  for (int64_t hour = 0; hour < 7 * 24; hour++) {
    const json slots = modesAt(20000 * DAY + hour * 3600);
    for (const json& slot : slots) {
      met[hour % 24].insert(slot["mode"]);
      all.insert(slot["mode"]);
    }
  }
  // The number includes the event's mode. It has to be changed along with the content when a mode
  // comes or goes.
  CHECK(all.size() == 11);
  for (const auto& [hour, modes] : met) CHECK(modes == all);
}

TEST_CASE("whoever plays at the same hour each day meets each mode on all of its fields within a month") {
  std::map<std::string, std::set<std::string>> met, wanted;  // by mode and hour
  for (int64_t hour = 0; hour < 30 * 24; hour++) {
    const json slots = modesAt(20000 * DAY + hour * 3600);
    for (const json& slot : slots) {
      const std::string mode = slot["mode"], key = mode + " at " + std::to_string(hour % 24);
      const GameModesRow* row = designTables().need<GameModes>().GetRow(mode);
      // A mode without a row in the table has no list of maps to compare, so it is left out of
      // both sides.
      if (row) wanted[key] = {row->Maps.begin(), row->Maps.end()};
      if (row) met[key].insert(slot["map"]);
    }
  }
  for (const auto& [key, fields] : wanted) CHECK_MESSAGE(met[key] == fields, key);
}

TEST_CASE("tug of war and scavenger hunt take turns, with a day between them") {
  std::string days;
  for (int64_t day = 0; day < 16; day++) {
    const int64_t noon = (2500 * 8 + day) * DAY + DAY / 2;
    // eventTurn() gives the next turn if none is running, so a start in the future means that the
    // event is off at that noon. The same holds for NEVER.
    const auto isOn = [noon](const char* event) { return eventTurn(event, noon).start <= noon; };
    days += isOn("TugOfWar") ? 'T' : isOn("ScavengerHunt") ? 'S' : '-';
    CHECK(isOn("HeroOfTheWeek"));
  }
  CHECK(days == "TTT-SSS-TTT-SSS-");
}

TEST_CASE("the next hero of the week comes alone when he is asked for") {
  json player = newPlayer("somebody", 0);
  renew(player, 0);
  const json before = player;
  // Day 8 lies in the second week, when renew() would have drawn new tasks as well. renewEvent()
  // must change the hero and leave them alone.
  renewEvent(player, "HeroOfTheWeek", 8 * DAY);
  CHECK(player["eventsData"]["hotw"]["id"] != before["eventsData"]["hotw"]["id"]);
  CHECK(player["assignments"] == before["assignments"]);  // unchanged, as the client isn't told of assignments here
}

TEST_CASE("whoever is offered a hero late in his week has each of that calendar's days, whenever he begins") {
  constexpr int64_t MONDAY = 2900 * WEEK;
  // On day 0 the three gifts fit into the week, and the calendar ends with it after max(7, 0 + 3)
  // = 7 days. Begun on day 5, it runs until day 8, one day into the next hero's week.
  for (const int day : {0, 5}) {
    CAPTURE(day);
    json player = newPlayer("anna", MONDAY);
    renew(player, MONDAY);
    // The first renewal comes before he has this slot, the second after it, and that one must
    // offer the calendar. With day 0 both have the same time, so the offer can't wait for a new
    // day.
    player["modeSlots"]["own"].push_back("GroupEvents");
    renew(player, MONDAY + day * DAY);
    const json offered = player["eventsData"]["hotw"]["cal"];
    const std::string id = player["eventsData"]["hotw"]["id"];
    REQUIRE(offered["t"].size() == 3);
    CHECK(numberAt(offered, "eo") == MONDAY + std::max<int64_t>(7, day + 3) * DAY);
    renew(player, MONDAY + WEEK);
    const json& all = player["calendars"]["data"];
    // Just the calendar that outlasts its week is moved to his own ones, under the event's id and
    // unchanged. The event's place then has the next hero's calendar, as the different last gift
    // shows.
    CHECK(all.contains(id) == (day == 5));
    if (all.contains(id)) CHECK(all[id]["c"] == offered);
    CHECK(player["eventsData"]["hotw"]["cal"]["t"].back()["r"] != offered["t"].back()["r"]);
  }
}

TEST_CASE("whoever has a booster that did nothing for his hero gets back all that it cost, and keeps the others") {
  json player = newPlayer("anna", 20000 * DAY);
  player["heroBoosters"] = {
      {"own", {{"Apex", {{"AbilityHeal", 3}, {"KillAndHeal", 2}}}, {"Sarah", {{"AbilityHeal", 2}}}}},
      {"equip", {{"Apex", {nullptr, "AbilityHeal", "KillAndHeal"}}}},
      {"unl", true}};
  const int64_t before = numberAt(player["wallet"]["c"], "Atoms");
  // The second day must find nothing left to pay back; otherwise the sum below would be too high.
  for (int days : {0, 1}) renew(player, (20000 + days) * DAY);
  CHECK(player["heroBoosters"]["own"] == json{{"Apex", {{"KillAndHeal", 2}}}, {"Sarah", {{"AbilityHeal", 2}}}});
  // The place in the row becomes null instead of being removed, so the booster after it stays in
  // its own slot.
  CHECK(player["heroBoosters"]["equip"]["Apex"] == json{nullptr, nullptr, "KillAndHeal"});
  CHECK(numberAt(player["wallet"]["c"], "Atoms") == before + 10 + 40 + 80);  // the card and its 2 upgrades, paid back
}

TEST_CASE("whoever has a place for boosters can buy some every fourth day, and those that he lacks") {
  for (const bool hasPlace : {true, false}) {
    json player = newPlayer("anna", 20000 * DAY);
    player["heroes"]["heroes"] = {{"Sarah", {{"l", 1}}}};
    // He already has these four, so a deal that offered him one of them would fail the check with
    // owns() below.
    for (const char* epic : {"Vampirism", "DoubleDamage", "BerserkerDamage", "BulletShieldReflect"})
      player["heroBoosters"]["own"]["Sarah"][epic] = 1;
    player["heroBoosters"]["unl"] = hasPlace;
    std::string offered;
    for (int day = 0; day < 8; day++) {
      renew(player, (20000 + day) * DAY);
      int boosters = 0;
      for (const json& deal : player["shop"]["daily"]["dd"]) {
        if (deal["r"]["type"] != int(RewardType::BoosterCard)) continue;
        CHECK_FALSE(owns(player, deal["r"]));
        boosters++;
      }
      // One digit a day, for instance 3 for a day with three boosters. Eight days hold two rounds
      // of four, so there must be two such days, whichever they are, and six without; if he has no
      // place for boosters, all eight are without.
      offered += std::to_string(boosters);
    }
    CAPTURE(offered);
    CHECK(std::ranges::count(offered, '3') == (hasPlace ? 2 : 0));
    CHECK(std::ranges::count(offered, '0') == (hasPlace ? 6 : 8));
  }
}

TEST_CASE("a calendar calls its player back for the next present, also if he can take today's") {
  json days = json::array();
  for (int day = 1; day <= 5; day++) days.push_back({{"t", day * DAY}, {"c", {{"a", day == 4 ? 90 : 0}}}});
  // It hides the constant of the same name from Days.h. 0 can stand for "no notice" here, as no
  // present comes on day 0.
  constexpr int64_t NEVER = 0;
  const struct {
    int claimed;
    double day;
    int64_t next;
  } visits[] = {{0, 0.5, 1},     {0, 1.5, 2}, {1, 1.5, 2},     {0, 2.5, 3},
                {1, 3.5, NEVER}, {4, 4.5, 5}, {4, 5.5, NEVER}, {0, 9.5, NEVER}};
  // On day 1.5 the notice is for day 2, whether or not he has taken the first present. On day 3.5
  // the next one would be that of day 4, whose `a` is 90, and no notice is expected for it. There
  // is none either after the last present or after the calendar's end on day 9.
  for (const auto& [claimed, day, next] : visits) {
    CAPTURE(claimed);
    CAPTURE(day);
    json player;
    player["calendars"]["data"]["welcome"]["c"] = {{"t", days}, {"cl", claimed}, {"eo", 9 * DAY}, {"ea", 9 * DAY}};
    const json notice = calendarNotice(player, int64_t(day * double(DAY)));
    // The division drops the hours, so the notice may come at any time of the expected day.
    CHECK((notice.is_null() ? NEVER : notice["when"].get<int64_t>() / DAY) == next);
  }
}

TEST_CASE("some months have a calendar, once, and after a newcomer's first week") {
  using namespace std::chrono_literals;
  const auto at = [](std::chrono::sys_days day) { return int64_t(day.time_since_epoch().count()) * DAY; };
  // He joins on 10 February 2027: on the 16th he is 6 days old and gets no calendar, on the 17th
  // his first week is over. `claimed` is what the visit finds before it claims something itself: 1
  // means that the calendar of the visit before goes on, 0 that a new one has begun.
  const struct {
    int64_t now;
    std::string name;
    int claimed;
  } visits[] = {{at(2027y / 2 / 10), "", 0},
                {at(2027y / 2 / 16), "", 0},
                {at(2027y / 2 / 17), "ID_FeastOfHearts", 0},
                {at(2027y / 2 / 28), "ID_FeastOfHearts", 1},
                {at(2027y / 3 / 1), "ID_FeastOfFlowers", 0},
                {at(2027y / 5 / 1), "", 0},
                {at(2028y / 2 / 29), "ID_FeastOfHearts", 0},
                // The calendar that began on 29 February has three gifts, one a day: so it stays until 2 March is over.
                {at(2028y / 3 / 3) - 1, "ID_FeastOfHearts", 1},
                {at(2028y / 3 / 3), "ID_FeastOfFlowers", 0}};
  json player = newPlayer("anna", visits[0].now);
  for (const auto& [now, name, claimed] : visits) {
    CAPTURE(now / DAY);
    renew(player, now);
    json& calendars = player["calendars"]["data"];
    // A calendar may still be in the record when it is over, so its end has to be compared with
    // the time, too.
    const bool isOn = calendars.contains("feast") && calendars["feast"]["c"]["eo"] > now;
    CHECK((isOn ? textAt(calendars, "/feast/c/t/0/ui/calendarName") : "") == name);
    if (!isOn) continue;
    json& claims = calendars["feast"]["c"]["cl"];
    CHECK(claims == claimed);
    // The mark for the next visit: a calendar that was begun anew would have lost it.
    claims = 1;
  }
}

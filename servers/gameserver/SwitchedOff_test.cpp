// What designers and operators switch off, misspell or add while people play.
#include <doctest/doctest.h>

#include "framework/content/tables/ConstantTables.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/content/tables/ShopTables.h"
#include "servers/gameserver/ChangedContent.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/Newcomer.h"

namespace {
// Adds to a newcomer what the battles below send: a mode slot in two groups, and the hero Sarah,
// whom battle() names.
struct Guest : Newcomer {
  Guest() {
    for (const char* group : {"Group1", "GroupEvents"})
      ask("debugAddReward", {{"type", std::to_string(int(RewardType::ModeSlot))}, {"amount", "1"}, {"params", group}});
    ask("pickHero", {{"heroId", "Sarah"}});
  }
  // Reports a first place in Deathmatch and returns the server's answer. The tests give each
  // battle of a guest an id of its own.
  json battle(const std::string& id) {
    return ask("battleresult",
               {{"battleId", id}, {"analyticsName", "Deathmatch"}, {"heroId", "Sarah"}, {"place", "1"}});
  }
};
}  // namespace

TEST_CASE("whatever is switched off rests, and keeps nobody out") {
  const json none = json::array();
  const struct {
    const char *file, *place;
    json value;
  } CASES[] = {{"Events", "/TugOfWar/every", 0},
               {"Events", "/HeroOfTheWeek/heroes", none},
               {"Events", "/HeroOfTheWeek/heroes", {{{"hero", "Nobody"}, {"from", "1970-01-01"}}}},
               {"Events", "/ScavengerHunt/themes", none},
               {"Season", "/partDuration", 0},
               {"Offers", "/moneyEvent/everyBattles", 0},
               {"Offers", "/frenzies/weekly", none},
               {"Offers", "/piggyBanks", none},
               {"Clans", "/talks", none},
               {"Clans", "/strangers", none}};
  // The change is made before the guest, so the player is new under it. The guest is also
  // destroyed first, and only then does the content go back to what it was.
  for (const auto& [file, place, value] : CASES) {
    CAPTURE(place);
    const ChangedContent off(file, place, value);
    Guest guest;
    // Two rounds with a week between them, so that the change is met by a new player and also by
    // one who comes back after a turn of the week.
    for (const char* week : {"this week", "the next"}) {
      const json data = guest.ask("getplayerdata");
      CHECK(data["id"] == 1);
      // Checks both directions: the section is null in the case that switches it off, and present
      // in the others. The string_view makes this a comparison of text; two const char* would be
      // compared by address.
      CHECK(data["towData"].is_null() == (place == std::string_view("/TugOfWar/every")));
      // True for two cases: a list of heroes whose only hero is unknown rests just like an empty
      // list.
      CHECK(data["heroOfTheWeekData"].is_null() == (place == std::string_view("/HeroOfTheWeek/heroes")));
      CHECK(guest.battle(week)["id"] == 1);
      guest.pass(WEEK);
    }
  }
}

TEST_CASE("a rest of the clan war pays for the last one, and then all clans stay where they are") {
  Guest guest;
  REQUIRE(guest.ask("joinClan", {{"clanid", guest.clanNamed("Warm Welcome")["id"]}})["id"] == 1);
  for (const char* battle : {"1", "2", "3"}) CHECK(guest.battle(battle)["clanPoints"] > 0);
  // The rest begins only after three battles have earned points, so there is a war under way that
  // must still be settled.
  const ChangedContent off("Clans", "/warRests", true);
  // Asks the server anew at each call and keeps only the letters about the end of a war. Other
  // letters may arrive without disturbing the counts.
  const auto letters = [&] {
    json all = guest.ask("getallmessages")["inbox"]["messages"];
    std::erase_if(all.get_ref<json::array_t&>(),
                  [](const json& letter) { return textAt(letter, "/title") != "ID_ClanWarEnded"; });
    return all;
  };
  // Read straight from the database, for all clans. The order by id lets two results be compared
  // row by row.
  const auto divisions = [&] {
    return guest.server.database().rows("SELECT id, json_extract(record, '$.division') FROM clans ORDER BY id");
  };
  guest.pass(DAY);
  // The test must stop here if there is no letter, because the next line takes the first one.
  REQUIRE(letters().size() == 1);
  CHECK(guest.ask("claimmessage", {{"messageId", letters()[0]["messageId"]}})["id"] == 1);
  // Taken after the last war has been settled, so whatever that war did to the divisions is
  // already in it.
  const auto former = divisions();
  for (const char* battle : {"4", "5", "6"}) CHECK(guest.battle(battle)["clanPoints"] == 0);
  guest.pass(DAY);
  const json board = guest.ask("clanwarldb", {{"division", "1"}});
  // The second pair of brackets is needed: doctest can't take an expression with && apart.
  CHECK((board["isMaintenance"] == true && board["clans"].empty()));
  CHECK(letters().size() == 1);
  CHECK(divisions() == former);
}

TEST_CASE("numbers that are 0 switch off what they pace") {
  for (const char* name : {"WinStreakTrophyEvery", "XpPoolFillTime"}) {
    CAPTURE(name);
    // The row belongs to the tables that the whole program shares, hence the const_cast and the
    // old value put back at the end of the round. Otherwise the next round, and later tests, would
    // run with the 0.
    auto& row = const_cast<GeneralNumbersRow&>(rowOf<GeneralNumbers>("GeneralNumbers", name));
    const int32_t former = std::exchange(row.Value, 0);
    Guest guest;
    for (const char* battle : {"1", "2"}) CHECK(guest.battle(battle)["id"] == 1);
    // This is the third first place in a row. It brings extra trophies for the streak, unless the
    // number that was set to 0 is the one that paces them.
    const bool hasMore = guest.battle("3")["trophyAndRank"]["wst"] > 0;
    CHECK(hasMore == (name != std::string_view("WinStreakTrophyEvery")));
    guest.pass(HOUR);
    CHECK(guest.ask("getplayerdata")["id"] == 1);
    row.Value = former;
  }
}

TEST_CASE("whoever has reached a tier of an event that is switched off gets it once it is on again") {
  Guest guest;
  // Counts the whole inbox, whatever the letters are about. So only a comparison of two counts
  // says anything, and asking also gives the server its chance to send what is due.
  const auto owed = [&] { return guest.ask("getplayerdata")["inbox"]["messages"].size(); };
  // Moves the clock to one hour after the start of the event's turn, which may mean backwards: at
  // 5 hours past the start, the sum is -4 hours. Both battles then fall into the same turn.
  guest.server.ahead += eventTurn("TugOfWar", guest.server.now()).start + HOUR - guest.server.now();
  guest.ask("getplayerdata");
  // Written out in place of battle(), because these also report eliminations.
  for (const char* battle : {"1", "2"})
    guest.ask("battleresult", {{"battleId", battle},
                               {"analyticsName", "Deathmatch"},
                               {"heroId", "Sarah"},
                               {"place", "1"},
                               {"eliminations", "9"}});
  const size_t before = owed();
  {
    // The event is off only within this block. The closing brace switches it on again, before the
    // letters are counted a second time.
    const ChangedContent off("Events", "/TugOfWar/every", 0);
    guest.pass(9 * DAY);
    // Nine days later the points of the two battles are still there, though the event was off all
    // that time.
    CHECK(guest.ask("getplayerdata")["playerData"]["eventsData"]["tow"]["p"] == 180);
  }
  CHECK(owed() > before);
}

TEST_CASE("a mode that doesn't exist is skipped, and a slot that has no other isn't sent") {
  auto& slots = const_cast<ModeSlots&>(designTables().need<ModeSlots>());
  // A copy of all rows, since two of them are changed in the shared table. It also supplies the
  // slot ids to look for.
  const std::vector<ModeSlotsRow> former = slots.rows;
  slots.rows[1].Modes = "Deathmatch, Nothing";
  slots.rows[2].Modes = "Nothing";
  // Tries each hour of one day, because the mode may depend on the time. If the unknown name were
  // ever chosen, one of the hours could show it.
  for (int64_t hour = 0; hour < 24; hour++) {
    const json modes = modeSlotsOf(hour * HOUR)["c"];
    CHECK(modes[std::to_string(former[1].SlotID)]["mode"] == "Deathmatch");
    CHECK(!modes.contains(std::to_string(former[2].SlotID)));
  }
  slots.rows = former;
}

TEST_CASE("an offer that doesn't exist throws nobody out: there is nothing to offer") {
  Guest guest;
  auto& pack = const_cast<OfferPacksRow&>(rowOf<OfferPacks>("OfferPacks", "StarterPack"));
  // No offer has this misspelt name. The same guest asks again after the pack is repaired, which
  // shows that the refusal left nothing behind that blocks him.
  const std::vector<std::string> former = std::exchange(pack.Offers, {"Startr"});
  CHECK(guest.ask("triggerOffer", {{"offerId", "StarterPack"}})["id"] == TOO_LATE);
  pack.Offers = former;
  CHECK(guest.ask("triggerOffer", {{"offerId", "StarterPack"}})["id"] == 1);
}

TEST_CASE("a new step within the trophy road can be claimed by everybody, and no other one twice") {
  Guest guest;
  const auto claim = [&guest](int level) { return guest.ask("claimTrophyRoad", {{"level", std::to_string(level)}}); };
  guest.ask("debugAddTrophy", {{"trophies", "40"}});
  // Claims steps 0 and 2 and leaves out 1, so that the new step lands between two claimed ones.
  for (const int level : {0, 2}) CHECK(claim(level)["id"] == 1);
  auto& rows = const_cast<TrophyRoad&>(designTables().need<TrophyRoad>()).rows;
  const std::vector<TrophyRoadRow> former = rows;
  TrophyRoadRow added = rows[0];
  // The number of rows serves as a Number for the copy, so that it isn't taken for the row it was
  // copied from.
  added.Number = int32_t(rows.size());
  rows.insert(rows.begin() + 1, added);
  // The step that was at 2 is now at 3, and the claim has moved with it: claims follow the row,
  // and the client is told positions.
  CHECK(guest.ask("getplayerdata")["playerData"]["trophyRoad"]["cl"] == json{0, 3});
  for (const int level : {0, 3}) CHECK(claim(level)["id"] == NOT_VALID);
  // Position 1 is now the added row, which nobody has claimed. The old step 1 has moved to 2 and
  // stays open.
  CHECK(claim(1)["trophyRoad"]["cl"] == json{0, 1, 3});
  rows = former;
}

TEST_CASE("what comes into the shop of an event that runs can be bought by whoever has the event already") {
  Guest guest;
  // Gives the player his data of the event while the shop still has its former size.
  guest.ask("getplayerdata");
  guest.ask("debugAddReward",
            {{"type", std::to_string(int(RewardType::Currency))}, {"amount", "500"}, {"params", "HeroTokens"}});
  json items = liveContent("Events")["HeroOfTheWeek"]["shop"][0]["items"];
  // The former size is also the index of the item appended next: with 4 items, the new one is in
  // slot 4.
  const size_t last = items.size();
  items.push_back(items[2]);
  const ChangedContent more("Events", "/HeroOfTheWeek/shop/0/items", items);
  const Form purchase{{"group", "0"}, {"slot", std::to_string(last)}, {"cost", items[2]["cost"].dump()}};
  CHECK(guest.ask("purchaseHotwShop", purchase)["id"] == 1);
  // The purchase is counted under the new slot, although the player's data began with a shorter
  // shop.
  CHECK(guest.ask("getplayerdata")["playerData"]["eventsData"]["hotw"]["p"][0][last] == 1);
}

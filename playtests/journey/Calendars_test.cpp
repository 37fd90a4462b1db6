// What certain days bring: the presents of calendars, and upgrades that cost less.
#include <doctest/doctest.h>

#include "game/flow/events/FlowEvents.h"
#include "game/progression/calendars/CalendarsManager.h"
#include "game/progression/frenzy/FrenzyManager.h"
#include "playtests/journey/HomeServices.h"
#include "servers/gameserver/Days.h"

using namespace QV;
using Meta::CalendarsManager, Meta::FrenzyManager, Meta::FrenzyUpgrade, Meta::RuningCalendar;

namespace {
// Lets days pass for calendars and frenzies, and checks what can then be claimed, bought or
// upgraded and at which price. The Days fixture skips time and downloads the player's data again,
// and the managers are asked only after that. Rules that need exact dates or discounts are tested
// with hand-made calendars and frenzies instead.
constexpr int64_t DAY = 86400;

struct Days : HomeServices {
  CalendarsManager& calendars = service<CalendarsManager>();
  FrenzyManager& frenzies = service<FrenzyManager>();
  // The download belongs to the skip: callers read the managers right afterwards and expect them
  // to know the new time.
  void pass(int64_t seconds) {
    own->skipTime(seconds);
    refresh();
  }
  // Looks the calendar up at each call, so that no reference is kept across a refresh. There is no
  // check for null: call it only while the calendar is known to run.
  const RuningCalendar& welcome() { return *calendars.GetRunningCalendar("welcome"); }
};
}  // namespace

TEST_CASE_FIXTURE(Days, "a calendar begins with the shop, and gives one present a day") {
  CHECK(calendars.GetAllActiveCalendars().empty());
  // This offer is what brings the calendar: before it, no calendar is active.
  CHECK(
      send<Server::DebugStartSpecialOfferAction>("StarterPack", "", std::vector<Server::RewardDataRaw>())->isSuccess());
  refresh();
  REQUIRE(calendars.GetBestNewCalendar() == &welcome());
  CHECK(calendars.HaveAnyRedBadge());
  calendars.SetCalendarSeen("welcome");
  CHECK_FALSE(calendars.GetBestNewCalendar());
  CHECK(calendars.HaveAnyRedBadge());  // as a present is waiting

  const int gold = has(Server::Currency::Gold);
  CHECK(await(calendars.PurchaseCalendar("welcome", 0)));
  CHECK(has(Server::Currency::Gold) == gold + welcome().tiers[0].rewards[0].amount);
  CHECK(welcome().claimed == 1);
  CHECK_FALSE(calendars.HaveAnyRedBadge());
  // Tier 0 is taken already, tier 1 is not due before tomorrow, and 7 lies past the last tier,
  // which is 6.
  for (int tier : {0, 1, 7}) CHECK_FALSE(await(calendars.PurchaseCalendar("welcome", tier)));
  refresh();
  // The count comes from a new download here, so the refused claims have left no trace on the
  // server either.
  CHECK(welcome().claimed == 1);
  CHECK(calendars.ScheduleNotifications(true).size() == 1);

  // Tier 0 was claimed above, so this takes tiers 1 to 6, each after one more day.
  for (int day = 1; day < 7; day++) {
    pass(DAY);
    REQUIRE(calendars.CanClaimForFree(welcome()));
    CHECK(await(calendars.PurchaseCalendar("welcome", day)));
  }
  // A calendar whose presents are all taken can still be looked up by its id, though it no longer
  // counts as active; welcome() relies on that here.
  CHECK(player->data.IsRewardOwned(welcome().tiers.back().rewards.front()));
  CHECK(calendars.GetAllActiveCalendars().empty());
}

TEST_CASE_FIXTURE(Days,
                  "a calendar shows the hero whom it brings, and to whoever has him the money that comes instead") {
  CHECK(
      send<Server::DebugStartSpecialOfferAction>("StarterPack", "", std::vector<Server::RewardDataRaw>())->isSuccess());
  refresh();
  CHECK(calendars.running().front().prize->param == "Jenn");
  give(Server::RewardType::HeroSkin, 0, "Jenn");
  // The prize is worked out again after the download, now with Jenn among the player's heroes.
  refresh();
  CHECK(calendars.running().front().prize->type == Server::RewardType::Currency);
}

TEST_CASE_FIXTURE(Days, "a calendar that only has a hero for sale is over for whoever has him") {
  CHECK(
      send<Server::DebugStartSpecialOfferAction>("StarterPack", "", std::vector<Server::RewardDataRaw>())->isSuccess());
  // The skip below is the turn's end + 60 - now, which lands one minute into the next turn: if the
  // turn ends in 1000 seconds, 1060 are skipped.
  const auto now = int64_t(player->serverTime.currentTimeStamp());
  // Goes to the beginning of a week: in its last days, the next hero's calendar would come, too.
  pass(eventTurn("HeroOfTheWeek", now).end + 60 - now);
  give(Server::RewardType::ModeSlot, 1, "GroupEvents");
  refresh();
  // Finds the calendar whose last tier costs something, or null if there is none. The return type
  // is spelled out because a pointer and nullptr would not be deduced as one type.
  auto withPrice = [this]() -> const RuningCalendar* {
    for (const RuningCalendar* one : calendars.GetAllActiveCalendars())
      if (!one->tiers.back().cost.isFree()) return one;
    return nullptr;
  };
  REQUIRE(withPrice());
  const std::string id = withPrice()->calendarId;
  // Takes each tier but the last, which is for sale. The first is due at once, the others after a
  // day each: with 7 tiers, this claims 0 to 5 and skips five days.
  for (int day = 0; day < int(withPrice()->tiers.size()) - 1; day++) {
    if (day) pass(DAY);
    REQUIRE(await(calendars.PurchaseCalendar(id, day)));
  }
  calendars.SetCalendarSeen(id);  // he looks at the calendar before its hero is for sale
  pass(DAY);
  REQUIRE(withPrice());
  CHECK(calendars.CanBuyAnything(*withPrice()));
  // Expects the card to be there: the result of the search is read without a check, so call this
  // only while the calendar is shown.
  const auto isNew = [&] {  // whether its card in the shop, and so the shop's button, calls for attention
    const auto cards = calendars.running();
    return std::ranges::find(cards, "-calendar:" + id, &LiveEventCard::id)->isNew;
  };
  // Having been seen once is not enough: the calendar counts as new again when its hero goes on
  // sale.
  CHECK(isNew());
  calendars.SetCalendarSeen(id);
  CHECK_FALSE(isNew());
  // A copy, so that it doesn't depend on the calendar, which is gone after the refresh.
  const Server::RewardDataRaw hero = withPrice()->tiers.back().rewards.front();
  give(hero.type, hero.amount, hero.param.c_str());
  refresh();
  CHECK_FALSE(withPrice());
}

TEST_CASE("the best calendar is offered, and until its first present the offer's end counts") {
  auto worth = [](int value, int64_t end) {
    RuningCalendar calendar{.tiers = {{.ui = {.value = value}}}, .expireOffer = end, .activeExpire = 900};
    return calendar;
  };
  // The value decides first: 300 wins although it ends later. Between equal values the earlier end
  // wins, 10 before 50. EARLY_UNLOCK goes before both rules and beats even 300.
  CHECK(worth(300, 50).IsBetter(worth(200, 10)));
  CHECK(worth(200, 10).IsBetter(worth(200, 50)));
  CHECK(worth(RuningCalendar::EARLY_UNLOCK, 50).IsBetter(worth(300, 10)));
  CHECK_FALSE(worth(300, 10).IsBetter(worth(RuningCalendar::EARLY_UNLOCK, 50)));

  // The time 200 lies between the offer's end, 100, and the calendar's own end, 900. With nothing
  // claimed, 100 counts and the calendar is expired; after the first present, 900 counts and it is
  // not.
  RuningCalendar calendar = worth(0, 100);
  CHECK(calendar.IsExpired(200));
  calendar.claimed = 1;
  CHECK_FALSE(calendar.IsExpired(200));
  CHECK_FALSE(calendar.IsActive(200));  // he has taken all its presents
  // With -1 there is no end: 10000 is past both dates, and still the calendar is not expired.
  calendar.activeExpire = -1;
  CHECK_FALSE(calendar.IsExpired(10000));
}

TEST_CASE_FIXTURE(Days, "in a frenzy, a hero's upgrades cost less, and the server takes that price") {
  auto& hero = *service<Meta::LegendsManager>().GetPlayerLegend("Sarah");
  CHECK_FALSE(frenzies.GetBestUpgradeFrenzy(&hero));
  int started = 0;
  bus().GetEvent<Events::FrenzyChangedEvent>().Subscribe(&*player, [&](auto& change) { started += change.anyStarted; });
  give(Server::RewardType::ModeSlot, 1, "GroupEvents");
  refresh();
  const FrenzyUpgrade* first = frenzies.GetFrenzy("ftue_frenzy");
  REQUIRE(first);
  CHECK(first->endTime > int64_t(player->serverTime.currentTimeStamp()) + DAY);
  // The loop below ends only because SetFrenzyShown takes a frenzy out of what GetUnseenFrenzy
  // returns.
  CHECK(frenzies.GetUnseenFrenzy());
  while (const FrenzyUpgrade* unseen = frenzies.GetUnseenFrenzy()) frenzies.SetFrenzyShown(*unseen);
  // That a frenzy was shown must outlast a download, or the player would be told of it again.
  refresh();
  CHECK_FALSE(frenzies.GetUnseenFrenzy());

  give(Server::RewardType::Currency, 5000, "Bucks");
  refresh();
  CHECK(hero.UnlockHeroPathNode({1, 0, 0}));  // the very first node is a gift
  const Meta::NodePlace next = hero.nextHeroPathNode().value();
  // Holds both prices, the one without the frenzy in before and the one to pay in cost.
  const Meta::NodePrice price = hero.priceOf(next);
  CHECK(price.cost.amount < price.before.amount);
  CHECK(hero.UnlockHeroPathNode(next));
  // The wallet as text compares all that it lists at once. If the server had charged the full
  // price, the download would bring a smaller sum than the client has.
  const auto left = player->data.wallet.GetAnalyticsJson();
  refresh();
  CHECK(player->data.wallet.GetAnalyticsJson() == left);
  CHECK(hero.IsHeroPathNodeUnlocked(next));

  pass(8 * DAY);
  CHECK_FALSE(frenzies.GetFrenzy("ftue_frenzy"));
}

TEST_CASE_FIXTURE(Days, "of several frenzies the highest discount counts, for those heroes whom it is for") {
  give(Server::RewardType::ModeSlot, 1, "GroupEvents");
  refresh();
  const auto end = int64_t(player->serverTime.currentTimeStamp()) + DAY;
  const auto frenzy = [&](int discount, std::string limit, int64_t later = 0) {
    return FrenzyUpgrade{.type = 0, .endTime = end + later, .discount = discount, .limitCode = std::move(limit)};
  };
  FrenzyUpgrade other = frenzy(90, "");
  other.type = 1;
  // For upgrades, a and b tie at 20, and b wins as it ends 10 seconds later. The 30 of c is for
  // common heroes only, d names a hero whom nobody has, e ended a day ago (DAY - 2 * DAY), and f,
  // with the highest discount, is of another type.
  frenzies.Load({.allFrenzies = {{"a", frenzy(20, "")},
                                 {"b", frenzy(20, "", 10)},
                                 {"c", frenzy(30, "r-common")},
                                 {"d", frenzy(40, "c-Nobody")},
                                 {"e", frenzy(50, "", -2 * DAY)},
                                 {"f", other}}});
  auto& heroes = service<Meta::LegendsManager>();
  for (const Meta::PlayerLegend* hero : heroes.availableLegends)
    CHECK(frenzies.GetBestUpgradeFrenzy(hero)->key == (hero->rarity() == Meta::Rarity::Common ? "c" : "b"));
}

TEST_CASE_FIXTURE(Days, "each frenzy that begins while the player stays at home is asked for") {
  int downloads = 0;
  bus().GetEvent<Events::PlayerDataGetDone>().Subscribe(&*player, [&](auto&) { downloads++; });
  // The manager asks for new frenzies while the player is in the menu, so the test has to enter it
  // first.
  publish(Events::GameFlowEnterMenu{});
  // The second frenzy begins later than the first, 10 seconds ago instead of 20, so it is a new
  // one and must be asked for as well.
  for (int64_t secondsAgo : {20, 10}) {
    // Lets downloads under way finish first, or one of them could be taken for the answer to this
    // frenzy.
    settle();
    const int before = downloads;
    frenzies.Load(
        {.next = Meta::FrenzyDataRaw::NextFrenzy{0, int64_t(player->serverTime.currentTimeStamp()) - secondsAgo}});
    CHECK(waitFor([&] { return downloads > before; }));
  }
  settle();
  const int all = downloads;
  // Without a next frenzy there is nothing to ask for, so the count has to stay as it is.
  frenzies.Load({});
  wait(6);
  CHECK(downloads == all);
}

// Ranks and calendars, as the player sees and presses them.
#include <doctest/doctest.h>

#include "engine/core/Template.h"
#include "game/assignments/AssignmentManager.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/OpenProgressWindows.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/gui/progress/ranks/LeaderboardRecords.h"
#include "game/gui/tasks/TaskRecordGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/SeasonPassManager.h"
#include "game/progression/TrophyManager.h"
#include "game/progression/TrophyRoadManager.h"
#include "game/progression/calendars/CalendarsManager.h"
#include "game/requests/DebugRequests.h"
#include "playtests/windows/HomeRun.h"

using namespace QV;

namespace {
// Takes a new player past the choice of his first hero and on to the open MainScreen, from which
// each test below starts. A REQUIRE that fails in the constructor ends the test before its body
// runs.
struct AtHome : HomeRun {
  AtHome() {
    auto& heroes = service<Meta::LegendsManager>();
    CHECK(await(heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"))));
    menu->open("MainScreen");
    REQUIRE(waitToSee("MainScreen"));
    run.wait(1);  // until the screen has opened: before that, no other screen can open
  }
  // Gives an empty text when no active object is at the path, so that a comparison with an
  // expected text fails there instead of crashing. An object that is found must carry a Label,
  // since the result of get is used without a look.
  std::string textOf(const char* path) {
    const engine::Object* object = engine->scenes.find("Windows")->find(path, engine::Search::ActiveOnly);
    return object ? object->get<engine::Label>()->text() : "";
  }
};
}  // namespace

TEST_CASE_FIXTURE(AtHome, "the player sees himself among those of his rank, and can look at each of them") {
  // The trophies are added on the server, so the refresh has to follow before the leaderboard
  // opens. Score is compared with exactly 100, which holds only if the player had none before.
  CHECK(send<Server::DebugAddTrophiesAction>(100, "Sarah")->isSuccess());
  await(player->RefreshPlayerDayaAsync());
  publish(Events::OpenLeaderboards{});
  REQUIRE(waitToSee("PlayerLeaderboardsScreen/View/Rows/Player"));
  CHECK(textOf("PlayerLeaderboardsScreen/Own/Name") == player->data.playerName());
  CHECK(textOf("PlayerLeaderboardsScreen/Own/Score") == "100");
  // The record is made from its template under the menu's object instead of being looked for in
  // the screen. The test therefore has to destroy it itself, or it would stay in the menu.
  engine::Object& line = *engine::Template::create("board-change", &menu->object(), &menu->container());
  line.get<Gui::LeaderboardInfoRecordGui>()->show(true);
  CHECK(line.find("Text")->get<engine::Label>()->text().starts_with("To Champion in "));
  line.destroy();
  CHECK(run.tap("PlayerLeaderboardsScreen/View/Rows/Player"));
  CHECK(waitToSee("PlayerProfileDialog"));
}

TEST_CASE_FIXTURE(AtHome, "the season's rewards are those of the rank that was chosen last, however quickly") {
  menu->open("SeasonRankingRewardDialog");
  REQUIRE(waitToSee("SeasonRankingRewardDialog/Board/Section"));
  run.wait(1);
  // Presses the button of the group at this index, counted from 0, and returns the title that
  // stands on the board after the given time. A full second lets the change come to rest; a
  // shorter pause leaves it under way.
  const auto choose = [&](size_t rank, double seconds) {
    seen("SeasonRankingRewardDialog/Groups").children()[rank]->get<engine::Button>()->click();
    run.wait(seconds);
    return textOf("SeasonRankingRewardDialog/Board/Section/Title");
  };
  // The title of group 1 at rest is what the loop compares with. The REQUIRE makes sure that group
  // 2 has another title, as otherwise the loop couldn't tell old rewards from new ones.
  const std::string first = choose(1, 1);
  REQUIRE(choose(2, 1) != first);
  for (const double pause : {0.1, 0.2}) {  // seconds; the old rewards are still fading, or the new ones are appearing
    CAPTURE(pause);
    // Each round begins with group 2 at rest, turns to 3, and after 0.1 or 0.2 seconds to 1, in
    // the middle of the change. What 3 would have shown must not arrive late and replace the
    // rewards of 1.
    choose(2, 1);
    choose(3, pause);
    CHECK(choose(1, 1) == first);
    // An interrupted fade must still end with the board fully opaque, not somewhere on the way.
    CHECK(seen("SeasonRankingRewardDialog/Board").get<engine::Group>()->alpha() == 1);
  }
}

TEST_CASE_FIXTURE(AtHome, "whoever has lost trophies isn't offered again what he has claimed on the road") {
  // The trophy road's rewards: gold at 10 trophies, new modes at 20, a crate at 35, clans at 50.
  CHECK(send<Server::DebugAddTrophiesAction>(15, "Sarah")->isSuccess());
  refresh();
  publish(Events::OpenTrophyRoad{});
  REQUIRE(waitToSee("TrophyRoadScreen/Next"));
  // With 15 trophies the gold at 10 is reached and the modes at 20 are the nearest that is still
  // to come.
  CHECK(textOf("TrophyRoadScreen/NextName") == "New modes");

  // Index 0 is the gold at 10. The slot granted next makes him someone who already has the new
  // modes while he holds only 15 trophies, as after a loss, so the step at 20 must no longer be a
  // goal.
  CHECK(await(service<Meta::TrophyRoadManager>().ClaimReward(0)));
  grant(Server::RewardType::ModeSlot, 1, "Group1");
  refresh();
  player->data.battleAnalytics().gameModsData["Deathmatch"].played = 100;  // so many that the menu shows the road
  menu->open("MainScreen");
  REQUIRE(waitToSee("RankAndTrophyRewardWidget/Next/Bar"));
  // The widget and the screen look for different things. The widget counts towards the next reward
  // of any kind, the crate at 35, while NextName on the screen passes over the crate and names the
  // clans at 50.
  CHECK(textOf("RankAndTrophyRewardWidget/Goal") == "15 / 35");
  CHECK(isSeen("RankAndTrophyRewardWidget/Reward"));
  publish(Events::OpenTrophyRoad{});
  REQUIRE(waitToSee("TrophyRoadScreen/Next"));
  CHECK(textOf("TrophyRoadScreen/NextName") == "Clans");
}

TEST_CASE_FIXTURE(AtHome, "a calendar's day is claimed once, and the next one tells when it comes") {
  const std::vector<Server::RewardDataRaw> NONE;
  CHECK(send<Server::DebugStartSpecialOfferAction>("StarterPack", "", NONE)->isSuccess());
  await(player->RefreshPlayerDayaAsync());
  publish(Events::OpenCalendar{"welcome"});
  REQUIRE(waitToSee("CalendarDialog/Days/Day/Claimable"));
  CHECK(run.tap("CalendarDialog/Days/Day/Claimable"));
  REQUIRE(waitToSee("RewardDialog"));
  CHECK_FALSE(isSeen("RewardDialog/Thing/Crate"));  // the day brings gold
  CHECK(service<Meta::CalendarsManager>().GetRunningCalendar("welcome")->claimed == 1);
  // The first day has been taken and the second isn't due yet, so there is nothing to claim and
  // the dialog shows when the next day opens.
  CHECK_FALSE(isSeen("CalendarDialog/Days/Day/Claimable"));
  CHECK(isSeen("CalendarDialog/Days/Day/Opens"));
}

TEST_CASE_FIXTURE(AtHome, "a calendar's day that has a price is bought by it alone") {
  const std::vector<Server::RewardDataRaw> NONE;
  CHECK(send<Server::DebugStartSpecialOfferAction>("StarterPack", "", NONE)->isSuccess());
  await(player->RefreshPlayerDayaAsync());
  // Two equal days at 30 Gold are put into the manager directly. The test therefore looks only at
  // whether the claim is sent, and not at what the server makes of it.
  Meta::CalendarTier day{.cost = {Server::Currency::Gold, 30}, .rewards = {{Server::RewardType::XpDoubler, 3}}};
  auto& calendars = service<Meta::CalendarsManager>();
  calendars.Load({.calendars = {{"sale", {.current = Meta::RuningCalendar{.tiers = {day, day}}}}}});
  publish(Events::OpenCalendar{"sale"});
  REQUIRE(waitToSee("CalendarDialog/Days/Day/Price"));
  CHECK_FALSE(isSeen("CalendarDialog/Days/Day/Claimable"));
  int asked = 0;
  // The hook for faults is given the id of a request, so it can serve as a counter: the comparison
  // adds 1 for a claim and 0 for anything else. It returns a default Fault, because nothing is to
  // be disturbed here.
  own->setFaults([&asked](const std::string& id) {
    asked += id == "claimcalendar";
    return Fault{};
  });
  CHECK(run.tap("CalendarDialog/Days/Day/Price"));
  // Each round lets another 0.1 seconds pass before it looks, since the request needn't go out in
  // the same moment as the tap.
  CHECK(waitFor([&] {
    run.wait(0.1);
    return asked == 1;
  }));
}

TEST_CASE_FIXTURE(AtHome, "a calendar's day says what it is worth, if that is known") {
  CHECK(
      send<Server::DebugStartSpecialOfferAction>("StarterPack", "", std::vector<Server::RewardDataRaw>())->isSuccess());
  await(player->RefreshPlayerDayaAsync());
  // The second calendar is copied before its value is set, so the two differ in ui.value alone:
  // 300 in one, the default in the other.
  Meta::RuningCalendar plain{.tiers = {{.rewards = {{Server::RewardType::XpDoubler, 3}}}}}, better = plain;
  better.tiers[0].ui.value = 300;
  service<Meta::CalendarsManager>().Load({.calendars = {{"a", {.current = plain}}, {"b", {.current = better}}}});
  // The calendar with a value comes first on purpose: if the dialog kept the Value of an earlier
  // calendar, it would show in the plain one that is opened after it.
  publish(Events::OpenCalendar{"b"});
  REQUIRE(waitToSee("CalendarDialog/Days/Day/Value"));
  run.wait(1);  // until the dialog has opened
  run.key(engine::Key::Back);
  // The first dialog has to be gone before the second is asked for, or the checks below could be
  // met by the old one.
  REQUIRE(waitToSee("CalendarDialog/Days/Day/Value", false));
  publish(Events::OpenCalendar{"a"});
  CHECK(waitToSee("CalendarDialog/Days/Day"));
  CHECK_FALSE(isSeen("CalendarDialog/Days/Day/Value"));
}

TEST_CASE_FIXTURE(AtHome, "a season's rewards go with their dialog, though the server's answer was lost") {
  CHECK(send<Server::DebugAddTrophiesAction>(100, "Sarah")->isSuccess());
  // After 28 days the season in which the trophies were won is over, and the refresh brings what
  // there is to claim for it.
  skipTime(28 * 86400);
  await(player->RefreshPlayerDayaAsync());
  // Only the answer to claimRank is cut off; all other requests go through as usual. The dialog
  // must close all the same, and not wait for an answer that never comes.
  own->setFaults([](const std::string& id) { return Fault{id == "claimRank" ? Fault::CutAfter : Fault::None}; });
  container().get<Corvane::Core::EventAggregator>().GetEvent<Corvane::Core::ServerError>().Subscribe(
      &*player, [](const auto& error) { error.Cancel(); });
  CHECK(await(service<Meta::TrophyManager>().Show()));
  REQUIRE(waitToSee("ClaimRewardsDialog/Claim"));
  CHECK(run.tap("ClaimRewardsDialog/Claim"));
  CHECK(waitToSee("ClaimRewardsDialog", false));
}

TEST_CASE_FIXTURE(AtHome, "whoever has the whole pass finds its tiers") {
  // So much experience fills the whole pass at once. The track then has no next tier to turn to,
  // and must still show tiers that wait to be claimed.
  CHECK(send<Server::DebugAddRewardServerAction>(Server::RewardType::SeasonPassExperience, 200000, "")->isSuccess());
  await(player->RefreshPlayerDayaAsync());
  publish(Events::OpenSeasonPass{});
  CHECK(waitToSee("SeasonPassScreen/Page/View/Track/Tier/ForAll/Claimable"));
}

TEST_CASE_FIXTURE(AtHome,
                  "whoever has the pass sees a lock on what its larger form brings, and a press there sells it") {
  constexpr const char* TIER = "SeasonPassScreen/Page/View/Track/Tier";
  auto& pass = service<Meta::SeasonPassManager>();
  // The same tier is looked at without the pass and with it. Without it PassLock is seen and
  // PlusLock isn't; with it, the other way round. A press on OfPlus leads to the offer in both
  // cases.
  for (const auto state : {Meta::LegendaryPassState::NotPurchased, Meta::LegendaryPassState::Purchased}) {
    const bool isOwned = state == Meta::LegendaryPassState::Purchased;
    CAPTURE(isOwned);
    pass.Load({.legendaryPassState = state, .currentTier = 4});  // the fifth tier has all three rewards
    publish(Events::OpenSeasonPass{});
    REQUIRE(waitToSee(TIER));
    // The second argument is the state that is waited for, so one line covers both rounds: the
    // lock appears for an owner, and is absent for anybody else.
    CHECK(waitToSee(std::string(TIER) + "/OfPlus/PlusLock", isOwned));
    CHECK(isSeen(std::string(TIER) + "/PassLock") != isOwned);
    seen(std::string(TIER) + "/OfPlus").get<engine::Button>()->click();
    CHECK(waitToSee("PassOfferDialog"));
    // The offer is closed and the screen left, so that the next round opens the pass anew with the
    // state loaded then. The waits let each change finish, since no other screen can open during
    // one.
    run.key(engine::Key::Back);
    run.wait(1);
    menu->open("MainScreen");
    run.wait(1);
  }
  pass.Load({.legendaryPassState = Meta::LegendaryPassState::Purchased, .currentTier = 5});
  publish(Events::OpenSeasonPass{});
  REQUIRE(waitToSee(std::string(TIER) + "/OfPlus"));
  run.wait(3);
  // The pass's claimable reward covers OfPlus except for an edge, so PlusLock is hidden.
  CHECK_FALSE(isSeen(std::string(TIER) + "/OfPlus/PlusLock"));
  // The claimable reward lies over most of OfPlus, so the click goes to the button itself and not
  // through a tap on the screen.
  seen(std::string(TIER) + "/OfPlus").get<engine::Button>()->click();
  CHECK(waitToSee("PassOfferDialog"));
}

TEST_CASE_FIXTURE(AtHome, "the number of the pass's tier swells as a task brings the next one") {
  menu->open("TasksScreen");
  REQUIRE(waitToSee("TasksScreen/Pass/Level"));
  run.wait(1);
  // The reference is kept through the whole loop, so the number has to stay the same object while
  // the tier changes.
  const engine::Object& level = seen("TasksScreen/Pass/Level");
  auto& pass = service<Meta::SeasonPassManager>();
  // The pass gets what its next tier requires, so that tier is reached while the screen is open.
  pass.AddXp(pass.nextTierRequiredXp());
  float largest = 1;
  // The swelling is over soon, so its peak has to be caught on the way: 100 steps of 0.02 seconds
  // follow the scale for 2 seconds, and the largest value is kept.
  for (int i = 0; i < 100; i++) {
    run.wait(0.02);
    largest = std::max(largest, level.localScale().x);
  }
  CHECK(largest > 1.3f);
  // The comparison is exact, so the animation has to end by setting the scale to 1, not just close
  // to it.
  CHECK(level.localScale().x == 1);
}

TEST_CASE_FIXTURE(AtHome, "a tier of the pass is sold by a second press, but not by a double tap") {
  grant(Server::RewardType::Currency, 5000, "Gold");
  refresh();
  publish(Events::OpenSeasonPass{});
  constexpr const char* PRICE = "SeasonPassScreen/Page/View/Track/BuyTier";
  REQUIRE(waitToSee(PRICE));
  run.wait(1);
  const auto& pass = service<Meta::SeasonPassManager>();
  // A second press 0.15 seconds after the first is a double tap and sells nothing. After 0.8
  // seconds it sells, unless a tap elsewhere came between the two. In the last case both presses
  // are held for 0.6 seconds, which must count like short ones.
  const struct {
    double pause, press;  // seconds
    bool isElsewhere, isSold;
  } CASES[] = {{0.15, 0, false, false}, {0.8, 0, true, false}, {0.8, 0, false, true}, {0.8, 0.6, false, true}};
  for (const auto& [pause, press, isElsewhere, isSold] : CASES) {
    CAPTURE(pause);
    CAPTURE(press);
    CAPTURE(isElsewhere);
    const int tier = pass.currentTier();
    // The place is worked out anew for each case, because a bought tier moves the button. Corners
    // 0 and 2 lie opposite each other, so half their sum is the middle.
    const auto corners = seen(PRICE).rect()->worldCorners();
    const engine::Vector2 at = ((corners[0] + corners[2]) / 2).xy();
    // A drag that ends where it began is a press, held for the given time.
    run.drag(at, at, press);
    run.wait(pause);
    if (isElsewhere) CHECK(run.tap("SeasonPassScreen/SeasonName"));
    run.drag(at, at, press);
    untilReplied();
    run.wait(1);
    // The bool counts as 1 or 0, so a case that sells must bring exactly one tier, and the others
    // none. The answer of the server has been waited for above, so a sale can't come in unnoticed
    // afterwards.
    CHECK(pass.currentTier() == tier + isSold);
    CHECK(run.tap("SeasonPassScreen/SeasonName"));  // a tap outside BuyTier resets it for the next case
    run.wait(1);
  }
}

TEST_CASE_FIXTURE(AtHome, "the track of the pass goes along with bought tiers, but stays where it is at a claim") {
  grant(Server::RewardType::Currency, 5000, "Gold");
  refresh();
  auto& pass = service<Meta::SeasonPassManager>();
  publish(Events::OpenSeasonPass{});
  constexpr const char *TRACK = "SeasonPassScreen/Page/View/Track", *PRICE = "SeasonPassScreen/Page/View/Track/BuyTier";
  REQUIRE(waitToSee(PRICE));
  // Asks for the position of BuyTier alone, so the button counts as in view even if part of it
  // sticks out. Both places are looked up at each call, since the track moves.
  const auto isInView = [&] {
    const engine::Vector3 at = seen(PRICE).position();
    return seen("SeasonPassScreen/Page/View").rect()->contains(at.xy());
  };
  // Six tiers in a row carry BuyTier so far along that it would leave the view if the track stood
  // still. Each purchase is answered and settled before the next one begins.
  for (int i = 0; i < 6; i++) {
    CHECK(pass.BuyNextTier());
    untilReplied();
    run.wait(1);
    CHECK(isInView());
  }
  // Taken only after the last purchase has settled. The comparison below is exact, as a claim
  // mustn't move the track at all.
  const float before = seen(TRACK).position().y;
  CHECK(await(pass.ClaimReward(1, Server::PassType::simple)));
  run.wait(1);
  CHECK(seen(TRACK).position().y == before);
}

TEST_CASE_FIXTURE(AtHome, "whoever buys the pass among his tasks finds those of the pass open") {
  menu->open("TasksScreen");
  REQUIRE(waitToSee("TasksScreen/View/Tasks/OfPass/Pass"));
  auto& pass = service<Meta::SeasonPassManager>();
  // The pass changes while the screen is already open, so the screen itself has to notice: the
  // button for the pass goes, and tasks are seen.
  pass.Load({.legendaryPassState = Meta::LegendaryPassState::Purchased});
  pass.AddXp(1);
  CHECK(waitToSee("TasksScreen/View/Tasks/OfPass/Pass", false));
  CHECK(isSeen("TasksScreen/View/Tasks/Task"));
}

TEST_CASE_FIXTURE(AtHome, "whoever has done a task can claim it as soon as he opens them") {
  // This is a reference, so the checks at the end read the list as it is after the claim, not as
  // it was at the start.
  const auto& daily = service<Meta::AssignmentManager>().dailyAssignments;
  // The progress is set to the task's own target, which makes it just complete whatever the tables
  // ask for.
  CHECK(send<Server::DebugSetAssignmentProgressServerAction>("D", "0", int(daily.assignments[0]->target))->isSuccess());
  refresh();
  menu->open("TasksScreen");
  constexpr const char* CLAIM = "TasksScreen/View/Tasks/Task/Claim";
  REQUIRE(waitToSee(CLAIM));
  run.wait(0.5);
  CHECK(textOf("TasksScreen/View/Tasks/Task/Text") == daily.assignments[0]->GetFormatedText());
  CHECK(run.tap(CLAIM));
  CHECK(waitToSee(CLAIM, false));
  // A claimed task leaves an empty entry in its place, so index 0 can still be looked at.
  CHECK(daily.assignments[0]->isEmpty());
}

TEST_CASE_FIXTURE(AtHome,
                  "whoever has watched a video for another task can't pay for one more while the server thinks") {
  auto& tasks = service<Meta::AssignmentManager>();
  // The first task is looked up at each call, because a skip puts another in its place.
  const auto first = [&] { return tasks.dailyAssignments.assignments[0]; };
  grant(Server::RewardType::Currency, 100, "Gold");
  refresh();
  REQUIRE(await(tasks.SkipAssignmentAsync(first(), false)));  // one skip a day is free
  // Read after the free skip has been used up. From here on another task costs Gold or a video,
  // and this is the amount he must still have at the end.
  const int gold = player->data.wallet.Get(Server::Currency::Gold);
  publish(Gui::OpenSkipTask{first()});
  REQUIRE(waitToSee("SkipTaskDialog/Watch"));
  run.wait(0.5);
  // Every answer is delayed from now on, so the skip earned by the video is still under way when
  // Buy is tapped.
  own->setFaults([](const std::string&) { return Fault{.delay = 1500}; });
  REQUIRE(run.tap("SkipTaskDialog/Watch"));
  REQUIRE(waitToSee("AdDialog"));
  REQUIRE(waitToSee("AdDialog", false));
  run.wait(0.2);
  // Whether the tap finds its button isn't checked, since the dialog may refuse it in any way it
  // likes. What counts is the Gold once all answers are in.
  run.tap("SkipTaskDialog/Buy");
  CHECK(waitToSee("SkipTaskDialog", false));
  untilReplied();
  CHECK(player->data.wallet.Get(Server::Currency::Gold) == gold);
}

TEST_CASE_FIXTURE(AtHome, "whoever pays for another task just after midnight gets the new day's, and keeps his gold") {
  auto& tasks = service<Meta::AssignmentManager>();
  const auto first = [&] { return tasks.dailyAssignments.assignments[0]; };
  grant(Server::RewardType::Currency, 100, "Gold");
  refresh();
  REQUIRE(await(tasks.SkipAssignmentAsync(first(), false)));  // one skip a day is free
  const int gold = player->data.wallet.Get(Server::Currency::Gold);
  publish(Gui::OpenSkipTask{first()});
  REQUIRE(waitToSee("SkipTaskDialog/Buy"));
  run.wait(0.5);
  // The day changes while the dialog is open: the client's clock is loaded by hand, one day ahead,
  // and the test asks for no refresh. The dialog was therefore opened for yesterday's task, at
  // yesterday's price.
  skipTime(Server::ServerTime::DAY);
  player->serverTime.Load(
      {.timestamp = int64_t(player->serverTime.currentTimeStamp()) + Server::ServerTime::DAY, .utcOffset = 0});
  REQUIRE(run.tap("SkipTaskDialog/Buy"));
  CHECK(waitToSee("SkipTaskDialog", false));
  // The new day brings a free skip again, so the cost is 0 and the press on Buy mustn't have taken
  // any Gold.
  CHECK(tasks.dailyAssignments.skipCost() == 0);
  CHECK(player->data.wallet.Get(Server::Currency::Gold) == gold);
}

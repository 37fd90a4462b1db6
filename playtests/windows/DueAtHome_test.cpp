// Windows that open by themselves on the main screen.
#include <doctest/doctest.h>

#include "engine/interface/Pointer.h"
#include "framework/store/IAPModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/IMenuTutorials.h"
#include "game/flow/events/ShopEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/DueAtHome.h"
#include "game/progression/TrophyManager.h"
#include "game/requests/DebugRequests.h"
#include "game/shop/offers/OffersManager.h"
#include "game/shop/popups/OfferPopUpManager.h"
#include "game/social/FriendsManager.h"
#include "playtests/windows/HomeRun.h"

using namespace Corvane::Core;
using namespace QV;

namespace {
// A due window without a real dialog. It counts as due while times is above 0, and each Show()
// appends the number of its place to a string that all features of a test share. The string
// therefore reads as the order in which DueAtHome called them: "0 3 " means place 0, then place 3.
// The string is held by pointer and must outlive the feature.
struct Feature : engine::Referable, IDueAtHome {
  Feature(DueOrder place, std::string& shown) : place(place), shown(&shown) {}
  DueOrder order() const override { return place; }
  bool isDue() const override { return times > 0; }
  engine::Task<bool> Show() override {
    *shown += std::to_string(int(place)) + " ";
    // This runs before the count goes down. If opens throws, times keeps its value and the feature
    // stays due, which the offer test uses with its fails flag.
    if (opens) opens();
    // A feature that reports failure stays due, so a test can tell whether DueAtHome asks it
    // again.
    if (works) times--;
    co_return works;
  }
  DueOrder place;
  std::string* shown;
  std::function<void()> opens;
  int times = 0;
  bool works = true;
};
// Two states that DueAtHome has to tell apart: a running tutorial holds back every window, while a
// mere suggestion lets a level-up through but not a letter. isTeaching() covers both,
// tutorialInProgress() just the first.
struct Lessons : engine::Referable, IMenuTutorials {
  bool tutorialInProgress() const override { return isRunning; }
  bool isTeaching() const override { return isRunning || isSuggesting; }
  bool isRunning = false, isSuggesting = false;
};
}  // namespace

TEST_CASE_FIXTURE(HomeRun, "at home, one thing after the other opens, as soon as nobody is busy") {
  using enum DueOrder;
  std::string shown;
  // Lets two seconds pass, then returns what was shown since the last call and empties the string.
  // Each CHECK thus sees its own step alone, and the steps build on each other in order.
  const auto since = [&] {
    run.wait(2);
    return std::exchange(shown, "");
  };
  Feature offer(Offers, shown), letter(Letter, shown), lesson(Lesson, shown), rank(NewRank, shown), level(Level, shown);
  Lessons lessons;
  // A container below the menu's own. The features and the lessons are bound before DueAtHome is
  // created from it.
  engine::Container services{&menu->container()};
  for (Feature* feature : {&offer, &letter, &lesson, &rank, &level}) services.bind(*feature);
  services.bind(lessons);
  (void)services.bindNew<DueAtHome>(menu->object()).InitAsync();

  offer.times = letter.times = rank.times = 1;
  level.times = 2;
  // The new rank stays due for the rest of the test. It is tried once after the menu is entered
  // and not again until the menu is entered anew, which is why "3" is missing from the checks in
  // between.
  rank.works = false;
  CHECK(since() == "");  // the player isn't in the menu yet
  // An open dialog keeps the windows back even after the menu has been entered; the Back key below
  // sets them free.
  menu->open("SettingsDialog");
  publish(Events::GameFlowEnterMenu{});
  CHECK(since() == "");
  run.key(engine::Key::Back);
  // Level was due twice and comes twice, the rank fails once and doesn't block what follows it,
  // and the offer (8) comes last.
  CHECK(since() == "0 0 3 8 ");  // DueOrder::Letter (5) is missing: letters open on the main screen only
  lessons.isRunning = true;
  menu->open("MainScreen");
  CHECK(since() == "");
  lessons.isRunning = false;
  // The letter has been due since the start and the main screen is open now, yet it waits until
  // the suggestion is gone. The level doesn't wait for that.
  lessons.isSuggesting = true;
  level.times = 1;
  CHECK(since() == "0 ");
  lessons.isSuggesting = false;
  CHECK(since() == "5 ");
  level.times = 1;
  CHECK(since() == "0 ");

  player->StopDataCheck();    // so that the planned data come only with refresh() below
  player->PlanDataRefresh();  // the new data would close any open window, so none opens before refresh()
  level.times = 1;
  CHECK(since() == "");
  refresh();
  CHECK(since() == "0 ");

  publish(Events::PartyInvited{"Ben", "abc123"});
  level.times = 1;
  CHECK(since() == "");  // else the window would open under the finger that accepts
  // The invitation holds the level back for the two seconds of the check above. With these eight
  // and the two inside since(), it has to open within twelve seconds.
  run.wait(8);
  CHECK(since() == "0 ");

  // The lesson turns on the tutorial from inside its own Show(), as a real lesson would. DueAtHome
  // must end its waiting even though the tutorial is already running by then.
  lesson.opens = [&] { lessons.isRunning = true; };
  lesson.times = 1;
  run.wait(0.4);
  CHECK(lessons.isRunning);
  CHECK(!menu->isWaiting());  // what it leads to can be pressed at once
  CHECK(since() == "4 ");
  lessons.isRunning = false;

  publish(Events::GameFlowLeaveMenu{});
  level.times = 1;
  CHECK(since() == "");
  rank.works = true;
  publish(Events::GameFlowEnterMenu{});
  // The level became due outside the menu and was kept. The rank, which had failed before, is
  // tried again and works this time.
  CHECK(since() == "0 3 ");
}

TEST_CASE_FIXTURE(HomeRun, "whoever presses PLAY while an offer opens over it buys nothing") {
  const std::vector<Server::RewardDataRaw> usual;
  CHECK(send<Server::DebugStartSpecialOfferAction>("RankUp", "", usual)->isSuccess());
  // Without money, the checks that nothing is bought would pass for the wrong reason. The last
  // check of this test expects a purchase to succeed.
  grant(Server::RewardType::Currency, 1000, "Gold");
  refresh();
  std::string shown;
  bool fails = false;
  Feature offer(DueOrder::Offers, shown);
  // Opens the real offer dialog. With fails set it throws once the dialog is open, so DueAtHome
  // sees an error although the player sees an offer.
  offer.opens = [&] {
    publish(Events::OpenOffer{"RankUp"});
    if (fails) throw std::runtime_error("the offer fails after it has opened");
  };
  engine::Container services{&menu->container()};
  services.bind(offer);
  (void)services.bindNew<DueAtHome>(menu->object()).InitAsync();
  menu->open("MainScreen");
  run.wait(1);

  const auto open = [&] {
    // The menu is entered anew on each call, since one of the steps below leaves it.
    publish(Events::GameFlowEnterMenu{});
    offer.times = 1;
    REQUIRE(run.until("OfferDialog/Price"));
  };
  // Taps the price once and tells whether that bought the crate. firstPicture is the length of the
  // first frame after the offer appears, later the time from there to the tap. They are separate
  // because a slow first frame must not use up the time in which taps are ignored.
  const auto isBoughtAfter = [&](double firstPicture, double later) {
    open();
    engine->step(firstPicture);
    run.wait(later);
    run.tap("OfferDialog/Price");
    untilReplied();
    return run.until("RewardDialog", 1);  // it shows the crate
  };
  const auto close = [&] {
    run.wait(1);
    run.key(engine::Key::Back);
    REQUIRE(run.gone("OfferDialog"));
  };
  constexpr double A_PICTURE = 1 / 60.0, SLOW = 0.5;
  CHECK(!isBoughtAfter(A_PICTURE, 0.2));
  close();
  // The tap comes 0.5 + 0.2 = 0.7 seconds after the offer, but the player has seen it for just 0.2
  // of them.
  CHECK(!isBoughtAfter(SLOW, 0.2));
  close();
  CHECK(!isBoughtAfter(A_PICTURE, 0.7));  // he has hardly looked at it
  close();
  open();
  // Twelve taps at 0.15 seconds take 1.8 seconds. A single tap buys after 0.5 + 1.2 = 1.7 seconds
  // in the last case, so a fixed delay wouldn't be enough here: the quick taps themselves have to
  // prolong the waiting.
  for (int taps = 0; taps < 12; taps++) {  // he still taps PLAY, as quickly as before
    run.wait(0.15);
    run.tap("OfferDialog/Price");
  }
  CHECK(!run.until("RewardDialog", 1));
  close();
  open();
  run.wait(0.1);
  CHECK(menu->isWaiting());
  // Leaving the menu has to end the waiting at once, while its time is still running.
  publish(Events::GameFlowLeaveMenu{});  // his party's leader begins a battle
  CHECK(!menu->isWaiting());
  close();
  fails = true;
  // The error thrown by the offer must not leave the menu waiting for good: after 1.2 seconds the
  // tap counts as usual.
  CHECK(isBoughtAfter(SLOW, 1.2));
}

TEST_CASE_FIXTURE(HomeRun, "quick taps on a window that closes at home don't press what lay behind it") {
  std::string shown;
  Feature level(DueOrder::Level, shown);
  level.opens = [&] { menu->open("SettingsDialog"); };
  level.times = 1;
  engine::Container services{&menu->container()};
  services.bind(level);
  (void)services.bindNew<DueAtHome>(menu->object()).InitAsync();
  menu->open("MainScreen");
  publish(Events::GameFlowEnterMenu{});
  REQUIRE(run.until("SettingsDialog"));
  run.wait(1);
  // The place is read while the dialog is still there, since the taps below go to the same point
  // after it has closed.
  const engine::Vector2 place = seen("SettingsDialog/Window/Title").position().xy();
  run.tap(place);
  run.key(engine::Key::Back);
  // These taps come 0.25 and 0.5 seconds after Back and must not select anything.
  for (int taps = 0; taps < 2; taps++) {
    run.wait(0.25);
    run.tap(place);
    CHECK(!engine::Pointer::selected());
  }
  CHECK(!isSeen("SettingsDialog"));
  run.wait(0.5);
  run.tap(place);
  // A second after Back, the same point selects something. This also proves that there was
  // something to press during the two quick taps.
  CHECK(engine::Pointer::selected());
}

TEST_CASE_FIXTURE(HomeRun, "no offer opens, and none's time begins, until the store can be reached") {
  engine::Container services{&menu->container()};
  auto& store = services.bindNew<IAPModule>(menu->object());
  auto& popUps = services.bindNew<Meta::OfferPopUpManager>(menu->object());
  await(popUps.InitAsync());
  // The offer starts before the store is ready. It has to be remembered, because the event isn't
  // sent again once the store can be reached.
  publish(Events::OfferStarted("StarterPack", "StarterPack"));
  CHECK(!popUps.isDue());
  CHECK(await(store.FinishInitialization({})));
  CHECK(popUps.isDue());
}

TEST_CASE_FIXTURE(HomeRun, "levels that are gained at home are rewarded there, and a new rank waits for them") {
  auto& heroes = service<Meta::LegendsManager>();
  CHECK(await(heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"))));
  menu->open("MainScreen");
  run.wait(1);
  publish(Events::GameFlowEnterMenu{});
  run.wait(1);
  // Nothing else is due at home, so whatever opens below comes from the new levels or the new
  // rank.
  CHECK(container().get<GUIModule>().visibleDialogs.empty());

  // The server and the local data get the same 400 points. The local call lets the levels rise
  // without a refresh.
  CHECK(send<Server::DebugSetLevelExperienceServerAction>(1, 400)->isSuccess());
  player->data.AddXp(400);
  service<Meta::TrophyManager>().Load({.rank = 4, .showRankUp = true});
  // This name hides the fixture's seen() for the rest of the test, so the lambda below looks up
  // the label through menu->object().
  std::vector<std::string> seen;
  // Whether the new rank's dialog is open. Until it is, each call notes the level shown and presses Back to go on.
  const auto isRankTold = [&] {
    run.wait(0.4);
    // A new dialog may lie over one that is just closing.
    if (container().get<GUIModule>().visibleDialogs.size() > 1) run.wait(0.4);
    CHECK(container().get<GUIModule>().visibleDialogs.size() <= 1);
    if (isSeen("NewRankReachedDialog")) return true;
    if (isSeen("PlayerLevelUpDialog")) {
      const std::string level = menu->object().find("PlayerLevelUpDialog/Page/Title")->get<engine::Label>()->text();
      // The same dialog may be met by two calls in a row, so a level equal to the last one isn't
      // noted twice.
      if (seen.empty() || seen.back() != level) seen.push_back(level);
    }
    if (!container().get<GUIModule>().visibleDialogs.empty()) run.key(engine::Key::Back);
    return false;
  };
  CHECK(waitFor(isRankTold, 600));
  // 400 points lead from level 1 to level 3. Each level gets its own dialog, in rising order, and
  // both come before the rank, as the notes stop when that dialog is seen.
  CHECK(seen == std::vector<std::string>{"Level 2!", "Level 3!"});
  run.key(engine::Key::Back);
  run.wait(2);
  CHECK(container().get<GUIModule>().visibleDialogs.empty());
}

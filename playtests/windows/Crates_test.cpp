// Crates and free rewards as a player has them, also while the server refuses, is slow or says nothing.
#include <doctest/doctest.h>

#include "engine/core/Template.h"
#include "game/crates/CratesManager.h"
#include "game/crates/FreeRewardManager.h"
#include "game/gui/crates/OpenCrateDialog.h"
#include "game/gui/widgets/RewardLook.h"
#include "game/gui/widgets/RewardStrips.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/MasteryManager.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/progression/TrophyManager.h"
#include "game/progression/TrophyRoadManager.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/DebugRequests.h"
#include "game/requests/PurchaseRequests.h"
#include "game/shop/ShopManager.h"
#include "game/shop/vip/VipManager.h"
#include "playtests/windows/HomeRun.h"

using namespace Corvane::Core;
using namespace QV;
using Server::Currency, Server::RewardType;

namespace {
// Each case starts with Sarah as the picked hero, three battles fought and tokens for one crate,
// which stands in slot 0.
struct Crates : HomeRun {
  Crates() {
    container().get<EventAggregator>().GetEvent<ServerError>().Subscribe(
        &*player, [](const ServerError& error) { error.Cancel(); });
    auto& heroes = service<Meta::LegendsManager>();
    CHECK(await(heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"))));
    for (int i = 0; i < 3; i++) battle(8);
    CHECK(send<Server::DebugAddRewardServerAction>(RewardType::CrateToken, 10, "")->isSuccess());
    refresh();
  }
  // Tells the server that a battle has ended, without playing one. The number in m_Battles makes
  // each battleId a new one. An eventMode has to be added before the request is sent, which is why
  // the request is built here. The client's data may be behind afterwards, so cases call refresh
  // before they look.
  void battle(int place, const std::string& eventMode = "") {
    const Server::BattleEndServerAction::Battle report{
        .place = place, .battleId = std::to_string(m_Battles++), .analyticsName = "Deathmatch", .heroId = "Sarah"};
    auto end = std::make_shared<Server::BattleEndServerAction>(report);
    if (!eventMode.empty()) end->AddEventModeName(eventMode);
    await(container().get<ServerModule>().LoadRequest(end));
    CHECK(end->isSuccess());
  }
  void refresh() { await(player->RefreshPlayerDayaAsync()); }
  // Only requests with exactly this id get the fault. Both arguments are copied into the lambda,
  // so temporaries are fine, and the rule stays until the next setFaults.
  void failOn(const std::string& request, Fault fault) {
    own->setFaults([=](const std::string& id) { return id == request ? fault : Fault{}; });
  }
  // Taps until nothing is revealed any more.
  bool seeAll() {
    // The button is tried first, and a tap elsewhere if that fails. After 60 rounds it gives up
    // and returns false; without a reward window it returns true at once, so it also serves after
    // a refusal.
    for (int i = 0; i < 60 && isSeen("RewardDialog"); i++) {
      if (!run.tap("RewardDialog/Go")) run.tap({270, 40});
      run.wait(0.6);
      step();
    }
    return !isSeen("RewardDialog");
  }
  bool hasAllReplies() {
    return waitFor([&] {
      run.wait(0.05);
      return !container().get<ServerModule>().isProcessing();
    });
  }
  int m_Battles = 0;
};
// The first crate is out of the way here, so that those which follow must be unlocked for a time.
struct LaterCrates : Crates {
  LaterCrates() {
    await(crates.OpenUnlockableCrate(0));  // the first crate opens at once
    CHECK(seeAll());
  }
  // Set before the constructor's body runs, although it is declared below it.
  Meta::CratesManager& crates = service<Meta::CratesManager>();
};
// SLOW has no kind, so it counts as Fault::None: the request succeeds, only later. The other two
// make it fail.
const Fault REFUSED{Fault::ResultCode, 4001}, SLOW{.delay = 1500}, SILENT{Fault::CutBefore};
}  // namespace

TEST_CASE_FIXTURE(Crates, "an empty place for a crate tells how crates come, also to whoever could buy one") {
  grant(RewardType::Currency, 1000, "Gold");
  refresh();
  menu->open("MainScreen");
  REQUIRE(waitToSee("MainScreen/Crates/Slots"));
  run.wait(3);
  // The last button belongs to an empty slot, since only the first has a crate.
  seen("MainScreen/Crates/Slots").all<engine::Button>(engine::Search::ActiveOnly).back()->click();
  run.wait(0.5);
  const auto told = seen("SpecialElementsOverlay").all<engine::Label>(engine::Search::ActiveOnly);
  // The spaces keep a longer number such as 100 from passing for the 10 tokens.
  CHECK(std::ranges::any_of(told, [](const auto* label) { return label->text().find(" 10 ") != std::string::npos; }));
}

TEST_CASE_FIXTURE(Crates, "a crate just earned stands at home, whenever its player looked elsewhere as it came") {
  grant(RewardType::CrateToken, 10, "");
  menu->open("MainScreen");
  REQUIRE(waitToSee("MainScreen/Crates/Slots"));
  auto& whole = *seen("MainScreen/Crates/Slots").get<Tiles>()->tile(1).find("Whole")->get<engine::Group>();
  // The server has been given these tokens already; now the client adds them itself, so that the
  // crate arrives in the second slot while the home screen is open.
  player->data.AddReward({RewardType::CrateToken, 10}, false);
  // Waits until the crate is on its way in and still faint, then leaves the screen at just that
  // moment.
  REQUIRE(waitFor([&] {
    run.wait(0.05);
    return whole.alpha() < 0.7f;
  }));
  menu->open("TasksScreen");
  run.wait(1);
  menu->open("MainScreen");
  run.wait(1);
  CHECK(isSeen("MainScreen/Crates/Slots"));
  // An entrance that was cut short mustn't leave the crate faint or small.
  CHECK(whole.alpha() == 1);
  CHECK(whole.object().localScale().x == 1);
}

TEST_CASE_FIXTURE(Crates, "a crate that only a newer program knows looks like a plain one, and promises nothing") {
  // The known crate keeps its own mesh, the unknown one gets the substitute.
  for (const auto& [crate, mesh] : {std::pair("crate-gold", "crate-gold"), {"crate-ruby", "unimplemented-crate"}})
    CHECK(
        Gui::RewardLook::of({.type = RewardType::Lootbox, .amount = 1, .param = crate}, service<Meta::LegendsManager>())
            ->mesh == mesh);
  publish(Events::OpenCrateContent{"capsule-ruby"});
  REQUIRE(waitToSee("CrateSimpleDialog"));
  CHECK_FALSE(isSeen("CrateSimpleDialog/Description"));
}

TEST_CASE_FIXTURE(Crates, "a crate tells how one gets it until it is claimed") {
  for (const bool isClaimed : {false, true}) {
    publish(Events::OpenCrateContent{"crate-wood", "Finish 3 tasks to get this crate", {}, isClaimed});
    run.wait(0.5);
    CHECK(isSeen("CrateSimpleDialog/Description") != isClaimed);
    CHECK(isSeen("CrateSimpleDialog/Claimed") == isClaimed);
    run.key(engine::Key::Back);
    REQUIRE(run.gone("CrateSimpleDialog"));
  }
}

TEST_CASE_FIXTURE(Crates, "a press on what a crate may hold names it") {
  publish(Events::OpenCrateContent{"crate-gold"});
  REQUIRE(waitToSee("CrateSimpleDialog/Odds"));
  run.wait(0.5);
  std::set<std::string> names;
  for (auto* one : seen("CrateSimpleDialog/Odds").all<engine::Button>(engine::Search::ActiveOnly)) {
    if (!one->isInteractable()) continue;
    one->click();
    run.wait(3);  // the hint stays as long as the player reads
    const auto told = seen("SpecialElementsOverlay").all<engine::Label>(engine::Search::ActiveOnly);
    // A hint has at least two labels, the first of which is the name.
    REQUIRE(told.size() > 1);
    names.insert(told.front()->text());
    // Closes the hint, so that the next look finds only the next one's labels.
    run.tap("CrateSimpleDialog/Title");
    run.wait(0.5);
  }
  for (const char* name : {"Rare hero cards", "Epic hero cards"}) CHECK(names.contains(name));
  // After quick presses, only the last one's hint is there: its name and its chances.
  for (auto* one : seen("CrateSimpleDialog/Odds").all<engine::Button>(engine::Search::ActiveOnly))
    if (one->isInteractable()) one->click();
  run.wait(0.5);
  CHECK(seen("SpecialElementsOverlay").all<engine::Label>(engine::Search::ActiveOnly).size() == 2);
}

TEST_CASE_FIXTURE(Crates, "a new booster tells what it does, also among all rewards") {
  const Server::RewardDataRaw booster{RewardType::BoosterCard, 1, 0, 0, R"({"h": "Sarah", "id": "MedkitBoost"})"};
  // The windows are compared with the text that RewardLook gives, whatever it says. It mustn't be
  // empty, or the comparisons below would prove nothing.
  const std::string effect = Gui::RewardLook::of(booster, service<Meta::LegendsManager>())->effect;
  REQUIRE(!effect.empty());
  publish(Events::RewardsGranted{{booster}});
  run.wait(2);
  CHECK(seen("RewardDialog/Had").get<engine::Label>()->text() == effect);
  CHECK(seeAll());
  run.wait(1);
  // With isAtOnce the rewards come as boxes together, and the effect is told in a hint after a
  // press.
  publish(Events::RewardsGranted{.rewards = {booster}, .isAtOnce = true});
  run.wait(2);
  seen("RewardDialog/Boxes").get<engine::RowList>()->rowAt(0)->get<engine::Button>()->click();
  run.wait(0.5);
  const auto told = seen("SpecialElementsOverlay").all<engine::Label>(engine::Search::ActiveOnly);
  CHECK(std::ranges::any_of(told, [&](const auto* label) { return label->text() == effect; }));
}

TEST_CASE_FIXTURE(Crates, "a crate opens well, however the server answers") {
  auto& crates = service<Meta::CratesManager>();
  // The failures come first, because they have to leave the crate in its slot for the next round.
  // SLOW succeeds, uses it up and so must be last.
  for (const Fault& fault : {REFUSED, SILENT, SLOW}) {
    CAPTURE(int(fault.kind));
    const bool opens = fault.kind == Fault::None;
    failOn("openCrate", fault);
    REQUIRE(crates.GetSlot(0).haveCrate());
    auto opening = crates.OpenUnlockableCrate(0);
    run.wait(0.5);
    CHECK((fault.delay == 0 || isSeen("RewardDialog/Thing/Crate")));  // before the server answers
    REQUIRE(waitFor([&] {
      run.wait(0.05);
      return opening.isDone();
    }));
    run.wait(3);
    CHECK(isSeen("RewardDialog") == opens);
    CHECK(seeAll());
    own->setFaults({});
    // Checked twice: now in what the client has made of the reply, and after the refresh in what
    // the server holds. A failed opening must have been taken back in both.
    CHECK(crates.GetSlot(0).haveCrate() == !opens);
    CHECK(crates.record().openedUnlockable == int(opens));
    CHECK(player->data.IsTutorialCompleted(Meta::TutorialId::FirstCrateStartUnlocking) == opens);
    refresh();
    CHECK(crates.GetSlot(0).haveCrate() == !opens);
    CHECK(crates.record().openedUnlockable == int(opens));
  }
}

TEST_CASE_FIXTURE(LaterCrates, "a crate whose time ends while one looks at it can be opened there") {
  for (int i = 0; i < 4; i++) battle(1);
  refresh();
  REQUIRE(crates.GetSlot(1).haveCrate());
  await(crates.StartUnlockingCrate(1, false));
  publish(Gui::OpenCrateDialog{1});
  REQUIRE(waitToSee("CrateUnlockingDialog/Now"));
  CHECK_FALSE(isSeen("CrateUnlockingDialog/Start"));
  // A week is longer than this crate takes. The window stays open meanwhile, so its button has to
  // change from Now to Start by itself.
  skipTime(7 * 86400);
  refresh();
  run.wait(1);
  CHECK_FALSE(isSeen("CrateUnlockingDialog/Now"));
  CHECK(run.tap("CrateUnlockingDialog/Start"));
  CHECK(waitToSee("RewardDialog"));
}

TEST_CASE_FIXTURE(LaterCrates,
                  "while one crate is unlocked, another one tells how long it takes, and waits for its end") {
  for (int i = 0; i < 2; i++)
    CHECK(send<Server::DebugAddRewardServerAction>(RewardType::CrateToken, 10, "")->isSuccess());
  refresh();
  await(crates.StartUnlockingCrate(0, false));
  publish(Gui::OpenCrateDialog{1});
  REQUIRE(waitToSee("CrateUnlockingDialog/Start"));
  const engine::Object& start = seen("CrateUnlockingDialog/Start");
  const std::string time =
      NumberFormatting::FormatTime(crates.GetFullUnlockMinutes(1) * 60, container().get<LocalizationModule>());
  CHECK(start.get<engine::Label>()->text() == "Unlock <icon=clock> " + time);
  CHECK_FALSE(start.get<engine::Button>()->isInteractable());

  // Slot 1's crate can't be opened while slot 0's is. A VIP may queue one crate, but here slot 2's is queued already.
  for (bool isVip : {false, true}) {
    CAPTURE(isVip);
    const auto now = int64_t(player->serverTime.currentTimeStamp());
    // A changed copy of the record is loaded instead of waiting for the real time: the crate in
    // slot 0 is ready in 2 seconds, so the button can't be pressed at first and can be after the
    // wait.
    Meta::CratesDataRaw soon = crates.record();
    soon.slots[0].openTimestemp = now + 2;
    if (isVip) {
      service<Meta::VipManager>().Load({.subscription = Meta::VipDataRaw::Subscription{now + 86400, "vip"}});
      soon.slots[2] = {.crateId = soon.slots[1].crateId, .openTimestemp = now + 900};
    }
    crates.Load(soon);
    CHECK_FALSE(start.get<engine::Button>()->isInteractable());
    run.wait(2);
    CHECK(start.get<engine::Button>()->isInteractable());
  }
  Meta::CratesDataRaw queued = crates.record();
  // Slot 1's crate now ends 900 seconds after slot 2's, so it stands behind it in the queue, and
  // the window says Next with the full time.
  queued.slots[1].openTimestemp = queued.slots[2].openTimestemp + 900;
  crates.Load(queued);
  run.wait(0.1);
  CHECK(seen("CrateUnlockingDialog/State").get<engine::Label>()->text() == "Next <icon=clock> " + time);
}

TEST_CASE_FIXTURE(LaterCrates,
                  "a second tap on a crate doesn't pay for it, until its window has been there for a second") {
  grant(RewardType::Currency, 1000, "Gold");
  for (int i = 0; i < 2; i++) grant(RewardType::CrateToken, 10, "");
  refresh();
  // The window is refilled halfway, but the second counts from its opening. With 1.2 only 0.6
  // seconds have passed since the refill, and the tap still pays; with 0.4 and 0.9 it does
  // nothing.
  for (const double after : {0.4, 0.9, 1.2}) {  // seconds
    CAPTURE(after);
    publish(Gui::OpenCrateDialog{0});
    run.wait(after / 2);
    publish(Events::UnlockableCratesDataChanged{false});  // fills the window anew
    run.wait(after / 2);
    CHECK(run.tap("CrateUnlockingDialog/Now"));
    run.wait(0.3);
    CHECK(isSeen("RewardDialog") == (after > 1));
    // A window whose tap did nothing is closed, so that the next round opens a new one.
    if (after < 1) run.key(engine::Key::Back);
    run.wait(0.5);
  }
  CHECK(seeAll());
  publish(Gui::OpenCrateDialog{1});
  run.wait(0.4);
  CHECK(run.tap("CrateUnlockingDialog/Start"));  // what is free can be pressed at once
  CHECK(crates.GetSlot(1).isStarted());
}

// For each crate in this test, the client sends a request that the server refuses or doesn't answer.
TEST_CASE_FIXTURE(Crates, "whoever asked for a crate isn't left with a closed one") {
  auto& trophies = service<Meta::TrophyManager>();
  auto& road = service<Meta::TrophyRoadManager>();
  auto& free = service<Meta::FreeRewardManager>();
  auto& mastery = service<Meta::MasteryManager>();
  auto& shop = service<Meta::ShopManager>();
  const Server::RewardDataRaw crate{RewardType::Lootbox, 1, 0, 0, "crate-wood"};
  Meta::PlayerTrophiesDataRaw successful;
  successful.crateTrophies = 1000;
  successful.heroesTrophies["Sarah"].trophies = 40;  // enough for the trophy road's third reward, a crate

  std::string hero;
  int level = 0, reward = 0;
  // Looks for a crate on the heroes' paths and keeps the last one found. The first node belongs to
  // level 2, hence node + 2: the node with index 3 is claimed as level 5.
  for (const auto& [id, path] : mastery.season().heroPaths)
    for (size_t node = 0; node < path.nodes.size(); node++)
      for (size_t i = 0; i < path.nodes[node].size(); i++)
        if (path.nodes[node][i].reward.type == RewardType::Lootbox) {
          hero = id;
          level = int(node) + 2;
          reward = int(i);
        }
  REQUIRE(!hero.empty());

  // Each way only starts its request and doesn't wait for it, because the loop below watches what
  // is shown meanwhile.
  const std::pair<const char*, std::function<void()>> WAYS[] = {
      {"trophies", [&] { (void)trophies.OpenTrophyCrate(); }},
      {"trophy road", [&] { (void)road.ClaimReward(2); }},
      {"advertisements", [&] { free.ClaimAdCrate(); }},
      {"ladder", [&] { free.ClaimFreeReward(0); }},
      {"mastery", [&] { (void)mastery.ClaimMasteryPath(hero, level, reward); }},
      {"shop", [&] {
         const Server::Cost cost{Currency::Gold, 1};
         shop.BuySelfManaged(std::make_shared<Server::BuyCrateServerAction>(shop, cost, "CrateWood", 1));
       }}};
  const int gold = player->data.wallet.Get(Currency::Gold);
  int announced = 0;
  auto hearing = container().get<EventAggregator>().GetEvent<Events::LootboxOpenedEvent>().Subscribe(
      &*player, [&](const Events::LootboxOpenedEvent&) { announced++; });
  for (const auto& [name, ask] : WAYS)
    for (const Fault& fault : {REFUSED, SILENT}) {
      CAPTURE(std::string(name));
      CAPTURE(int(fault.kind));
      // Claims may have used up trophies, advertisements or steps in the client's data, so each
      // round starts from the same ones: enough trophies, 100 watched advertisements and one free
      // step with a crate.
      trophies.Load(successful);
      free.Load({.watchedAds = 100, .tieredRewards = {{{Server::Cost{}, crate}}}});
      own->setFaults([=](const std::string&) { return fault; });
      announced = 0;
      ask();
      run.wait(0.5);
      // The crate is announced exactly once even though the request fails, and its window has to
      // go away without a press.
      CHECK(announced == 1);
      CHECK(waitToSee("RewardDialog", false));
      own->setFaults({});
      run.wait(0.5);
      CHECK(!isSeen("RewardDialog"));
      CHECK(waitFor([&] {  // what was paid has come back
        run.wait(0.05);
        return player->data.wallet.Get(Currency::Gold) == gold;
      }));
    }
  // The handler writes to a local variable of this case, so it has to end before that does.
  hearing.Dispose();
}

TEST_CASE_FIXTURE(Crates, "a crate that is asked for twice, while newer data come, is opened once") {
  auto& trophies = service<Meta::TrophyManager>();
  for (int i = 0; i < 5; i++) battle(1);
  refresh();
  REQUIRE(trophies.cratesToClaim() == 1);
  // Not awaited, so that its reply can come while the two openings are under way. These older data
  // mustn't bring the crate back.
  auto newer = player->RefreshPlayerDayaAsync();  // these data still have the crate
  auto first = trophies.OpenTrophyCrate(), second = trophies.OpenTrophyCrate();
  REQUIRE(waitFor([&] {
    run.wait(0.05);
    return newer.isDone() && first.isDone() && second.isDone();
  }));
  CHECK(trophies.cratesToClaim() == 0);
  CHECK(seeAll());
  refresh();
  CHECK(trophies.cratesToClaim() == 0);
}

TEST_CASE_FIXTURE(Crates, "what an event's battles have filled is claimed, or stays") {
  auto& modes = service<Meta::ModeSlotsManager>();
  CHECK(send<Server::DebugAddRewardServerAction>(RewardType::ModeSlot, 1, "GroupEvents")->isSuccess());
  refresh();
  REQUIRE(modes.GetEventPlayerdata());
  const std::string mode = modes.GetModeForSlot(Meta::ModeSlotsManager::EVENT_MODE_SLOT)->modeName();
  // One first place for each of the event's slots fills them all.
  for (size_t i = 0; i < modes.GetEventPlayerdata()->slots.size(); i++) battle(1, mode);
  refresh();
  menu->open("MainScreen");
  // The refusal comes first: it must leave everything to be claimed in the second round.
  for (const Fault& fault : {REFUSED, Fault{}}) {
    const bool isClaimed = fault.kind == Fault::None;
    REQUIRE(modes.GetEventPlayerdata()->canClaim());
    CHECK(waitToSee("MainScreen/Mode/ClaimSign"));
    failOn("claimeventmoderewards", fault);
    // ClaimModeSlot gives true in both rounds, so it doesn't tell whether the rewards were
    // granted; canClaim and the windows do.
    CHECK(await(modes.ClaimModeSlot()));
    run.wait(3);
    CHECK(isSeen("RewardDialog") == isClaimed);
    CHECK(modes.GetEventPlayerdata()->canClaim() != isClaimed);
    CHECK(menu->object().find("MainScreen/Mode/ClaimSign")->isSwitchedOn() != isClaimed);
  }
  CHECK(seeAll());
}

TEST_CASE_FIXTURE(HomeRun, "many rewards pass by, or come page by page") {
  menu->open("MainScreen");
  REQUIRE(waitToSee("MainScreen"));
  auto create = [&](const char* name) {
    return engine::Template::create(name, &menu->windows().front()->object(), &menu->container());
  };
  auto& ticker = *create("reward-ticker")->get<Gui::ScrollingRewardsGui>();
  auto& pages = *create("reward-pages")->get<Gui::ExampleRewardsPartGui>();
  auto boxes = [](engine::Component& strip) {
    return strip.object().all<Gui::RewardBoxGui>(engine::Search::ActiveOnly);
  };
  // The ticker moves from 4 rewards on and then holds each twice: 5 rewards make 10 boxes, 2 stay
  // 2. A page holds 4, so 5 rewards show as 4, then 1, then 4 again, and 2 stay on one page.
  for (size_t count : {2, 5}) {
    CAPTURE(count);
    const std::vector<Server::RewardDataRaw> rewards(count, {RewardType::Currency, 20, 0, 0, "Bucks"});
    ticker.show(rewards);
    pages.show(rewards, "What you get");
    run.wait(0.1);
    CHECK(ticker.isMoving() == (count > 3));
    CHECK(boxes(ticker).size() == (count > 3 ? 2 * count : count));
    CHECK(boxes(pages).size() == std::min<size_t>(count, 4));
    // Pages turn about every 3 seconds: 3.2 seconds after the start the second is there, and 6.4
    // seconds after it the first again.
    run.wait(3.1);
    CHECK(boxes(pages).size() == (count > 4 ? count - 4 : count));
    run.wait(3.2);
    CHECK(boxes(pages).size() == std::min<size_t>(count, 4));
  }
}

TEST_CASE_FIXTURE(Crates, "advertisements pay for a ladder of rewards, and for a crate") {
  auto& free = service<Meta::FreeRewardManager>();
  const int gold = player->data.wallet.Get(Currency::Gold);
  menu->open("FreeRewardsDialog");
  REQUIRE(waitToSee("FreeRewardsDialog/Ladder"));
  run.wait(0.5);
  REQUIRE(free.currentIndex() == 0);
  for (const auto& step : seen("FreeRewardsDialog/Ladder").children()) {  // each step names its reward only once
    if (!step->isActive()) continue;
    const std::string& name = step->find("Name")->get<engine::Label>()->text();
    CHECK(std::ranges::count(step->all<engine::Label>(engine::Search::ActiveOnly), name, &engine::Label::text) == 1);
  }

  CHECK_FALSE(free.ClaimFreeReward(1));  // the steps are claimed one after the other
  CHECK(free.ClaimFreeReward(0));        // the first step needs no advertisement
  REQUIRE(waitToSee("RewardDialog"));
  CHECK(seeAll());
  CHECK(player->data.wallet.Get(Currency::Gold) == gold + 10);
  CHECK(free.watchedAds() == 0);

  for (bool byOthers : {false, true}) {  // he leaves the advertisement, or other things close it: he gets nothing
    CHECK(free.ClaimFreeReward(1));
    REQUIRE(waitToSee("AdDialog"));
    run.wait(1);
    if (byOthers) container().get<GUIModule>().HideAllDialogs();
    else run.key(engine::Key::Back);
    REQUIRE(waitToSee("AdDialog", false));
    // A claim broken off must not move him on, so the same step is claimed in the next round.
    CHECK(free.currentIndex() == 1);
  }

  // Now the advertisement runs to its end. The refused claim leaves him at step 1, and the same
  // claim then takes him to 2.
  for (const Fault& fault : {REFUSED, Fault{}}) {
    failOn("claimfreetier", fault);
    CHECK(free.ClaimFreeReward(1));
    REQUIRE(waitToSee("AdDialog"));
    REQUIRE(waitToSee("AdDialog", false));
    run.wait(1);
    REQUIRE(hasAllReplies());
    CHECK(free.currentIndex() == (fault.kind == Fault::None ? 2 : 1));
  }
  CHECK(seeAll());
  refresh();
  CHECK(free.currentIndex() == 2);
  CHECK(free.watchedAds() == 1);  // 1, not 2: the advertisement for the refused claim doesn't count

  // One advertisement counts already. Each further step of the ladder adds one, and the crate must
  // be refused until adsToCrate is reached.
  for (int ads = free.watchedAds(); ads < free.adsToCrate(); ads++) {
    CHECK_FALSE(free.ClaimAdCrate());
    CHECK(free.ClaimFreeReward(free.currentIndex()));
    REQUIRE(waitToSee("AdDialog"));
    REQUIRE(waitToSee("AdDialog", false));
    REQUIRE(waitToSee("RewardDialog"));
    REQUIRE(hasAllReplies());
    run.wait(3);
    CHECK(seeAll());
  }
  CHECK(free.ClaimAdCrate());
  free.ClaimAdCrate();  // asks again while the crate is on its way
  REQUIRE(waitToSee("RewardDialog"));
  REQUIRE(hasAllReplies());
  run.wait(3);
  CHECK(seeAll());
  // The crate has used up the advertisements, in the client's data and, after the refresh, in the
  // server's.
  CHECK(free.watchedAds() == 0);
  refresh();
  CHECK(free.watchedAds() == 0);
}

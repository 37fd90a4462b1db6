// The main screen with the real game server: a newcomer's first hero, and crates whose contents come late or never.
#include <doctest/doctest.h>

#include "engine/core/Template.h"
#include "engine/interface/Image.h"
#include "engine/interface/ScrollView.h"
#include "engine/world/MeshImage.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/device/DesktopNotificationService.h"
#include "game/flow/events/CrateReminder.h"
#include "game/flow/events/EventGains.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/gameflow/StartedMode.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/SettingsManager.h"
#include "game/gui/crates/RewardPages.h"
#include "game/gui/home/HowToPlayDialog.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/notifications/NotificationsManager.h"
#include "game/progression/XpPoolManager.h"
#include "game/requests/DebugRequests.h"
#include "game/requests/HeroRequests.h"
#include "game/requests/PurchaseServices.h"
#include "playtests/windows/HomeRun.h"

using namespace Corvane::Core;
using namespace QV;

// Taps and positions are in pixels with y growing upwards, so on the fixture's 540x960 screen
// {270, 900} is near the top edge. There the tap only dismisses the hint. The 0.5 s after it lets
// the hint disappear before the check and before the next part is tried.
TEST_CASE_FIXTURE(HomeRun, "a touch tells what the first heroes' abilities and weapons do") {
  menu->open("PickHeroScreen");
  REQUIRE(run.until("Middle/Pick"));
  for (const char* part : {"Middle/Ability", "Middle/Weapon"}) {
    CAPTURE(std::string(part));
    run.wait(1);
    for (int taps = 0; taps < 2; taps++) {  // a double tap tells it, too
      // The two taps are 0.2 s apart. The hint has to be there 0.3 s after the last wait, so the
      // second tap must not take away what the first one brought.
      CHECK(run.tap(part));
      run.wait(0.2);
    }
    run.wait(0.3);
    CHECK(isSeen("SpecialElementsOverlay/Text"));
    run.tap({270, 900});
    run.wait(0.5);
    CHECK_FALSE(isSeen("SpecialElementsOverlay/Text"));
  }
  for (const char* part : {"Middle/Ability", "Middle/Weapon"}) {  // in quick succession, only the latter is told
    run.tap(part);
    run.wait(0.2);
  }
  run.wait(0.3);
  // Counts the overlay's direct children that are active. Two taps in a row on different parts
  // must leave exactly one hint, so the second replaces the first instead of standing beside it.
  int told = 0;
  for (const auto& element : seen("SpecialElementsOverlay").children()) told += element->isActive();
  CHECK(told == 1);
}

// Goes through the same choice twice, first with the server refusing it, then with the server
// accepting it. The button must vanish during the request, come back after the refusal and lead to
// a picked hero the second time.
TEST_CASE_FIXTURE(HomeRun, "a first hero whom the server refuses can be picked again") {
  int picked = 0, place = 0;
  container().get<EventAggregator>().Subscribe<Server::PickHeroServerAction>(
      &container().get<GUIModule>(), [&](const auto& pick) { place = pick.recordOrder; });
  auto listening = container().get<EventAggregator>().GetEvent<Events::StartHeroPicked>().Subscribe(
      &container().get<GUIModule>(), [&](auto&) { picked++; });
  // Cancels the server's error as soon as it is published. The returned subscription is kept in a
  // variable, so that it lasts through both rounds.
  auto givingUp = container().get<EventAggregator>().GetEvent<ServerError>().Subscribe(
      &container().get<GUIModule>(), [](const ServerError& error) { error.Cancel(); });
  menu->open("PickHeroScreen");
  // Only the request with the id "pickHero" is answered with result code 4001; the others get
  // Fault::None and work as usual.
  own->setFaults([](const std::string& id) { return Fault{id == "pickHero" ? Fault::ResultCode : Fault::None, 4001}; });
  // `wanted` is the number of StartHeroPicked events expected so far: 0 after the refused round, 1
  // after the accepted one. The faults are cleared at the end of the first round, so the second
  // reaches the server undisturbed.
  for (int wanted : {0, 1}) {
    REQUIRE(run.until("Middle/Pick"));
    run.wait(1);
    CHECK(run.tap("Middle/Pick"));
    run.wait(1);
    CHECK(!isSeen("Middle/Pick"));  // he can't pick two heroes
    // Either outcome ends the wait: the button is back after a refusal, or the event has been
    // counted after a success. The check after it tells which of the two it was.
    REQUIRE(waitFor([&] {
      run.wait(0.1);
      return isSeen("Middle/Pick") || picked;
    }));
    CHECK(picked == wanted);
    own->setFaults({});
  }
  CHECK(menu->container().get<Meta::LegendsManager>().havePickedStartHero());
  CHECK(place == 2);  // reports tell at which place the hero stood: it shows whether players prefer a place
}

// Someone coming from a battle may still be tapping fast when the question appears. Such taps must
// not count as an answer, but a single tap after a pause must.
TEST_CASE_FIXTURE(HomeRun, "whoever still shoots when he is asked what he likes better hasn't chosen yet") {
  const auto& modes = service<Meta::ModeSlotsManager>();
  menu->open("StyleChoiceScreen");
  REQUIRE(run.until("StyleChoiceScreen/PvP"));
  // Ten taps at 0.17 s apart keep the button under fire for 1.7 s. None may choose a mode, not
  // even once the 0.5 s of rest after them have passed.
  for (int taps = 0; taps < 10; taps++) {
    run.tap("StyleChoiceScreen/PvP");
    run.wait(0.17);
  }
  run.wait(0.5);
  CHECK(!modes.isStartModePicked());
  // About 0.67 s after the last of the quick taps, this one is deliberate and has to be accepted.
  // The choice is waited for, as it needn't be there at once.
  run.tap("StyleChoiceScreen/PvP");
  CHECK(waitFor([&] { return modes.isStartModePicked(); }));
}

TEST_CASE_FIXTURE(HomeRun, "whoever taps PLAY again doesn't close what it has opened") {
  const auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings("Deathmatch");
  const auto explain = [&](Gui::HowToPlayDialog::Reading reading) {
    menu->Get<Gui::HowToPlayDialog>()->ShowDialog(mode, nullptr, reading);
  };
  // Each case holds the window's name, what opens it, and whether it still stands after a tap
  // beside it. The same dialog appears twice, because its reading mode decides: Whole stays, Quick
  // closes.
  const std::tuple<const char*, std::function<void()>, bool> cases[] = {
      {"HowToPlayDialog", [&] { explain(Gui::HowToPlayDialog::Reading::Whole); }, true},
      {"HowToPlayDialog", [&] { explain(Gui::HowToPlayDialog::Reading::Quick); }, false},  // opened from the modes
      {"CrateUnlockReminderDialog", [&] { publish(Events::CrateReminderNeeded{}); }, true}};
  for (const auto& [window, open, stays] : cases) {
    CAPTURE(std::string(window));
    open();
    run.wait(1.5);
    run.tap({270, 10});  // beside the window
    run.wait(0.5);
    CHECK(isSeen(window) == stays);
    // Closes a window that has outlived the tap, so that the next case doesn't find it still open.
    // This matters most between the first two cases, which look for the same name.
    run.key(engine::Key::Back);
    run.wait(0.5);
  }
}

// An opening is announced without contents first. The crate's page then holds until a second event
// with the same id brings the contents, or until a failure is reported for that id.
TEST_CASE_FIXTURE(HomeRun, "a crate stands until its contents are known, and goes if they never come") {
  auto& gui = container().get<GUIModule>();
  // Both events lack contents, so two crates queue up. The wooden one is shown first, and a tap on
  // it may not lead past it while nothing is known about what is inside.
  publish(Events::LootboxOpenedEvent{.lootboxId = "crate-wood"});
  publish(Events::LootboxOpenedEvent{.lootboxId = "crate-gold"});
  run.wait(3);
  run.tap("RewardDialog");
  run.wait(1);
  CHECK(isSeen("RewardDialog/Thing/Crate"));

  // The same event type with the same id, now with 20 Bucks, completes the crate that is already
  // standing. The amount must appear without another tap.
  publish(Events::LootboxOpenedEvent{"crate-wood", {{{Server::RewardType::Currency, 20, 0, 0, "Bucks"}}}});
  run.wait(3);
  CHECK(isSeen("RewardDialog/Words/Amount"));
  // Takes the Bucks and goes on to the golden crate, which stands closed because its contents
  // haven't been told yet.
  run.tap("RewardDialog");
  run.wait(2);
  CHECK(isSeen("RewardDialog/Thing/Crate"));
  // The golden crate is the last page left. When its opening fails, the dialog has nothing more to
  // show and must close by itself instead of waiting for ever.
  publish(Events::LootboxOpeningFailed{"crate-gold"});
  run.wait(1);
  CHECK(gui.visibleDialogs.empty());
}

// The reward and the news about the hero are shown by two different dialogs. One must take over
// from the other without a single frame in which no dialog is open, as home would be visible in
// that frame.
TEST_CASE_FIXTURE(HomeRun, "home doesn't flash up between a hero as a reward and what is told about him") {
  const auto& shown = container().get<GUIModule>().visibleDialogs;
  publish(Events::RewardsGranted{{{Server::RewardType::HeroSkin, 0, 0, 0, "Zoe"}}, ""});
  publish(Events::UnlockSkin("Zoe", 0, true, ""));
  run.wait(3);
  REQUIRE(isSeen("RewardDialog"));
  run.key(engine::Key::Back);
  // Steps through one second in 60 frames of 1/60 s and checks after each. One long wait would
  // miss a gap of a single frame.
  for (int i = 0; i < 60; i++) {
    run.wait(1 / 60.0);
    CHECK(!shown.empty());
  }
  CHECK(isSeen("HowToActivateHeroDialog"));
  CHECK(!isSeen("RewardDialog"));
}

// Checks the order of the pages without any window. A crate with known contents overtakes those
// that are still waiting, except the one at the front, which the player is already looking at.
TEST_CASE_FIXTURE(HomeRun, "crates whose contents are known don't wait for others") {
  using enum Server::RewardType;
  Gui::RewardPages pages(service<Meta::LegendsManager>());
  for (const char* crate : {"crate-wood", "crate-steel", "crate-gold"}) pages.announce(crate);
  // The queue is wood, steel, gold when gold's contents come. Wood keeps its place at the front,
  // while gold moves ahead of steel and brings a page for each of its two rewards and one for them
  // all.
  pages.open("crate-gold", {{Currency, 20, 0, 0, "Bucks"}, {HeroCard, 3, 0, 0, "Zoe"}}, "Golden crate");
  std::string seen;
  for (; !pages.empty(); pages.next()) {
    const Gui::RewardPage& page = pages.front();
    // Writes one word for each page in the order of showing: "all" for a summary, the id for a
    // closed crate, else the reward's name. The string compared below is thus the whole sequence.
    seen += (page.isAll() ? "all" : page.isCrate() ? page.crate : page.look.name) + ", ";
    if (page.crate == "crate-gold") CHECK(pages.bestOfCrate()->rarity == 3);
  }
  CHECK(seen == "crate-wood, crate-gold, Bucks, Zoe, all, crate-steel, ");
  // The loop has emptied the queue, so this reward's page is at the front. Its `all` must hold the
  // one new reward and nothing from the golden crate.
  pages.add({{Currency, 20, 0, 0, "Bucks"}}, "Season 4 ended", true);
  CHECK(pages.front().all.size() == 1);
}

// The two rounds differ in whether Skip is offered. The first walks through the presents one by
// one, the second jumps over them, and both must end at the page with the Go button.
TEST_CASE_FIXTURE(HomeRun,
                  "a tap shows a present that is still coming, the next one takes it; the first time nobody may skip") {
  using enum Server::RewardType;
  const Events::RewardsGranted presents{{{Currency, 20, 0, 0, "Bucks"}, {HeroCard, 3, 0, 0, "Zoe"}, {XpDoubler, 2}}};
  for (bool isFirst : {true, false}) {
    CAPTURE(isFirst);
    publish(presents);
    run.wait(2);
    REQUIRE(isSeen("RewardDialog/Words/Amount"));
    CHECK(isSeen("RewardDialog/Skip") == !isFirst);
    if (isFirst) {
      // Leaves the Bucks for Zoe's cards. After 0.4 s these are still on their way, so the next
      // tap only completes their arrival and her name has to stay visible.
      run.tap("RewardDialog");
      run.wait(0.4);
      CHECK(isSeen("Words/Name"));  // the name of the hero whose cards they are
      run.tap("RewardDialog");
      run.wait(0.4);
      CHECK(isSeen("Words/Name"));
      // Back works like a tap here: once to leave Zoe's cards, once to leave the third present.
      // The second of waiting after each lets the next page arrive fully, so that the key isn't
      // used up by completing it.
      for (int i = 0; i < 2; i++) {
        run.key(engine::Key::Back);
        run.wait(1);
      }
    } else {
      run.tap("RewardDialog/Skip");
    }
    run.wait(0.5);
    // A tap near the lower edge, beside the button, must not close the last page: Go has to be
    // there to be tapped afterwards.
    run.tap({270, 20});
    run.wait(0.5);
    REQUIRE(run.tap("RewardDialog/Go"));
    run.wait(0.5);
    CHECK(container().get<GUIModule>().visibleDialogs.empty());
  }
}

// No hero has been picked in this test, so Zoe is still locked. Her 11 cards are shown as a number
// the player has, but without a progress bar.
TEST_CASE_FIXTURE(HomeRun, "cards of a hero who is still locked are counted, but fill no bar as if he were ready") {
  publish(Events::RewardsGranted{{{Server::RewardType::HeroCard, 11, 0, 0, "Zoe"}}});
  run.wait(2);
  CHECK(isSeen("RewardDialog/Words/Had"));
  CHECK(!isSeen("Words/CardsProgress"));
}

TEST_CASE_FIXTURE(HomeRun, "a hint that is given again says what it says now") {
  menu->open("LegendsScreen");
  run.wait(1);
  auto& elements = *menu->Get<Gui::SpecialElementsOverlay>();
  // Both hints carry the id "left", so the second has to take the place of the first even though
  // it comes at once and with another text.
  for (const char* text : {"Five are left", "Four are left"})
    elements.ShowTooltip(seen("LegendsScreen/Page"), text, {.isImportant = true, .id = "left"});
  run.wait(0.5);
  // Joins the texts of all active labels in the overlay. A first bubble left standing would add
  // its own text, and the comparison would fail.
  std::string told;
  for (engine::Label* label : elements.object().all<engine::Label>(engine::Search::ActiveOnly)) told += label->text();
  CHECK(told == "Four are left");
}

TEST_CASE_FIXTURE(HomeRun, "a hint goes when the window is resized, as what it points at lies elsewhere then") {
  menu->open("LegendsScreen");
  run.wait(1);
  auto& elements = *menu->Get<Gui::SpecialElementsOverlay>();
  const auto isHintSeen = [&] { return elements.object().below<engine::Label>(engine::Search::ActiveOnly); };
  // Both heights differ from the one before them (960 to 1170, then 1170 to 800), so each round
  // really changes the size of the window.
  for (const int height : {1170, 800}) {  // the second hint uses the first one's bubble
    elements.ShowTooltip(seen("LegendsScreen/Page"), "Here", {.isImportant = true});
    run.wait(0.5);
    CHECK(isHintSeen());
    engine::Screen::get().resize(540, height);
    run.wait(0.1);
    CHECK_FALSE(isHintSeen());
  }
}

TEST_CASE_FIXTURE(HomeRun, "a loading shows its hint, though the last one ended while a hint faded") {
  menu->open("LoadingOverlay");
  REQUIRE(waitToSee("LoadingOverlay/Hint"));
  engine::Object& place = seen("LoadingOverlay/Hint");
  const auto& hint = *place.get<engine::Label>();
  // Waits in steps of 0.02 s until the label is visibly fading, as only a fade cut off halfway
  // leaves an alpha below 1 behind.
  REQUIRE(waitFor([&] { return run.wait(0.02), hint.alpha() < 0.9f; }));
  // Switching the hint's object off and on stands for a loading that ends and the next that
  // begins. The alpha is checked without a wait: it must be reset when the object becomes active,
  // not by a later fade.
  place.setActive(false);
  place.setActive(true);
  CHECK(hint.alpha() == 1);
}

TEST_CASE_FIXTURE(HomeRun, "of forty rewards a finger reaches each, and the last one stands above the button") {
  constexpr int COUNT = 40, COLUMNS = 4;
  engine::Screen::get().resize(540, 1170);  // taller than HomeRun's 540x960: most rewards are seen at once
  std::vector<Server::RewardDataRaw> rewards;
  // The amounts run from 1 to 40, so each box shows a text of its own and a set of these texts
  // counts the boxes that were seen.
  for (int i = 1; i <= COUNT; i++) rewards.push_back({Server::RewardType::HeroCard, i, 0, 0, "Zoe"});
  // Skip is withheld from whoever opens several rewards for the first time. Marking that as done
  // lets the test go straight to the page with the boxes.
  player->data.completeTutorial(Meta::TutorialId::FirstMultiRewardOpened);
  publish(Events::RewardsGranted{rewards});
  run.wait(2);
  REQUIRE(run.tap("RewardDialog/Skip"));
  run.wait(2);
  const auto& boxes = *seen("RewardDialog/Boxes").get<engine::RowList>();
  REQUIRE(boxes.count() == COUNT);
  // worldCorners() starts at the lower left and goes round by the upper left: [0] is lower left,
  // [1] upper left, [2] upper right. With y growing upwards, [2].y is the top edge and [0].y the
  // bottom one.
  const auto top = [](const engine::Object& part) { return part.rect()->worldCorners()[2].y; };
  const auto bottom = [](const engine::Object& part) { return part.rect()->worldCorners()[0].y; };
  std::set<std::string> read;
  // rowAt() gives null for a box that the list doesn't hold at present. The loop drags by 100
  // pixels at a time until the last box exists, and gives up after 20 drags. A box that isn't at
  // full scale yet is left for a later pass.
  for (int drags = 0; drags < 20 && !boxes.rowAt(COUNT - 1); drags++) {
    for (int i = 0; i < COUNT; i++)
      if (const engine::Object* box = boxes.rowAt(i); box && box->localScale().x == 1)
        read.insert(box->find("Amount")->get<engine::Label>()->text());
    run.drag({270, 400}, {270, 500}, 0.3);
    run.wait(0.5);
  }
  run.drag({270, 300}, {270, 700}, 0.3);
  run.wait(1);
  // The loop stops as soon as the last box exists, before its row is read. Of the 40 boxes, the
  // four of the last row are therefore missing from the set, which leaves 36.
  CHECK(read.size() == COUNT - COLUMNS);
  REQUIRE(boxes.rowAt(COUNT - 1));
  CHECK(bottom(*boxes.rowAt(COUNT - 1)) > top(seen("RewardDialog/Go")));
}

TEST_CASE_FIXTURE(HomeRun, "the main screen lives through the moment in which more experience comes") {
  auto& heroes = service<Meta::LegendsManager>();
  CHECK(await(heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"))));
  player->data.battleAnalytics().gameModsData["Deathmatch"].played = 100;  // so many that the experience pool is shown
  menu->open("MainScreen");
  run.wait(0.5);
  auto& pool = service<Meta::XpPoolManager>();
  const auto now = int64_t(player->serverTime.currentTimeStamp());
  // The next tick falls at onTimestamp + fillTick, which is now + 1. `now` has lost its fraction,
  // so the real wait is at most one second, and the 1.1 s below are enough. It is loaded only
  // after the screen has opened, or the moment could pass unseen.
  pool.Load({.xp = 5, .onTimestamp = now + 1 - pool.fillTick()});  // more experience comes in less than a second
  engine::Object& part = *menu->object().find("MainScreen/Page/XpPart");
  const auto text = [&] { return part.find("Text")->get<engine::Label>()->text(); };
  const std::string before = text();
  CHECK(before.find("1") != before.npos);
  run.wait(1.1);
  CHECK(text() != before);
  CHECK(pool.GetValuesForUI().xp == 5 + pool.fillXp());
}

// The hint depends on the pool being empty and on its target being visible. It has to go and
// return with a dialog on top, and go for good once there is experience again.
TEST_CASE_FIXTURE(HomeRun, "the main screen says that the store of experience is empty, until more comes") {
  auto& heroes = service<Meta::LegendsManager>();
  CHECK(await(heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"))));
  player->data.battleAnalytics().gameModsData["Deathmatch"].played = 100;
  auto& pool = service<Meta::XpPoolManager>();
  const auto now = int64_t(player->serverTime.currentTimeStamp());
  pool.Load({.xp = 0, .onTimestamp = now});
  menu->open("MainScreen");
  run.wait(1);
  CHECK(isSeen("SpecialElementsOverlay/Arrow"));
  menu->open("SettingsDialog");  // covers what the hint points at
  run.wait(0.5);
  CHECK(!isSeen("SpecialElementsOverlay/Arrow"));
  run.key(engine::Key::Back);
  run.wait(1);
  CHECK(isSeen("SpecialElementsOverlay/Arrow"));
  pool.Load({.xp = 5, .onTimestamp = now});
  run.wait(0.1);
  CHECK(!isSeen("SpecialElementsOverlay/Arrow"));
}

namespace {
// Takes the place of the real game flow, so that a test can fill and change a party without a
// connection. Together with the player himself, up to two others make a party of three.
struct PartyOfThree : GameFlowManager {
  std::vector<Meta::DatabasePlayerInfo> others;
  std::string kicked;
  int othersInParty() const override { return int(others.size()); }
  const Meta::DatabasePlayerInfo* GetTeamMate(int index) const override {
    // Indices count the others only, from 0. One past the end gives null, and so does a negative
    // one, as the cast turns it into a huge number. The pointer leads into the vector and holds
    // only until `others` changes.
    return size_t(index) < others.size() ? &others[size_t(index)] : nullptr;
  }
  // Keeps the name and not the index: when somebody leaves, those behind him move up, and the same
  // index then means another player.
  void KickPlayer(int index) override { kicked = others.at(size_t(index)).name; }
};
}  // namespace

TEST_CASE_FIXTURE(HomeRun, "whoever leaves a party takes his card with him, and nobody is sent away in his place") {
  PartyOfThree party;
  for (const char* name : {"Ada", "Ben"})
    party.others.push_back({.name = name, .selectedHero = "Sarah", .isOnline = name[0] == 'B'});
  // A container whose parent is the menu's: the cards get the made-up party from it and everything
  // else from the menu.
  engine::Container services{&menu->container()};
  services.bind(party);
  engine::Object& cards = *engine::Template::create("party", &menu->object(), &services);
  const auto first = [&] { return cards.find("PlayerName")->get<engine::Label>()->text(); };
  const auto look = [&] { return cards.find("Member")->get<engine::Group>()->alpha(); };
  CHECK(first() == "Ada");
  CHECK(look() < 1);  // Ada's card is dimmed, because her isOnline is false
  // Ben moves from index 1 to index 0. The event makes the cards read the party again, and the
  // checks follow without a wait, so name and dimming must both be updated while it is being
  // published.
  party.others.erase(party.others.begin());
  publish(Events::GameStatusChangedEvent{});
  CHECK(first() == "Ben");
  CHECK(look() == 1);
  run.wait(0.1);
  const auto cross = cards.find("KickButton")->rect()->worldCorners();
  constexpr float UNIT = 0.5f;  // pixels for one unit of a template
  // The mean of the lower left and upper left corner is the middle of the cross's left edge. From
  // there the tap goes 20 units * 0.5 = 10 pixels further left, outside the drawn cross.
  run.tap((cross[0] + cross[1]).xy() / 2 - engine::Vector2{20 * UNIT, 0});
  CHECK(party.kicked == "Ben");  // a touch beside the cross also counts, as a finger is wide
  // The cards were created with `services` and the party, both locals of this test, so they have
  // to be gone before these are.
  cards.destroy();
}

TEST_CASE_FIXTURE(HomeRun, "the note of whoever has joined a party hides nobody's remove button") {
  CHECK(
      await(service<Meta::LegendsManager>().pickStartHero(*service<Meta::LegendsManager>().GetPlayerLegend("Sarah"))));
  menu->open("MainScreen");
  run.wait(0.5);
  PartyOfThree party;
  party.others.push_back({.name = "Ada", .selectedHero = "Sarah", .isOnline = true});
  engine::Container services{&menu->container()};
  services.bind(party);
  engine::Object& cards = *engine::Template::create("party", menu->object().find("MainScreen/Page/Left"), &services);
  Events::GameStatusChangedEvent changed;
  changed.connectedPlayers = {{.playerId = "ada", .name = "Ada", .isOnline = true}};
  publish(changed);
  run.wait(1);
  const auto corners = [](const engine::Object& part) { return part.get<engine::Rect>()->worldCorners(); };
  // The button's right edge has to lie left of the plate's left edge, so the two don't overlap at
  // whatever height the note appears.
  CHECK(corners(*cards.find("KickButton"))[2].x < corners(seen("SocialPopup/Plate"))[0].x);
  cards.destroy();
}

TEST_CASE_FIXTURE(HomeRun, "whatever stands beside the hero ends above his name, also on a short screen") {
  CHECK(
      await(service<Meta::LegendsManager>().pickStartHero(*service<Meta::LegendsManager>().GetPlayerLegend("Sarah"))));
  menu->open("MainScreen");
  run.wait(1);
  engine::Object& left = seen("MainScreen/Page/Left");
  CHECK(left.localScale().x == 1);
  std::vector<engine::Object*> much;
  // Twelve more buttons make the column too tall for its place. It must then shrink as a whole
  // instead of reaching down over the name, and return to scale 1 once they are destroyed.
  for (int i = 0; i < 12; i++) much.push_back(&*engine::Template::create("quiet-button", &left, &menu->container()));
  run.wait(0.1);
  CHECK(left.localScale().x < 1);
  constexpr float UNIT = 0.5f;  // one unit of a template in pixels: the tolerance of the next line
  CHECK(left.rect()->worldCorners()[0].y > seen("MainScreen/Who").rect()->worldCorners()[1].y - UNIT);
  for (engine::Object* button : much) button->destroy();
  run.wait(0.1);
  CHECK(left.localScale().x == 1);
}

TEST_CASE_FIXTURE(HomeRun, "the stage behind the hero ends at no edge that a tall phone shows") {
  menu->open("MainScreen");
  REQUIRE(run.until("MainScreen"));
  constexpr int UPPER_LEFT = 1;
  for (const int height : {1170, 1320, 1472}) {  // a usual phone, a very tall one, a folded one's outer screen
    engine::Screen::get().resize(540, height);
    run.wait(0.1);
    CAPTURE(height);
    // The screen's upper edge lies at y = height, so the picture must reach at least that far. The
    // 0.01 allows for rounding.
    CHECK(seen("MainScreen/Ground/Hero").rect()->worldCorners()[UPPER_LEFT].y >= float(height) - 0.01f);
  }
}

// Follows a team of two from the lobby's room to the match's. The lists of players that come in on
// the way may grow, be empty or name only one, but the seats shown must never become fewer.
TEST_CASE_FIXTURE(HomeRun,
                  "whoever waits for his team sees its last one as soon as he has come, and all until their battle") {
  StartedMode flow(service<Meta::ModeSlotsManager>().GetGameModeSettings("TeamDeathmatch"));  // a mode for teams of two
  engine::Container& services = menu->container();
  services.bind(flow);
  auto& room = services.bindNew<Networking::RealtimeConnection>(menu->object());
  std::vector<Networking::LobbyPlayerData> team;
  // Each call reports the whole team so far and not only the newcomer, so the list grows from one
  // to two.
  const auto come = [&] {
    team.push_back({.playerName = "Ada", .playerSkinIco = "Zoe", .isMyTeam = true, .teamId = 0});
    room.NotifyPlayersUpdated(team);
  };
  const engine::Object& lobby = container().get<GUIModule>().menu(true)->Get("LobbyOverlay")->object();
  // Counts the active figures in the lobby, one for each player who has a seat.
  const auto seated = [&] { return lobby.all<engine::MeshImage>(engine::Search::ActiveOnly).size(); };
  come();
  publish(Networking::RealtimeRoomEntered{});
  run.wait(1);
  CHECK(seated() == 1);
  come();
  run.wait(0.1);
  CHECK(seated() == 2);
  room.NotifyPlayersUpdated({});  // the list is empty while all go from the lobby's room to the match's
  publish(Networking::TeamBattleConnectionProgress{true, "Cleo"});
  run.wait(1);
  CHECK(seated() == 2);
  CHECK(lobby.find("Count")->get<engine::Label>()->text() == "Waiting for Cleo");
  // The match's room begins with the player alone in its list. Taken literally, it would empty the
  // other seat, so the lobby must go on showing both.
  room.NotifyPlayersUpdated({{.playerName = "Ada", .playerSkinIco = "Zoe", .isMe = true, .isMyTeam = true}});
  publish(Networking::RealtimeRoomEntered{});
  run.wait(0.1);
  CHECK(seated() == 2);
}

TEST_CASE_FIXTURE(HomeRun, "experience over several levels is counted one level after the other") {
  auto& heroes = service<Meta::LegendsManager>();
  CHECK(await(heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"))));
  menu->open("MainScreen");
  run.wait(0.5);
  const engine::Object& info = *menu->object().find("PlayerInfoWidget");
  const auto level = [&] { return info.find("Level")->get<engine::Label>()->text(); };
  const auto bar = [&] { return info.find("Bar")->get<engine::Bar>()->amount(); };
  CHECK(level() == "1");

  std::vector<std::string> seen{level()};
  float fullest = 0;
  // Called after each small step of time. When the level's number has changed, the bar must have
  // been completely full under the old number; then the measuring starts anew for the new level.
  auto look = [&] {
    if (level() != seen.back()) {
      CHECK(fullest == 1);
      seen.push_back(level());
      fullest = 0;
    }
    fullest = std::max(fullest, bar());
  };
  // The server and the player's record at hand are given the same 400 points separately. The
  // level-ups below are requested from the server, which has to know of the points as well.
  CHECK(send<Server::DebugSetLevelExperienceServerAction>(1, 400)->isSuccess());
  player->data.AddXp(400);
  for (int i = 0; i < 2; i++) {
    auto levelUp = player->data.DoLevelUpAsync();
    waitFor([&] {
      look();  // notes how full the bar gets while the server answers
      return levelUp.isDone();
    });
    CHECK(await(std::move(levelUp)).has_value());
  }
  // Up to five more seconds for the display, which may lag behind the record: both level-ups are
  // already confirmed here, while the bar may still be filling.
  for (int i = 0; i < 100; i++) {
    run.wait(0.05);
    look();
  }
  CHECK(seen == std::vector<std::string>{"1", "2", "3"});
  CHECK(bar() == player->data.GetProgressToNextLevel());
}

TEST_CASE_FIXTURE(HomeRun, "rewards of an event whose claim the server refuses can be claimed again") {
  auto& modes = service<Meta::ModeSlotsManager>();
  player->data.AddReward({.type = Server::RewardType::ModeSlot, .amount = 1, .param = "GroupEvents"}, false);
  REQUIRE(modes.GetEventPlayerdata());
  // Fills each slot of the event on the client only, as if a battle had ended with a reward for
  // it. That is enough for canClaim(), but the server has no such record.
  for (int i = 0; i < int(modes.GetEventPlayerdata()->slots.size()); i++) {
    Server::BattleEndEventSlotReward filled{.slotIndex = i};
    filled.rewardData.text = R"({"fs": 1, "r": {"type": 4, "amount": 5, "param": "Gold"}})";
    modes.PrecessEndBattle(filled);
  }
  REQUIRE(modes.GetEventPlayerdata()->canClaim());
  auto givingUp = container().get<EventAggregator>().GetEvent<ServerError>().Subscribe(
      &container().get<GUIModule>(), [](const ServerError& error) { error.Cancel(); });
  menu->open("ModeSelectDialog");
  run.wait(1.5);
  auto& plate = *menu->object().find("ModeSelectDialog/Event/Plate")->get<engine::Button>();
  plate.click();
  // The button must be locked from the click until the reply, or a second click would send the
  // claim twice.
  CHECK(!plate.isUsable());
  REQUIRE(waitFor([&] {  // the server refuses: it knows of no battle
    run.wait(0.1);
    return plate.isUsable() && !menu->isWaiting();
  }));
  CHECK(isSeen("Event/ClaimRewardsPart"));
}

TEST_CASE_FIXTURE(HomeRun, "a mode that only has to be claimed shows a gift in place of the padlock") {
  // The first round shows the state before the trophies are granted, the second the state after.
  // refresh() fetches the server's record each time, as the dialog shows what the client knows.
  for (const bool isReady : {false, true}) {
    if (isReady) CHECK(send<Server::DebugAddTrophiesAction>(500, "Sarah")->isSuccess());
    refresh();
    menu->open("ModeSelectDialog");
    run.wait(1.5);
    CHECK(isSeen("ModeSelectDialog/Locked/Gift") == isReady);
    run.key(engine::Key::Back);
    run.wait(1);
  }
}

TEST_CASE_FIXTURE(HomeRun, "whoever has chosen an event's mode is told of the slots' new ones, too") {
  auto& modes = service<Meta::ModeSlotsManager>();
  grant(Server::RewardType::ModeSlot, 1, "GroupEvents");
  refresh();
  REQUIRE(modes.SelectModeSlot(Meta::ModeSlotsManager::EVENT_MODE_SLOT));
  publish(Events::GameFlowEnterMenu{});
  run.wait(1);
  int changes = 0;
  const auto heard = modes.ModesChanged.add([&] { changes++; });
  const int left = player->serverTime.secondsUntil(modes.ClosestSlotExpireTime());
  // Server and engine are moved on by the same number of seconds, so that the slots expire for
  // both. If only one clock moved, the two would disagree on which modes are current.
  own->skipTime(left);
  engine->step(left);
  CHECK(waitFor([&] { return changes > 0; }));
}

TEST_CASE_FIXTURE(HomeRun, "modes for which the list has no room are reached by a finger, until they are gone") {
  // The table is changed in place to get a list that is too long. The row added below is taken out
  // again, and the signal is sent by hand after each change, as the table itself tells nobody.
  auto& slots = const_cast<ModeSlots&>(tables().tables().need<ModeSlots>());
  menu->open("ModeSelectDialog");
  run.wait(1.5);
  const auto& view = *seen("ModeSelectDialog/View").get<engine::ScrollView>();
  const float top = view.content().anchoredPosition().y;
  // Drags upwards by 400 pixels and looks a second later, when a list that has nothing to scroll
  // has sprung back. Only a lasting shift of more than 100 counts.
  const auto isMoved = [&] {
    run.drag({270, 300}, {270, 700}, 0.2);
    run.wait(1);
    return view.content().anchoredPosition().y > top + 100;
  };
  CHECK_FALSE(isMoved());
  slots.rows.push_back(slots.rows.back());
  service<Meta::ModeSlotsManager>().ModesChanged();
  run.wait(0.1);
  CHECK(isMoved());
  CHECK(view.position().y == 0);
  slots.rows.pop_back();
  service<Meta::ModeSlotsManager>().ModesChanged();
  // The list was scrolled to its end when the row went. It must return to its first position at
  // once, or it would stay shifted with nothing left to scroll.
  CHECK(std::abs(view.content().anchoredPosition().y - top) < 1);
}

TEST_CASE_FIXTURE(HomeRun,
                  "whoever is away is called when his battery is full, if he wants that, and not when he is back") {
  std::vector<std::string> calls;
  container().get<DesktopNotificationService>().show = [&](const auto& notification) {
    calls.push_back(notification.title);
  };
  player->data.battleAnalytics().gameModsData["Deathmatch"].played = 100;
  auto& pool = service<Meta::XpPoolManager>();
  struct Case {
    bool isWanted, comesBack;
    size_t planned;  // five reminders; if wanted, also the full XP battery, a new mode, the next season
    std::vector<std::string> expected;
  };
  // `calls` is never emptied between the cases, so those that expect no call must come before the
  // one that does.
  for (const Case& each :
       {Case{false, false, 5, {}}, Case{true, true, 8, {}}, Case{true, false, 8, {"XP battery full"}}}) {
    const auto now = int64_t(player->serverTime.currentTimeStamp());
    // One point is missing, and the next tick falls at now + 2. The battery is thus full within
    // the three seconds waited below, while nothing else that was planned is due by then.
    pool.Load({.xp = pool.maxXp() - 1, .onTimestamp = now + 2 - pool.fillTick()});
    service<SettingsManager>().setAllowedNotifications(each.isWanted);
    const auto planned = service<NotificationsManager>().PrepareNotifications();
    CHECK(planned.size() == each.planned);
    const bool tellsOfSeason =
        std::ranges::count(planned, "ID_NotificationTitleSeasonStart", &LocalNotificationDefinition::tileId);
    CHECK(tellsOfSeason == each.isWanted);
    engine->focusApp(false);
    // Coming back at once must withdraw what was scheduled on leaving: the battery still fills up,
    // but nothing may be shown.
    if (each.comesBack) engine->focusApp(true);
    run.wait(3);
    CHECK(calls == each.expected);
  }
}

TEST_CASE_FIXTURE(HomeRun, "home tells that the road opens more of the game until the hint has been touched") {
  auto& heroes = service<Meta::LegendsManager>();
  CHECK(await(heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"))));
  CHECK(send<Server::DebugAddTrophiesAction>(30)->isSuccess());  // enough for the road's step with more modes
  refresh();
  player->data.battleAnalytics().gameModsData["Deathmatch"].played = 100;
  constexpr auto* HINT = "SpecialElementsOverlay/Arrow";
  menu->open("MainScreen");
  run.wait(1);
  REQUIRE(isSeen(HINT));
  // The arrow's parent is the whole hint. Its left edge must lie right of the experience display,
  // and the mean of two opposite corners is its centre, where it is touched.
  const auto hint = seen(HINT).parent()->rect()->worldCorners();
  CHECK(hint[0].x > seen("MainScreen/Page/XpPart").rect()->worldCorners()[2].x);
  run.tap(((hint[0] + hint[2]) / 2).xy());
  run.wait(0.5);
  CHECK(!isSeen(HINT));
  // Leaving the main screen and returning makes it decide anew whether to give the hint. Having
  // been touched once, it must stay away.
  menu->open("LegendsScreen");
  run.wait(1);
  menu->open("MainScreen");
  run.wait(2);
  CHECK(!isSeen(HINT));
}

TEST_CASE_FIXTURE(HomeRun, "what a screen tells goes with it") {
  menu->open("LegendsScreen");
  run.wait(1);
  Server::BattleEndServerResult battle;
  battle.scavengeBattleData = {.collected = 5, .gained = 5};
  publish(Events::EventGainsSeen{battle});
  REQUIRE(isSeen("EventGainsPopup"));
  run.wait(1);
  // The popup still stands after a second, so its absence after the change of screen is due to
  // that change and not to its own time running out.
  REQUIRE(isSeen("EventGainsPopup"));
  menu->open("MainScreen");
  run.wait(0.5);
  CHECK(!isSeen("EventGainsPopup"));
}

TEST_CASE_FIXTURE(HomeRun, "a mark is gone as soon as the player has seen what it is for") {
  auto& heroes = service<Meta::LegendsManager>();
  CHECK(await(heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"))));
  player->data.battleAnalytics().gameModsData["Deathmatch"].played = 10;
  menu->open("MainScreen");
  run.wait(1);
  const std::pair<Meta::TutorialId, const char*> CASES[] = {
      {Meta::TutorialId::ChangeNameOpened, "PlayerInfoWidget/New"},
      {Meta::TutorialId::FreeRewardsDisplayed, "MainScreen/FreeRewards/Notification"}};
  for (const auto& [reason, mark] : CASES) {
    CAPTURE(std::string(mark));
    CHECK(isSeen(mark));
    // The mark is checked directly after this call, without a wait, so it has to react to the
    // change itself and not wait for the screen to be opened again.
    player->data.completeTutorial(reason);
    CHECK(!isSeen(mark));
  }
}

TEST_CASE_FIXTURE(HomeRun, "whoever wants to play new modes at once is at home when he has chosen one") {
  menu->open("LegendsScreen");
  run.wait(1);
  player->PlanDataRefresh();  // as live events do when they are unlocked: the refresh will close all windows
  publish(Events::ModesUnlocked({"Group1"}));
  run.wait(1);
  // The news is held back while a refresh is planned, as it would be closed along with the other
  // windows. It appears only after refresh() has run.
  CHECK(!isSeen("ModeUnlockedDialog"));
  refresh();
  REQUIRE(run.until("ModeUnlockedDialog/Play"));
  run.wait(0.5);
  CHECK(run.tap("ModeUnlockedDialog/Play"));
  CHECK(run.until("ModeSelectDialog"));
  // The player started from another screen and has chosen nothing in the dialog yet. Play must
  // therefore bring up the main screen as well as the choice of modes.
  CHECK(run.until("MainScreen"));
}

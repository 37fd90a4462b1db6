// Lessons in the menu, with players who don't do what the guide tells them.
#include <doctest/doctest.h>

#include <random>

#include "framework/content/tables/HeroTables.h"
#include "framework/content/tables/ProgressTables.h"
#include "game/crates/CratesManager.h"
#include "game/flow/events/AnalyticsEvent.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gui/crates/OpenCrateDialog.h"
#include "game/gui/lessons/HighlightElementsOverlay.h"
#include "game/gui/lessons/MenuTutorialsManager.h"
#include "game/gui/widgets/HighligterGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/requests/DebugRequests.h"
#include "playtests/windows/HomeRun.h"

using namespace Corvane::Core;
using namespace QV;

namespace {
// Plays the menu's lessons by taps and keys, and checks where the guide points and what the player
// can still do. The fixture picks a hero and comes home, which switches the lessons on and
// publishes that the menu was entered. After that, led() reads the name of what the overlay
// highlights, press() taps it, and startAnew() throws the running lesson away, fetches the
// player's data again and comes home once more. What a test gives the player on the server
// therefore reaches the lessons by startAnew(). Tests of the overlay alone use HomeRun and call
// ShowOverlay() before Show().
struct Lessons : HomeRun {
  Lessons() {
    auto& heroes = service<Meta::LegendsManager>();
    REQUIRE(await(heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"))));
    comeHome();
  }
  void comeHome() {
    // The manager is switched on before GameFlowEnterMenu is published, so that it is already
    // active when the event comes.
    service<Meta::MenuTutorialsManager>().object().setActive(true);
    menu->open("MainScreen");
    run.wait(0.5);
    publish(Events::GameFlowEnterMenu{});
    run.wait(2);
  }
  void startAnew() {  // as after a new start of the game: only the server remembers what he has done
    auto& gui = container().get<GUIModule>();
    // Needs a lesson in the menu, as the result of find() is used at once. It goes before
    // comeHome(), so the guide has to begin from the player's data and not from where she stood.
    menu->object().find("Lesson")->destroy();
    // Hides a copy of the list, because visibleDialogs itself changes as the dialogs close.
    gui.InstantHideDialogs(GUIModule::Dialogs(gui.visibleDialogs));
    await(player->RefreshPlayerDayaAsync());
    comeHome();
  }
  // Taps twice on what the guide points at, as impatient players do.
  void press() {
    // Something must be highlighted, since back() needs an element; loops that can't be sure of it
    // look at led() first. The Ref keeps hold of the element when the first tap changes the
    // overlay's list.
    const engine::Ref<engine::Object> next = menu->Get<Gui::HighlightElementsOverlay>()->elements().back();
    // The corners are read once, so the second tap hits the same spot even if the first one moved
    // or closed the button. Corners 0 and 2 are opposite: (100, 200) and (300, 260) give the
    // middle (200, 230).
    const auto corners = next->rect()->worldCorners();
    for (int i = 0; i < 2; i++) run.tap((corners[0] + corners[2]).xy() / 2);
    run.wait(1.5);
  }
  // The name of what the guide wants him to press; empty: nothing.
  std::string led() const {
    // Takes the first element, whereas press() taps the last one; the two differ when several are
    // highlighted together.
    const auto& elements = menu->Get<Gui::HighlightElementsOverlay>()->elements();
    return elements.empty() ? "" : elements.front()->name();
  }
  bool isTaught() const { return menu->container().get<Meta::MenuTutorialsManager>().tutorialInProgress(); }
};
}  // namespace

TEST_CASE_FIXTURE(Lessons, "the guide's words lie beside what they speak of, also when the screen gets another size") {
  auto& overlay = *menu->Get<Gui::HighlightElementsOverlay>();
  for (const int height : {960, 700, 1170}) {
    CAPTURE(height);
    engine::Screen::get().resize(540, height);
    run.wait(0.5);
    const auto words = overlay.object().below<Gui::PanelMessageGui>()->object().rect()->worldCorners();
    const auto button = seen("MainScreen/Play").rect()->worldCorners();
    // Corner 0 is the lower one, corner 2 the upper one, and y grows upwards: the lower edge of
    // the words must lie above the upper edge of the button.
    CHECK(words[0].y > button[2].y);
  }
}

TEST_CASE_FIXTURE(HomeRun, "where the guide only suggests something, a small phone still shows what else there is") {
  auto& overlay = *menu->Get<Gui::HighlightElementsOverlay>();
  menu->open("ModeSelectDialog");
  run.wait(1);
  overlay.ShowOverlay();
  overlay.Show({&seen("ModeSelectDialog/Panels/Plate")}, "Choose one", Gui::Leading::Suggest);
  run.wait(1);
  const auto words = overlay.object().below<Gui::PanelMessageGui>()->object().rect()->worldCorners();
  const auto window = seen("ModeSelectDialog/Window").rect()->worldCorners();
  // The words may reach no higher than the lowest tenth of the window. If it stood between y 100
  // and y 900, their upper edge would have to stay below 100 + 800 / 10 = 180.
  CHECK(words[2].y < window[0].y + (window[2].y - window[0].y) / 10);
}

TEST_CASE_FIXTURE(HomeRun, "the guide's words go when she has nothing more to say") {
  auto& overlay = *menu->Get<Gui::HighlightElementsOverlay>();
  engine::Object& bar = engine::Object::create("Bar", &menu->object());
  bar.add<engine::Image>();
  overlay.ShowOverlay();
  for (const char* text : {"Press it", ""}) {
    CAPTURE(text);
    overlay.Show({&bar}, text, Gui::Leading::Watch);
    run.wait(1);
    const auto words = overlay.object().below<Gui::PanelMessageGui>()->object().rect()->worldCorners();
    // Whether the words are gone is judged by their place: their lower edge has then left the
    // screen at the top. Comparing two truth values lets one line check both rounds of the loop.
    CHECK((words[0].y < float(engine::Screen::get().height)) == (text[0] != 0));
  }
}

TEST_CASE_FIXTURE(HomeRun, "no frame shines before the guide speaks") {
  auto& overlay = *menu->Get<Gui::HighlightElementsOverlay>();
  overlay.ShowOverlay();
  run.wait(0.1);
  // Show() hasn't been called yet, so there is nothing to frame. Frames that exist but are
  // switched off are allowed, hence ActiveOnly.
  CHECK(overlay.object().all<Gui::HighligterGui>(engine::Search::ActiveOnly).empty());
}

TEST_CASE_FIXTURE(HomeRun, "the guide's frame lies around what it frames, also what still grows when she speaks") {
  auto& overlay = *menu->Get<Gui::HighlightElementsOverlay>();
  engine::Object& row = engine::Object::create("Row", &menu->object());
  row.add<engine::Image>();
  row.rect()->setSize({400, 200});
  // The row begins at 0.7 of its size, 280 by 140, and needs a quarter of a second to reach 400 by
  // 200. Show() is called while it is still small, so a frame measured just then and left alone
  // would fail the checks below.
  row.setLocalScale(engine::Vector3::one() * 0.7f);
  engine::scaleTo(row, engine::Vector3::one(), 0.25f);
  overlay.ShowOverlay();
  overlay.Show({&row}, "Press it", Gui::Leading::Suggest);
  run.wait(0.5);
  const engine::Vector2 frame = seen("HighlightElementsOverlay/Inner").rect()->size();
  CHECK(frame.x > 400);
  CHECK(frame.y > 200);
}

TEST_CASE_FIXTURE(HomeRun, "the guide's words make room for what is still on its way when she speaks") {
  auto& overlay = *menu->Get<Gui::HighlightElementsOverlay>();
  engine::Object& bar = engine::Object::create("Bar", &menu->object());
  bar.add<engine::Image>();
  // When Show() is called, the bar is still 1200 units below the place that it reaches a quarter
  // of a second later. The words have to suit the place where it ends, which is why the check
  // waits until 0.8 seconds have passed.
  bar.rect()->setAnchoredPosition({0, -1500});
  engine::anchorTo(*bar.rect(), {0, -300}, 0.25f);
  overlay.ShowOverlay();
  overlay.Show({&bar}, "There it comes", Gui::Leading::Suggest);
  run.wait(0.8);
  const auto words = overlay.object().below<Gui::PanelMessageGui>()->object().rect()->worldCorners();
  CHECK(words[0].y > bar.rect()->worldCorners()[2].y);
}

TEST_CASE_FIXTURE(Lessons, "whoever is led can press only what he is led to, and all of any other window that opens") {
  CHECK(led() == "Play");
  // The results of these taps aren't checked, because nothing is meant to happen: neither the two
  // buttons nor the back key may open or close anything while the guide leads to Play.
  run.tap("SettingsWidget/Settings");
  run.tap("BottomWidget/Heroes");
  run.key(engine::Key::Back);
  run.wait(1);
  CHECK(container().get<GUIModule>().visibleDialogs.empty());
  CHECK(isSeen("MainScreen"));

  menu->open("SettingsDialog");
  run.wait(1);
  // The guide steps aside while another window is open, or its Close button couldn't be pressed,
  // and takes up the same step when the window is gone.
  CHECK(led() == "");
  run.tap("SettingsDialog/Window/Close");
  run.wait(1);
  CHECK(!isSeen("SettingsDialog"));
  CHECK(led() == "Play");

  for (int i = 0; i < 5; i++) press();  // after five presses that start no battle, the player may press any button
  run.tap("BottomWidget/Heroes");
  run.wait(1);
  CHECK(isSeen("LegendsScreen"));
  run.key(engine::Key::Back);
  run.wait(1);

  publish(Events::StartLoading{Events::StartLoading::LoadingType::StartGame});
  run.wait(1);
  CHECK(!isTaught());
  CHECK(!isSeen("HighlightElementsOverlay"));
  // The lesson counts as learned as soon as the loading begins; no battle has to be finished for
  // it.
  CHECK(player->data.IsTutorialCompleted(Meta::TutorialId::ForceToBattle));
  run.wait(2);
  CHECK(!isTaught());  // no lesson begins while a battle is loading
}

TEST_CASE_FIXTURE(Lessons,
                  "whoever ends the game in the middle of a lesson is led on from there, and nothing is given twice") {
  const char* crown = R"({"id": "Crown", "quality": 0})";
  REQUIRE(send<Server::DebugAddRewardServerAction>(Server::RewardType::WeaponAttachment, 1, crown)->isSuccess());
  // The request gives him the piece on the server. Fetching the data again makes the game aware of
  // it, and the guide now leads to Gear instead of Play.
  startAnew();
  const auto& gear = service<Meta::WeaponAttachmentsManager>();
  // Kept to show at the end that the upgrade of the lesson cost him nothing.
  const int bucks = player->data.wallet.Get(Server::Currency::Bucks);
  CHECK(led() == "Gear");
  press();
  run.key(engine::Key::Back);
  CHECK(led() == "Piece");
  startAnew();
  // Nothing is worn yet, so after the new start the way begins at Gear again, although he had
  // already been shown the piece.
  for (const char* next : {"Gear", "Piece", "Equip"}) {
    CHECK(led() == next);
    press();
  }
  CHECK(led() == "Upgrade");
  startAnew();
  for (const char* next : {"Gear", "Slot", "Upgrade"}) {  // the piece is worn now, so the guide leads to it by its slot
    CHECK(led() == next);
    press();
  }
  REQUIRE(waitFor([&] {
    run.wait(0.1);
    return led() == "Close";
  }));
  CHECK(player->data.IsTutorialCompleted(Meta::TutorialId::GearEquipAndLevel));
  // As press() taps twice, a second upgrade would show here: in a higher level, in fewer bucks, or
  // in a free level that is still left.
  CHECK(gear.GetSlot(WeaponAttachmentSlot::Helmet).level == 2);
  CHECK(player->data.wallet.Get(Server::Currency::Bucks) == bucks);
  CHECK(!gear.isNextLevelFree());
  run.tap("GearEquipDialog/Close");
  run.wait(1);
  CHECK(!isSeen("WeaponsDialog"));  // the cross of the piece closes the hero's loadout, too
  CHECK(led() == "Play");
}

TEST_CASE_FIXTURE(Lessons, "whoever had raised a slot before he learned to wear gear isn't said to have done it now") {
  const char* crown = R"({"id": "Crown", "quality": 0})";
  REQUIRE(send<Server::DebugAddRewardServerAction>(Server::RewardType::WeaponAttachment, 1, crown)->isSuccess());
  // Raises the slot without the guide, and before the lesson begins.
  REQUIRE(await(service<Meta::WeaponAttachmentsManager>().UpgradeSlot(WeaponAttachmentSlot::Helmet)));
  startAnew();
  std::string reported;
  // Gathers the names in the order in which they come, so the comparison below also notices an
  // event that is reported twice or too early.
  container().get<EventAggregator>().Subscribe<Events::AnalyticsEvent>(&*player, [&](const auto& event) {
    if (event.name.starts_with("GEAR_TUTORIAL")) reported += event.name + " ";
  });
  while (led() != "Close") press();
  // The three steps that he took under the guide are reported, but no fourth one for the upgrade,
  // which he had made before.
  CHECK(reported == "GEAR_TUTORIAL_DIALOG_OPENED GEAR_TUTORIAL_GEAR_SELECTED GEAR_TUTORIAL_GEAR_EQUIPPED ");
}

TEST_CASE_FIXTURE(Lessons, "nobody is asked whether he wants to play while the guide sends him into battle") {
  winBattles(1);
  const char* crown = R"({"id": "Crown", "quality": 0})";
  REQUIRE(send<Server::DebugAddRewardServerAction>(Server::RewardType::WeaponAttachment, 1, crown)->isSuccess());
  startAnew();
  const char* const HINT = "SpecialElementsOverlay/Arrow";
  while (led() != "Play") {
    press();
    // The next step may come a moment later. Without this wait, press() could meet an overlay that
    // highlights nothing.
    REQUIRE(waitFor([&] { return run.wait(0.1), !led().empty(); }));
    CHECK(!isSeen(HINT));
  }
  for (const float secondsAway : {0.5f, 3.f}) {  // only after a short absence does the guide lead to Play again
    CAPTURE(secondsAway);
    run.tap("BottomWidget/Heroes");
    run.wait(secondsAway);
    run.tap("BottomWidget/Home");
    run.wait(2);
    const bool isSent = led() == "Play";
    CHECK(isSent == (secondsAway < 1));
    // Exactly one of the two is there: after half a second away the guide without the arrow, after
    // three seconds the arrow without the guide.
    CHECK(isSeen(HINT) != isSent);
  }
}

TEST_CASE_FIXTURE(Lessons, "of two new modes, the guide reveals the one that the player hasn't chosen yet") {
  auto& modes = service<Meta::ModeSlotsManager>();
  using enum Meta::TutorialId;
  // Marks these lessons as learned, so that they don't come before the one about modes.
  for (const auto id : {FirstCrateStartUnlocking, HeroUpgradeFirstTime}) player->data.completeTutorial(id);
  publish(Events::GameFlowLeaveMenu{});
  // This changes the data in the client alone. The test therefore goes on with comeHome() and not
  // with startAnew(), which would fetch the player's data from the server again.
  player->data.battleAnalytics().gameModsData["Deathmatch"].played = 4;
  menu->object().find("Lesson")->destroy();
  const int chosen = ModeSlots::AGAINST_THE_GAME, other = ModeSlots::AGAINST_PLAYERS;
  REQUIRE(modes.SelectModeSlot(chosen));
  menu->object().find("MainScreen/Mode")->setActive(true);  // newcomers don't have it yet
  comeHome();
  // Choosing a mode doesn't reveal it. If it did, the last check couldn't tell which of the two
  // the guide has revealed.
  REQUIRE_FALSE(modes.IsSlotRevealed(chosen));
  REQUIRE(led() == "Mode");
  press();
  REQUIRE(!led().empty());
  press();
  CHECK(modes.IsSlotRevealed(other));
  CHECK_FALSE(modes.IsSlotRevealed(chosen));
}

TEST_CASE_FIXTURE(Lessons, "a newcomer sees the time of his first crate run before he opens it, and learns that once") {
  const auto& crates = service<Meta::CratesManager>();
  REQUIRE(send<Server::DebugAddRewardServerAction>(Server::RewardType::CrateToken, 10)->isSuccess());
  startAnew();
  for (const char* next : {"Slot", "Choices"}) {
    CHECK(led() == next);
    press();
  }
  CHECK(crates.GetUnlockingSlotIndex() == 0);
  CHECK(crates.isFirstUnlockableCrateFree());  // true until a crate is opened: press() has only begun to unlock one
  // The crate is being unlocked already, but the guide stays at the choices until the new start.
  // After that she leads to Play, so the lesson isn't given again, and the crate is still
  // unlocking.
  CHECK(led() == "Choices");
  startAnew();
  CHECK(led() == "Play");
  CHECK(crates.GetUnlockingSlotIndex() == 0);
  const auto words = seen("MainScreen/Crates").all<engine::Label>(engine::Search::ActiveOnly);
  CHECK(std::ranges::count(words, "Free", &engine::Label::text) == 1);
  publish(Gui::OpenCrateDialog{0});
  run.wait(1);
  // The guide must keep quiet here, so that the player can press the button which opens the crate.
  CHECK(led() == "");
  CHECK(run.tap("CrateUnlockingDialog/First"));
  CHECK(waitToSee("RewardDialog"));
}

TEST_CASE_FIXTURE(Lessons, "whoever has merged his first pieces is free to stay and merge others") {
  const char* pieces = R"({"id": "Crown", "quality": 0})";
  REQUIRE(send<Server::DebugAddRewardServerAction>(Server::RewardType::WeaponAttachment, 3, pieces)->isSuccess());
  // With the lesson about wearing gear out of the way, the three equal pieces lead the guide to
  // merging.
  player->data.completeTutorial(Meta::TutorialId::GearEquipAndLevel);
  startAnew();
  // The limit of 20 lets the test fail, rather than run forever, if the guide never finishes.
  for (int presses = 0; presses < 20 && !led().empty(); presses++) press();
  CHECK(player->data.IsTutorialCompleted(Meta::TutorialId::GearMerging));
  run.key(engine::Key::Back);  // closes the window that shows the better piece
  run.wait(2);
  CHECK(isSeen("WeaponsDialog/Merging"));
  CHECK(led() == "");
}

TEST_CASE_FIXTURE(Lessons, "whatever a player presses while he is taught, he can go on") {
  using enum Server::RewardType;
  const char* pieces = R"({"id": "Crown", "quality": 0})";
  REQUIRE(send<Server::DebugAddRewardServerAction>(WeaponAttachment, 3, pieces)->isSuccess());
  REQUIRE(send<Server::DebugAddRewardServerAction>(CrateToken, 10)->isSuccess());
  startAnew();
  // The fixed seed makes each run press the same things, so a failure can be repeated.
  std::minstd_rand random(3);
  const auto chance = [&](int percent) { return int(random() % 100) < percent; };
  // While he is led, a round follows the guide in 25 of 100 cases, presses back in 15 (20 percent
  // of the other 75) and taps anywhere in 60. When nothing is highlighted, the first branch is
  // skipped, and it is 20 to 80.
  for (int i = 0; i < 600; i++) {
    if (chance(25) && !led().empty()) press();
    else if (chance(20)) run.key(engine::Key::Back);
    else run.tap({float(random() % 540), float(random() % 960)});
    run.wait(0.15);
  }
  // Clears away whatever windows the random taps have left, so that the second part begins from a
  // known state.
  auto& gui = container().get<GUIModule>();
  gui.InstantHideDialogs(GUIModule::Dialogs(gui.visibleDialogs));
  using enum Meta::TutorialId;
  const auto isNew = [&](Meta::TutorialId id) { return !player->data.IsTutorialCompleted(id); };
  // From here on he behaves: he follows the guide wherever she leads. If the random part had
  // blocked a lesson, the 60 rounds would run out with that lesson still new.
  for (int i = 0; i < 60 && (isNew(FirstCrateStartUnlocking) || isNew(GearEquipAndLevel) || isNew(GearMerging)); i++) {
    if (led() == "Play") startAnew();  // skips the battle, and returns to the menu as after one
    else if (!led().empty()) press();
    else if (!gui.visibleDialogs.empty()) {  // some dialogs ignore the back key
      run.key(engine::Key::Back);
      // For dialogs that close by a tap beside them: the middle of the screen's width, close to
      // its lower edge.
      run.tap({270, 60});
    } else if (!isSeen("MainScreen")) menu->open("MainScreen");
    run.wait(1);
  }
  for (auto id : {FirstCrateStartUnlocking, GearEquipAndLevel, GearMerging}) CHECK_MESSAGE(!isNew(id), nameOf(id));
}

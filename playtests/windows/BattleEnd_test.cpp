// The end screen of a battle, and the menu after it.
#include <doctest/doctest.h>

#include "engine/interface/Label.h"
#include "framework/gui/TextCheck.h"
#include "framework/store/IAPModule.h"
#include "game/crates/CratesManager.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gui/battleend/EndMenuScreen.h"
#include "game/gui/lessons/HighlightElementsOverlay.h"
#include "game/gui/lessons/MenuTutorialsManager.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/MasteryManager.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/progression/BattleBonusManager.h"
#include "game/progression/TrophyManager.h"
#include "game/requests/DebugRequests.h"
#include "playtests/windows/HomeRun.h"

using namespace QV;
using namespace Corvane::Core;

namespace {
// Stands in for a battle by publishing the events that one would send, so that no battle has to be
// played. The tests then publish BattleEndAnswered themselves when they want the end screen.
struct AfterBattle : HomeRun {
  AfterBattle() {
    // The battles are fought with the selected hero, and the tests below give trophies and mastery
    // to Sarah by name, so she has to be the one selected.
    CHECK(await(
        service<Meta::LegendsManager>().pickStartHero(*service<Meta::LegendsManager>().GetPlayerLegend("Sarah"))));
  }
  void win() { fight(1); }
  // Sends connection, start and end in the order of a real battle, and returns once the result is
  // there, so that callers may read result() at once. Without a mode, the selected one is played;
  // kills and tokens are the same in each battle.
  void fight(int place, std::shared_ptr<const GameModeSetting> mode = nullptr, int inTeamPosition = 0) {
    if (!mode) mode = service<Meta::ModeSlotsManager>().GetSelectedGameMode();
    // The counter rises first, so the battles are called "battle 1", "battle 2" and so on, and no
    // two of one test share an id.
    publish(Events::ConnectedToBattle{.battleId = "battle " + std::to_string(++m_Battles)});
    publish(Events::GameStart{mode, &*service<Meta::LegendsManager>().selected});
    Events::BattleEndForMeEvent end;
    end.playerPosition = place;
    end.inTeamPosition = inTeamPosition;
    end.playerKills = 5;
    end.hotwTokens = 2;
    end.legendLink.ability = service<Meta::LegendsManager>().selected->ability();
    publish(Events::BattleEndedForMe{end});
    REQUIRE(waitFor([&] { return result().hasResult(); }));
  }
  const Game::GameResultHolder& result() const { return service<Game::GameResultHolder>(); }

 private:
  int m_Battles = 0;
};
}  // namespace

TEST_CASE_FIXTURE(AfterBattle, "what a battle brought is told alike to whoever watches and to whoever is in a hurry") {
  // Wins until a battle brings a new rank, because only then is there a dialog that a hurried
  // player could miss.
  do win();
  while (result().trophies().rankNew == result().trophies().rankLast);
  // Indexed by isInHurry: 0 holds what the patient player was told, 1 what the hurried one was.
  std::string told[2];
  for (const bool isInHurry : {false, true}) {
    std::string& all = told[isInHurry];
    // Notes the dialogs in the order in which they open. Other windows are passed over, as only a
    // GUIDialog survives the cast.
    auto hearing = container().get<EventAggregator>().GetEvent<GuiWindowShownEvent>().Subscribe(
        menu, [&](const GuiWindowShownEvent& shown) {
          if (dynamic_cast<GUIDialog*>(&shown.window)) all += shown.window.object().name() + " ";
        });
    // Both rounds show the result of the same battle, as none is fought in between. Otherwise the
    // two texts could differ for other reasons than the hurry.
    publish(Events::BattleEndAnswered{});
    REQUIRE(run.until("EndMenuScreen/Skip"));
    auto& screen = *menu->Get<Gui::EndMenuScreen>();
    run.wait(1);
    if (isInHurry) {
      // One tap on Skip has to bring all animations to their end within 0.1 seconds.
      REQUIRE(run.tap("EndMenuScreen/Skip"));
      run.wait(0.1);
      CHECK(screen.animationsFinished);
    }
    // Gives the patient player up to 10 more seconds. The labels are read only after that, when
    // both rounds have reached the same final state.
    for (int i = 0; i < 100 && !screen.animationsFinished; i++) run.wait(0.1);
    CHECK(screen.animationsFinished);
    for (engine::Label* label : screen.object().all<engine::Label>(engine::Search::ActiveOnly))
      all += label->text() + " ";
    // Has to end before the dialogs are closed and the main screen opens, so that nothing shown
    // from here on is added. The handler also holds references to locals of this round.
    hearing.Dispose();
    // Back closes one dialog at a time, and several may lie on top of each other.
    while (!container().get<GUIModule>().visibleDialogs.empty()) {
      run.key(engine::Key::Back);
      run.wait(1);
    }
    menu->open("MainScreen");
    run.wait(1);
  }
  CHECK(told[0] == told[1]);
  // Two texts that both lack the dialog would be alike as well, so its name is looked for, too.
  CHECK(told[0].find("NewRankReachedDialog") != std::string::npos);
}

TEST_CASE_FIXTURE(AfterBattle, "whoever taps Exit on and on sees his results, and whoever has seen them goes on") {
  win();
  bool isOver = false;
  auto hearing = container().get<EventAggregator>().GetEvent<Events::BattleEndSeen>().Subscribe(
      menu, [&](auto&) { isOver = true; });
  // Each row holds the wait before the first tap, the time between taps, and the bounds for the
  // whole. Tapping from the start every 0.2 seconds must take 1.9 to 2.5 seconds; whoever looks
  // for 0.6 seconds first is let go by his first tap, so about 0.6 seconds in all.
  for (const auto& [wait, apart, least, most] : {std::tuple{0., 0.2, 1.9, 2.5}, std::tuple{0.6, 0.2, 0.6, 0.7}}) {
    CAPTURE(wait);
    isOver = false;
    publish(Events::BattleEndAnswered{});
    REQUIRE(run.until("EndMenuScreen/Continue"));
    const double start = engine::Time::unscaledNow();
    // Once the screen is over, the step waits 0 seconds, or 0.2 seconds would be added to the
    // measured time. The limit of 5 seconds ends the loop if no tap ever counts.
    for (run.wait(wait); !isOver && engine::Time::unscaledNow() < start + 5; run.wait(isOver ? 0 : apart))
      run.tap("EndMenuScreen/Continue");
    const double seen = engine::Time::unscaledNow() - start;
    CHECK(seen > least);
    CHECK(seen < most);
    menu->open("MainScreen");
    run.wait(1);
  }
  hearing.Dispose();
}

TEST_CASE_FIXTURE(AfterBattle, "whoever is in a hurry hears all the same what the tokens of his first crate are for") {
  using Meta::TutorialId::EndScreenExplainTokens;
  while (service<Meta::CratesManager>().GetFirstCrateSlotIndex() == Meta::CratesManager::NONE) win();
  // The lessons are turned on only now, after the battles that were needed to win a crate.
  service<Meta::MenuTutorialsManager>().object().setActive(true);
  bool isOver = false;
  auto hearing = container().get<EventAggregator>().GetEvent<Events::BattleEndSeen>().Subscribe(
      menu, [&](auto&) { isOver = true; });
  publish(Events::BattleEndAnswered{});
  REQUIRE(run.until("EndMenuScreen/Skip"));
  run.wait(1);
  const auto& screen = *menu->Get<Gui::EndMenuScreen>();
  // Makes sure that the tap below really comes in the middle of the animations.
  CHECK_FALSE(screen.animationsFinished);
  // The first tap on Continue only finishes the animations. It must not leave the screen, since
  // the lesson is still to come.
  run.tap("EndMenuScreen/Continue");
  CHECK(screen.animationsFinished);
  CHECK_FALSE(isOver);
  const auto& guide = *menu->Get<Gui::HighlightElementsOverlay>();
  while (guide.elements().empty()) run.wait(0.1);
  // Three taps 0.17 seconds apart fall into the first half second of the lesson, and must not
  // dismiss it unread.
  for (int taps = 0; taps < 3; taps++) {  // he still taps Continue
    run.tap({270, 300});
    run.wait(0.17);
  }
  CHECK_FALSE(player->data.IsTutorialCompleted(EndScreenExplainTokens));
  // After a pause of half a second the same touch counts, and completes the lesson.
  run.wait(0.5);
  run.tap({270, 300});
  run.wait(1);
  CHECK(player->data.IsTutorialCompleted(EndScreenExplainTokens));
  // The touch that ended the lesson must not reach Continue as well; it takes a tap of its own to
  // leave.
  CHECK_FALSE(isOver);
  run.tap("EndMenuScreen/Continue");
  CHECK(isOver);
  hearing.Dispose();
}

TEST_CASE_FIXTURE(AfterBattle, "trophies fly only once the road is there to which they fly") {
  const auto& flying = menu->Get<Gui::SpecialElementsOverlay>()->object();
  // Kept across the battles, as the last check needs to know whether the road ever appeared.
  // Without it, four rounds with neither road nor trophies would pass.
  bool hasRoad = false;
  for (int battle = 0; battle < 4; battle++) {
    CAPTURE(battle);
    win();
    menu->open("MainScreen");
    bool haveFlown = false;
    // Looks 30 times within 3 seconds, because an icon is in sight only while it flies. One
    // sighting is enough.
    for (int i = 0; i < 30; i++) {
      run.wait(0.1);
      for (const auto* icon : flying.all<engine::Image>(engine::Search::ActiveOnly))
        haveFlown |= icon->sprite() == "trophy";
    }
    hasRoad = isSeen("RankAndTrophyRewardWidget/Content");
    // Works both ways: no trophies may fly without a road, and none may be missing when there is
    // one.
    CHECK(haveFlown == hasRoad);
    // Leaves the main screen, so that the next round enters it afresh.
    menu->open("LegendsScreen");
    run.wait(1);
  }
  CHECK(hasRoad);
}

TEST_CASE_FIXTURE(AfterBattle, "the Gold that a battle paid has its coin") {
  const auto has = [this] { return player->data.wallet.Get(Server::Currency::Gold); };
  const int before = has();
  win();
  // If the battle had paid nothing, the amount below would prove nothing, so the test stops here.
  REQUIRE(has() > before);
  publish(Events::BattleEndAnswered{});
  REQUIRE(run.until("EndMenuScreen/Gold"));
  // With 100 Gold before and 112 after the battle, the label has to read "<icon=Gold> 12".
  CHECK(seen("EndMenuScreen/Gold").get<engine::Label>()->text() == "<icon=Gold> " + std::to_string(has() - before));
}

TEST_CASE_FIXTURE(AfterBattle, "of two teams none is third") {
  // Third place in a battle of two teams: the screen has to call it a defeat instead of showing
  // "#3".
  fight(3, service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle"));
  publish(Events::BattleEndAnswered{});
  REQUIRE(run.until("EndMenuScreen/Skip"));
  run.wait(5);
  std::string told;
  for (const engine::Label* label : seen("EndMenuScreen").all<engine::Label>(engine::Search::ActiveOnly))
    told += label->text() + " ";
  CAPTURE(told);
  // The blank comes from the joining above, so this finds a label that ends with "Defeat".
  CHECK(told.find("Defeat ") != told.npos);
  CHECK(told.find("#") == told.npos);
}

TEST_CASE_FIXTURE(AfterBattle, "whoever has come to the end of a hero's mastery reads its last level") {
  // The experience is given before the battle, so that the win meets a path that is already
  // complete.
  CHECK(send<Server::DebugAddRewardServerAction>(Server::RewardType::MasteryPathExperience, 100000, "Sarah")
            ->isSuccess());
  win();
  publish(Events::BattleEndAnswered{});
  REQUIRE(run.until("EndMenuScreen/Skip"));
  run.wait(5);
  const engine::Object& screen = menu->Get<Gui::EndMenuScreen>()->object();
  // Taken from the season itself, so the test holds for a path of another length as well.
  const int last = service<Meta::MasteryManager>().season().maxLevel();
  CHECK(screen.find("MasteryBar/CurrentLevel")->get<engine::Label>()->text() == std::to_string(last));
  CHECK(screen.find("MasteryBar/ProgressXp")->get<engine::Label>()->text() == "Maximum level");
}

TEST_CASE_FIXTURE(AfterBattle, "a battle's crate can't be asked for again while the server still thinks of it") {
  player->data.AddReward({.type = Server::RewardType::SkipRewardedAd, .amount = 1}, false);
  while (service<Meta::BattleBonusManager>().offer() == Meta::BattleBonusManager::Offer::None) win();
  publish(Events::BattleEndAnswered{});
  REQUIRE(run.until("EndMenuScreen/Skip"));
  run.wait(1);
  auto& video = *seen("EndMenuScreen/Bonus").get<engine::Button>();
  CHECK(video.isInteractable());
  // Clicks the button directly, and the next line looks before any time has passed, so the
  // server's answer can't have come yet.
  video.click();
  CHECK_FALSE(video.isInteractable());
  // News about videos makes the button think anew whether it can be used. It has to stay off as
  // long as the request is under way.
  publish(Events::AdRewardedStateChanged(true));
  CHECK_FALSE(video.isInteractable());
}

TEST_CASE_FIXTURE(AfterBattle,
                  "a video gives back the trophies that a battle cost; whoever closes it too early can try again") {
  for (int i = 0; i < 3; i++) win();  // the first battles cost no trophies
  // Gives Sarah trophies to lose; the check after the defeat makes sure that she did lose some.
  CHECK(send<Server::DebugAddTrophiesAction>(500, "Sarah")->isSuccess());
  refresh();
  const auto& trophies = service<Meta::TrophyManager>();
  // A plain number that stays as it is, whereas `trophies` is a reference and tells the current
  // total at each call.
  const int before = trophies.totalTrophies();
  fight(12);
  CHECK(trophies.totalTrophies() < before);
  publish(Events::BattleEndAnswered{});
  REQUIRE(run.until("EndMenuScreen/Skip"));
  run.wait(5);
  // The first round closes the video after a second, the second round lets it run to its end. That
  // the button is waited for in both shows that breaking off doesn't use up the chance.
  for (const bool isPatient : {false, true}) {
    REQUIRE(waitToSee("EndMenuScreen/Protect"));
    seen("EndMenuScreen/Protect").get<engine::Button>()->click();
    REQUIRE(waitToSee("AdDialog"));
    run.wait(1);
    if (!isPatient) run.key(engine::Key::Back);
    REQUIRE(waitToSee("AdDialog", false));
  }
  // The trophies have to be exactly what they were before the defeat, no more and no less.
  CHECK(waitFor([&] { return trophies.totalTrophies() == before; }));
  run.wait(1);
  CHECK_FALSE(isSeen("EndMenuScreen/Protect"));
  // A defeat that cost 8 trophies reads "-8" in red, followed by "→ 0", as nothing is lost in the
  // end.
  CHECK(seen("EndMenuScreen/Trophies").get<engine::Label>()->text() ==
        "<color=#FF3B5C>" + std::to_string(result().trophies().computedTrophies) + "</color> → 0");
}

TEST_CASE_FIXTURE(AfterBattle, "whose streak outlives a defeat sees it first, and then what saves his trophies") {
  // A streak of two or more is needed before the defeat, or there would be none to outlive it.
  do win();
  while (result().response().newWinStreak < 2);
  CHECK(send<Server::DebugAddTrophiesAction>(500, "Sarah")->isSuccess());
  refresh();
  // The team loses, but the player has a good place within it, which is to keep his streak. The
  // next line makes sure of that, since the rest depends on it.
  fight(3, service<Meta::ModeSlotsManager>().GetGameModeSettings("Teambattle"), 1);
  REQUIRE(result().response().newWinStreak >= 2);
  publish(Events::BattleEndAnswered{});
  REQUIRE(run.until("EndMenuScreen/Skip"));
  run.wait(5);
  REQUIRE(isSeen("EndMenuScreen/Protect"));
  // Only complaints that one thing hides another matter here; what else the check finds about the
  // texts is passed over.
  for (const std::string& text : unreadableTexts(seen("EndMenuScreen"))) CHECK(text.find("hides") == text.npos);
}

TEST_CASE_FIXTURE(
    AfterBattle, "the experience that is told is what the player and his hero have gained: doubled, and at last none") {
  CHECK(send<Server::DebugAddRewardServerAction>(Server::RewardType::XpDoubler, 1, "")->isSuccess());
  // Hides the fixture's own `player` within this test, and gives read-only access to the data.
  const Meta::PlayerData& player = service<Meta::PlayerManager>().data;
  const auto& mastery = service<Meta::MasteryManager>();
  // Adds the experience of the completed levels to that within the current one. If the levels
  // below hold 250 and the hero has 40 more, this gives 290. The difference of two such sums stays
  // right even when a battle lifts the hero to the next level.
  const auto ofHero = [&] {
    const auto& sarah = mastery.GetDataForHero("Sarah");
    return mastery.season().TotalXpForLevel(sarah.level - 1) + sarah.xp;
  };
  bool wasDoubled = false, wasEmpty = false;
  // Fights on until a battle brings no more experience, but gives up after 40.
  for (int i = 0; i < 40 && !wasEmpty; i++) {
    const int64_t before = player.playerXp(), heroBefore = ofHero();
    win();
    const int64_t gained = player.playerXp() - before;
    // The told total, the player's gain and the hero's gain must agree after each battle, whether
    // it was doubled, plain or empty.
    CHECK(result().gainedXpTotal() == gained);
    CHECK(ofHero() - heroBefore == gained);
    wasDoubled |= result().response().doubledXp > 0;
    wasEmpty = gained == 0;
  }
  // Both kinds of battle must have occurred, or the loop would have compared only ordinary ones.
  CHECK(wasDoubled);
  CHECK(wasEmpty);
}

TEST_CASE_FIXTURE(AfterBattle, "what the hero of the week earned is told, and which rank the bucks are for") {
  grant(Server::RewardType::ModeSlot, 1, "GroupEvents");
  CHECK(send<Server::DebugAddTrophiesAction>(500, "Sarah")->isSuccess());
  const auto& week = service<Meta::HeroOfTheWeekManager>();
  grant(Server::RewardType::HeroSkin, 0, week.hero()->definitionName());
  refresh();
  // The hero may be owned already; only otherwise is he claimed. The second pair of parentheses is
  // needed because doctest can't take apart an expression with ||.
  REQUIRE((week.hero()->isOwned() || week.hero()->ClaimOrLevelUp()));
  service<Meta::LegendsManager>().Select(*week.hero());
  do win();
  while (!result().response().trophyAndRank);  // the first battles are lessons
  publish(Events::BattleEndAnswered{});
  REQUIRE(run.until("EndMenuScreen/Skip"));
  const auto& battle = *result().response().hotwBattleData;
  // The smallest of the three is above 0 only if all of them are, so each text below has something
  // to tell.
  REQUIRE(std::min({battle.bonusXp, battle.gained, battle.gainedPoints}) > 0);
  REQUIRE(isSeen("EndMenuScreen/WeekXp"));
  CHECK(seen("EndMenuScreen/WeekXp").get<engine::Label>()->text() ==
        "Hero of the week: +" + std::to_string(battle.bonusXp) + " XP");
  CHECK(result().response().doubledXp == 0);  // the bonus comes from the hero of the week alone
  // The total is coloured as a raised one although no doubler was at work.
  CHECK(seen("EndMenuScreen/TotalXp").get<engine::Label>()->color() == *engine::paletteColor("action"));
  CHECK(isSeen("EndMenuScreen/BucksRank"));
  REQUIRE(waitToSee("EventGainsPopup"));
  std::string gains;
  for (engine::Label* label : seen("EventGainsPopup").all<engine::Label>(engine::Search::ActiveOnly))
    gains += label->text() + " ";
  CAPTURE(gains);  // on some days, other events are listed there, too
  // With 12 tokens and 5 points this looks for "+12 Hero tokens +5 Hero of the week ", so amounts
  // and names must follow each other in this order.
  CHECK(gains.find("+" + std::to_string(battle.gained) + " Hero tokens +" + std::to_string(battle.gainedPoints) +
                   " Hero of the week ") != gains.npos);
}

TEST_CASE_FIXTURE(AfterBattle, "what a subscription adds to a battle is told to everybody, and given to subscribers") {
  const auto& wallet = service<Meta::PlayerManager>().data.wallet;
  auto& store = container().get<IAPModule>();
  // The second round buys something, which needs a store that is ready.
  REQUIRE(waitFor([&] { return store.initializationState() == IAPModule::InitState::Success; }));
  // The round without a subscription has to come first, as the one that is bought stays for the
  // rest of the test.
  for (const bool hasVip : {false, true}) {
    if (hasVip) {
      publish(Events::OpenVipOffer{});
      // The first tap chooses the weekly offer, the second pays for it in the store's own dialog.
      for (const char* button : {"VipOfferDialog/Window/Offer/Weekly/Price", "StoreDialog/Window/Pay"}) {
        REQUIRE(waitToSee(button));
        run.wait(0.5);
        REQUIRE(run.tap(button));
      }
      REQUIRE(waitToSee("VipOfferDialog/Window/Active/Manage"));
    }
    const int before = wallet.Get(Server::Currency::Bucks);
    win();
    CHECK(result().response().haveVIP == hasVip);
    const auto& bucks = *result().response().battleBucks;
    // The extra bucks are named in both rounds, so whoever has no subscription learns what he
    // misses.
    CHECK(bucks.vipBucks > 0);
    // With 100 bucks before, 10 for the battle and 5 extra, the wallet holds 110 without a
    // subscription and 115 with it.
    CHECK(wallet.Get(Server::Currency::Bucks) == before + bucks.baseBucks + (hasVip ? bucks.vipBucks : 0));
  }
  CHECK(send<Server::DebugAddTrophiesAction>(500, "Sarah")->isSuccess());
  refresh();
  // The subscription bought above still holds. Each defeat uses up one protection, and the note
  // already counts it: three defeats read 2, 1 and 0.
  for (const std::string left : {"2", "1", "0"}) {
    fight(12);
    publish(Events::BattleEndAnswered{});
    REQUIRE(run.until("EndMenuScreen/Skip"));
    CHECK(seen("EndMenuScreen/TrophiesNote").get<engine::Label>()->text() == "Protections left: " + left);
    run.wait(1);  // until the screen has opened: before that, no other screen can open
    menu->open("MainScreen");
    REQUIRE(run.gone("EndMenuScreen"));
  }
}

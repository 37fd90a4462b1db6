// The whole menu of the real game, from its first scene on.
#include <doctest/doctest.h>
#include <unistd.h>

#include "engine/core/ScriptedRun.h"
#include "engine/interface/Label.h"
#include "engine/sound/Mixer.h"
#include "framework/accounts/Authentication.h"
#include "framework/accounts/PlayerLogin.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/device/INotificationService.h"
#include "framework/device/SoundsManager.h"
#include "framework/download/AssetDownloadEvent.h"
#include "framework/gui/WindowKit.h"
#include "framework/modules/SceneLoader.h"
#include "framework/realtime/RealtimeClient.h"
#include "framework/realtime/RelayAddress.h"
#include "framework/server/HttpPost.h"
#include "framework/server/WebSocketModule.h"
#include "framework/store/IAPModule.h"
#include "game/accounts/GameAccountManager.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/Notifications.h"
#include "game/flow/events/OpenProgressWindows.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/lessons/MenuTutorialsManager.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/hub/Moment.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/ConnectionEvents.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/networking/RoomProperties.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/match/view/GameResourceManager.h"
#include "game/progression/SeasonManager.h"
#include "game/requests/AccountRequests.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/DebugRequests.h"
#include "game/shop/PassSeller.h"
#include "game/social/chat/ConnectionManager.h"
#include "playtests/journey/RealClient.h"
#include "servers/relay/RelayServer.h"
#include "simulation/model/RuntimeConfig.h"

using namespace Corvane::Core;
using namespace QV;

namespace {
// Starts the whole client from its first scene, picks a hero and leads the player through menu,
// parties and matches. Tests act on it by taps and keys, by events published as the game itself
// would publish them, and by direct calls to its services; then they look at what is on the
// screen. The services of the app come from container(), those of the menu from
// gui().menu()->container(). Game time passes in run.wait(), whereas tests with a relay also have
// to sleep, as it runs in real time. start() can be called again for a new launch; subscriptions
// are made after it.
struct Home : RealClient {
  Home() {
    own.reset();
    next.veterans = true;
    start();
    // Counting begins before the hero is picked, so the first entry into the menu is counted as
    // well. That is why a player who is in the menu has entered it once more than he has left it.
    count<Events::GameFlowEnterMenu>(entries);
    count<Events::GameFlowLeaveMenu>(exits);
    REQUIRE(waitToSee("PickHeroScreen/Choice/Left/Pick"));
    run.wait(1);
    run.tap("PickHeroScreen/Choice/Left/Pick");
    REQUIRE(waitToSee("MainScreen"));
  }
  void start() {
    restart();
    module->headers.clear();
    // Taps that are given as numbers, such as {30, 60}, rely on this size.
    engine::Screen::get().resize(540, 960);
    (void)engine->scenes.load("Start", engine::Scenes::Load::Alone);
  }
  template <class T> void count(int& times) {
    // The callback keeps a reference to the counter, so the counter must live as long as such
    // events can come.
    container().get<EventAggregator>().GetEvent<T>().Subscribe(module, [&times](const T&) { times++; });
  }
  bool waitToSee(std::string_view path) {
    return waitFor(
        [&] {
          // Each look lets a tenth of a second of game time pass, then asks without any further
          // waiting. The limit below ends the search for something that never appears.
          run.wait(0.1);
          return run.until(path, 0);
        },
        600);
  }
  GUIModule& gui() { return container().get<GUIModule>(); }

  engine::ScriptedRun run{*engine};
  int entries = 0, exits = 0;
};
}  // namespace

TEST_CASE_FIXTURE(Home, "when all data come anew, windows close, and the player goes on where he was") {
  // LegendsScreen comes twice, so that the last round begins on a screen which a refresh has
  // brought back, and not one that the player opened from elsewhere.
  for (const char* screen : {"MainScreen", "LegendsScreen", "LegendsScreen"}) {
    gui().menu()->open(screen);
    REQUIRE(waitToSee(screen));
    run.wait(0.5);
    gui().menu()->open("SettingsDialog");
    run.wait(0.5);
    const int before = entries;
    auto refresh = gui().menu()->container().get<Meta::PlayerManager>().RefreshPlayerDayaAsync();
    REQUIRE(waitFor([&] { return refresh.isDone(); }));
    REQUIRE(waitToSee(screen));
    run.wait(1);
    CHECK(gui().currentScreen->object().name() == screen);
    CHECK(gui().visibleDialogs.empty());
    // A refresh leaves the menu and enters it again, exactly once. A second entry would mean that
    // everything was loaded twice.
    CHECK(entries == before + 1);
    CHECK(exits == entries - 1);
  }
}

TEST_CASE_FIXTURE(Home, "whoever clicks a notification sees the screen that it names, if he may already, else home") {
  auto& clicked = container().get<INotificationService>().OnClickedNotification;
  // Takes the data from the class that defines the notifications, so the test needn't know how a
  // screen is written in them.
  const auto shop = LocalNotificationDefinition().addScreen(LocalNotificationDefinition::SHOW_SHOP).customData;
  auto& player = gui().menu()->container().get<Meta::PlayerManager>();
  // Changes the client's data alone. It has to be called again after each refresh, which brings
  // the server's data.
  const auto hasPlayed = [&] { player.data.battleAnalytics().gameModsData["Deathmatch"].played = 10; };
  hasPlayed();  // no lesson keeps him from other buttons
  run.wait(1);
  gui().menu()->open("SettingsDialog");
  run.wait(0.5);
  clicked(shop);
  run.wait(1);
  // The shop isn't unlocked yet, so the click leads home, and it closes the settings that were
  // open.
  CHECK(run.until("MainScreen", 0));
  CHECK_FALSE(run.until("SettingsDialog", 0));

  const std::vector<Server::RewardDataRaw> usual;
  auto offer = std::make_shared<Server::DebugStartSpecialOfferAction>("StarterPack", "", usual);  // unlocks the shop
  await(container().get<ServerModule>().LoadRequest(offer));
  await(player.RefreshPlayerDayaAsync());
  hasPlayed();
  REQUIRE(waitToSee("MainScreen"));
  run.wait(1);
  clicked(shop);
  CHECK(waitToSee("ShopScreen"));
  // A notification that names no screen leads home, too.
  clicked({});
  CHECK(waitToSee("MainScreen"));
}

TEST_CASE_FIXTURE(Home, "newer data that close all windows leave the question that a failed request waits for") {
  // Lets one kind of request fail and all others pass, so the refresh itself meets no trouble.
  own->setFaults([](const std::string& id) { return Fault{id == "sessionEnd" ? Fault::BadGateway : Fault::None}; });
  engine->pauseApp(true);  // tells the server how long he has played
  engine->pauseApp(false);
  REQUIRE(waitToSee("GenericDialog/Window/Main"));
  // The refresh begins while the question is open. The three seconds give it the time in which it
  // could wrongly close the dialog.
  auto refresh = gui().menu()->container().get<Meta::PlayerManager>().RefreshPlayerDayaAsync();
  run.wait(3);
  // The server is well again before the player answers, so his one press is enough for the request
  // and then for the refresh.
  own->setFaults({});
  REQUIRE(run.until("GenericDialog/Window/Main"));
  run.wait(0.5);
  run.tap("GenericDialog/Window/Main");
  CHECK(waitFor([&] { return refresh.isDone(); }));
  CHECK(waitToSee("MainScreen"));
}

TEST_CASE_FIXTURE(Home,
                  "whoever can't be logged in is tried again, also if another message takes the place of this one") {
  // Each request whose id begins with identity/ fails, so no login can succeed until the faults
  // are taken away.
  own->setFaults(
      [](const std::string& id) { return Fault{id.starts_with("identity/") ? Fault::BadGateway : Fault::None}; });
  auto& player = gui().menu()->container().get<Meta::PlayerManager>();
  // Two requests may be told at the same time that the login is no longer valid.
  for (int i = 0; i < 2; i++) (void)player.ClearAndRegisterAgain();
  REQUIRE(waitToSee("GenericDialog/Window/Main"));
  run.wait(3);
  REQUIRE_FALSE(run.until("MainScreen", 0));
  int downloads = 0;
  // Counted from here on, while no login can succeed yet, so that at the end just the data of the
  // new login are counted.
  count<Events::PlayerDataGetDone>(downloads);
  container().get<EventAggregator>().Publish(
      Gui::GenericDialogData::CreateDialog("ID_Error", "ID_FailedToSwitch", "ID_Ok", nullptr));
  const auto* text = container().get<GUIModule>().visibleDialogs.back()->object().find("Text");
  // A copy, to be compared with what the label says five seconds later, when a new try may have
  // failed.
  const std::string message = text->get<engine::Label>()->text();
  run.wait(5);
  CHECK(text->get<engine::Label>()->text() == message);  // the message stays until the player presses its button
  own->setFaults({});
  run.tap("GenericDialog/Window/Main");
  CHECK(waitToSee("MainScreen"));
  // Gives a second download the time to show itself: two calls asked for a new login, but the data
  // may come just once.
  run.wait(5);
  CHECK(downloads == 1);
}

TEST_CASE_FIXTURE(Home, "whoever answers a lost connection by the back key is led home") {
  auto isGone = container().get<SceneLoader>().DestroySceneAsync("MainMenu");  // as when a battle begins
  REQUIRE(waitFor([&] { return isGone.isDone(); }));
  auto& flow = *engine->scenes.find("MainScene")->all<GameFlowManager>().front();
  flow.AllowReconnect();
  flow.EndGame();
  REQUIRE(waitToSee("LoadingOverlay"));
  container().get<EventAggregator>().Publish(Networking::GameDisconnected{.canReconnect = true});
  REQUIRE(waitToSee("GenericDialog/Window/Main"));
  for (int taps = 0; taps < 3; taps++) {  // beside the question, as if he still steered his hero
    run.tap({30, 60});
    // Taps beside the window must leave the question open; the back key, in contrast, is an answer
    // and means that he gives the battle up.
    run.wait(1);
  }
  REQUIRE(run.until("GenericDialog/Window/Main", 0));
  run.key(engine::Key::Back);
  CHECK(waitToSee("MainScreen"));
}

TEST_CASE_FIXTURE(Home,
                  "whoever's line breaks on his last screen is led home, and only whoever may still fight is asked") {
  auto& main = *engine->scenes.find("MainScene");
  auto& flow = *main.all<GameFlowManager>().front();
  auto& results = *main.all<QV::Game::GameResultHolder>().front();
  auto& events = container().get<EventAggregator>();
  (void)flow.StartGameMode(main.all<Meta::ModeSlotsManager>().front()->GetGameModeSettings("Deathmatch"));
  // No line is really broken here: the test publishes both the connection and its loss, and so it
  // can try each screen without playing a battle.
  Events::ConnectedToBattle battle{};
  battle.battleId = "first";
  battle.reconnect = true;
  events.Publish(battle);
  int asked = 0;
  count<Gui::GenericDialogData>(asked);
  const struct {
    const char* screen;
    bool isResultTold, isAsked;
  } CASES[] = {{"EndGameScreen", false, true},  // after a death: the player waits for his next life
               {"SpectateScreen", true, true},  // the player watches his friends, who still fight
               {"TDMEndGameScreen", true, false}};
  for (const auto& [screen, isResultTold, isAsked] : CASES) {
    CAPTURE(std::string(screen));
    // The result of the case before must go, or the flow would still take it as told.
    results.ClearData();
    if (isResultTold) results.SimpleGameEnd({});
    REQUIRE(flow.isResultTold() == isResultTold);
    // Gives the present screen another name instead of opening the real one; the name is what the
    // cases differ by.
    gui().newScreen->object().setName(screen);
    events.Publish(Networking::GameDisconnected{.canReconnect = true});
    // Reads the number of questions and sets it back to 0 for the next case. In the last two cases
    // the result is told, yet just one of them asks: the screen decides, not the result alone.
    CHECK(std::exchange(asked, 0) == int(isAsked));
  }
}

TEST_CASE_FIXTURE(Home, "whoever waits for a friend on the way into a battle reads so, but not over its lobby") {
  auto& events = container().get<EventAggregator>();
  events.Publish(Networking::TeamBattleConnectionProgress{true});
  run.wait(0.5);
  // Nobody has begun to connect yet, so this progress belongs to the lobby, and no overlay may
  // cover it. After StartConnecting the same event brings the overlay.
  CHECK_FALSE(run.until("LoadingOverlay", 0));
  events.Publish(Networking::StartConnecting{});
  events.Publish(Networking::TeamBattleConnectionProgress{true});
  REQUIRE(waitToSee("LoadingOverlay/Turning"));
  const engine::Object* title = engine->scenes.find("MainSystemMenu")->find("LoadingOverlay/Title");
  CHECK(title->get<engine::Label>()->text() == "Waiting for others");
  events.Publish(Networking::TeamBattleConnectionProgress{true, "Ann, Ben"});
  // With names in the event, the title names the friends; without them it speaks of others.
  CHECK(title->get<engine::Label>()->text() == "Waiting for Ann, Ben");
  CHECK(run.until("LoadingOverlay/Turning", 0));
}

TEST_CASE_FIXTURE(Home, "a party outlives the message that a friend was missing on the way into its battle") {
  using Error = Networking::TeamBattleFriendError;
  const RelayServer relay({});
  // Must be set before the game joins anybody, so that it speaks to the relay of this test.
  container().get<RelayAddress>().address = relay.address();
  auto modes = std::make_shared<Server::DebugAddRewardServerAction>(Server::RewardType::ModeSlot, 1, "Group1");
  await(container().get<ServerModule>().LoadRequest(modes));
  auto& player = gui().menu()->container().get<Meta::PlayerManager>();
  await(player.RefreshPlayerDayaAsync());
  player.data.battleAnalytics().gameModsData["Deathmatch"].played = 10;  // else the game chooses his modes for him
  auto& flow = *engine->scenes.find("MainScene")->all<GameFlowManager>().front();
  (void)flow.OnPlayerAcceptJoinCode("friend");
  const auto isThere = [&] {
    usleep(20000);  // the relay runs in real time
    return flow.othersInParty() == 1;
  };
  // Up to 1000 looks with 20 milliseconds of sleep in each, so the friend's party has at least 20
  // real seconds to be joined.
  REQUIRE(waitFor(isThere, 1000));
  // The error that ends the party stands last, because the others need a party that is still
  // there.
  for (const char* text : {Error::FRIEND_DISCONNECTED, Error::FRIEND_TIMEOUT, Error::FRIENDS_HAVE_DIFFERENT_TEAM}) {
    container().get<EventAggregator>().Publish(Error{text});
    REQUIRE(waitToSee("GenericDialog/Window/Main"));
    run.wait(0.5);
    run.tap("GenericDialog/Window/Main");
    run.wait(0.5);
    // Two of the errors are mere messages, and the party goes on. Friends in different teams can't
    // stay together, so that one dissolves it.
    CHECK(flow.isInParty() == (text != Error::FRIENDS_HAVE_DIFFERENT_TEAM));
  }
}

TEST_CASE_FIXTURE(Home,
                  "whoever waits to be let into a party may close the window, and has pressed Join all the same") {
  const RelayServer relay({});
  container().get<RelayAddress>().address = relay.address();
  // While this header is there, requests are sent in the friend's name, so the code below is hers.
  // It is removed right afterwards, so that the player speaks for himself again.
  module->headers.push_back(
      [token = registered("friend")->serverResult->token] { return TextMap::Entry("token", token); });
  const std::string code = send<Server::GenerateTeamCodeAction>()->serverResult->teamCode;
  module->headers.pop_back();
  // Waits until the Join button bears this word. The dialog is taken from the menu whether it is
  // open or not, so this works while the window changes.
  const auto says = [&](const std::string& word) {
    return waitFor(
        [&] {
          usleep(2000);  // the relay runs in real time
          const auto* join = gui().menu()->Get("JoinEnterCodeDialog")->object().find("Window/Join");
          return join->get<engine::Label>()->text() == word;
        },
        2000);
  };
  container().get<EventAggregator>().Publish(Events::OpenJoinParty{code});  // the friend isn't there to let him in
  REQUIRE(waitToSee("JoinEnterCodeDialog"));
  REQUIRE(says("Loading"));
  run.wait(0.5);
  run.key(engine::Key::Back);
  run.wait(0.5);
  // The back key doesn't close the window while he waits to be let in, but its Close button does.
  CHECK(run.until("JoinEnterCodeDialog", 0));
  run.tap("JoinEnterCodeDialog/Window/Close");
  CHECK(run.gone("JoinEnterCodeDialog"));
  container().get<EventAggregator>().Publish(Events::OpenJoinParty{});
  REQUIRE(waitToSee("JoinEnterCodeDialog"));
  // The event brings no code this time, and still the button says Loading: closing the window
  // hasn't stopped the attempt. When it has failed, the button says Join again.
  CHECK(says("Loading"));
  CHECK(says("Join"));
  CHECK(waitToSee("GenericDialog"));  // it says why he wasn't let in
}

TEST_CASE_FIXTURE(Home, "a guest whose leader is away enters a code in peace, until she is back") {
  const RelayServer relay({});
  container().get<RelayAddress>().address = relay.address();
  const auto friends = registered("friend")->serverResult;
  // Plays the leader without a second game: a bare client of the relay, moved by the test itself.
  RealtimeClient leader(relayAt(relay.address()));
  leader.userId = friends->hashedId;
  leader.appVersion = "p:" + engine::Device::get().appVersion;
  // These two callbacks form a chain: connected, then in the lobby, then the room. Because it
  // hangs on the connection, the same chain opens the room anew when the leader connects a second
  // time.
  leader.connectedToMaster.add([&] { leader.joinLobby("teamCreateLobby", false); });
  leader.joinedLobby.add([&] {
    Properties room =
        engine->scenes.find("MainScene")->all<Networking::RealtimeConnection>().front()->terms().fingerprints();
    room[Networking::PartyKey::seat(leader.userId)] = int32_t(0);
    room[RoomProperty::PLAYER_TTL] = int32_t(60000);
    // Names both players, as the guest has to be on the list of the room.
    room[RoomProperty::GUESTS] =
        std::vector{leader.userId, gui().menu()->container().get<Meta::PlayerManager>().data.playerId()};
    leader.createRoom(leader.userId, room);
  });
  leader.connectToRegion("us");
  module->headers.push_back([&] { return TextMap::Entry("token", friends->token); });
  const std::string code = send<Server::GenerateTeamCodeAction>()->serverResult->teamCode;
  module->headers.pop_back();
  auto& flow = *engine->scenes.find("MainScene")->all<GameFlowManager>().front();
  int64_t now = 0;
  const auto soon = [&](auto condition, int pictures = 1000) {
    return waitFor(
        [&] {
          // The leader gets 20 milliseconds for each 20 that are slept, so her clock keeps pace
          // with the relay. Her callbacks depend on this, so all waiting in this test goes through
          // soon().
          leader.pump(now += 20);
          usleep(20000);  // the relay runs in real time
          return condition();
        },
        pictures);
  };
  auto join = flow.JoinTeamAsync(code);
  REQUIRE(soon([&] { return join.isDone(); }));
  leader.disconnect();
  REQUIRE(soon([&] { return flow.isFree(); }));
  // The leader's absence sets the guest free to do other things, but doesn't end the party. Both
  // have to be true, or the rest of the test would prove nothing.
  REQUIRE(flow.isInParty());
  for (const std::string window : {"InviteDialog", "JoinEnterCodeDialog"}) {
    CAPTURE(window);
    dynamic_cast<GUIDialog&>(*gui().menu()->Get(window)).ShowDialog();
    REQUIRE(soon([&] { return run.until(window, 0); }));
    flow.ModeChanged();  // stands for anything that happens in the party
    // 50 looks are at least one real second, in which the window must stay open.
    CHECK_FALSE(soon([&] { return !run.until(window, 0); }, 50));
  }
  leader.connectToRegion("us");
  // The loop has left this window open. The leader's return closes it, since the guest isn't free
  // to go elsewhere any more.
  CHECK(soon([&] { return !run.until("JoinEnterCodeDialog", 0); }));

  leader.disconnect();
  REQUIRE(soon([&] { return flow.isFree(); }));
  const std::map<std::string, std::string> offer{{"text", "Who plays?"}, {"name", "Ben"}, {"partycode", "ofben"}};
  // Gives the message the present time of the server, as if Ben had just written it.
  const double written = gui().menu()->container().get<Meta::PlayerManager>().serverTime.currentTimeStamp();
  container().get<EventAggregator>().Publish(
      ChatMessageReceivedEvent<CoreChatMessage>{ConnectionManager::GLOBAL_CHANNEL, {"ben", offer, int64_t(written)}});
  container().get<EventAggregator>().Publish(Events::OpenChat{.isGlobal = true});
  REQUIRE(waitToSee("ChatDialog/Line/PartyJoinIndicator"));
  run.wait(0.5);
  run.tap("ChatDialog/Line/PartyJoinIndicator");
  // He still belongs to a party, but with its leader away, an invitation from the chat may open
  // the window for codes.
  CHECK(waitToSee("JoinEnterCodeDialog"));
}

TEST_CASE_FIXTURE(Home, "whoever is led home although he is there sees it again, and gets his lessons") {
  // Ends a game although none is running, so the flow goes the whole way home from home.
  engine->scenes.find("MainScene")->all<GameFlowManager>().front()->EndGame();
  REQUIRE(waitToSee("LoadingOverlay"));
  CHECK(waitFor([&] { return run.wait(0.1), !run.until("LoadingOverlay", 0); }));
  CHECK(waitToSee("MainScreen"));
  CHECK(waitToSee("Lesson"));
}

TEST_CASE_FIXTURE(Home, "newer data wait until the player has answered whether he wants a download") {
  // No file is loaded: the test plays the downloader, sets the state by hand and reads the answer
  // that the window writes.
  auto download = std::make_shared<AssetDownload>();
  download->state = DownloadState::Asking;
  container().get<EventAggregator>().Publish(AssetDownloadEvent{download});
  REQUIRE(waitToSee("DownloadDialog/Window/Answers/Yes"));
  gui().menu()->container().get<Meta::PlayerManager>().PlanDataRefresh();
  run.wait(5);
  // The refresh would close the windows, and with them the question, so it has to wait for the
  // answer.
  CHECK(run.until("DownloadDialog/Window/Answers/Yes", 0));
  gui().HideAllDialogs();  // as when a notification opens the main screen
  run.wait(1);
  // Closing the window unanswered counts as a no. An answer that is still missing would not be
  // equal to false, so this tells the two apart.
  CHECK(download->answer == false);
}

TEST_CASE_FIXTURE(Home, "a double tap on Retry doesn't answer the question that comes in its place") {
  auto download = std::make_shared<AssetDownload>();
  download->state = DownloadState::Failed;
  container().get<EventAggregator>().Publish(AssetDownloadEvent{download});
  REQUIRE(waitToSee("DownloadDialog/Window/Answers/Yes"));
  run.wait(1);
  // Taps, reports whether that gave an answer, and removes the answer so that the next tap is
  // judged by itself.
  const auto isAnswered = [&] {
    run.tap("DownloadDialog/Window/Answers/Yes");
    return std::exchange(download->answer, std::nullopt).has_value();
  };
  CHECK(isAnswered());
  download->state = DownloadState::Asking;
  for (const bool isSeen : {false, true}) {
    // The first tap comes 0.6 seconds after the question has replaced the error and must be
    // ignored. The second comes a full second later, when he has had time to read, and counts.
    run.wait(isSeen ? 1 : 0.6);
    CHECK(isAnswered() == isSeen);
  }
}

TEST_CASE_FIXTURE(Home,
                  "a download that is asked for before the window of the last one is gone is asked for all the same") {
  const auto begin = [this](DownloadState state) {
    auto download = std::make_shared<AssetDownload>();
    download->state = state;
    container().get<EventAggregator>().Publish(AssetDownloadEvent{download});
    return download;
  };
  // When the second download begins, the first one's window is fading out or, with stillWaits, still waiting to close.
  for (const bool stillWaits : {false, true}) {
    CAPTURE(stillWaits);
    const auto first = begin(DownloadState::Loading);
    REQUIRE(waitToSee("DownloadDialog"));
    run.wait(1);
    if (stillWaits) gui().menu()->open("SettingsDialog");  // while it opens, DownloadDialog can't close
    first->state = DownloadState::Finished;
    // Much shorter than in the other case, so that the window is still waiting when the second
    // download begins.
    if (stillWaits) run.wait(0.05);
    else REQUIRE(waitFor([&] { return run.wait(0.02), gui().visibleDialogs.empty(); }));
    // Makes sure that the test has met the moment it is about: the old window is still to be seen.
    REQUIRE(run.until("DownloadDialog", 0));
    const auto second = begin(DownloadState::Asking);
    run.wait(2);
    CHECK(second->isShown);
    // The end of the first window must not be taken for a no to the second download.
    CHECK_FALSE(second->answer);
    CHECK(run.tap("DownloadDialog/Window/Answers/Yes"));
    CHECK(second->answer == true);
    second->state = DownloadState::Finished;
    run.wait(1);
    CHECK_FALSE(run.until("DownloadDialog", 0));
  }
}

TEST_CASE_FIXTURE(Home, "whoever enters his own code learns whom it is for, also as he reads it") {
  auto& player = gui().menu()->container().get<Meta::PlayerManager>();
  await(player.GenerateTeamCodeAction());
  // A copy, because it is changed below for the second round.
  std::string code = player.data.teamCode();
  for (int i = 0; i < 2; i++) {
    CAPTURE(code);
    container().get<EventAggregator>().Publish(Events::OpenJoinParty{code});
    REQUIRE(waitToSee("GenericDialog/Window/Main"));
    const auto& dialog = dynamic_cast<Gui::GenericDialog&>(*gui().visibleDialogs.back());
    CHECK(dialog.object().find("Title")->get<engine::Label>()->text() == "Your code");
    run.wait(0.5);
    run.tap("GenericDialog/Window/Main");
    run.wait(0.5);
    // The second round enters the same code in capitals, so “ab12” would become “AB12”. It must be
    // known as his own in both forms.
    std::ranges::transform(code, code.begin(), [](char letter) { return std::toupper(letter); });
  }
}

TEST_CASE_FIXTURE(Home, "whoever was away for days reads that his battle is lost before all data come anew") {
  int refreshes = 0;
  count<Server::PlayerDataRefresh>(refreshes);
  engine->pauseApp(true);
  // The loss is published while the app is paused, and then two days pass, so on his return both
  // the message and the new data are due.
  container().get<EventAggregator>().Publish(Networking::GameDisconnected{.canReconnect = false});
  engine->step(2 * 86400);
  engine->pauseApp(false);
  REQUIRE(waitToSee("GenericDialog/Window/Main"));
  run.wait(5);
  // Five seconds with the message open bring no refresh; it begins after the player has pressed
  // the button.
  CHECK(refreshes == 0);
  run.tap("GenericDialog/Window/Main");
  CHECK(waitFor([&] { return run.wait(0.1), refreshes == 2; }));
}

TEST_CASE_FIXTURE(Home, "hints speak the language that the player has just chosen") {
  // The lessons are switched off, as the guide would otherwise take the place of the hints.
  gui().menu()->container().get<Meta::MenuTutorialsManager>().object().setActive(false);
  auto& player = gui().menu()->container().get<Meta::PlayerManager>();
  // A first battle that the server knows of, for a player who is no longer quite new.
  const Server::BattleEndServerAction::Battle battle{
      .place = 1, .battleId = "first", .analyticsName = "Deathmatch", .heroId = "Sarah"};
  await(container().get<ServerModule>().LoadRequest(std::make_shared<Server::BattleEndServerAction>(battle)));
  await(player.RefreshPlayerDayaAsync());
  const auto hint = [this] {
    REQUIRE(waitToSee("SpecialElementsOverlay/Arrow"));
    // Gives the arrow's text time to appear before it is read.
    run.wait(1);
    const auto& overlay = gui().menu()->Get("SpecialElementsOverlay")->object();
    return overlay.find("Text", engine::Search::ActiveOnly)->get<engine::Label>()->text();
  };
  CHECK(hint() == "Tap “Play” to fight!");
  auto change = player.ChangeLanguage("de");
  // The new language needs a download, and the change isn't done until he has agreed to it.
  REQUIRE(waitToSee("DownloadDialog/Window/Answers/Yes"));
  run.wait(0.5);
  run.tap("DownloadDialog/Window/Answers/Yes");
  REQUIRE(waitFor([&] { return run.wait(0.02), change.isDone(); }));
  // The hint is shown again in German without a new start of the game.
  CHECK(hint() == "Tippe auf „Kämpfen“!");
}

TEST_CASE_FIXTURE(Home, "nobody listens to the server while the app is away, and everybody once it is back") {
  auto& socket = container().get<WebSocketModule>();
  const auto becomes = [&](WebSocketState state) {
    return waitFor([&] { return run.wait(0.1), socket.connectionState() == state; });
  };
  REQUIRE(becomes(WebSocketState::Open));
  for (bool isShort : {false, true}) {  // isShort: he is back while the connection is still closing
    CAPTURE(isShort);
    engine->pauseApp(true);
    // In the short case nothing is awaited, so the app is back before the connection has closed.
    CHECK((isShort || becomes(WebSocketState::Closed)));
    engine->pauseApp(false);
    // Even in the short case the old connection may not pass for a new one: it has to close before
    // the next one opens.
    CHECK(socket.connectionState() != WebSocketState::Open);
    CHECK(becomes(WebSocketState::Open));
  }
}

TEST_CASE_FIXTURE(Home, "whoever can play with friends is told so, once") {
  engine::Container& services = gui().menu()->container();
  auto& player = services.get<Meta::PlayerManager>();
  const auto isTold = [&] {
    bool isSeen = false;
    // Up to 20 looks of 0.2 seconds each, so a hint that isn't given costs the full four seconds
    // before the answer is no.
    for (int i = 0; i < 20 && !isSeen; i++) {
      gui().HideAllDialogs();  // letters and offers come first
      run.wait(0.2);
      const auto* hints = gui().menu()->object().find("SpecialElementsOverlay", engine::Search::ActiveOnly);
      // The overlay isn't active in this look; the next one may find it.
      if (!hints) continue;
      for (const auto* label : hints->all<engine::Label>()) isSeen |= label->text() == "Play with friends!";
    }
    return isSeen;
  };
  const auto comeHome = [&] {
    // Goes to another screen first, so that the main screen is really entered again and has a
    // reason to give its hints.
    gui().menu()->open("LegendsScreen");
    run.wait(1);
    gui().menu()->open("MainScreen");
  };
  auto modes = std::make_shared<Server::DebugAddRewardServerAction>(Server::RewardType::ModeSlot, 1, "Group1");
  await(container().get<ServerModule>().LoadRequest(modes));
  await(player.RefreshPlayerDayaAsync());
  player.data.battleAnalytics().gameModsData["Deathmatch"].played = 10;  // else the game chooses his modes for him
  REQUIRE(waitToSee("MainScreen/Invite"));
  CHECK_FALSE(isTold());  // the mode that is chosen now is for one player
  REQUIRE(services.get<Meta::ModeSlotsManager>().SelectTeamMode());
  for (bool isFirst : {true, false}) {
    comeHome();
    // The second visit is the same in all but one thing: the hint has been seen.
    CHECK(isTold() == isFirst);
  }
}

TEST_CASE_FIXTURE(Home, "a season has its own stage on the way to a battle") {
  Meta::SeasonDataRaw season;
  // Sets nothing but the picture, so the stage can come from this setting alone.
  season.seasonUiSettings.loadingImage = "loading-halloween";
  gui().menu()->container().get<Meta::SeasonManager>().Load(season);
  // Going home shows the same overlay as the way to a battle, so no match has to be started.
  engine->scenes.find("MainScene")->all<GameFlowManager>().front()->EndGame();
  REQUIRE(waitToSee("LoadingOverlay"));
  CHECK(run.until("Fog", 0));
}

TEST_CASE_FIXTURE(Home, "the first lesson shows no levels, and the first battle is the same for everybody") {
  auto& flow = *engine->scenes.find("MainScene")->all<GameFlowManager>().front();
  const auto& modes = *engine->scenes.find("MainScene")->all<Meta::ModeSlotsManager>().front();
  for (const bool isLesson : {true, false}) {
    (void)flow.StartGameMode(isLesson ? modes.GetTutorial() : modes.GetGameModeSettings("Deathmatch"));
    REQUIRE(waitToSee("Hud"));
    const engine::Scene& match = *engine->scenes.find("GameScene1");
    // Badges are there in the usual battle and missing in the lesson, so the two truth values must
    // differ in both rounds.
    CHECK(match.all<QV::Game::GameResourceManager>().front()->hasBadges(true) != isLesson);
    const QV::Game::Moment moment(*match.all<QV::Game::MatchRunner>().front()->running());
    // The seed is the same in the lesson and in the first battle, and so each player's match
    // begins from the same random numbers.
    CHECK(moment.now.Config().Seed == 150);
    // The match has no SoundsManager of its own: it uses the one of the game's services, which has the volumes of the
    // player's settings. And the menu's music has ended, so at most one long clip is heard.
    CHECK(match.all<SoundsManager>().empty());
    run.wait(5);
    constexpr float SONG = 5;  // seconds, at least
    // Clips longer than five seconds are taken for music. Two of them at once would mean that the
    // menu's song plays on under that of the match.
    CHECK(std::ranges::count_if(engine::AudioSource::heard(),
                                [](const engine::Voice& voice) { return voice.clip->length > SONG; }) <= 1);
    flow.EndGame();
    REQUIRE(waitToSee("MainScreen"));
  }
}

TEST_CASE_FIXTURE(Home, "no other mode begins than the one that was explained") {
  engine::Container& services = gui().menu()->container();
  auto& player = services.get<Meta::PlayerManager>();
  auto& modes = services.get<Meta::ModeSlotsManager>();
  auto& flow = *engine->scenes.find("MainScene")->all<GameFlowManager>().front();
  auto group = std::make_shared<Server::DebugAddRewardServerAction>(Server::RewardType::ModeSlot, 1, "Group1");
  await(container().get<ServerModule>().LoadRequest(group));
  await(player.RefreshPlayerDayaAsync());
  player.data.battleAnalytics().gameModsData["Deathmatch"].played = 10;  // else the game chooses his modes for him
  REQUIRE(waitToSee("MainScreen"));
  // Needs the modes that were given above and have come with the refresh.
  REQUIRE(modes.SelectTeamMode());
  // The round with the change comes first, because it begins no battle and leaves the player in
  // the menu for the other one.
  for (const bool isChanged : {true, false}) {  // whether another mode is selected while HowToPlayDialog is open
    CAPTURE(isChanged);
    const auto explained = modes.GetSelectedGameMode();
    // Play is tapped again as long as the dialog isn't there, since a letter or an offer may have
    // caught the tap before. Ten tries at most.
    for (int i = 0; i < 10 && !run.until("HowToPlayDialog", 0.3); i++) {
      gui().HideAllDialogs();  // letters and offers come first
      run.wait(0.3);
      run.tap("MainScreen/Play");
    }
    if (isChanged) REQUIRE(modes.SelectModeSlot(ModeSlots::AGAINST_PLAYERS));
    run.wait(3);
    CHECK(run.tap("HowToPlayDialog/Window/Continue"));
    run.wait(0.5);
    // Continue begins the battle if the mode is still the one that was explained. If it has
    // changed meanwhile, he stays in the menu.
    CHECK(flow.isInGameState() != isChanged);
    if (isChanged) REQUIRE(modes.SelectTeamMode());
  }
}

TEST_CASE_FIXTURE(Home, "only whoever plays on two devices at once is told so, not whoever takes them by turns") {
  std::vector<std::string> told;
  const auto playElsewhere = [this] {  // another device of the same player
    auto& login = container().get<PlayerLogin>().loginData.GetLogin();
    // Logs in with the same account as the game, but by a request of its own, so the server sees
    // another device and the game doesn't notice at first.
    const std::string proof = await(container().get<Authentication>().primaryAccount().GetLoginToken());
    const auto& version = container().get<ClientVersion>();
    const HttpRequest request{.url = module->enviroment->url + "/" + version.pathPiece() + "/login",
                              .body = "clientVersion=" + version.version + "&firebaseToken=" + proof +
                                      "&firebaseId=" + login.firebaseAccountId,
                              .timeOut = 10};
    CHECK(await(httpPost(request)).status == 200);
  };
  const auto listen = [&] {
    container().get<EventAggregator>().GetEvent<Gui::GenericDialogData>().Subscribe(
        module, [&told](const Gui::GenericDialogData& dialog) { told.push_back(dialog.descriptionText); });
  };
  // The other device logs in before this one starts, so he takes them by turns, and the new login
  // here is no reason for a message.
  playElsewhere();
  start();
  // Comes after start(), so that it listens to the events of the new launch.
  listen();
  REQUIRE(waitToSee("MainScreen"));
  CHECK(told.empty());

  int logins = 0;
  // Counts a login when it ends, so one whole login adds 1, however many of these events it has.
  container().get<EventAggregator>().GetEvent<Server::RelogEvent>().Subscribe(
      module, [&logins](const Server::RelogEvent& relog) { logins += relog.isEnd; });
  // The other device is used while the game is paused. On his return the game logs in again by
  // itself and says nothing.
  engine->pauseApp(true);
  playElsewhere();
  engine->pauseApp(false);
  (void)module->LoadRequest(std::make_shared<Server::StatusRefreshAction>());
  REQUIRE(waitFor([&] { return logins == 1; }));
  REQUIRE(waitToSee("MainScreen"));
  CHECK(told.empty());

  // The server refuses these requests, as another device has logged in. GenericDialog tells the player so, once.
  const std::function<void()> requests[] = {
      [&] { (void)module->LoadRequest(std::make_shared<Server::StatusRefreshAction>()); },
      [&] { (void)gui().menu()->container().get<Meta::PassSeller>().TryBuyLegendaryPass(false); }};
  for (const auto& ask : requests) {
    const auto& store = container().get<IAPModule>();
    // One of the requests buys something, so the store must be ready before it is asked.
    REQUIRE(waitFor([&] { return store.initializationState() == IAPModule::InitState::Success; }));
    told.clear();
    playElsewhere();
    ask();
    REQUIRE(waitToSee("GenericDialog/Window/Main"));
    run.wait(0.5);
    CHECK(run.tap("GenericDialog/Window/Main"));
    CHECK(waitToSee("MainScreen"));
    // Compares the whole list, so the same message given twice would fail as well as another one.
    CHECK(told == std::vector<std::string>{"ID_AccountBeingUsedOtherDevice"});
  }
}

TEST_CASE_FIXTURE(Home, "whether he plays on as somebody else, nobody is asked in a battle") {
  auto& flow = *engine->scenes.find("MainScene")->all<GameFlowManager>().front();
  (void)flow.StartGameMode(gui().menu()->container().get<Meta::ModeSlotsManager>().GetGameModeSettings("Deathmatch"));
  REQUIRE(waitToSee("Hud"));
  container().get<EventAggregator>().Publish(Events::GameAccountChangedEvent{.newAccountFound = true});
  run.wait(1);
  // The event came during the battle, and the question is kept back, not dropped: it appears when
  // he is home again.
  CHECK_FALSE(run.until("AccountRestoreDialog", 0));
  flow.EndGame();
  CHECK(waitToSee("AccountRestoreDialog"));
}

TEST_CASE_FIXTURE(Home, "whoever reads his tasks at midnight goes on where he was") {
  auto& player = gui().menu()->container().get<Meta::PlayerManager>();
  const auto title = [this] {
    return gui().menu()->object().find("TasksScreen/Title", engine::Search::ActiveOnly)->get<engine::Label>()->text();
  };
  gui().menu()->open("TasksScreen");
  REQUIRE(waitToSee("TasksScreen/View/Tasks/Task"));
  run.wait(1);
  // The title tells which part of the screen he was reading.
  const std::string daily = title();
  const int before = entries;
  // Stands for midnight: new data are planned, and then the check is started that fetches them.
  player.PlanDataRefresh();
  player.StartNewDataCheck();
  // Entering the menu again shows that the refresh has really happened; without this, the title
  // would be compared with itself.
  REQUIRE(waitFor([&] { return run.wait(0.1), entries > before; }));
  REQUIRE(waitToSee("TasksScreen/View/Tasks/Task"));
  CHECK(title() == daily);
}

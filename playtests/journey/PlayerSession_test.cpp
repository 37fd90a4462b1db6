// The player's session with the game server: the first start, the next one, and what goes wrong in between.
#include <doctest/doctest.h>

#include <atomic>

#include "engine/core/ComponentClass.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/content/tables/ShopTables.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/MatchEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/looks/SkinLoader.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/headless/HeadlessMatch.h"
#include "game/match/networking/ConnectionEvents.h"
#include "game/requests/DebugRequests.h"
#include "game/requests/HeroRequests.h"
#include "game/requests/PlayerDataRequest.h"
#include "game/requests/ProgressRequests.h"
#include "playtests/journey/PlayerSession.h"
#include "servers/gameserver/Days.h"

using namespace Corvane::Core;
using namespace QV;
using Meta::PlayerManager;

TEST_CASE_FIXTURE(PlayerSession, "a device registers once, and is known from then on") {
  REQUIRE(hasData());
  std::string id = player->data.playerId();
  CHECK(player->data.playerLevel() == 1);
  CHECK(player->data.wallet.Get(Server::Currency::Gold) == 500);
  CHECK(player->serverTime.currentTimeStamp() > 1e9);

  startAnew();
  int registrations = 0;
  expect<Server::QvRegisterOrLoginAction>(registrations);
  REQUIRE(hasData());
  CHECK(player->data.playerId() == id);
  CHECK(registrations == 0);
  CHECK(log.problems.empty());
}

TEST_CASE_FIXTURE(PlayerSession, "after a battle the client knows what the server knows") {
  REQUIRE(hasData());
  CHECK(send<Server::PickHeroServerAction>("Sarah", 0)->isSuccess());
  constexpr int BATTLES = 6;  // the last one takes its experience from the pool
  for (int i = 1; i < BATTLES; i++)
    send<Server::BattleEndServerAction>(Server::BattleEndServerAction::Battle{
        .place = 12, .battleId = std::to_string(i), .analyticsName = "Deathmatch", .heroId = "Sarah"});
  CHECK(send<Server::DebugAddRewardServerAction>(Server::RewardType::XpDoubler, 2)->isSuccess());
  finish(player->RefreshPlayerDayaAsync());
  auto known = [this] {
    const auto& data = player->data;
    return std::tuple(data.playerXp(), data.wallet.GetAnalyticsJson(), data.battleAnalytics().GetAnalyticsBattles(),
                      data.battleAnalytics().currentWinStreak(), data.gameModes().modes.at("Deathmatch").resultHistoty,
                      trophies->totalTrophies(), trophies->rank(), xpPool->GetValuesForUI().xp,
                      xpPool->xpDoublerAvailable());
  };
  auto& events = container().get<EventAggregator>();
  int offers = 0;
  expect<Events::TriggerEventBase>(offers);
  Events::ConnectedToBattle battle{};
  battle.battleId = "first";
  events.Publish(battle);
  events.Publish(Events::GameStart{modes->GetGameModeSettings("Deathmatch"), nullptr});
  for (PlayerAbility killer : {PlayerAbility::Drone, PlayerAbility::Grenades, PlayerAbility::Drone})
    events.Publish(Events::KilledMe{Meta::LegendLink{.ability = killer}});
  CHECK(results->killedBy() == Meta::PlayerData::KilledBy{{"BigBob", 1}, {"Sarah", 2}});

  Events::BattleEndForMeEvent end{};
  end.playerPosition = 1;
  end.playerKills = 5;
  end.legendLink.ability = PlayerAbility::Drone;
  events.Publish(Events::BattleEndedForMe{end});
  CHECK(player->data.totalPlayedBattles() == BATTLES);  // the client counts the battle before the server has answered
  CHECK_FALSE(player->data.forceNoMenuScene());
  results->SimpleGameEnd(end);  // reports the same battle again
  REQUIRE(waitFor([&] { return results->hasResult(); }));
  CHECK(results->isConsideredAsWin());
  CHECK(results->trophiesGained() > 0);
  CHECK(offers == 2);
  CHECK(trophies->totalTrophies() == results->trophiesAftermatch());
  CHECK(player->data.totalPlayedBattles() == BATTLES);
  auto before = known();
  finish(player->RefreshPlayerDayaAsync());
  CHECK(before == known());
}

TEST_CASE_FIXTURE(PlayerSession, "eliminations lead to the rewards of the week, each of which is claimed once") {
  auto& week = services->bindNew<Meta::HeroOfTheWeekManager>(engine::Object::create("Week"));
  REQUIRE(hasData());
  CHECK(send<Server::PickHeroServerAction>("Sarah", 0)->isSuccess());
  CHECK_FALSE(week.haveActive());  // there are no events for newcomers
  CHECK(send<Server::DebugAddRewardServerAction>(Server::RewardType::ModeSlot, 1, "GroupEvents")->isSuccess());
  finish(player->RefreshPlayerDayaAsync());
  REQUIRE(week.haveActive());
  CHECK_FALSE(week.CanClaimAnything());
  auto tokensNow = [this] { return player->data.wallet.Get(Server::Currency::HeroTokens); };
  const int before = tokensNow();

  auto& events = container().get<EventAggregator>();
  Events::ConnectedToBattle battle{};
  battle.battleId = "of the week";
  events.Publish(battle);
  events.Publish(Events::GameStart{modes->GetGameModeSettings("Deathmatch"), nullptr});
  Events::BattleEndForMeEvent end{};
  end.playerPosition = 1;
  end.playerKills = 5;
  end.hotwTokens = 5;
  end.legendLink.ability = PlayerAbility::Drone;
  events.Publish(Events::BattleEndedForMe{end});
  REQUIRE(waitFor([&] { return results->hasResult(); }));
  REQUIRE(week.currentPoints() == week.GetTotalPointsForLevel(0));

  const int tokens = tokensNow();
  CHECK(tokens > before);
  finish(player->RefreshPlayerDayaAsync());
  CHECK(tokensNow() == tokens);
  for (int again = 0; again < 2; again++) {
    auto claim = week.ClaimTier(0, false);
    REQUIRE(waitFor([&] { return claim.isDone(); }));
  }
  CHECK(tokensNow() == tokens + week.tiers()[0].reward->amount);
  finish(player->RefreshPlayerDayaAsync());
  CHECK(week.IsClaimed(0, false));
  CHECK(tokensNow() == tokens + week.tiers()[0].reward->amount);
}

TEST_CASE_FIXTURE(PlayerSession,
                  "what a player does in a battle counts, also what he did before he was thrown out of it") {
  services->inject(engine::Object::create("Usage").add(*engine::ComponentClass::named("BattleUsageCounter")));
  REQUIRE(hasData());
  std::optional<HeadlessMatch> match;
  auto dash = [&match] {
    EventQueue events;
    events.add(1, EventDashUsed{.player = 0});
    match->session().events.deliver(events.take(), 1);
  };
  auto& events = container().get<EventAggregator>();
  match.emplace(MatchChoice());
  events.Publish(Events::GameStart{modes->GetGameModeSettings("Deathmatch"), nullptr});
  dash();
  match.reset();
  match.emplace(MatchChoice());
  events.Publish(Events::GameReconnected{});
  dash();
  Server::BattleEndServerAction report({});
  Events::BattleEndForMeEvent end{};
  events.Publish(Game::BattleEndDataCollector{&report, &end});
  CHECK(report.dash == 2);
}

TEST_CASE_FIXTURE(PlayerSession,
                  "no two requests of a busy moment have one number, or the second would only seem to be done") {
  std::set<std::string> numbers;
  constexpr int REQUESTS = 1000;
  for (int i = 0; i < REQUESTS; i++)
    for (const auto& header : module->headers)
      if (const auto entry = header(); entry && entry->first == "uid") numbers.insert(entry->second);
  CHECK(numbers.size() == REQUESTS);
}

TEST_CASE_FIXTURE(PlayerSession, "a battle counts once, though the program was killed before its report was answered") {
  REQUIRE(hasData());
  CHECK(send<Server::PickHeroServerAction>("Sarah", 0)->isSuccess());
  finish(player->RefreshPlayerDayaAsync());
  Fault::Kind fault = Fault::CutBefore;
  int code = 4001, battles = 1, vainStarts = 0;
  SUBCASE("the server never got it") {}
  SUBCASE("only the answer was lost") { fault = Fault::CutAfter; }
  SUBCASE("the server always refuses it") {
    fault = Fault::ResultCode;
    battles = 0;
  }
  SUBCASE("the server is in maintenance, and the player tries again and again") {
    fault = Fault::ResultCode;
    code = 4156;
    vainStarts = 3;
  }
  std::atomic<int> asked = 0;
  own->setFaults([&](const std::string& id) {
    if (id != "battleresult") return Fault{};
    asked++;
    return Fault{fault, code};
  });
  auto& events = container().get<EventAggregator>();
  Events::ConnectedToBattle battle{};
  battle.battleId = "last";
  events.Publish(battle);
  events.Publish(Events::GameStart{modes->GetGameModeSettings("Deathmatch"), nullptr});
  Events::BattleEndForMeEvent end{};
  end.playerPosition = 1;
  end.legendLink.ability = PlayerAbility::Drone;
  events.Publish(Events::BattleEndedForMe{end});
  REQUIRE(waitFor([&] { return asked > 0; }));
  for (; vainStarts > 0; vainStarts--) {
    startAnew();
    REQUIRE(hasData());
  }

  for (int start = 0; start < 2; start++) {
    startAnew();
    if (battles > 0) own->setFaults({});
    step(0.01);  // lets the session subscribe before the test, so that the test decides last what becomes of an error
    container().get<EventAggregator>().Subscribe<ServerError>(&*player, [](auto& error) { error.Cancel(); });
    auto isReady = player->untilPlayerData();
    REQUIRE(waitFor([&] { return isReady.isDone(); }, 100000));
    CHECK(player->data.totalPlayedBattles() == battles);
    CHECK(player->data.battleAnalytics().currentWinStreak() == battles);
  }
  CHECK(asked <= 4);  // after that, the game stops trying to report the battle
}

namespace {
struct TwoServers : PlayerSession {
  GameServer other{{.neighbours = false}};
  bool isAway = false;

  void connect() override {
    PlayerSession::connect();
    if (!isAway) return;
    module->enviroment->object().setName("other");
    module->enviroment->url = other.url();
    module->enviroment->wsUrl = other.wsUrl();
  }
  void startAt(bool away) {
    isAway = away;
    startAnew();
    REQUIRE(hasData());
  }
  void win(const std::string& id) {
    auto& events = container().get<EventAggregator>();
    Events::ConnectedToBattle battle{};
    battle.battleId = id;
    events.Publish(battle);
    events.Publish(Events::GameStart{modes->GetGameModeSettings("Deathmatch"), nullptr});
    Events::BattleEndForMeEvent end{};
    end.playerPosition = 1;
    end.legendLink.ability = PlayerAbility::Drone;
    events.Publish(Events::BattleEndedForMe{end});
  }
};
}  // namespace

TEST_CASE_FIXTURE(TwoServers,
                  "a battle that its server hasn't answered counts there, though one has fought elsewhere since") {
  REQUIRE(hasData());
  CHECK(send<Server::PickHeroServerAction>("Sarah", 0)->isSuccess());
  finish(player->RefreshPlayerDayaAsync());
  const std::string id = player->data.playerId();
  std::atomic<int> asked = 0;
  own->setFaults([&](const std::string& request) {
    if (request != "battleresult") return Fault{};
    asked++;
    return Fault{Fault::CutBefore};
  });
  win("at home");
  REQUIRE(waitFor([&] { return asked > 0; }));

  startAt(true);
  CHECK(player->data.totalPlayedBattles() == 0);
  CHECK(send<Server::PickHeroServerAction>("Sarah", 0)->isSuccess());
  finish(player->RefreshPlayerDayaAsync());
  win("elsewhere");
  REQUIRE(waitFor([&] { return results->hasResult(); }));

  own->setFaults({});
  startAt(false);
  CHECK(player->data.playerId() == id);
  CHECK(player->data.totalPlayedBattles() == 1);
}

TEST_CASE_FIXTURE(PlayerSession, "battles fill a place with a crate, which is unlocked, hurried up and opened") {
  REQUIRE(hasData());
  CHECK(send<Server::PickHeroServerAction>("Sarah", 0)->isSuccess());
  auto battle = [&, number = 0]() mutable {
    auto end = send<Server::BattleEndServerAction>(Server::BattleEndServerAction::Battle{
        .place = 1, .battleId = "battle" + std::to_string(number++), .analyticsName = "Deathmatch", .heroId = "Sarah"});
    player->data.UpdateAfterBattle(1, *end->serverResult, "Deathmatch", "", {}, "Sarah");
  };
  auto same = [&] {  // a new download changes nothing
    std::string gold = player->data.wallet.GetAnalyticsJson();
    std::string slots = jsonText(crates->record());
    finish(player->RefreshPlayerDayaAsync());
    CHECK(player->data.wallet.GetAnalyticsJson() == gold);
    CHECK(jsonText(crates->record()) == slots);
  };
  battle();
  CHECK(crates->GetSlot(0).tokens == 5);
  CHECK(crates->newTokensProgress.size() == 1);
  battle();
  REQUIRE(crates->GetSlot(0).crateId == "crate-first");
  for (int i = 0; i < 2; i++) battle();
  REQUIRE(crates->GetSlot(1).haveCrate());
  same();

  finish(crates->OpenUnlockableCrate(0));  // the first crate is free
  CHECK(crates->GetFirstCrateSlotIndex() == 1);
  same();
  finish(crates->StartUnlockingCrate(1, false));
  CHECK(crates->GetUnlockingSlotIndex() == 1);
  int seconds = crates->secondsToUnlock(1);
  CHECK(crates->ScheduleNotifications(false).empty());
  CHECK(crates->ScheduleNotifications(true).size() == 1);
  crates->shortenByAd(1);
  CHECK(crates->secondsToUnlock(1) < seconds);
  finish(module->requestBuffer.SentCurrentBufferAsync());
  same();
  int gold = player->data.wallet.Get(Server::Currency::Gold), price = crates->GetUnlockNowCost(1);
  CHECK(price > 0);
  player->data.wallet.Add(10 * price, Server::Currency::Gold);  // the server doesn't know of this gold
  own->setFaults([](const std::string& id) {
    return Fault{id == "openCrate" ? Fault::ResultCode : Fault::None, 4001};
  });
  container().get<EventAggregator>().Subscribe<ServerError>(&*player, [](const ServerError& error) { error.Cancel(); });
  finish(crates->OpenUnlockableCrate(1));
  CHECK(crates->GetSlot(1).haveCrate());
  CHECK(player->data.wallet.Get(Server::Currency::Gold) == gold + 10 * price);
}

TEST_CASE_FIXTURE(PlayerSession, "trophies lead along the road, where further modes are claimed") {
  REQUIRE(hasData());
  CHECK(send<Server::PickHeroServerAction>("Sarah", 0)->isSuccess());
  CHECK(send<Server::DebugAddTrophiesAction>(21, "Sarah")->isSuccess());
  finish(player->RefreshPlayerDayaAsync());
  int level = road->IndexOfModeReward("Group1");
  REQUIRE(level == 1);
  CHECK(road->currentLevelReached() == 2);
  CHECK(road->rewardsToClaim() == 2);
  CHECK(modes->IsReadyToUnlock("Group1"));
  auto claim = road->ClaimReward(level);
  REQUIRE(waitFor([&] { return claim.isDone(); }));
  CHECK(modes->IsSlotUnlocked(3));
  CHECK(road->IsClaimed(level));
  CHECK_FALSE(road->CanClaim(2));
  finish(player->RefreshPlayerDayaAsync());
  CHECK(modes->IsSlotUnlocked(3));
  CHECK(road->rewardsToClaim() == 1);
}

TEST_CASE_FIXTURE(PlayerSession,
                  "whoever met a mode as a guest reads how it is played when he first begins it himself") {
  REQUIRE(hasData());
  const auto isTold = [&](const char* mode) { return modes->takeExplanation(*modes->GetGameModeSettings(mode)); };
  const auto play = [&](const char* mode) { player->data.battleAnalytics().gameModsData[mode].played++; };
  CHECK(isTold("Plunder"));  // he has never played it
  play("Plunder");
  CHECK_FALSE(isTold("Plunder"));
  modes->followInto(*modes->GetGameModeSettings("HeadHunter"));
  play("HeadHunter");
  modes->followInto(*modes->GetGameModeSettings("HeadHunter"));
  finish(player->RefreshPlayerDayaAsync());
  play("HeadHunter");
  CHECK(isTold("HeadHunter"));
  CHECK_FALSE(isTold("HeadHunter"));
}

TEST_CASE_FIXTURE(PlayerSession, "what opens clans is claimed once") {
  REQUIRE(hasData());
  const Server::RewardDataRaw clans{Server::RewardType::ClanFeature, 1};
  CHECK_FALSE(player->data.IsRewardOwned(clans));
  CHECK(send<Server::DebugAddRewardServerAction>(clans.type, clans.amount)->isSuccess());
  finish(player->RefreshPlayerDayaAsync());
  CHECK(player->data.IsRewardOwned(clans));
}

TEST_CASE_FIXTURE(PlayerSession, "a season has its time and its effects, and everybody has looks") {
  REQUIRE(hasData());
  CHECK(season->seasonPart() >= 1);
  CHECK(season->secondsToEnd() > 0);
  CHECK(cosmetics->GetDefault(Meta::CustomizationsManager::Category::Trails).isUnlocked);
  CHECK(inventory->OwnsIcon(inventory->GetSelectedIco()));
  CHECK(inventory->GetRandomFlag("jp") > 0);
  CHECK(inventory->GetRandomFlag("nowhere") == 0);
  CHECK(log.problems.empty());
}

TEST_CASE_FIXTURE(PlayerSession, "a new session brings all data anew, and releases whoever waited for the old one") {
  REQUIRE(hasData());
  std::string id = player->data.playerId();
  player->data.setTeamCode("lost");
  int relogs = 0;
  expect<Server::RelogEvent>(relogs);
  player->Relog();
  CHECK(waitFor([&] { return relogs == 2; }));
  CHECK(player->data.playerId() == id);
  CHECK(player->data.teamCode() == "");

  (void)player->ClearAndRegisterAgain();
  auto abandoned = player->waitForPlayerData();
  player->Relog();
  CHECK(abandoned.isDone());
  CHECK(hasData());
}

TEST_CASE_FIXTURE(PlayerSession, "what waits to be sent goes out in the new session, not in the old one") {
  REQUIRE(hasData());
  constexpr int SLOW = 300;  // milliseconds: so slow that the commands become due meanwhile
  own->setFaults([](const std::string& id) { return Fault{.delay = id.starts_with("identity/") ? SLOW : 0}; });
  int flag = 5;
  const auto relog = [&](auto begin, const char* login) {
    module->BufferAction(Server::ChangePlayerFlagCommand(++flag));
    begin();
    bool isSentBefore = false;
    REQUIRE(waitFor([&] {
      isSentBefore |= module->isAsked("processbuffer");
      return module->isAsked(login);
    }));
    CHECK_FALSE(isSentBefore);
    CHECK(hasData());
    CHECK(waitFor([&] { return player->data.playerFlag() == flag; }));
  };
  const auto urgent = std::make_shared<Server::StatusRefreshAction>();
  const auto relogAndAsk = [&] {
    player->Relog();
    (void)module->LoadRequest(urgent);                     // as the game does when the phone is put away
    (void)module->requestBuffer.SentCurrentBufferAsync();  // and as the profile does when it closes
  };
  relog(relogAndAsk, "login");
  CHECK(urgent->sentBuffersIds.empty());
  relog([&] { (void)player->ClearAndRegisterAgain(); }, "registerorlogin");
}

TEST_CASE_FIXTURE(PlayerSession, "what was done just before the server's maintenance is done after it") {
  REQUIRE(hasData());
  constexpr int FLAG = 5;
  own->setFaults([](const std::string&) { return Fault{Fault::ResultCode, 4156}; });
  module->BufferAction(Server::ChangePlayerFlagCommand(FLAG));
  send<Server::StatusRefreshAction>();
  own->setFaults({});
  int relogs = 0;
  expect<Server::RelogEvent>(relogs);
  player->goOnAfterMaintenance();
  REQUIRE(waitFor([&] { return relogs == 2; }));
  CHECK(player->data.playerFlag() == FLAG);
}

TEST_CASE_FIXTURE(PlayerSession, "data that grow old are fetched in the menu, and only there") {
  REQUIRE(hasData());
  // It is noon: at midnight, new data would come by themselves.
  player->serverTime.Load({.timestamp = Server::ServerTime::DAY / 2});
  int downloads = 0;
  expect<Events::PlayerDataGetDone>(downloads);
  auto pause = [&](double seconds) {
    player->onAppPaused(true);
    step(seconds);
    player->onAppPaused(false);
  };
  auto& events = container().get<EventAggregator>();
  events.Publish(Events::GameFlowEnterMenu{});
  pause(600);
  CHECK_FALSE(waitFor([&] { return downloads > 0; }, 200));
  events.Publish(Events::StartLoading{Events::StartLoading::LoadingType::StartGame});
  pause(601);
  CHECK_FALSE(waitFor([&] { return downloads > 0; }, 200));
  events.Publish(Events::GameFlowEnterMenu{});
  CHECK(waitFor([&] { return downloads > 0; }));
  step(2);
  int refreshes = 0;
  expect<Server::PlayerDataRefresh>(refreshes);
  pause(601);
  CHECK(refreshes == 1);  // the download begins at once: later, it would close windows that the player has opened
}

TEST_CASE_FIXTURE(PlayerSession, "a bad connection delays the start, and breaks nothing") {
  REQUIRE(hasData());
  std::string id = player->data.playerId();
  for (unsigned seed : {1, 2, 3}) {
    startAnew();
    own->setFaults(faultsFrom("delay=200 cut=20 502=10 nonsense=5", seed));
    container().get<EventAggregator>().Subscribe<ServerError>(&*player, [](const ServerError& error) {
      if (error.canRetry) error.Retry();
      else if (!error.isInfoError()) error.Cancel();
    });
    auto start = player->untilPlayerData();
    CHECK(waitFor([&] { return start.isDone(); }, 100000));
    CHECK(player->data.playerId() == id);
  }
}

TEST_CASE_FIXTURE(PlayerSession, "commands go out, though the first download failed") {
  REQUIRE(hasData());
  startAnew();
  std::atomic<int> sent = 0;
  std::atomic<bool> fails = true;
  own->setFaults([&](const std::string& id) {
    sent += id == "processbuffer";
    return id == "getplayerdata" && fails ? Fault{Fault::Nonsense} : Fault{};
  });
  engine::Ref<const ServerError> refusal;
  container().get<EventAggregator>().Subscribe<ServerError>(&*player, [&](auto& error) { refusal = error; });
  REQUIRE(waitFor([&] { return bool(refusal); }));
  step();
  fails = false;
  refusal->Cancel();  // the session begins anew
  REQUIRE(hasData());
  module->BufferAction(Server::SetHotwSeenCommand());
  CHECK(waitFor([&] { return sent > 0; }));
  own->setFaults({});
}

TEST_CASE_FIXTURE(PlayerSession, "a slot turns, its new mode is looked at once, and what that brought stays") {
  REQUIRE(hasData());
  CHECK(modes->GetTutorial()->isTutorial());
  player->data.battleAnalytics().SetBattleEnd("Deathmatch", 1, true);
  int slot = modes->selectedSlot();
  REQUIRE(modes->IsSlotUnlocked(slot));
  std::string first = modes->GetSelectedGameMode()->modeName();
  CHECK_FALSE(modes->SelectModeSlot(4));  // not unlocked yet
  int changes = 0;
  const auto shown = modes->ModesChanged.add([&] { changes++; });
  CHECK(modes->SelectModeSlot(slot));
  CHECK(changes == 1);  // windows that show the chosen mode are told

  const auto passXp = [this] { return services->get<Meta::SeasonPassManager>().currentXp(); };
  const int before = passXp();
  for (int turn = 1; turn <= 2; turn++) {
    CHECK_FALSE(modes->IsSlotRevealed(slot));
    CHECK(modes->RevealSlot(slot));
    CHECK_FALSE(modes->RevealSlot(slot));
    waitFor([&] { return !module->isProcessing(); });
    startAnew();
    REQUIRE(hasData());
    CHECK(modes->IsSlotRevealed(slot));
    CHECK(passXp() == before + 5 * turn);

    own->skipTime(5 * 3600);
    auto refresh = player->RefreshPlayerDayaAsync();
    REQUIRE(waitFor([&] { return refresh.isDone(); }));
  }
}

TEST_CASE_FIXTURE(PlayerSession, "an event's mode keeps its field while a slot shows the same one elsewhere") {
  REQUIRE(hasData());
  CHECK(send<Server::DebugAddRewardServerAction>(Server::RewardType::ModeSlot, 1, "GroupEvents")->isSuccess());
  finish(player->RefreshPlayerDayaAsync());
  const auto event = [this] { return modes->GetModeForSlot(Meta::ModeSlotsManager::EVENT_MODE_SLOT); };
  REQUIRE(event());
  const std::string mode = event()->modeName(), field = event()->pickedMapName;
  const auto isElsewhere = [&](const json& slot) { return slot["mode"] == mode && slot["map"] != field; };
  int64_t later = 0;
  const auto now = int64_t(player->serverTime.currentTimeStamp());
  while (std::ranges::none_of(modeSlotsOf(now + later)["c"], isElsewhere)) later += 3600;
  own->skipTime(later);
  finish(player->RefreshPlayerDayaAsync());
  std::set<std::string> others;
  for (const ModeSlotsRow& slot : modes->config().rows)
    if (const auto shown = modes->GetModeForSlot(slot.SlotID); shown && shown->modeName() == mode)
      others.insert(shown->pickedMapName);
  CHECK(others.size() == 1);
  CHECK_FALSE(others.contains(field));
  CHECK(event()->pickedMapName == field);
}

TEST_CASE_FIXTURE(PlayerSession, "the time in menus and in battles is told once, also over a lost connection") {
  REQUIRE(hasData());
  auto& events = container().get<EventAggregator>();
  auto join = [&](bool isReconnect) {
    Events::ConnectedToBattle battle{};
    battle.reconnect = isReconnect;
    events.Publish(battle);
  };
  time->takeMenuSeconds();
  step(100.5);
  CHECK(time->takeMenuSeconds() == 100);

  step(20.2);
  join(false);
  step(120.2);
  SUBCASE("it comes back") {
    events.Publish(Networking::GameDisconnected{.canReconnect = true});
    step(30.2);
    join(true);
    step(200.2);
    auto [menu, battle] = time->takeBattleSeconds();
    CHECK(menu == 50);
    CHECK(battle == 320);
  }
  SUBCASE("it doesn't") {
    events.Publish(Networking::GameDisconnected{.canReconnect = false});
    step(30.2);
    auto [menu, battle] = time->takeBattleSeconds();
    CHECK(menu == 50);
    CHECK(battle == 0);
  }
}

TEST_CASE_FIXTURE(PlayerSession, "whoever ends the program has put it away: the server hears how long he was there") {
  REQUIRE(hasData());
  time->takeMenuSeconds();
  step(100.5);
  engine->quit();
  CHECK(engine->isBusy());
  REQUIRE(waitFor([&] { return !engine->isBusy(); }));
  startAnew();
  REQUIRE(hasData());
  CHECK(time->GetTotalGameTime() >= 100);
}

TEST_CASE_FIXTURE(PlayerSession, "looks are made one after the other, and those that nobody needs are let go") {
  engine::Object& object = engine::Object::create("Skins");
  SkinLoader& loader = services->bindNew<SkinLoader>(object);
  std::string told;
  auto& bus = container().get<EventAggregator>();
  bus.Subscribe<SkinLoader::OneSkinLoaded>(&loader, [&](auto& one) { told += one.skinName + " "; });
  bus.Subscribe<SkinLoader::AllSkinsLoadComplete>(&loader, [&](auto&) { told += "all"; });

  loader.LoadSkins({"Zoe.1", "Nobody", "DropPad_Blue"});
  CHECK(!loader.IsSkinLoaded("Zoe.1"));
  REQUIRE(waitFor([&] { return !loader.isLoading(); }));
  CHECK(told == "DropPad_Blue Zoe.1 all");
  CHECK(log.has("missing skin definition for Nobody"));

  loader.KeepOnlySkins({"Zoe.1", "Leon"}, false);
  CHECK(loader.IsSkinLoaded("Zoe.1"));
  CHECK(!loader.IsSkinLoaded("DropPad_Blue"));
  CHECK(!loader.IsSkinLoaded("Leon"));

  REQUIRE(waitFor([&] { return !heroes->legends.empty(); }));
  told.clear();
  // The player hasn't chosen his first hero yet: this loads the looks of all heroes from whom he may choose.
  loader.KeepOnlyUsedSkins(false);
  REQUIRE(waitFor([&] { return !loader.isLoading(); }));
  CHECK(told.ends_with("all"));
  CHECK(loader.IsSkinLoaded(heroes->GetFirstChooseLegends()[0]->startSkinName()));
  CHECK(!loader.IsSkinLoaded("Zoe.1"));
}

TEST_CASE_FIXTURE(PlayerSession, "a look that is newer than the program comes when somebody wants to see it") {
  constexpr int AN_ATTEMPT = 61;  // seconds until the game tries to load it again
  REQUIRE(hasData());
  SkinLoader& loader = services->bindNew<SkinLoader>(engine::Object::create("Skins"));
  finish(loader.InitAsync());
  int changes = 0;
  expect<Meta::LegendsManager>(changes);
  std::atomic<int> asked = 0;
  own->setFaults([&](const std::string& id) {
    if (!id.ends_with("Sarah.3.meshes")) return Fault{};
    switch (++asked) {
      case 1: return Fault{Fault::BadGateway};
      case 2: return Fault{Fault::CutInside};
      default: return Fault{.delay = 500};
    }
  });
  const Meta::PlayerLegend& sarah = *heroes->GetPlayerLegend("Sarah");
  for (int attempt = 1; attempt <= 3; attempt++) {
    CAPTURE(attempt);
    // These 20 calls start only one download of the missing look, Sarah.3.
    for (int i = 0; i < 20; i++) CHECK(sarah.GetSkinNameForVariant(3) == "Sarah");
    REQUIRE(waitFor([&] { return asked == attempt; }));
    loader.LoadSkins({"Zoe.1"});  // other looks don't wait for the missing one
    REQUIRE(waitFor([&] { return loader.IsSkinLoaded("Zoe.1"); }));
    CHECK(sarah.GetSkinNameForVariant(3) == "Sarah");
    if (attempt == 3) break;
    for (int i = 0; i < 50; i++) step();
    step(AN_ATTEMPT);
  }
  CHECK(changes == 0);
  REQUIRE(waitFor([&] { return loader.IsSkinLoaded("Sarah.3"); }));
  CHECK(changes == 1);
  CHECK(sarah.GetSkinNameForVariant(3) == "Sarah.3");
  CHECK(asked == 3);

  CHECK(!loader.hasLook("Sarah.200"));  // other players may send any name
  CHECK(!loader.hasLook("../../Secret"));
  for (int i = 0; i < 50; i++) step();
  CHECK(log.problems.size() == 2);  // one for each of the two failed downloads of Sarah.3
}

TEST_CASE_FIXTURE(PlayerSession, "the studio may give new players other prices") {
  auto price = [this] { return tables().tables().need<CrateShop>().GetRow("CrateWood")->MainCost.text; };
  auto begin = [this](const char* variant) {
    leave();
    engine.reset();
    std::filesystem::remove_all(engine::Device::get().dataFolder);  // a new device
    std::filesystem::create_directories(engine::Device::get().dataFolder);
    own = std::make_unique<GameServer>(GameServerOptions{.variant = variant});
    restart();
    enter();
    REQUIRE(hasData());
    CHECK(tables().loaded().variant == variant);
  };
  begin("base");
  const auto usual = price();
  begin("B");
  CHECK(price() != usual);
}

#pragma once
// For tests: all services and windows of the menu, with the real game server.

#include "engine/core/ScriptedRun.h"
#include "framework/accounts/Authentication.h"
#include "framework/gui/WindowKit.h"
#include "framework/modules/SceneLoader.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/DebugRequests.h"
#include "playtests/journey/RealClient.h"

struct HomeRun : RealClient {
  HomeRun() { enterHome(); }
  void enterHome() {
    engine::Screen::get().resize(540, 960);
    std::vector<std::string> scenes{"Services", "Windows"};
    auto loading = container().get<Corvane::Core::SceneLoader>().LoadScenesAsync(scenes);
    REQUIRE(waitFor([&] { return loading.isDone(); }));
    menu = container().get<Corvane::Core::GUIModule>().menu();
    player = service<QV::Meta::PlayerManager>();
    auto data = player->waitForPlayerData();
    REQUIRE(waitFor([&] { return data.isDone(); }));
  }
  template <class T> T& service() const { return menu->container().get<T>(); }
  template <class T> void publish(const T& event) { container().get<Corvane::Core::EventAggregator>().Publish(event); }
  bool isSeen(std::string_view path) { return run.until(path, 0); }
  // Waits until `path` can be seen. With isSeenThen = false: until `path` can't be seen any more.
  bool waitToSee(std::string_view path, bool isSeenThen = true) {
    bool hasCome = false;  // remembered, as waitFor() checks once more after the first success
    return waitFor(
        [&] {
          run.wait(0.1);
          const bool isProcessing = container().get<Corvane::Core::ServerModule>().isProcessing();
          engine::Engine::waitForPosted(isProcessing ? 0.02 : 0.003);
          return hasCome = hasCome || isSeen(path) == isSeenThen;
        },
        600);
  }
  engine::Object& seen(std::string_view path) { return *menu->object().find(path, engine::Search::ActiveOnly); }

  // ---- The player's record
  void grant(QV::Server::RewardType type, int amount, const std::string& param) {
    CHECK(send<QV::Server::DebugAddRewardServerAction>(type, amount, param)->isSuccess());
  }
  void winBattles(int count) {  // as far as the server knows
    for (int i = 0; i < count; i++) {
      const QV::Server::BattleEndServerAction::Battle won{
          .place = 1, .battleId = std::to_string(++m_Won), .analyticsName = "Deathmatch", .heroId = "Sarah"};
      CHECK(send<QV::Server::BattleEndServerAction>(won)->isSuccess());
    }
  }
  void refresh() { await(player->RefreshPlayerDayaAsync()); }
  // Sets the server's clock forward. Before that, it waits until the platform's account has been linked in the
  // background, as the proof for that is valid for some minutes only.
  void skipTime(int64_t seconds) {
    const auto& accounts = container().get<Corvane::Core::Authentication>();
    REQUIRE(waitFor([&] { return !accounts.isBusy() && !accounts.primaryAccount().providerData().empty(); }));
    own->skipTime(seconds);
  }
  void untilReplied() {
    REQUIRE(waitFor([&] {
      run.wait(0.1);
      return !module->isProcessing();
    }));
  }

  engine::ScriptedRun run{*engine};
  Corvane::Core::GUIMenu* menu;
  engine::Ref<QV::Meta::PlayerManager> player;

 private:
  int m_Won = 0;  // battles, each of which needs an id of its own
};

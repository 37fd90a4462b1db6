/*
 * Brings up the menu's scene against the real server, picks Sarah as the first hero and fetches
 * the player's data once more. Tests then act through the services of that scene and use settle to
 * let requests finish. What has reads is the client's copy of the wallet, which refresh brings up
 * to date.
 */
#pragma once
// For tests: all services of the menu with the real game server, and no windows. Advertisements are watched at once.

#include "framework/modules/SceneLoader.h"
#include "framework/server/ServerError.h"
#include "game/flow/player/PlayerManager.h"
#include "game/heroes/LegendsManager.h"
#include "game/requests/DebugRequests.h"
#include "game/shop/VideoPlayer.h"
#include "playtests/journey/RealClient.h"

struct HomeServices : RealClient {
  HomeServices() {
    enterHome();
    auto& heroes = service<QV::Meta::LegendsManager>();
    CHECK(await(heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"))));
    refresh();
  }
  void enterHome() {
    auto loading = container().get<Corvane::Core::SceneLoader>().LoadScenesAsync(std::vector<std::string>{"Services"});
    REQUIRE(waitFor([&] { return loading.isDone(); }));
    player = service<QV::Meta::PlayerManager>();
    // Both subscriptions are made before the wait for the player's data, so they already answer
    // events that come during it.
    bus().GetEvent<Corvane::Core::ServerError>().Subscribe(&*player, [](const auto& error) { error.Cancel(); });
    bus().GetEvent<QV::Events::ShowAd>().Subscribe(&*player,
                                                   [this](auto&) { service<QV::Meta::VideoPlayer>().finish(true); });
    REQUIRE(waitFor([data = player->waitForPlayerData()] { return data.isDone(); }));
  }
  // Takes the first T in the loaded scene, which must contain one.
  template <class T> T& service() { return *engine->scenes.find("Services")->all<T>().front(); }
  Corvane::Core::EventAggregator& bus() { return container().get<Corvane::Core::EventAggregator>(); }
  template <class T> void publish(const T& event) { bus().Publish(event); }
  void refresh() { await(player->RefreshPlayerDayaAsync()); }
  // Counts a step as 0.02 seconds, so 0.1 takes about five steps.
  void wait(double seconds) {
    for (; seconds > 0; seconds -= 0.02) step();
  }
  void settle() {  // waits until the server has answered all requests
    // Gives requests a moment to start; otherwise the server module might look idle too early.
    wait(0.1);
    REQUIRE(waitFor([&] { return !container().get<Corvane::Core::ServerModule>().isProcessing(); }));
  }
  void give(QV::Server::RewardType type, int amount, const char* param) {
    CHECK(send<QV::Server::DebugAddRewardServerAction>(type, amount, param)->isSuccess());
  }
  int32_t has(QV::Server::Currency money) { return player->data.wallet.Get(money); }

  engine::Ref<QV::Meta::PlayerManager> player;
};

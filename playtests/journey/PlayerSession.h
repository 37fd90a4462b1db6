#pragma once
// For tests: the player's services as the game's scene has them, with the real game server.

#include <doctest/doctest.h>

#include "framework/accounts/AuthReconnectManager.h"
#include "game/crates/CratesManager.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/heroes/BoostersManager.h"
#include "game/heroes/LegendsManager.h"
#include "game/looks/CustomizationsManager.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/looks/PlayerProfileCache.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/match/reports/GameTime.h"
#include "game/progression/AdsManager.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/SeasonPassManager.h"
#include "game/progression/TrophyManager.h"
#include "game/progression/TrophyRoadManager.h"
#include "game/progression/XpPoolManager.h"
#include "game/social/clans/ClanManager.h"
#include "playtests/journey/RealClient.h"

using namespace Corvane::Core;
using namespace QV;
using Meta::PlayerManager;

struct PlayerSession : RealClient {
  PlayerSession() { enter(); }
  ~PlayerSession() { leave(); }

  // Creates the player's services, as the game's scene does.
  void enter() {
    module->headers.resize(module->headers.size() - 2);  // PlayerManager adds its own headers in place of the test's
    services.emplace(&container());
    engine::Object& main = engine::Object::create("Main");
    services->bind(services->bindNew<Corvane::Core::Scene>(main));
    services->bindNew<AuthReconnectManager>(main);
    player = services->bindNew<PlayerManager>(main);
    season = services->bindNew<Meta::SeasonManager>(main);
    trophies = services->bindNew<Meta::TrophyManager>(main);
    road = services->bindNew<Meta::TrophyRoadManager>(main);
    services->bindNew<Meta::SeasonPassManager>(main);
    services->bindNew<Meta::AdsManager>(main);
    xpPool = services->bindNew<Meta::XpPoolManager>(main);
    cosmetics = services->bindNew<Meta::CustomizationsManager>(main);
    inventory = services->bindNew<Meta::PlayerCustomizationInventory>(main);
    modes = services->bindNew<Meta::ModeSlotsManager>(main);
    time = services->bindNew<Analytics::GameTime>(main);
    heroes = services->bindNew<Meta::LegendsManager>(main);
    results = services->bindNew<Game::GameResultHolder>(main);
    crates = services->bindNew<Meta::CratesManager>(main);
    services->bindNew<Meta::BoostersManager>(main);
    services->bindNew<Meta::WeaponAttachmentsManager>(main);
    services->bindNew<Meta::PlayerProfileCache>(main);
    clans = services->bindNew<Meta::ClanManager>(main);
  }
  void leave() { services.reset(); }
  void startAnew() {
    leave();
    restart();
    enter();
  }
  void finish(engine::Task<> task) {
    REQUIRE(waitFor([&] { return task.isDone(); }));
  }
  bool hasData() {
    return waitFor([task = player->waitForPlayerData()] { return task.isDone(); });
  }
  template <class T> void expect(int& count) {
    container().get<EventAggregator>().Subscribe<T>(&*player, [&count](const T&) { count++; });
  }

  std::optional<engine::Container> services;
  engine::Ref<PlayerManager> player;
  engine::Ref<Meta::SeasonManager> season;
  engine::Ref<Meta::TrophyManager> trophies;
  engine::Ref<Meta::TrophyRoadManager> road;
  engine::Ref<Meta::XpPoolManager> xpPool;
  engine::Ref<Meta::CustomizationsManager> cosmetics;
  engine::Ref<Meta::PlayerCustomizationInventory> inventory;
  engine::Ref<Meta::ModeSlotsManager> modes;
  engine::Ref<Analytics::GameTime> time;
  engine::Ref<Meta::LegendsManager> heroes;
  engine::Ref<Game::GameResultHolder> results;
  engine::Ref<Meta::CratesManager> crates;
  engine::Ref<Meta::ClanManager> clans;
};

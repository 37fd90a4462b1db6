#pragma once
// For tests: the game's real project, with a game server that the client starts itself.

#include "framework/accounts/GDPRModule.h"
#include "framework/modules/Scene.h"
#include "framework/tables/TablesModule.h"
#include "framework/texts/LocalizationModule.h"
#include "servers/gameserver/TestClient.h"
#include "servers/gameserver/TestDay.h"

struct RealClient : TestClient {
  RealClient() { restart(); }
  ~RealClient() { engine.reset(); }

  // A new run of the program; the server goes on with what it has.
  void restart() {
    engine::Content::setFolder("content");
    startClient();
    container().get<Corvane::Core::IGDPRModule>().GiveConsent(0);
  }
  void connect() override {
    if (own) {
      module->enviroment->url = own->url();
      module->enviroment->wsUrl = own->wsUrl();
      return;
    }
    own = GameServer::unlessSet(*module->enviroment, next);
    own->skipTime(untilTestDay(std::time(nullptr)));
  }
  engine::Container& container() { return Corvane::Core::Project::current().container(); }
  Corvane::Core::TablesModule& tables() { return container().get<Corvane::Core::TablesModule>(); }

  GameServerOptions next;  // for the game server that `connect` starts, if there is none
  std::unique_ptr<GameServer> own;
};

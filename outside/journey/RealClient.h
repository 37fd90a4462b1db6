#pragma once
// For tests: the real project, with the game server that it plays itself.

#include "framework/accounts/GDPRModule.h"
#include "framework/core/LocalizationModule.h"
#include "framework/core/Scene.h"
#include "framework/tables/TablesModule.h"
#include "outside/gameserver/TestClient.h"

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
    } else own = GameServer::unlessSet(*module->enviroment);
  }
  engine::Container& container() { return Corvane::Core::Project::current().container(); }
  Corvane::Core::TablesModule& tables() { return container().get<Corvane::Core::TablesModule>(); }

  std::unique_ptr<GameServer> own;
};

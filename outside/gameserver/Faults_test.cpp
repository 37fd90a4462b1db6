#include <doctest/doctest.h>

#include <random>

#include "outside/gameserver/Requests.h"
#include "outside/gameserver/TestClient.h"

using namespace Corvane::Core;
using namespace QV::Server;

// REQUESTS=10000 in the environment is the long form.
TEST_CASE_FIXTURE(TestClient, "no command is lost or done twice, whatever goes wrong") {
  int requests = std::getenv("REQUESTS") ? std::atoi(std::getenv("REQUESTS")) : 300, restarts = 0, runs = 1, commands = 0;
  auto listen = [&] {
    Project::current().container().get<EventAggregator>().GetEvent<ServerError>().Subscribe([&](const ServerError& error) {
      error.canRetry ? error.Retry() : error.Cancel();
    });
  };
  auto chooseFaults = [&](int seed) {
    server->setFaults([random = std::minstd_rand(unsigned(seed))](const std::string&) mutable {
      int dice = int(random() % 100);
      if (dice < 4) return Fault{Fault::None, 0, int(random() % 5)};
      if (dice < 8) return Fault{Fault::CutBefore};
      if (dice < 12) return Fault{Fault::CutAfter};
      if (dice < 16) return Fault{Fault::BadGateway};
      if (dice < 18) return Fault{Fault::EmptyError};
      if (dice < 19) return Fault{Fault::ResultCode, 9999};
      if (dice < 20) return Fault{Fault::ResultCode, 4156};
      if (dice < 21) return Fault{Fault::Nonsense};
      return Fault{};
    });
  };
  login();
  listen();
  chooseFaults(1);
  double start = engine::Time::unscaledNow();
  for (int i = 0; i < requests; i++) {
    for (int n = i % 3; n > 0; n--, commands++) module->BufferAction(RateUsResultCommand(true));
    auto task = module->LoadRequest(std::make_shared<StatusRefreshAction>());
    if (i % 500 == 250) {  // the server goes away in the middle
      step(), step();
      restartServer();
      chooseFaults(i);
      restarts++;
    }
    if (i % 1000 == 100) {  // and so does the client
      engine->quit();
      startClient();
      listen();
      runs++;
      continue;
    }
    REQUIRE(waitFor([&] { return task.isDone(); }));
  }
  server->setFaults(nullptr);
  while (module->requestBuffer.savedCount() > 0) REQUIRE(send<StatusRefreshAction>()->isSuccess());

  auto done = std::make_shared<TestServerAction>();
  send(done);
  MESSAGE(requests << " requests, " << commands << " commands, " << restarts << " restarts of the server, " << runs << " runs of the client, "
                   << engine::Time::unscaledNow() - start << " s of game time");
  Requests requestsOfFile((folder.path / "players.db").string(), "1.0.0");
  CHECK(requestsOfFile.database().value("SELECT json_extract(record, '$.rateData.cnt') FROM players") == std::to_string(commands));
}

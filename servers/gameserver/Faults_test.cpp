/*
 * Sends many requests and buffered commands through a server that fails at random, while server
 * and client are restarted in between, and then compares the count in the server's database with
 * the number of commands given. A lost command would make that count too low, and one done twice
 * too high. A second test checks how the words for faults are read.
 */
#include <doctest/doctest.h>

#include "servers/gameserver/Requests.h"
#include "servers/gameserver/TestClient.h"

using namespace Corvane::Core;
using namespace QV::Server;

// With REQUESTS=10000 in the environment, the test sends so many requests.
TEST_CASE_FIXTURE(TestClient, "no command is lost or done twice, whatever goes wrong") {
  int requests = std::getenv("REQUESTS") ? std::atoi(std::getenv("REQUESTS")) : 300, restarts = 0, runs = 1,
      commands = 0;
  auto listen = [&] {
    // Stands in for the player at error windows: he retries wherever he can.
    Project::current().container().get<EventAggregator>().GetEvent<ServerError>().Subscribe(
        [&](const ServerError& error) { error.canRetry ? error.Retry() : error.Cancel(); });
  };
  auto chooseFaults = [&](int seed) {
    server->setFaults(faultsFrom("delay=3 cut=8 502=4 500=2 9999=1 4156=1 nonsense=1", unsigned(seed)));
  };
  login();
  listen();
  chooseFaults(1);
  double start = engine::Time::unscaledNow();
  for (int i = 0; i < requests; i++) {
    // The requests carry 0, 1 and 2 commands in turn, so 300 requests carry 300 commands.
    for (int n = i % 3; n > 0; n--, commands++) module->BufferAction(RateUsResultCommand(true));
    auto task = module->LoadRequest(std::make_shared<StatusRefreshAction>());
    if (i % 500 == 250) {  // the server ends during the request
      step();
      step();
      // The new server is given its faults again, with another seed.
      restartServer();
      chooseFaults(i);
      restarts++;
    }
    if (i % 1000 == 100) {  // the client ends during the request, and starts again
      engine->quit();
      startClient();
      listen();
      runs++;
      // The task belonged to the client that has ended, so it isn't waited for. Its commands still
      // count and have to arrive later.
      continue;
    }
    REQUIRE(waitFor([&] { return task.isDone(); }));
  }
  // Without faults, the commands still saved can now be delivered.
  server->setFaults(nullptr);
  while (module->requestBuffer.savedCount() > 0) REQUIRE(send<StatusRefreshAction>()->isSuccess());

  auto done = std::make_shared<TestServerAction>();
  send(done);
  MESSAGE(requests << " requests, " << commands << " commands, " << restarts << " restarts of the server, " << runs
                   << " runs of the client, " << engine::Time::unscaledNow() - start << " s of game time");
  Requests requestsOfFile((folder.path / "players.db").string(), "1.0.0");
  CHECK(requestsOfFile.database().value("SELECT json_extract(record, '$.rateData.cnt') FROM players") ==
        std::to_string(commands));
}

TEST_CASE("faults are asked for in words") {
  auto kindsOf = [](const char* text) {
    std::map<int, int> kinds;
    Faults faults = faultsFrom(text);
    for (int i = 0; i < 1000; i++) kinds[faults("any").kind]++;
    return kinds;
  };
  CHECK(kindsOf("") == std::map<int, int>{{Fault::None, 1000}});
  CHECK(kindsOf("502=100") == std::map<int, int>{{Fault::BadGateway, 1000}});
  CHECK(kindsOf("cut=100").size() == 2);
  CHECK(faultsFrom("4156=100 delay=0")("any").resultCode == 4156);
  for (const char* wrong : {"502", "502=", "502=-1", "rain=3", "=5", "delay=99999999999"})
    CHECK_THROWS_AS(faultsFrom(wrong), std::invalid_argument);
}

#include "framework/accounts/RemoteConfigs.h"

#include <doctest/doctest.h>

#include "servers/gameserver/TestClient.h"

using namespace Corvane::Core;

namespace {
struct Remote : TestClient {
  double date = 1767225600;  // the game's clock: only restart() moves it on
  Remote() { restart("B"); }
  void restart(const std::string& variant) {
    server.emplace(GameServerOptions{.data = folder.path / "players.db", .variant = variant});
    startClient();
    date += 10;
  }
  RemoteConfigs& remote() { return Project::current().container().get<RemoteConfigs>(); }
  std::string variant() { return remote().GetValue("config_variant"); }
  void download(double cacheExpiration) {
    engine::Time::setDate(date);
    auto task = remote().DownloadAsync(5, cacheExpiration);
    REQUIRE(waitFor([&] {
      engine::Time::setDate(date);
      return task.isDone();
    }));
  }
};
}  // namespace

TEST_CASE_FIXTURE(Remote,
                  "remote values are fetched once a run, kept for the next ones, and fetched anew when they are old") {
  CHECK(variant() == "base");
  download(0);
  CHECK(variant() == "B");
  remote().OverrideConfigValue("config_variant", "mine");
  CHECK(variant() == "mine");
  CHECK(remote().GetValue("unheard_of") == "");

  restart("C");
  CHECK(variant() == "B");
  download(60);
  CHECK(remote().fetchStatus() == FetchStatus::Success);
  CHECK(variant() == "B");
  download(0);
  CHECK(variant() == "B");  // only the first download() in a run of the game may fetch values
  restart("C");
  download(0);
  CHECK(variant() == "C");
}

TEST_CASE_FIXTURE(Remote, "a failed attempt leaves the last values, and a slow one lets the game go on") {
  server->setFaults([](const std::string&) { return Fault{Fault::BadGateway}; });
  download(0);
  CHECK(remote().receivedRemoteConfigs());
  CHECK(remote().fetchStatus() == FetchStatus::Failure);
  CHECK(variant() == "base");

  startClient();
  server->setFaults([](const std::string& id) { return Fault{.delay = id == "remoteconfig" ? 300 : 0}; });
  CHECK(!await(remote().DownloadWithTimeOutAsync(5, 0.1)));
  CHECK(variant() == "base");
  CHECK(waitFor([&] { return variant() == "B"; }));
}

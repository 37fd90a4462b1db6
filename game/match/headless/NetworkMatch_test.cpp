#include <doctest/doctest.h>

#include "game/match/headless/HeadlessMatch.h"
#include "game/match/headless/ScriptedPlayer.h"
#include "lockstep/session/TestTable.h"

TEST_CASE("a match over a bad network is the same one on each device") {
  // What a lobby would agree on.
  HeadlessMatch plan({.seed = 11, .recording = true});
  Replay match = plan.finishRecording();
  RuntimeConfig config = plan.config();
  config.botStartIndex = 4;

  struct Device {
    Assets assets;
    MatchSimulation simulation{assets};
    std::optional<Session> session;
    std::string log;
  };
  TestTable table(4, {.delay = 80, .jitter = 40, .loss = 3});
  std::vector<std::unique_ptr<Device>> devices;
  std::vector<Session*> sessions;
  for (int i = 0; i < 4; i++) {
    Device& device = *devices.emplace_back(std::make_unique<Device>());
    REQUIRE(device.simulation.LoadAssets(match.assets) == "");
    auto play = [&device, i](int) {
      return PolledInput{playScript(static_cast<Frame&>(device.session->predicted()), i).input.inputCode};
    };
    auto introduce = [&config, i](Session& session) {
      session.SendPlayerData(0, RuntimePlayer::ToByteArray(config.bots[size_t(i)].playerData));
    };
    device.session.emplace(
        device.simulation,
        StartParameters{.sessionConfig = {.playerCount = int(config.bots.size()), .checksumInterval = 10},
                        .runtimeConfig = RuntimeConfig::ToByteArray(config),
                        .networkClient = &table.line(i),
                        .PollInput = play,
                        .OnGameStart = introduce,
                        .log = [&device](const std::string& line) { device.log += line; }});
    sessions.push_back(&*device.session);
  }
  for (int tick = 0; tick < 60 * 30; tick++) table.tick(sessions);
  for (auto& device : devices) {
    CHECK(device->log == "");
    CHECK(device->session->verified().Number > 60 * 29);
    CHECK_FALSE(device->session->desync());
  }
}

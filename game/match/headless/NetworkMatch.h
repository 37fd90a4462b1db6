/*
 * Plays one match in several sessions at once, each with its own assets and simulation, joined
 * only by the lines of a shared TestTable. A HeadlessMatch is built first, just to take from it
 * the configuration and the assets that all devices start with. After that, tick() drives all
 * sessions together, and each session asks the script for its slot's input.
 */
#pragma once
// A match of several devices over a network as bad as one likes, for tests: a script plays on each.

#include "game/match/headless/HeadlessMatch.h"
#include "game/match/headless/ScriptedPlayer.h"
#include "lockstep/session/TestTable.h"

struct NetworkMatch {
  struct Device {
    Assets assets;
    MatchSimulation simulation{assets};
    std::optional<Session> session;
    std::string log;
  };
  // Declared before the devices, so it is destroyed after them: their sessions hold pointers to
  // its lines.
  TestTable table;
  std::vector<std::unique_ptr<Device>> devices;
  std::vector<Session*> sessions;

  NetworkMatch(int players, const MatchChoice& choice, NetworkWeather weather) : table(players, weather) {
    // In a real match, the players' lobby agrees on this configuration.
    HeadlessMatch plan(choice);
    const Replay match = plan.finishRecording();
    RuntimeConfig config = plan.config();
    // Slots below this number are played from the devices, the others by bots.
    config.botStartIndex = players;
    for (int i = 0; i < players; i++) join(i, match, config);
  }

  void tick() { table.tick(sessions); }

 private:
  void join(int slot, const Replay& match, const RuntimeConfig& config) {
    // The callbacks and the session keep references into the device, so it lives on the heap,
    // where growth of the vector doesn't move it.
    Device& device = *devices.emplace_back(std::make_unique<Device>());
    if (std::string error = device.simulation.LoadAssets(match.assets); !error.empty()) throw std::runtime_error(error);
    // The script sees the predicted frame, not the verified one. Only its input code is passed on;
    // its command is dropped.
    auto play = [&device, slot](int) {
      return PolledInput{playScript(static_cast<Frame&>(device.session->predicted()), slot).input.inputCode};
    };
    auto introduce = [player = config.bots.at(size_t(slot)).playerData](Session& session) {
      session.sendPlayerData(0, RuntimePlayer::ToByteArray(player));
    };
    device.session.emplace(
        device.simulation,
        StartParameters{.sessionConfig = {.playerCount = int(config.bots.size()), .checksumInterval = 10},
                        .runtimeConfig = RuntimeConfig::ToByteArray(config),
                        .networkClient = &table.line(slot),
                        .PollInput = play,
                        .OnGameStart = introduce,
                        .log = [&device](const std::string& line) { device.log += line; }});
    sessions.push_back(&*device.session);
  }
};

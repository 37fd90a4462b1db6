#pragma once
// Functions that feed arbitrary bytes to the code that reads messages and files from outside. tools/fuzz calls them to
// search for crashes, and a test calls them with the inputs that this search found worth keeping. They pack the bytes
// and add the checksums themselves, since random bytes would never have valid ones.

#include "lockstep/session/InputAuthority.h"
#include "lockstep/session/Session.h"
#include "lockstep/session/ToyGame.h"
#include "lockstep/state/Snapshot.h"
#include "lockstep/streams/Gzip.h"

namespace fuzz {
using Bytes = std::span<const uint8_t>;

// Cuts the next message off the data. Its first byte, times 4, is the message's length.
inline Bytes next(Bytes& data) {
  if (data.empty()) return {};
  size_t length = std::min<size_t>(data[0] * 4, data.size() - 1);
  Bytes message = data.subspan(1, length);
  data = data.subspan(1 + length);
  return message;
}

// Two participants join, and then send the authority arbitrary messages.
inline void authority(Bytes data) {
  InputAuthority authority({.participants = 2}, [](int, std::vector<uint8_t>) {});
  for (int id : {0, 1})
    authority.receive(
        id, encode<ToAuthority>(JoinMessage{.attempt = 1, .session = {.playerCount = 3}, .runtimeConfig = {1}}));
  for (int tick = 0; tick < 32; tick++) authority.tick();
  for (int id = 0; !data.empty(); id ^= 1) {
    authority.receive(id, next(data));
    authority.tick();
  }
}

// A device in a match gets arbitrary messages from its network.
inline void session(Bytes data) {
  struct Line final : Connection {
    Bytes rest;
    std::optional<uint32_t> attempt;
    bool paused = false;
    void send(std::vector<uint8_t> message) override {
      if (auto join = decode<ToAuthority>(message); !attempt && join) attempt = std::get<JoinMessage>(*join).attempt;
    }
    std::optional<std::vector<uint8_t>> receive() override {
      if (attempt && *attempt) {
        attempt = 0;
        return encode<FromAuthority>(StartMessage{*attempt, 0, 0, {.playerCount = 3}, {1}});
      }
      if (!attempt || (paused = !paused) || rest.empty()) return std::nullopt;
      Bytes message = next(rest);
      return std::vector<uint8_t>(message.begin(), message.end());
    }
  } line;
  line.rest = data;
  ToyGame game;
  Session session(game, {.runtimeConfig = {1}, .networkClient = &line});
  for (int tick = 0; tick < 400 && (tick < 10 || !line.rest.empty()) && session.isRunning(); tick++) session.step();
}

inline void snapshot(Bytes data) {
  static ToyGame game;
  static std::unique_ptr<FrameBase> frame = (game.Start({.playerCount = 4}, std::vector<uint8_t>{1}), game.newFrame());
  if (!restoreSnapshot(*frame, gzip(data)).empty()) return;
  for (int tick = 0; tick < 5; tick++) game.advance(*frame, TickInputs(4));
}

inline void replay(Bytes data) {
  std::string error;
  std::optional<Replay> replay = Replay::load(Replay::pack(data), error);
  if (!replay) return;
  ToyGame game;
  Session session(game, {.gameMode = GameMode::Replay, .replayProvider = &*replay});
  for (int tick = 0; tick < 100 && session.isRunning(); tick++) session.step();
}

struct Target {
  const char* name;
  void (*feed)(Bytes data);
};
inline constexpr Target TARGETS[] = {
    {"authority", authority}, {"session", session}, {"snapshot", snapshot}, {"replay", replay}};
}  // namespace fuzz

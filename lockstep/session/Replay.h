#pragma once
// A match as a file: the state that it started from, all inputs, and checksums to see whether playing it again gives
// the same frames. The file contains the assets that the match read, so it still plays after the game's tables have
// changed.
//
// The file: eight bytes that name the format, a CRC-64 of all that follows, and the fields below in gzip.

#include "lockstep/session/SessionConfig.h"
#include "lockstep/session/TickInputs.h"

struct Replay {
  uint64_t build = 0;
  SessionConfig session;
  std::vector<uint8_t> runtimeConfig;
  std::vector<uint8_t> assets;
  std::vector<uint8_t> snapshot;    // the frame that it starts from; empty: the first frame of a fresh match
  std::vector<uint64_t> checksums;  // of each frame whose number is a multiple of the session's interval
  uint32_t tickCount = 0;
  std::vector<uint8_t> ticks;  // the inputs of one tick after the other
  FIELDS(build, session, runtimeConfig, assets, snapshot, checksums, tickCount, ticks)

  std::vector<uint8_t> save() const;
  static std::vector<uint8_t> pack(std::span<const uint8_t> content);  // compresses `content` and adds the header
  static std::optional<Replay> load(std::span<const uint8_t> file, std::string& error);
};

class ReplayRecorder {
 public:
  explicit ReplayRecorder(Replay start) : m_Replay(std::move(start)) {}

  void add(const TickInputs& inputs);
  void add(uint64_t checksum) { m_Replay.checksums.push_back(checksum); }
  Replay finish();  // ends the recording

 private:
  Replay m_Replay;
  FrameSerializer m_Ticks;
  TickInputs m_Last;
};

class ReplayReader {
 public:
  explicit ReplayReader(const Replay& replay);

  const TickInputs* next();         // the inputs of the next tick; null after the last one
  bool compare(uint64_t checksum);  // with the next recorded one; false: they differ

 private:
  const Replay& m_Replay;
  FrameSerializer m_Ticks;
  uint32_t m_Left;
  size_t m_Compared = 0;
  TickInputs m_Last, m_Next;
};

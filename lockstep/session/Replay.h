#pragma once
// A match as a file: what it started from, what everybody did, and checksums to see whether it still goes the same way.
// It brings along its assets, so that it plays after the tables have changed.
//
// The file: a name of eight bytes, a CRC-64 of all that follows, and the fields below in gzip.

#include "lockstep/session/SessionConfig.h"
#include "lockstep/session/TickInputs.h"

struct Replay {
  uint64_t build = 0;
  SessionConfig session;
  std::vector<uint8_t> runtimeConfig;
  std::vector<uint8_t> assets;
  std::vector<uint8_t> snapshot;    // where it starts; empty: from the first frame of a fresh match
  std::vector<uint64_t> checksums;  // of each frame whose number is a multiple of the session's interval
  uint32_t tickCount = 0;
  std::vector<uint8_t> ticks;  // one behind the other
  FIELDS(build, session, runtimeConfig, assets, snapshot, checksums, tickCount, ticks)

  std::vector<uint8_t> save() const;
  static std::vector<uint8_t> pack(std::span<const uint8_t> content);  // a file with this content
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

  const TickInputs* next();         // null behind the last one
  bool compare(uint64_t checksum);  // with the next recorded one

 private:
  const Replay& m_Replay;
  FrameSerializer m_Ticks;
  uint32_t m_Left;
  size_t m_Compared = 0;
  TickInputs m_Last, m_Next;
};

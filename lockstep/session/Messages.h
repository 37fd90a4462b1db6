#pragma once
// What participants and the input authority tell each other. Any message may be lost, doubled or overtaken: each says
// all that the other side may still lack, and is sent again until an answer shows that it arrived.

#include <optional>

#include "lockstep/session/SessionConfig.h"
#include "lockstep/session/TickInputs.h"

struct JoinMessage {
  uint64_t build = 0;     // of the program: devices with different builds would drift apart
  uint32_t attempt = 0;   // new each time that a participant joins: tells his messages from those of earlier times
  int32_t haveFrame = 0;  // of the snapshot that it starts from; 0: none
  uint8_t localPlayers = 1;
  SessionConfig session;  // all play by one participant's session and runtimeConfig; see InputAuthority::binding
  std::vector<uint8_t> runtimeConfig;
  FIELDS(build, attempt, haveFrame, localPlayers, session, runtimeConfig)
};

struct StartMessage {
  uint32_t attempt = 0;
  int32_t participant = 0;
  uint8_t firstSlot = 0;
  SessionConfig session;
  std::vector<uint8_t> runtimeConfig;
  FIELDS(attempt, participant, firstSlot, session, runtimeConfig)
};

struct RefusalMessage {
  std::optional<std::string> reason;
  FIELDS(reason)
};

// A command, or what a player tells about himself.
struct SlotPayload {
  uint32_t number = 0;  // payloads are numbered from 0
  int32_t tick = 0;     // the payload takes effect in this tick or a later one
  uint8_t player = 0;   // number among the participant's own players
  bool isCommand = false;
  std::vector<uint8_t> data;
  FIELDS(number, tick, player, isCommand, data)
};

struct InputMessage {
  uint32_t attempt = 0;
  int32_t next = 0;     // the first closed tick that the participant lacks
  uint32_t sentAt = 0;  // on the participant's clock, in milliseconds
  uint8_t pace = 0;     // how often it has shifted its clock
  TickRun inputs;       // of its own players
  std::vector<SlotPayload> payloads;
  int32_t checkedFrame = 0;
  uint64_t checksum = 0;
  FIELDS(attempt, next, sentAt, pace, inputs, payloads, checkedFrame, checksum)
};

// The checksum of a frame as it stood before each of its records, to find the first record that differs.
struct RecordSumsMessage {
  int32_t frame = 0;
  std::vector<uint32_t> sums;
  FIELDS(frame, sums)
};

struct DesyncPlace {
  int32_t frame = 0;    // where checksums differed; 0: nowhere, which is sent as a single bit
  int32_t record = -1;  // of that frame; -1: not known yet
  void Serialize(FrameSerializer& s);
};

struct TickMessage {
  int32_t now = 0;      // the tick that falls due
  uint32_t sentAt = 0;  // of the last message from this participant, to measure the round trip
  uint8_t pace = 0;     // the participant's `pace` when the next two fields were measured
  uint8_t samples = 0;
  int16_t spare = 0;         // by how many ticks the latest of its inputs came before they were due
  uint32_t nextPayload = 0;  // the first payload that has not arrived
  DesyncPlace desync;
  uint8_t back = 0;      // the ticks are differences from the tick this many before the first; 0: they are whole
  uint8_t foretold = 0;  // so many ticks at the end of `told` are still open: they hold inputs, but no payloads
  TickRun told;
  FIELDS(now, sentAt, pace, samples, spare, nextPayload, desync, back, foretold, told)
};

using ToAuthority = std::variant<JoinMessage, InputMessage, RecordSumsMessage>;
using FromAuthority = std::variant<StartMessage, RefusalMessage, TickMessage>;

template <class Message> std::vector<uint8_t> encode(Message message);
template <class Message> std::optional<Message> decode(std::span<const uint8_t> data);  // none: malformed

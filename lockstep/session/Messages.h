#pragma once
// What participants and the input authority tell each other. Any message may be lost, doubled or overtaken: each says
// all that the other side may still lack, and is sent again until an answer shows that it arrived.

#include <optional>

#include "lockstep/session/SessionConfig.h"
#include "lockstep/session/TickInputs.h"

struct JoinMessage {
  uint64_t build = 0;     // of the program: devices with different builds would drift apart
  uint32_t attempt = 0;   // new each time that a participant joins: tells his messages from those of earlier times
  int32_t haveFrame = 0;  // the frame whose snapshot the participant has and starts from; 0: he has none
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
  uint8_t pace = 0;     // a new number makes the authority measure anew how early inputs come
  TickRun inputs;       // of its own players
  std::vector<SlotPayload> payloads;
  int32_t checkedFrame = 0;
  uint64_t checksum = 0;
  FIELDS(attempt, next, sentAt, pace, inputs, payloads, checkedFrame, checksum)
};

// A frame's checksum is computed record by record, and `sums` holds its value before each record. Compared with another
// device's sums, they show the first record that differs.
struct RecordSumsMessage {
  int32_t frame = 0;
  std::vector<uint32_t> sums;
  FIELDS(frame, sums)
};

struct DesyncPlace {
  int32_t frame = 0;    // where checksums differed; 0: nowhere, which is sent as a single bit
  int32_t record = -1;  // index of the first record that differs in this frame; -1: not known yet
  void Serialize(FrameSerializer& s);
};

struct TickMessage {
  int32_t now = 0;      // the tick that falls due
  uint32_t sentAt = 0;  // copied from the receiver's latest InputMessage, so that the receiver can compute its ping
  uint8_t pace = 0;     // number of the measurement that `samples` and `spare` come from, as in InputMessage::pace
  uint8_t samples = 0;
  int16_t spare = 0;         // the fewest ticks by which an input came before it was due; below 0: it came too late
  uint32_t nextPayload = 0;  // the first payload that has not arrived
  DesyncPlace desync;
  uint8_t back = 0;      // 0: `told` holds whole inputs; else their differences from tick `told.first - back`
  uint8_t foretold = 0;  // how many ticks at the end of `told` aren't closed yet; the authority guesses what is missing
  TickRun told;
  FIELDS(now, sentAt, pace, samples, spare, nextPayload, desync, back, foretold, told)
};

using ToAuthority = std::variant<JoinMessage, InputMessage, RecordSumsMessage>;
using FromAuthority = std::variant<StartMessage, RefusalMessage, TickMessage>;

template <class Message> std::vector<uint8_t> encode(Message message);
template <class Message> std::optional<Message> decode(std::span<const uint8_t> data);  // none: malformed

#pragma once
// What participants and the input authority tell each other. Every message may be lost, doubled or late: each carries all
// that its receiver has not confirmed yet.

#include <vector>

#include "lockstep/streams/FrameSerializer.h"

using Bytes = std::vector<uint8_t>;

// A slot's part of a tick. The flags are those of the input authority.
struct SlotInput {
  enum Flags : uint8_t { NOT_PRESENT = 2, REPLACED = 4 };  // REPLACED: nothing came in time, the last word was repeated

  uint32_t word = 0;
  uint8_t flags = 0;
  bool isCommand = false;  // the payload is one; else it is the player's entry
  Bytes payload;           // most ticks have none

  bool operator==(const SlotInput&) const = default;
};

// A tick as all simulate it.
struct ClosedTick {
  int32_t number = 0;
  std::vector<SlotInput> slots;

  bool operator==(const ClosedTick&) const = default;
};

// Settled by the authority for everybody before the first tick.
struct SessionSettings {
  int32_t playerCount = 1;
  int32_t updateRate = 60;       // ticks a second
  int32_t rollbackWindow = 60;   // ticks that may be predicted; a fresh match begins with this number
  int32_t inputDelay = 2;        // ticks between a touch and its effect, which spare predictions
  int32_t latenessLimit = 0;     // ticks that the authority waits for missing input
  int32_t checksumInterval = 60;  // ticks
  bool debugAllowed = false;
};

struct Checksum {
  int32_t tick = 0;
  uint64_t value = 0;
};

// A payload on its way; its number makes it count once.
struct SentPayload {
  int32_t number = 0;
  bool isCommand = false;
  Bytes data;
};

struct FromParticipant {
  enum Kind : uint8_t { JOIN, INPUT, STATE, LEAVE };
  struct Slot {
    uint8_t slot = 0;
    std::vector<uint32_t> words;       // for the ticks from `firstTick` on
    std::vector<SentPayload> payloads;  // unconfirmed ones, in order
  };

  Kind kind = INPUT;
  int32_t confirmedTick = 0;  // the last closed tick that it has
  int32_t firstTick = 0;
  std::vector<Slot> slots;
  Checksum checksum;
  Bytes data;  // JOIN: the match's configuration; STATE: a part of a frame, see StateParts
};

struct FromAuthority {
  enum Kind : uint8_t { START, TICKS, STATE, ASK_STATE, DESYNC };

  Kind kind = TICKS;
  SessionSettings settings;       // START
  std::vector<uint8_t> ownSlots;  // START
  std::vector<ClosedTick> ticks;
  std::vector<int32_t> confirmedPayloads;  // for each own slot, the last one that has a tick
  int32_t lead = 0;                        // by how many ticks the input came too early (or, below 0, too late)
  Checksum checksum;                       // DESYNC: of the others
  Bytes data;                              // START: the configuration that binds all; STATE: a part
};

Bytes encode(FromParticipant message);
Bytes encode(FromAuthority message);
// False when the bytes are no such message.
bool decode(const Bytes& data, FromParticipant& message);
bool decode(const Bytes& data, FromAuthority& message);

void serialize(ClosedTick& tick, FrameSerializer& s);
void serialize(SessionSettings& settings, FrameSerializer& s);
void serialize(Bytes& bytes, FrameSerializer& s);

// A frame travels in parts that fit the relay. Parts of another frame start it anew.
class StateParts {
 public:
  static constexpr size_t PART = 49152;

  static std::vector<Bytes> split(int32_t tick, const Bytes& data);
  bool add(const Bytes& part);  // true when the frame is whole
  int32_t tick() const { return m_Tick; }
  Bytes take() { return std::exchange(m_Data, {}); }

 private:
  int32_t m_Tick = -1;
  Bytes m_Data;
  std::vector<bool> m_Has;
};

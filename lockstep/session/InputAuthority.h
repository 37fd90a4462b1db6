#pragma once
// Closes the ticks of a match: collects what the slots do, replaces what is late, marks who is absent and tells all the
// same. It has neither a clock nor a socket: its host calls tick() at the session's rate and carries the messages. Who
// has lost more ticks than it remembers gets the frame of another participant.

#include <deque>
#include <functional>
#include <map>

#include "lockstep/session/Messages.h"

class InputAuthority {
 public:
  using Send = std::function<void(int participant, const Bytes&)>;

  // The first participant to join brings the configuration that binds all.
  InputAuthority(const SessionSettings& settings, Send send);

  // Slots of a participant, before it joins.
  void admit(int participant, std::vector<uint8_t> slots);
  void receive(int participant, const Bytes& data);
  void remove(int participant);  // its connection is gone
  void tick();

  bool running() const { return m_Running; }
  int32_t nextTick() const { return m_NextTick; }
  const std::deque<ClosedTick>& closed() const { return m_Closed; }

 private:
  static constexpr size_t REMEMBERED = 600;  // ticks
  static constexpr size_t AT_ONCE = 40;      // ticks in a message
  static constexpr int ABSENT_AFTER = 60;    // ticks without a word

  struct Slot {
    int owner = -1;
    std::map<int32_t, uint32_t> words;  // that came, by tick
    std::deque<SentPayload> payloads;
    int32_t lastPayload = 0;  // that has a tick
    int32_t received = 0;     // the last payload that came
    uint32_t lastWord = 0;
  };
  struct Participant {
    std::vector<uint8_t> slots;
    bool joined = false;
    bool wantsState = false;
    int32_t confirmed = 0;
    int32_t lead = 0;
    int silence = 0;  // ticks
  };

  void join(int participant, Bytes configuration);
  void takeInput(int participant, const FromParticipant& message);
  void compare(int participant, Checksum checksum);
  void close();
  void sendTicks(int participant, Participant& to);
  bool isPresent(int participant) const;

  SessionSettings m_Settings;
  Send m_Send;
  Bytes m_Configuration;
  bool m_Running = false;
  int32_t m_NextTick;
  std::map<int, Participant> m_Participants;
  std::vector<Slot> m_Slots;
  std::deque<ClosedTick> m_Closed;
  std::map<int32_t, std::pair<int, uint64_t>> m_Checksums;  // who told it first
};

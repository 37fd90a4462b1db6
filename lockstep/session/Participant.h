#pragma once
// A device's side of the talk with the input authority. It sends what the device's own players do, keeps the closed
// ticks that come back, and guesses those that are still open.
//
// Its clock runs ahead of the authority's, by as much as its inputs need to arrive in time. The authority reports the
// fewest ticks by which an input came early. If these are too few or too many, the clock hurries or waits.

#include "lockstep/session/OwnInputs.h"

// The connection to the input authority. Messages may get lost on it, come twice or overtake each other.
class Connection {
 public:
  virtual ~Connection() = default;
  virtual void send(std::vector<uint8_t> message) = 0;
  virtual std::optional<std::vector<uint8_t>> receive() = 0;
};

class Participant {
 public:
  Participant(Connection& connection, OwnInputs& own, JoinMessage join);

  void receive(uint32_t milliseconds);  // the time on this device's clock, to measure the round trip
  void send(uint32_t milliseconds);

  const std::optional<StartMessage>& start() const { return m_Start; }
  const std::string& refusal() const { return m_Refusal; }

  // Returns the ticks that the authority has closed, one at each call. Null: the next one hasn't arrived yet.
  const TickInputs* close();
  // Polls this device's players for so many ticks, but for none that lies more than the rollback window ahead of
  // `verified`.
  void poll(int ticks, int32_t verified);
  int32_t predictable() const { return m_Newest - m_Start->session.inputDelay; }  // the last tick that may be predicted
  TickInputs guess(int32_t tick) const;

  int32_t now() const { return m_Last.now; }  // the tick that the authority is at
  bool isStalling() const { return m_IsStalling; }
  int ping() const { return m_Ping; }
  int spare() const { return m_Last.spare; }

  // Tells the authority a frame's checksum at the next send(). The authority compares the checksums of all
  // participants. Where they differ, it asks for the sums of each record.
  void tell(int32_t frame, uint64_t checksum) {
    m_CheckedFrame = frame;
    m_Checksum = checksum;
  }
  void tell(int32_t frame, std::vector<uint32_t> recordSums);
  const DesyncPlace& desync() const { return m_Last.desync; }

 private:
  void take(StartMessage& message, uint32_t milliseconds);
  void take(RefusalMessage& message, uint32_t);
  void take(TickMessage& message, uint32_t milliseconds);
  void setClock(int32_t tick);
  void keepPace(const TickMessage& message);
  const TickInputs* closed(int32_t tick) const;  // null if the tick isn't kept

  Connection& m_Connection;
  OwnInputs& m_Own;
  JoinMessage m_Join;
  std::optional<StartMessage> m_Start;
  std::string m_Refusal;
  int m_Waited = 0;

  // Closed ticks that have arrived, up to m_Next - 1. Some stay here after close() has returned them, as messages
  // encode newer ticks as differences from an older one.
  std::deque<TickInputs> m_Closed;
  int32_t m_Next = 0;         // the first closed tick that is missing
  int32_t m_Untaken = 0;      // the first one that close() hasn't given yet
  int32_t m_Newest = 0;       // the last tick that was polled
  int32_t m_Clock = 0;        // the tick that polling should be at; counts on through short pauses
  uint8_t m_Measurement = 0;  // a new number makes the authority measure anew how early inputs come
  bool m_IsStarting = true;   // the clock has been too early ever since the start
  int m_Shift = 0;            // ticks to hurry or, below 0, to wait
  int m_ShiftsEach = 1;       // the clock hurries or waits by one tick in so many
  int m_SinceShift = 0;       // ticks since the clock could last hurry or wait by one
  bool m_IsStalling = false;
  uint32_t m_HeardAt = 0;    // the time at which something new came from the authority
  uint32_t m_AwayUntil = 0;  // the time until which nothing came for long; 0: the clock has been set since then
  int m_Ping = 0;
  TickMessage m_Last;  // the newest that has arrived
  int32_t m_CheckedFrame = 0;
  uint64_t m_Checksum = 0;
};

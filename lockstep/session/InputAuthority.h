#pragma once
// Decides what everybody did. It collects the inputs of all participants, closes one tick after the other, and sends
// the closed ones to all: only those are verified. It knows neither the game nor a clock nor a socket. Its owner hands
// it the messages that arrive, and calls tick() once for each frame's time.
//
// A tick closes once everyone's input is there. When a tick is due, the authority waits only for participants who were
// on time before, and no longer than the lateness limit. Then a participant's last input stands in for the missing one.
// Whoever is silent for long counts as absent.
//
// Inputs that have come for open ticks are sent out before the ticks close ("foretold"), so that devices guess less.
// Nobody may gain from it: a participant is foretold only ticks for which he has sent his own inputs, and these stay as
// they are, even if he leaves or joins anew.

#include <deque>
#include <functional>
#include <map>

#include "lockstep/session/Messages.h"

class InputAuthority {
 public:
  struct Settings {
    int participants = 1;  // the first tick waits for so many...
    int patience = 600;    // ...but no longer than this, in ticks from the arrival of whoever begins the match
    // The participant who begins the match; his settings bind all. Below 0: the one with the lowest number.
    int master = -1;
    // True: nobody else will join. Only then may another participant begin the match if the master's game hangs.
    bool isWhole = true;
    int localPlayers = 1;       // the most players on one participant's device
    bool debugAllowed = false;  // else commands of developers are off, whatever a participant asks for
  };
  using Send = std::function<void(int participant, std::vector<uint8_t> message)>;

  InputAuthority(const Settings& settings, Send send) : m_Settings(settings), m_Send(std::move(send)) {}

  void receive(int participant, std::span<const uint8_t> message);  // participants have numbers from 0 on
  void leave(int participant);                                      // the participant is absent until his next message
  void tick();
  void expect(int participants, int master, bool isWhole) {  // before the start, if the participants have changed
    m_Settings.participants = participants;
    m_Settings.master = master;
    m_Settings.isWhole = isWhole;
  }

  bool started() const { return m_Started; }
  bool hearsAnybody() const;  // whether a participant plays, and was heard of late
  int32_t open() const { return m_FirstKept + int32_t(m_Closed.size()); }  // the tick that closes next

 private:
  struct Participant {
    JoinMessage join;
    int firstSlot = -1;
    bool present = true;
    int silent = 0;                        // ticks since it was heard
    bool onTime = true;                    // at the last tick that closed
    int32_t next = 0;                      // the first closed tick that it may lack
    bool hasTicks = false;                 // whether the participant has received any closed tick yet
    int32_t sentEnd = 0;                   // the newest closed tick that was sent to the participant, plus 1
    int stuck = 0;                         // ticks in which `next` hasn't grown
    int32_t newest = 0;                    // tick of its newest input
    std::map<int32_t, TickInputs> inputs;  // of open ticks
    TickInputs last;
    std::deque<SlotPayload> payloads;
    size_t mayTell = SlotInput::MOST_PAYLOAD;  // bytes of payloads that it may send to all others now
    // Goes into the next message to the participant: which of its messages have come, and how early its inputs are.
    TickMessage answer;
  };

  void take(int id, JoinMessage&& join);
  void take(int id, InputMessage&& message);
  void take(int id, RecordSumsMessage&& message);
  void refuse(int id, const char* reason);
  void compareAnew();
  const JoinMessage* binding() const;
  void start(JoinMessage binding);
  void seat(Participant& participant);
  void welcome(int id);
  void measure(Participant& participant, const InputMessage& message) const;
  void keep(Participant& participant, InputMessage& message) const;
  bool mayClose() const;
  void close();
  void fill(int id, Participant& participant, int32_t tick, TickInputs& slots);
  std::vector<TickInputs> foretell() const;
  void sendTicks(int id, Participant& participant, const std::vector<TickInputs>& foretold);
  void shorten(TickMessage& message, int32_t known) const;

  Settings m_Settings;
  Send m_Send;
  std::map<int, Participant> m_Participants;
  bool m_Started = false;
  // These count ticks before the match begins. m_Waited limits the wait for more participants, m_Gathered limits the
  // wait for Settings::master.
  int m_Waited = 0, m_Gathered = 0;
  uint64_t m_Build = 0;
  SessionConfig m_Session;
  std::vector<uint8_t> m_RuntimeConfig;
  int m_SlotsTaken = 0;

  int32_t m_Now = 0;  // the tick that is due
  int32_t m_FirstKept = 0;
  std::deque<TickInputs> m_Closed;

  std::map<int32_t, uint64_t> m_Checksums;
  int32_t m_DesyncFrame = 0, m_DesyncRecord = -1;
  // The record sums that came first for m_DesyncFrame. Those of the other participants are compared with them.
  std::vector<uint32_t> m_RecordSums;
};

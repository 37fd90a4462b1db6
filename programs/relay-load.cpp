// Plays many matches over a relay, to see what it carries
// CMake links: framework/realtime lockstep
#include <unistd.h>

#include <chrono>
#include <cstdio>

#include "framework/realtime/RealtimeClient.h"
#include "tools/options/Options.h"

using namespace Corvane::Core;

namespace {
constexpr int DEVICES = 8;

// A device that presses buttons, hears what all others press, and simulates nothing.
class Dummy {
 public:
  Dummy(const std::string& address, int match, int seat)
      : m_Match(std::to_string(getpid()) + " match " + std::to_string(match)), m_Client(relayAt(address)) {
    m_Client.appVersion = "load";
    m_Client.userId = seat == 0 ? m_Match : m_Match + " " + std::to_string(seat);
    m_Client.connectedToMaster.add(
        [this, seat] { seat == 0 ? m_Client.createRoom(m_Match, {}) : m_Client.joinRoom(m_Match); });
    m_Client.joinRoomFailed.add([this](auto) { m_Client.joinRoom(m_Match); });
    m_Client.disconnected.add([this](auto) { isGone = true; });
    m_Client.connectToRegion("us");
  }
  void pump(int64_t milliseconds) {
    m_Client.pump(milliseconds);
    if (!m_Participant && m_Client.room() && m_Client.room()->members.size() == DEVICES)
      m_Participant.emplace(
          m_Client.matchLine(), m_Own,
          JoinMessage{.attempt = 1, .session = {.playerCount = DEVICES}, .runtimeConfig = Bytes(2600)});
    if (!m_Participant) return;
    m_Participant->receive(uint32_t(milliseconds));
    while (m_Participant->start() && m_Participant->close()) closed++;
    if (m_Participant->start())
      m_Participant->poll(1, m_Participant->start()->session.rollbackWindow + int32_t(closed));
    m_Participant->send(uint32_t(milliseconds));
  }
  int64_t closed = 0;  // ticks of the match that are complete
  bool isGone = false;

 private:
  std::string m_Match;
  RealtimeClient m_Client;
  OwnInputs m_Own{1, [this](int) { return PolledInput{uint32_t(closed / 7 * 2654435761u)}; }};
  std::optional<Participant> m_Participant;
};
}  // namespace

int main(int argc, char** argv) {
  int matches = 50, seconds = 30;
  std::string address;
  readOptions(argc, argv,
              {{"HOST:PORT", addressInto(address), "that ./run relay has printed"},
               {"--matches N", matches, 1, 10000, "at once"},
               {"--seconds N", seconds, 1, 86400, "for so long"}});

  std::vector<std::unique_ptr<Dummy>> dummies;
  for (int match = 0; match < matches; match++)
    for (int seat = 0; seat < DEVICES; seat++) dummies.push_back(std::make_unique<Dummy>(address, match, seat));

  using Clock = std::chrono::steady_clock;
  auto start = Clock::now();
  auto next = start;
  int64_t slow = 0, frames = 0;
  while (Clock::now() - start < std::chrono::seconds(seconds)) {
    auto now = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count() + 1;
    for (auto& dummy : dummies) dummy->pump(now);
    next += std::chrono::nanoseconds(1000000000 / 60);
    frames++;
    slow += Clock::now() > next;
    while (Clock::now() < next) usleep(200);
  }
  int64_t least = INT64_MAX, gone = 0;
  for (auto& dummy : dummies) {
    least = std::min(least, dummy->closed);
    gone += dummy->isGone;
  }
  std::printf(
      "%d matches, %zu devices: each heard of at least %lld ticks; %lld were thrown out; %lld of %lld own frames "
      "took too long\n",
      matches, dummies.size(), (long long)least, (long long)gone, (long long)slow, (long long)frames);
  return gone > 0 || least == 0;
}

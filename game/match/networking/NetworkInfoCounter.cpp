/*
 * Samples the running session ten times a second and turns each second's sums into a text and one
 * ping for the match's figures. UpdateCounterAsync() drives this: sample() adds to m_Samples, and
 * endSecond() moves them to m_Shown and starts afresh. The ping that is logged comes from the
 * connection instead, not from the session.
 */
#include "game/match/networking/NetworkInfoCounter.h"

#include <numeric>

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "game/match/networking/RealtimeConnection.h"
#include "lockstep/session/Session.h"

namespace QV::Networking {

COMPONENT(NetworkInfoCounter)

void MatchPings::add(int ping) {
  m_Sum += ping;
  m_Count++;
  // m_Worst stays sorted, so the new ping goes before the first lower one and the last drops out.
  // Adding 80 to 80, 50, 30 gives 80, 80, 50, 30.
  const auto place = std::ranges::find_if(m_Worst, [ping](int worse) { return worse < ping; });
  if (place == m_Worst.end()) return;
  std::shift_right(place, m_Worst.end(), 1);
  *place = ping;
}

int MatchPings::mostForLong() const {
  // Places not filled yet hold 0 and must not lower the mean. The same test leaves out pings of 0.
  const auto end = std::ranges::find_if(m_Worst, [](int ping) { return ping < 1; });
  const auto count = int(end - m_Worst.begin());
  return count ? std::accumulate(m_Worst.begin(), end, 0) / count : 0;
}

void NetworkInfoCounter::Constructor(Corvane::Core::FPSModule* counters) {
  if (counters) counters->data.emplace_back(this);
}

void NetworkInfoCounter::onStarted() {
  SetActive(counterEnabled);
  start(UpdateCounterAsync());
}

engine::Routine NetworkInfoCounter::UpdateCounterAsync() {
  while (m_CounterEnabled) {
    for (int i = 0; i < SAMPLES; i++) {
      co_await engine::unscaledSeconds(1.0 / SAMPLES);
      sample();
    }
    endSecond();
  }
}

void NetworkInfoCounter::sample() {
  const Session* game = Session::Default();
  // Without a running session nothing is counted, and endSecond() then keeps the last figures and
  // adds no ping.
  if (!game || !game->isRunning()) return;
  const Session::Statistics& now = game->statistics();
  m_Samples.predicted += now.predictedFrames;
  m_Samples.resimulated += now.resimulatedFrames;
  m_Samples.ping += now.ping;
  m_Samples.offset += now.inputOffset;
  m_Samples.updateTime += now.updateTime;
  m_Samples.isStalling = now.isStalling;
  m_Samples.count++;
}

void NetworkInfoCounter::endSecond() {
  constexpr int BAD = 300, QUIET = 15;  // a ping in milliseconds; seconds until the next log entry
  const bool isOnline = m_RealtimeConnection->isOnline();
  m_Ping = isOnline ? m_RealtimeConnection->client().roundTripTime() : 0;
  m_PingDiff = isOnline ? m_RealtimeConnection->client().roundTripTimeVariance() : 0;
  // The countdown comes first in the condition, so it runs in good seconds too. With a ping of 250
  // and a variance of 60, the sum of 310 is logged, then again after 15 seconds at the earliest.
  if (--m_QuietSeconds <= 0 && m_Ping + m_PingDiff > BAD) {
    engine::logInfo("#NETWORK# BAD PING " + std::to_string(m_Ping) + "+/-" + std::to_string(m_PingDiff));
    m_QuietSeconds = QUIET;
  }
  if (m_Samples.count > 0) {
    m_Shown = m_Samples;
    m_Pings.add(m_Shown.ping / m_Shown.count);
  }
  m_Samples = {};
  UpdateValue(false);
}

void NetworkInfoCounter::UpdateValue(bool) {
  if (!m_CounterEnabled) return;
  // Before the first second with samples the count is 0, which must not become a divisor.
  const int count = std::max(m_Shown.count, 1);
  char text[200];
  std::snprintf(
      text, sizeof text, "%d±%d (%d)\nrunning %s\nOffset %.1f\npredicted %.1f, resimulated %.1f\nupdateTime %.5f",
      m_Ping, m_PingDiff, m_Shown.ping / count, m_Shown.isStalling ? "no" : "yes", double(m_Shown.offset) / count,
      double(m_Shown.predicted) / count, double(m_Shown.resimulated) / count, double(m_Shown.updateTime) / count / 1e6);
  setText(text);
}

}  // namespace QV::Networking

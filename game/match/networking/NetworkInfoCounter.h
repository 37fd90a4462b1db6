#pragma once
#include "framework/modules/FPSModule.h"

namespace QV::Networking {

class RealtimeConnection;

// The pings of a match, one for each second.
class MatchPings {
 public:
  void add(int ping);
  int average() const { return m_Count ? int(m_Sum / m_Count) : 0; }
  int most() const { return m_Worst.front(); }
  int mostForLong() const;  // the mean of the ten worst pings

 private:
  std::array<int, 10> m_Worst{};  // the highest first
  int64_t m_Sum = 0;
  int m_Count = 0;
};

// Measures how well the connection to the other players works in a match: a text for developers, and figures for the
// battle's report.
class NetworkInfoCounter : public Corvane::Core::BaseCounter {
 public:
  NEEDS(m_RealtimeConnection)
  void Constructor(Corvane::Core::FPSModule* counters);
  void onStarted() override;
  engine::Routine UpdateCounterAsync() override;
  void ResetValues() override { m_Pings = {}; }

  int avargePing() const { return m_Pings.average(); }
  int maxPing() const { return m_Pings.most(); }
  int maxLongPing() const { return m_Pings.mostForLong(); }

 protected:
  void UpdateValue(bool force) override;

 private:
  static constexpr int SAMPLES = 10;  // in a second
  struct Sums {
    int predicted = 0, resimulated = 0, ping = 0, offset = 0, count = 0;
    int64_t updateTime = 0;  // microseconds
    bool isStalling = false;
  };
  void sample();
  void endSecond();

  engine::Ref<RealtimeConnection> m_RealtimeConnection;
  MatchPings m_Pings;
  Sums m_Samples, m_Shown;         // the sums of this second, and of the last second that had any samples
  int m_Ping = 0, m_PingDiff = 0;  // of the connection, in milliseconds
  int m_QuietSeconds = 0;          // for so many seconds, bad pings aren't logged again
};

}  // namespace QV::Networking

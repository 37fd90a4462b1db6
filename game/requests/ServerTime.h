#pragma once
// The server's clock, which goes on with real time from the last download on: whoever changes the device's clock gains
// nothing. Time stamps are in server time: seconds since 1970 in UTC.

#include "framework/modules/DataAccessObject.h"

namespace QV::Server {

struct ServerTimeData {
  int64_t timestamp = 0;     // when the server wrote this record; 0: there is none yet
  int32_t utcOffset = 0;     // seconds from UTC to the player's local time
  int64_t install = 0;       // the player's first start
  int64_t nextMidnight = 0;  // the player's next one, as the server computed it; only logged, use midnight()
  FIELDS(timestamp, utcOffset, install, nextMidnight)
};

class ServerTime : public Corvane::Core::DataAccessObject<ServerTime, ServerTimeData> {
 public:
  static constexpr int64_t DAY = 86400;

  double currentTimeStamp() const;
  int64_t localCurrentTimeStamp() const;
  int64_t installTimeStamp() const { return m_RawData.install; }
  int64_t ConvertToLocal(int64_t timestamp) const { return timestamp + m_RawData.utcOffset; }

  int secondsUntil(int64_t timestamp) const;  // rounded up: 0 only when the time has come

  int64_t midnight() const;  // the player's next one, in server time
  int64_t lastMidnight() const { return midnight() - DAY; }
  int64_t midnightUtc() const;
  int timeTillMidnight() const;  // whole seconds

  static int GetDayFromTimestamp(int64_t timestamp);  // 0: Sunday
  int todaysDayLocal() const { return GetDayFromTimestamp(localCurrentTimeStamp()); }
  int tomorrowsDayLocal() const { return (todaysDayLocal() + 1) % 7; }
  int localDayTime() const { return int(localCurrentTimeStamp() % DAY); }  // seconds since midnight

  bool shouldGetNewData() const;                    // the player's day has changed since the last download
  bool IsMidnightPassed(int timeZoneOffset) const;  // since the last download, at so many hours east of UTC

 protected:
  void OnLoaded() override;

 private:
  double m_RealTimeStartupOnLoad = 0;
};

}  // namespace QV::Server

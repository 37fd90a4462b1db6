#include "game/requests/ServerTime.h"

#include <cmath>

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/core/JsonRecord.h"

namespace QV::Server {

JSON_RECORD(ServerTimeData)

static int64_t dayOf(double timestamp) { return int64_t(std::floor(timestamp / ServerTime::DAY)); }

double ServerTime::currentTimeStamp() const { return double(m_RawData.timestamp) + engine::Time::unscaledNow() - m_RealTimeStartupOnLoad; }
int64_t ServerTime::localCurrentTimeStamp() const { return int64_t(currentTimeStamp() + m_RawData.utcOffset); }
int64_t ServerTime::midnight() const { return (dayOf(currentTimeStamp() + m_RawData.utcOffset) + 1) * DAY - m_RawData.utcOffset; }
int64_t ServerTime::midnightUtc() const { return (dayOf(currentTimeStamp()) + 1) * DAY; }
int ServerTime::timeTillMidnight() const { return int(double(midnight()) - currentTimeStamp()); }
int ServerTime::GetDayFromTimestamp(int64_t timestamp) { return int(((dayOf(double(timestamp)) + 4) % 7 + 7) % 7); }  // 1970 began on a Thursday

bool ServerTime::shouldGetNewData() const {
  double offset = m_RawData.utcOffset;
  return m_RawData.timestamp >= 1 && dayOf(currentTimeStamp() + offset) > dayOf(double(m_RawData.timestamp) + offset);
}
bool ServerTime::IsMidnightPassed(int timeZoneOffset) const {
  double offset = timeZoneOffset * 3600.0;
  return m_RawData.timestamp >= 1 && dayOf(double(m_RawData.timestamp) + offset) < dayOf(currentTimeStamp() + offset);
}

void ServerTime::OnLoaded() {
  m_RealTimeStartupOnLoad = engine::Time::unscaledNow();
  engine::logInfo("#ServerTime# Time: " + std::to_string(m_RawData.timestamp) + " midnight with timestamp " + std::to_string(midnight()) +
                  ", the server's " + std::to_string(m_RawData.nextMidnight) + ", seconds to midnight " + std::to_string(timeTillMidnight()));
}

}  // namespace QV::Server

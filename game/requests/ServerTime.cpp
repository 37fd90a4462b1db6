/*
 * Keeps the server's clock running between loads and derives midnights and changes of day from it.
 * The current time is the loaded timestamp plus the engine time that has passed since OnLoaded(),
 * so that must run after each load, before anything else is asked. Days are counted from 1970,
 * shifted by an offset where local days matter.
 */
#include "game/requests/ServerTime.h"

#include <cmath>
#include <ctime>

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/content/config/JsonRecord.h"
#include "framework/texts/FormatText.h"

namespace QV::Server {

JSON_RECORD(ServerTimeData)

static int64_t dayOf(double timestamp) { return int64_t(std::floor(timestamp / ServerTime::DAY)); }

// With timestamp 1000, loaded at engine time 50, the result at engine time 80 is 1030.
double ServerTime::currentTimeStamp() const {
  return double(m_RawData.timestamp) + engine::Time::unscaledNow() - m_RealTimeStartupOnLoad;
}
int64_t ServerTime::localCurrentTimeStamp() const { return int64_t(currentTimeStamp() + m_RawData.utcOffset); }
// Rounds up, so a remaining 0.2 seconds still counts as 1.
int ServerTime::secondsUntil(int64_t timestamp) const { return int(std::ceil(double(timestamp) - currentTimeStamp())); }
int64_t ServerTime::midnight() const {
  // The offset is added to find the local day and subtracted to get back to UTC. At 82800 with
  // offset 7200, local time is 90000, day 1, so midnight is 2 * 86400 - 7200 = 165600.
  return (dayOf(currentTimeStamp() + m_RawData.utcOffset) + 1) * DAY - m_RawData.utcOffset;
}
int64_t ServerTime::midnightUtc() const { return (dayOf(currentTimeStamp()) + 1) * DAY; }
int ServerTime::timeTillMidnight() const { return int(double(midnight()) - currentTimeStamp()); }
// 1970 began on a Thursday.
int ServerTime::GetDayFromTimestamp(int64_t timestamp) { return int(((dayOf(double(timestamp)) + 4) % 7 + 7) % 7); }

bool ServerTime::shouldGetNewData() const {
  double offset = m_RawData.utcOffset;
  // A timestamp below 1 counts as no data, and then no day has passed.
  return m_RawData.timestamp >= 1 && dayOf(currentTimeStamp() + offset) > dayOf(double(m_RawData.timestamp) + offset);
}
bool ServerTime::IsMidnightPassed(int timeZoneOffset) const {
  // This offset is in hours, unlike utcOffset, which is in seconds.
  double offset = timeZoneOffset * 3600.0;
  return m_RawData.timestamp >= 1 && dayOf(double(m_RawData.timestamp) + offset) < dayOf(currentTimeStamp() + offset);
}

static std::string dateText(double timestamp) {
  char text[32];
  std::time_t seconds = std::time_t(std::floor(timestamp));
  std::tm date{};
  gmtime_r(&seconds, &date);
  return {text, std::strftime(text, sizeof text, "%F %T", &date)};
}
static void log(const char* format, std::initializer_list<Corvane::Core::TextArgument> values) {
  engine::logInfo("#ServerTime# " + Corvane::Core::formatText(format, {values.begin(), values.end()}));
}

void ServerTime::OnLoaded() {
  // Must come first: currentTimeStamp() below would otherwise count from the previous load.
  m_RealTimeStartupOnLoad = engine::Time::unscaledNow();
  double now = currentTimeStamp(), localNow = now + m_RawData.utcOffset,
         localMidnight = double(midnight() + m_RawData.utcOffset);
  log("Time: {0} midnight {1} with timestamp {2}", {dateText(now), dateText(double(midnight())), midnight()});
  log("{0} saved real time: {1} current real time: {2}",
      {m_RawData.timestamp, m_RealTimeStartupOnLoad, engine::Time::unscaledNow()});
  log("Server Data Midnight: {0} Client Calculate Server Midnight: {1}",
      {dateText(double(m_RawData.nextMidnight)), dateText(double(midnight()))});
  log("Server Time: {0} Server Midnight: {1} Seconds To Midnight: {2}\nClient Time: {3} Client Midnight: {4} Seconds "
      "To Midnight: {5}",
      {dateText(now), dateText(double(midnight())), timeTillMidnight(), dateText(localNow), dateText(localMidnight),
       int(localMidnight - localNow)});
}

}  // namespace QV::Server

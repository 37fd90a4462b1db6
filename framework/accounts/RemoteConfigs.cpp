/*
 * Serves configuration values from three layers and refreshes the middle one from the game server.
 * DownloadAsync lets one caller in at a time, opens the identity service, passes facts on to the
 * analytics and then fetches, unless the stored values are fresh enough. A failed fetch keeps the
 * last known values.
 */
#include "framework/accounts/RemoteConfigs.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ReplyRecord.h"

namespace Corvane::Core {
using engine::Time;

COMPONENT(RemoteConfigs)
JSON_RECORD(RemoteValues)

static const std::map<std::string, std::string> DEFAULTS{{"config_variant", "base"}};

static void log(const std::string& text) { engine::logInfo("#Firebase# " + text); }

void RemoteConfigs::Init(ModuleManager& moduleManager) {
  BaseModule::Init(moduleManager);
  m_Known = m_PersistenceModule->Load<RemoteValues>();
}

std::string RemoteConfigs::GetValue(const std::string& key) const {
  // The first layer that has the key wins: overrides, then downloaded values, then defaults. An
  // empty value counts as found and hides the layers below.
  for (const auto* values : {&m_Overrides, &m_Known.values, &DEFAULTS})
    if (auto value = values->find(key); value != values->end()) return value->second;
  return "";
}

engine::Task<> RemoteConfigs::DownloadAsync(int64_t installTime, double cacheExpiration) {
  // Callers queue up here. The second one goes on when the first has finished, and then sees
  // m_HasTried.
  AsyncLock::Turn turn(m_Downloads);
  co_await turn.comes();
  if (m_HasTried) co_return log("Remote configs already downloaded, no need download again");
  const double start = Time::unscaledNow();
  try {
    co_await m_Service->InitializeAsync();
  } catch (const std::exception& error) {  // a later call tries again
    co_return log(std::string("Firebase initialization has failed. RemoteConfigs are not available. ") + error.what());
  }
  if (m_Analytics) {
    m_Analytics->setUserProperty("install_time", std::to_string(installTime));
    m_Analytics->setUserProperty("environment", m_ServerModule->enviroment->object().name());
  }
  const double age = Time::date() - m_Known.fetched;
  // With an expiration of 3600, values fetched 1000 seconds ago are kept and those of 4000 seconds
  // ago are fetched anew. A negative age means that the clock was set back, so the stored time
  // tells nothing.
  if (age < 0 || age >= cacheExpiration) co_await fetch();
  else m_Status = FetchStatus::Success;
  // Set after a failed fetch as well, because fetch() catches its errors. There is no second
  // attempt in this run.
  m_HasTried = true;
  log("RemoteConfig downloaded in " + std::to_string(Time::unscaledNow() - start));
  std::string all = "RemoteConfig values:";
  for (const auto& [key, value] : m_Known.values) all += "\n" + key + " = " + value;
  log(all);
}

engine::Task<> RemoteConfigs::fetch() {
  // Assumes failure until the last step has succeeded.
  m_Status = FetchStatus::Failure;
  try {
    const ServerEnviroment& server = *m_ServerModule->enviroment;
    HttpRequest request{.url = server.url + "/remoteconfig", .timeOut = 30, .certificate = server.certificateText()};
    HttpReply reply = co_await httpGet(std::move(request));
    if (reply.status != 200) throw std::runtime_error("HTTP " + std::to_string(reply.status));
    // Reads into a new object, so that a broken reply can't spoil the known values.
    RemoteValues received{.fetched = Time::date()};
    readJsonText(reply.body, received.values);
    m_Known = std::move(received);
    m_PersistenceModule->Save(m_Known);
    m_Status = FetchStatus::Success;
  } catch (const std::exception& error) {  // for example, there is no network
    engine::logWarning(std::string("#Firebase# RemoteConfig fetching has failed: ") + error.what());
  }
}

engine::Task<bool> RemoteConfigs::DownloadWithTimeOutAsync(int64_t installTime, double timeOut) {
  // An expiration of 0 makes each age from 0 up too old, so stored values don't prevent the fetch.
  const engine::Task<> download = DownloadAsync(installTime, 0);
  const double end = Time::unscaledNow() + timeOut;
  co_await engine::until([&] { return download.isDone() || Time::unscaledNow() > end; });
  log(std::string("RemoteConfigs download") + (download.isDone() ? "Ready" : "Time outed"));
  co_return download.isDone();
}

}  // namespace Corvane::Core

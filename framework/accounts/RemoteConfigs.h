#pragma once
// Values that the studio can change without a new version of the game. Today there is one, "config_variant": which
// variant of the design tables a player gets.

#include "framework/accounts/FirebaseServiceLoader.h"
#include "framework/basics/AsyncLock.h"
#include "framework/modules/Analytics.h"
#include "framework/server/ServerModule.h"

namespace Corvane::Core {

enum class FetchStatus { Success, Failure, Pending };

struct RemoteValues {
  std::map<std::string, std::string> values;
  double fetched = 0;  // Unix seconds
  FIELDS(values, fetched)
};

class RemoteConfigs : public BaseModule {
 public:
  NEEDS(m_Service, m_ServerModule, m_PersistenceModule, m_Analytics)
  void Init(ModuleManager& moduleManager) override;

  // Fetches the values at most once in each run of the game, and not if those on the device are younger than
  // `cacheExpiration`, in seconds. Until new values have come, the last known ones are used. The install time is passed
  // on to the analytics.
  engine::Task<> DownloadAsync(int64_t installTime, double cacheExpiration);
  void Download(int64_t installTime, double cacheExpiration) { (void)DownloadAsync(installTime, cacheExpiration); }
  // False: the time is up, but the download goes on.
  engine::Task<bool> DownloadWithTimeOutAsync(int64_t installTime, double timeOut);

  std::string GetValue(const std::string& key) const;  // empty: the key has no value
  void OverrideConfigValue(const std::string& key, const std::string& value) { m_Overrides[key] = value; }
  bool receivedRemoteConfigs() const { return m_HasTried; }  // true also if the attempt failed
  FetchStatus fetchStatus() const { return m_Status; }

 private:
  engine::Task<> fetch();
  engine::Ref<IFirebaseServiceLoader> m_Service;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<PersistenceModule> m_PersistenceModule;
  engine::OptionalRef<IAnalyticsUser> m_Analytics;
  AsyncLock m_Downloads;
  RemoteValues m_Known;
  std::map<std::string, std::string> m_Overrides;
  FetchStatus m_Status = FetchStatus::Pending;
  bool m_HasTried = false;
};

}  // namespace Corvane::Core

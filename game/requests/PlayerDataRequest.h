#pragma once
// The download of everything that the server knows of a player. Each feature takes its part of it:
//
//   download->AddData<PlayerTrophiesDataRaw>(trophies, "playerData/trophies");

#include "framework/core/DataAccessObject.h"
#include "framework/content/updates/Sheets.h"
#include "framework/core/Analytics.h"
#include "framework/core/LocalizationModule.h"
#include "game/requests/Rewards.h"

namespace Corvane::Core {
class TablesModule;
}

namespace QV::Server {

struct GetQuasarVolleyDataResult : DatabaseResultObject {
  std::optional<std::vector<DatabaseSheet>> sheets;  // only those that changed
  std::optional<DatabaseConfiguration> configuration;
  std::map<std::string, std::string> localizations;
  JsonPart parts;  // the whole reply, for the features
  REPLY(DatabaseResultObject, sheets, configuration, localizations)
};

class GetQuasarVolleyDataServerAction : public DataChangeServerAction<GetQuasarVolleyDataResult> {
 public:
  GetQuasarVolleyDataServerAction(TablesModule& tables, LocalizationModule& texts, IAnalyticsUser* analytics = nullptr);
  void setConfigsVariant(const std::string& variant) { postData.set("requestedVariant", variant); }  // instead of the loaded tables' own

  template <class Raw> void AddData(IDataAccessObject& object, const std::string& place) {
    m_Receivers.push_back({&object, "/" + place, [](IDataAccessObject& receiver, const std::string& text) {
                             Raw raw{};
                             readJsonText(text, raw);
                             receiver.LoadObject(raw);
                           }});
  }

 protected:
  void OnSuccess() override;
  void readResult(const std::string& response) override;

 private:
  struct Receiver {
    IDataAccessObject* object;
    std::string place;  // within the reply
    void (*load)(IDataAccessObject& receiver, const std::string& text);
  };

  engine::Ref<TablesModule> m_Tables;
  engine::Ref<LocalizationModule> m_LocalizationModule;
  IAnalyticsUser* m_Analytics;
  std::vector<Receiver> m_Receivers;
};

}  // namespace QV::Server

#include "game/requests/PlayerDataRequest.h"

#include <nlohmann/json.hpp>

#include "engine/core/ClassName.h"
#include "engine/core/Log.h"
#include "framework/content/updates/TablesModule.h"
#include "framework/server/LoginActions.h"
#include "game/requests/RewardRecord.h"

namespace QV::Server {
using nlohmann::json;

JSON_RECORD(GetQuasarVolleyDataResult)

GetQuasarVolleyDataServerAction::GetQuasarVolleyDataServerAction(TablesModule& tables, LocalizationModule& texts, IAnalyticsUser* analytics)
    : DataChangeServerAction("getplayerdata"), m_Tables(&tables), m_LocalizationModule(&texts), m_Analytics(analytics) {
  json names = json::array();
  for (const auto& config : tables.tables().GetConfigurationsData().configurationList) names.push_back(config.name);
  postData.set("sendOnlyDiffSheets", true);
  addDeviceFields(postData);
  postData.set("sheetNames", names.dump()).set("language", texts.currentLanguage().name);
}

void GetQuasarVolleyDataServerAction::readResult(const std::string& response) {
  DataChangeServerAction::readResult(response);
  serverResult->parts.text = response;
}

void GetQuasarVolleyDataServerAction::OnSuccess() {
  m_LocalizationModule->SetServerLocalizations(Texts(serverResult->localizations.begin(), serverResult->localizations.end()));
  try {
    m_Tables->Update(serverResult->sheets, serverResult->configuration);
  } catch (...) {
    engine::logCaught("Player Manager - Error in configurations update!");
  }
  json reply = json::parse(serverResult->parts.text);
  for (const Receiver& receiver : m_Receivers) {
    json::json_pointer place(receiver.place);
    bool isThere = reply.contains(place) && !reply[place].is_null();
    if (isThere) receiver.load(*receiver.object, reply[place].dump());
    else if (receiver.object->shouldLoadNull()) receiver.object->LoadObject({});
    else engine::logError("Null server data for: " + engine::shortName(engine::className(typeid(*receiver.object))));
  }
  if (!m_Analytics || !serverResult->configuration) return;
  m_Analytics->SetUserProperty("config_version", std::to_string(serverResult->configuration->timestamp));
  m_Analytics->SetUserProperty("config_variant", serverResult->configuration->variant);
}

}  // namespace QV::Server

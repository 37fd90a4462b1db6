#include "game/requests/PlayerDataRequest.h"

#include <nlohmann/json.hpp>
#include <set>

#include "engine/core/ClassName.h"
#include "engine/core/Log.h"
#include "framework/content/ConfigurationsModule.h"
#include "framework/server/LoginActions.h"
#include "game/requests/RewardRecord.h"

namespace QV::Server {
using nlohmann::json;

JSON_RECORD(GetQuasarVolleyDataResult)

GetQuasarVolleyDataServerAction::GetQuasarVolleyDataServerAction(ConfigurationsModule& tables, LocalizationModule& texts)
    : DataChangeServerAction("getplayerdata"), m_Tables(tables), m_LocalizationModule(texts) {
  json names = json::array();
  for (const auto& config : tables.GetConfigurationsData().configurationList) names.push_back(config.name);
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
    updateTables();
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
}

void GetQuasarVolleyDataServerAction::updateTables() {
  const ConfigurationsData& known = m_Tables.GetConfigurationsData();
  if (known.configurationList.empty()) throw std::runtime_error("Player Manager - ConfigurationsData not found!");
  std::string received;
  std::set<std::string> arrived;
  m_Tables.FinishInitialization();
  for (const DatabaseSheet& sheet : serverResult->sheets) {
    if (sheet.sheetId.empty()) {
      engine::logError("Received null config");
      continue;
    }
    received += (received.empty() ? "" : ",") + sheet.sheetId + ": " + std::to_string(sheet.timestamp);
    arrived.insert(sheet.sheetId);
    for (const CellMistake& mistake : m_Tables.UpdateConfiguration(sheet.sheetId, sheet.data)) engine::logError(sheet.sheetId + ": " + mistake.text);
  }
  engine::logInfo("#Server# Received sheets: " + received);
  if (!serverResult->configuration) return;
  for (const auto& [name, version] : serverResult->configuration->sheetVersions) {
    const auto* own = known.find(name);
    std::string expected = version.substr(0, version.find('-')), present = own ? std::to_string(own->timestamp) : "none";
    if (!arrived.contains(name) && expected != present)
      engine::logInfo("Config " + name + " has saved in local data or in build " + present + " but expected is " + expected);
  }
}

}  // namespace QV::Server

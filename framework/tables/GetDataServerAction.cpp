#include "framework/tables/GetDataServerAction.h"

#include <stdexcept>

#include "engine/core/Log.h"
#include "framework/server/ReplyRecord.h"
#include "framework/tables/TablesModule.h"
#include "tools/json/json.h"

namespace Corvane::Core {
using nlohmann::json;

JSON_RECORD(GetDataServerResult)

TablesDownload::TablesDownload(TablesModule& tables, TextMap& form) : m_Tables(tables) {
  tables.loadKept();
  std::vector<std::string> names;
  for (const auto& config : tables.tables().GetConfigurationsData().configurationList) names.push_back(config.name);
  form.set("sendOnlyDiffSheets", true);
  addDeviceFields(form);
  form.set("sheetNames", json(names).dump());
}

// Without any table the game can't go on, and the download fails. A single bad table doesn't keep the player's data
// from being loaded.
void TablesDownload::updateTables(GetDataServerResult& result) {
  if (m_Tables->tables().GetConfigurationsData().configurationList.empty())
    throw std::runtime_error("Player Manager - ConfigurationsData not found!");
  try {
    m_Tables->Update(std::move(result.sheets), result.configuration);
  } catch (...) {
    engine::logCaught("Player Manager - Error in configurations update!");
  }
}

void DataReceivers::handOut(const std::string& text) const {
  json reply = json::parse(text);
  reply.erase("sheets");  // the tables are by far the largest part, and no feature reads them here
  for (const Receiver& receiver : m_All) {
    if (!receiver.life.isAlive()) continue;
    json::json_pointer place(receiver.place);
    if (reply.contains(place) && !reply[place].is_null()) receiver.load(*receiver.object, reply[place].dump());
    else if (receiver.object->shouldLoadNull()) receiver.object->LoadObject({});
    else engine::logError("Null server data for: " + engine::shortName(engine::className(typeid(*receiver.object))));
  }
}

}  // namespace Corvane::Core

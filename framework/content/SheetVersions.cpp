#include "framework/content/SheetVersions.h"

#include <fstream>

#include "tools/json/json.h"

std::map<std::string, uint64_t> importedChecksums(const std::string& folder) {
  std::map<std::string, uint64_t> checksums;
  std::ifstream file(folder + "/ConfigurationsData.json");
  const auto data = nlohmann::json::parse(file, nullptr, false);
  if (data.is_object())
    for (const auto& table : data.at("configurationList"))
      checksums[table.at("name")] = table.value("checksum", uint64_t(0));
  return checksums;
}

/*
 * Detects sheets whose cells no longer match the checksum noted in ConfigurationsData.json, and
 * rewrites that file with new versions for them. Both the check and the rewrite compare the noted
 * checksums with ones computed from the sheets as they are now. The rewrite takes the sheet list
 * from its caller and the old checksums from the file, which it must read before it overwrites it.
 */
#include "framework/content/SheetVersions.h"

#include <fstream>

#include "tools/json/json.h"

std::map<std::string, uint64_t> importedChecksums(const std::string& folder) {
  std::map<std::string, uint64_t> checksums;
  std::ifstream file(folder + "/ConfigurationsData.json");
  // Parsing without exceptions turns a missing or broken file into a value that isn't an object,
  // so the result is then an empty map.
  const auto data = nlohmann::json::parse(file, nullptr, false);
  if (data.is_object())
    for (const auto& table : data.at("configurationList"))
      checksums[table.at("name")] = table.value("checksum", uint64_t(0));
  return checksums;
}

static uint64_t checksumIn(const std::string& folder, const std::string& sheet) {
  std::string ignored;
  // A sheet that can't be read gets the checksum of an empty sheet, and the reason is dropped.
  return checksumOf(readSheet(folder + "/" + sheet + ".json", ignored).value_or(Sheet()));
}

std::vector<std::string> checkVersions(const std::string& folder) {
  std::vector<std::string> mistakes;
  for (const auto& [sheet, checksum] : importedChecksums(folder))
    if (checksumIn(folder, sheet) != checksum)
      mistakes.push_back(folder + "/ConfigurationsData.json: " + sheet +
                         " isn't what its checksum says; --mend gives it a new version, by which players get it");
  return mistakes;
}

// Writes the list by hand, one sheet per line. Each sheet in `data` must have an entry in
// `checksums`, or at() throws; raiseVersions makes these entries first.
static std::string textOf(const ConfigurationsData& data, const std::map<std::string, uint64_t>& checksums) {
  auto quoted = [](const std::string& text) { return nlohmann::json(text).dump(); };
  std::string text = "{\"configurationList\": [";
  for (const auto& table : data.configurationList) {
    text += std::string(&table == &data.configurationList[0] ? "" : ",") + "\n  {\"name\": " + quoted(table.name) +
            ", \"timestamp\": " + std::to_string(table.timestamp) +
            ", \"checksum\": " + std::to_string(checksums.at(table.name));
    // The class is written only if it differs from the sheet's name, as for FastLevels with the
    // class WeaponLevels.
    if (table.tableClass != table.name) text += ", \"class\": " + quoted(table.tableClass);
    text += "}";
  }
  const auto& build = data.includedConfigs;
  return text + "],\n \"includedConfigs\": {\"version\": " + quoted(build.version) +
         ", \"variant\": " + quoted(build.variant) + ", \"timestamp\": " + std::to_string(build.timestamp) +
         ", \"environment\": " + quoted(build.environment) + "}}\n";
}

void raiseVersions(const std::string& folder, ConfigurationsData data) {
  std::map<std::string, uint64_t> checksums = importedChecksums(folder);
  // All sheets changed in one run share this version. With a build at 6 they get 7, and the build
  // moves to 7 with them; if nothing changed, the build stays at 6.
  const int64_t next = data.includedConfigs.timestamp + 1;
  for (auto& table : data.configurationList) {
    const uint64_t checksum = checksumIn(folder, table.name);
    // exchange stores the new checksum and hands back the old one. A sheet that the file doesn't
    // list yet starts from 0.
    if (std::exchange(checksums[table.name], checksum) != checksum)
      table.timestamp = data.includedConfigs.timestamp = next;
  }
  const std::string path = folder + "/ConfigurationsData.json";
  std::ofstream file(path);
  file << textOf(data, checksums);
  // Closing flushes the text, so a failure to write the last part shows in the check below, too.
  file.close();
  if (!file) throw std::runtime_error("can't write " + path);
}
void raiseVersions(const std::string& folder) {
  raiseVersions(folder, ConfigurationsModule(folder).GetConfigurationsData());
}

/*
 * Loads the variants of the design tables, numbers their versions, and picks the one that answers.
 * The first find() builds them all, and its pointers stay valid because the map is never changed
 * afterwards. answerWithTablesOf() notes the choice for its own thread only. designTables() then
 * returns those tables, or the ones of "base" if nothing was chosen or the name is unknown.
 */
#include "servers/gameserver/TableVariants.h"

#include <filesystem>

#include "framework/content/SheetVersions.h"

TableVariant::TableVariant(std::string folder) : m_Folder(std::move(folder)) {
  if (m_Folder.empty()) return;
  for (const auto& file : std::filesystem::directory_iterator(m_Folder)) {
    std::string name = file.path().stem(), error;
    // A sheet that can't be read is passed over: the one in content/Configurations stays in use,
    // and hasOwn() denies it.
    if (auto sheet = readSheet(file.path(), error)) {
      tables.UpdateConfiguration(name, *sheet);
      m_Own.insert(name);
    }
  }
}

std::string TableVariant::pathOf(const std::string& sheet) const {
  return hasOwn(sheet) ? m_Folder + "/" + sheet + ".json" : tables.pathOf(sheet);
}

static constexpr int64_t BY_HAND = 1'000'000'000;  // versions of sheets changed by hand begin here; imports at 1
bool TableVariant::isImported(int64_t version) { return version < BY_HAND; }
// The remainder keeps the result below 2'000'000'000: a checksum of 2'500'000'007 gives
// 1'500'000'007.
static int64_t versionFrom(uint64_t checksum) { return BY_HAND + int64_t(checksum % BY_HAND); }

int64_t TableVariant::versionOf(const ConfigurationsData::ConfigInfo& sheet) const {
  static const auto IMPORTED = importedChecksums("content/Configurations");
  const uint64_t checksum = tables.checksumOf(sheet.name);
  return checksum == IMPORTED.at(sheet.name) ? sheet.timestamp : versionFrom(checksum);
}
int64_t TableVariant::version() const {
  const ConfigurationsData& data = tables.GetConfigurationsData();
  uint64_t changes = 0;
  for (const auto& sheet : data.configurationList)
    if (const int64_t version = versionOf(sheet); !isImported(version)) changes = changes * 31 + uint64_t(version);
  const int64_t imported = data.includedConfigs.timestamp;
  // The import's number is mixed in, so a new import also changes the version of tables that have
  // sheets changed by hand.
  return changes ? versionFrom(changes * 31 + uint64_t(imported)) : imported;
}

TableVariant* TableVariant::find(const std::string& name) {
  static const auto ALL = [] {
    std::map<std::string, std::unique_ptr<TableVariant>> all;
    all["base"] = std::make_unique<TableVariant>("");
    for (const auto& folder : std::filesystem::directory_iterator("content/variants"))
      all[folder.path().filename()] = std::make_unique<TableVariant>(folder.path());
    return all;
  }();
  auto found = ALL.find(name);
  return found == ALL.end() ? nullptr : found->second.get();
}

static thread_local TableVariant* answering = nullptr;

void answerWithTablesOf(const std::string& variant) { answering = TableVariant::find(variant); }
ConfigurationsModule& designTables() { return (answering ? answering : TableVariant::find("base"))->tables; }

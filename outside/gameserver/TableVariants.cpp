/*
 * Loads the design tables of each variant and picks those that answer the present request. find()
 * fills its map once, at the first call, so a folder added later isn't seen until the next start.
 * answerWithTablesOf() points the thread at one entry, whose tables designTables() then returns.
 */
#include "outside/gameserver/TableVariants.h"

#include <filesystem>

TableVariant::TableVariant(std::string folder) : m_Folder(std::move(folder)) {
  if (m_Folder.empty()) return;
  for (const auto& file : std::filesystem::directory_iterator(m_Folder)) {
    std::string name = file.path().stem(), error;
    if (auto sheet = readSheet(file.path(), error)) {
      tables.UpdateConfiguration(name, *sheet);
      m_Own.insert(name);
    }
  }
}

std::string TableVariant::pathOf(const std::string& sheet) const {
  return hasOwn(sheet) ? m_Folder + "/" + sheet + ".json" : tables.pathOf(sheet);
}

int64_t TableVariant::versionOf(const ConfigurationsData::ConfigInfo& sheet) const {
  // Sets a variant's own sheet apart from a base sheet with the same timestamp: 57 becomes
  // 1000057.
  constexpr int64_t OWN = 1'000'000;
  return sheet.timestamp + (hasOwn(sheet.name) ? OWN : 0);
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

// One per thread; null, also after an unknown name, means the base tables.
static thread_local TableVariant* answering = nullptr;

void answerWithTablesOf(const std::string& variant) { answering = TableVariant::find(variant); }
ConfigurationsModule& designTables() { return (answering ? answering : TableVariant::find("base"))->tables; }

#pragma once
// Hands out the tables of design values by the names of their sheets. A table is loaded when it is first asked for
// and stays for the run; a newer sheet replaces its rows in place.
//
// A sheet is a file Configurations/<name>.json: an array of lines, each an array of texts, one line per row. The
// file ConfigurationsData.json lists all sheets and names the class of each (TABLE).
//
// A sheet may hold only its differences from another sheet in the same folder, such as Bots. Its first line is then
// "like Bots". Below, it has the first column and those columns that differ, with the rows that differ or are new. The
// first cell of a row names the row of Bots that it changes.

#include <typeindex>

#include "framework/content/config/ConfigurationBase.h"
#include "tools/names/Fields.h"

struct ConfigurationsData {
  struct ConfigInfo {
    std::string name;
    int64_t timestamp = 0;  // the table's version in this build
    std::string tableClass;
  };
  // Which set of tables this build has.
  struct ConfigurationsContainer {
    std::string version;
    std::string variant = "base";
    int64_t timestamp = 0;
    std::string environment = "DEV";
    std::map<std::string, int64_t> configs;  // version by sheet
    FIELDS(version, variant, timestamp, environment, configs)
  };
  std::vector<ConfigInfo> configurationList;
  ConfigurationsContainer includedConfigs;

  const ConfigInfo* find(std::string_view name) const;
};

class ConfigurationsModule {
 public:
  explicit ConfigurationsModule(std::string folder);  // the folder that holds ConfigurationsData.json

  // None when there is no such sheet or when its table is of another class.
  template <class T> const T* GetConfig(std::string_view configId) { return dynamic_cast<const T*>(find(configId)); }
  // Like GetConfig, but for tables that a reader can't do without: if the table is missing, this reports it and returns
  // an empty one. Without a configId, the sheet is the one named like the table's class.
  template <class T> const T& need(std::string_view configId = tableName(typeid(T))) {
    const T* table = GetConfig<T>(configId);
    return table ? *table : static_cast<const T&>(missing(configId, typeid(T)));
  }
  // Fills the table with the sheet's rows, and returns all mistakes in the sheet. If one of them is too grave
  // (CellMistake::refuses), the table keeps its old rows.
  std::vector<CellMistake> UpdateConfiguration(std::string_view configId, const Sheet& sheet);

  // The checksum of the cells that the table has now, whether they came from its file or from the server.
  uint64_t checksumOf(std::string_view configId) {
    const ConfigurationBase* table = find(configId);
    return table ? table->checksum : 0;
  }

  // Loads the next few tables, so that a loading screen can go on drawing in between. False when all are there.
  bool loadSome();
  void FinishInitialization() {
    while (loadSome()) {
    }
  }

  const ConfigurationsData& GetConfigurationsData() const { return m_Data; }
  std::string pathOf(std::string_view configId) const { return m_Folder + "/" + std::string(configId) + ".json"; }

 private:
  ConfigurationBase* find(std::string_view configId);
  const ConfigurationBase& missing(std::string_view configId, const std::type_info& table);

  std::string m_Folder;
  ConfigurationsData m_Data;
  std::map<std::string, std::unique_ptr<ConfigurationBase>, std::less<>> m_LoadedConfigs;
  std::unordered_map<std::type_index, std::unique_ptr<ConfigurationBase>> m_Missing;  // empty tables, for need()
  size_t m_NextToLoad = 0;
};

// Reads a sheet. If its first cell is "like Other", the file lists only changes to the sheet Other, and the result is
// that sheet with the changes. None if reading fails; `error` then says why.
std::optional<Sheet> readSheet(const std::string& path, std::string& error);
// Reads only the lines of the file itself, even if the sheet is like another one.
std::optional<Sheet> readSheetLines(const std::string& path, std::string& error);
std::string likeWhich(const Sheet& lines);  // the name of the sheet that this one is like; empty: none

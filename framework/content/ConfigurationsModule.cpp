#include "framework/content/ConfigurationsModule.h"

#include <fstream>
#include <nlohmann/json.hpp>

#include "framework/content/config/ContentLog.h"

using json = nlohmann::ordered_json;

static json readJson(const std::string& path, std::string& error) {
  std::ifstream file(path);
  if (!file) {
    error = path + ": can't be read";
    return json();
  }
  try {
    return json::parse(file);
  } catch (const json::parse_error& e) {
    std::string what = e.what();
    error = path + ": " + what.substr(what.find("parse error"));
    return json();
  }
}

// Documents stand there as they are, or as texts.
static std::string textOf(const json& cell) { return cell.is_string() ? cell.get<std::string>() : cell.dump(); }

static std::string mistakeIn(const json& lines) {
  if (!lines.is_array()) return "isn't an array of lines";
  for (size_t line = 0; line < lines.size(); line++) {
    const std::string place = "line " + std::to_string(line + 1);
    if (!lines[line].is_array()) return place + " isn't an array of texts";
    for (const json& cell : lines[line])
      if (!cell.is_string() && !cell.is_object()) return place + ": " + cell.dump() + " needs quotes";
  }
  return "";
}

std::optional<Sheet> readSheet(const std::string& path, std::string& error) {
  const json lines = readJson(path, error);
  if (!error.empty()) return std::nullopt;
  if (const std::string mistake = mistakeIn(lines); !mistake.empty()) {
    error = path + ": " + mistake;
    return std::nullopt;
  }
  Sheet sheet;
  for (const json& line : lines) std::ranges::transform(line, std::back_inserter(sheet.emplace_back()), &textOf);
  return sheet;
}

const ConfigurationsData::ConfigInfo* ConfigurationsData::find(std::string_view name) const {
  for (const ConfigInfo& info : configurationList)
    if (info.name == name) return &info;
  return nullptr;
}

ConfigurationsModule::ConfigurationsModule(std::string folder) : m_Folder(std::move(folder)) {
  std::string error;
  json data = readJson(PathOf("ConfigurationsData"), error);
  if (error.empty()) {
    try {
      for (const json& entry : data.at("configurationList"))
        m_Data.configurationList.push_back(
            {entry.at("name"), entry.value("timestamp", int64_t(0)), entry.value("class", entry.at("name"))});
      const json& included = data.at("includedConfigs");
      m_Data.includedConfigs = {included.value("version", ""), included.value("variant", "base"),
                                included.value("timestamp", int64_t(0)), included.value("environment", "DEV")};
    } catch (const json::exception& e) {
      error = PathOf("ConfigurationsData") + ": " + e.what();
    }
  }
  if (!error.empty()) contentlog::error("#Configs# ConfigurationsData not found! " + error);
  for (const auto& info : m_Data.configurationList) m_Data.includedConfigs.configs[info.name] = info.timestamp;
}

ConfigurationBase* ConfigurationsModule::find(std::string_view configId) {
  if (auto loaded = m_LoadedConfigs.find(configId); loaded != m_LoadedConfigs.end()) return loaded->second.get();
  const auto* info = m_Data.find(configId);
  auto table = info ? makeTable(info->tableClass) : nullptr;
  if (!table) return nullptr;
  std::string error;
  auto sheet = readSheet(PathOf(configId), error);
  if (!sheet) {
    contentlog::error("#Configs# " + error);
    return nullptr;
  }
  table->sheetId = configId;
  ConfigurationBase* added = m_LoadedConfigs.emplace(configId, std::move(table)).first->second.get();
  UpdateConfiguration(configId, *sheet);
  return added;
}

std::vector<CellMistake> ConfigurationsModule::UpdateConfiguration(std::string_view configId, const Sheet& sheet) {
  std::string id(configId);
  ConfigurationBase* table = find(configId);
  if (!table) {
    contentlog::warning("#Configs# Update failed, configuration '" + id + "' wasn't found.");
    return {};
  }
  auto mistakes = table->Fill(sheet);
  for (const CellMistake& mistake : mistakes) {
    if (!mistake.refuses) continue;
    std::string place =
        "line " + std::to_string(mistake.line + 1) + (mistake.column.empty() ? "" : ", " + mistake.column);
    contentlog::error("#Configs# Update failed, exception '" + place + ": " + mistake.text +
                      "' when populating rows of configuration " + id + "!");
    break;
  }
  return mistakes;
}

bool ConfigurationsModule::LoadSome() {
  constexpr size_t AT_ONCE = 3;
  for (size_t i = 0; i < AT_ONCE && m_NextToLoad < m_Data.configurationList.size(); i++)
    find(m_Data.configurationList[m_NextToLoad++].name);
  return m_NextToLoad < m_Data.configurationList.size();
}

void ConfigurationsModule::reportMissing(std::string_view configId) {
  contentlog::error("#Configs# there is no table " + std::string(configId) + " of the wanted class");
}

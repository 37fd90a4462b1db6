/*
 * Loads tables from JSON files in one folder, each when it is first asked for, and keeps them. The
 * constructor reads the list of names from ConfigurationsData; find() looks a name up there, has
 * makeTable make the empty table, and fills it through UpdateConfiguration, which also refills a
 * loaded table. A sheet may hold only its differences from another one, and readSheet then works
 * out the full sheet.
 */
#include "framework/content/ConfigurationsModule.h"

#include <filesystem>
#include <fstream>

#include "framework/content/SheetVersions.h"
#include "framework/content/config/ContentLog.h"
#include "lockstep/streams/Crc64.h"
#include "tools/json/json.h"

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

// The text of a cell. A cell that holds a JSON object may stand in the file without quotes around it.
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

// `error` must be empty at the call, because a text in it counts as a failure to read.
std::optional<Sheet> readSheetLines(const std::string& path, std::string& error) {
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

std::string likeWhich(const Sheet& lines) {
  constexpr std::string_view LIKE = "like ";
  const bool isLike = !lines.empty() && !lines[0].empty() && lines[0][0].starts_with(LIKE);
  return isLike ? lines[0][0].substr(LIKE.size()) : "";
}

// Applies the differences to the sheet, and returns what is wrong with them. Line 0 of `differences` names the sheet
// that they change, line 1 the columns, line 2 the types of the columns.
static std::string change(Sheet& sheet, const Sheet& differences) {
  if (differences.size() < 2) return "";
  if (sheet.size() < 2 || sheet[0].empty()) return "is like an empty sheet";
  std::vector<size_t> columns;
  for (const std::string& header : differences[1]) {
    // Finds the position of each column in the sheet. With id, hp, speed there and id, speed in
    // the differences, this gives 0 and 2, so hp keeps its value.
    columns.push_back(size_t(std::ranges::find(sheet[0], header) - sheet[0].begin()));
    if (columns.back() == sheet[0].size()) return likeWhich(differences) + " has no column " + header;
  }
  if (columns.empty() || columns[0] != 0) return "the first column must be " + sheet[0][0];
  for (size_t i = 2; i < differences.size(); i++) {
    const auto& line = differences[i];
    if (line.empty()) continue;
    auto row = sheet.begin() + 1;
    if (i > 2) row = std::find_if(row + 1, sheet.end(), [&](auto& r) { return !r.empty() && r[0] == line[0]; });
    if (row == sheet.end()) row = sheet.emplace(row);
    row->resize(sheet[0].size());
    for (size_t cell = 0; cell < std::min(line.size(), columns.size()); cell++) (*row)[columns[cell]] = line[cell];
  }
  return "";
}

// Follows the chain of likes down to a full sheet, then applies the differences from the back: if
// A is like B and B is like C, B's changes go onto C, and A's onto the result.
std::optional<Sheet> readSheet(const std::string& path, std::string& error) {
  constexpr size_t MOST = 8;
  std::vector<Sheet> differences;
  auto sheet = readSheetLines(path, error);
  for (std::string base; sheet && !(base = likeWhich(*sheet)).empty();) {
    differences.push_back(std::move(*sheet));
    // Eight steps are allowed; a ninth is taken for a circle, which would otherwise never end.
    if (differences.size() > MOST) error = path + ": is like itself";
    // Only the file name is used, so the other sheet is sought in the same folder.
    const std::string file = std::filesystem::path(base).filename().string() + ".json";
    sheet = error.empty() ? readSheetLines(std::filesystem::path(path).replace_filename(file), error) : std::nullopt;
  }
  for (; sheet && !differences.empty(); differences.pop_back())
    if (const std::string mistake = change(*sheet, differences.back()); !mistake.empty()) {
      error = path + ": " + mistake;
      return std::nullopt;
    }
  return sheet;
}

const ConfigurationsData::ConfigInfo* ConfigurationsData::find(std::string_view name) const {
  for (const ConfigInfo& info : configurationList)
    if (info.name == name) return &info;
  return nullptr;
}

ConfigurationsModule::ConfigurationsModule(std::string folder) : m_Folder(std::move(folder)) {
  std::string error;
  json data = readJson(pathOf("ConfigurationsData"), error);
  if (error.empty()) {
    try {
      // An entry without a class uses its name as the class. Entries read before an exception stay
      // in the list.
      for (const json& entry : data.at("configurationList"))
        m_Data.configurationList.push_back(
            {entry.at("name"), entry.value("timestamp", int64_t(0)), entry.value("class", entry.at("name"))});
      const json& included = data.at("includedConfigs");
      m_Data.includedConfigs = {included.value("version", ""), included.value("variant", "base"),
                                included.value("timestamp", int64_t(0)), included.value("environment", "DEV")};
    } catch (const json::exception& e) {
      error = pathOf("ConfigurationsData") + ": " + e.what();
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
  auto sheet = readSheet(pathOf(configId), error);
  if (!sheet) {
    contentlog::error("#Configs# " + error);
    return nullptr;
  }
  table->sheetId = configId;
  // Stored before it is filled, because UpdateConfiguration calls find() again and would otherwise
  // come back here without end.
  ConfigurationBase* added = m_LoadedConfigs.emplace(configId, std::move(table)).first->second.get();
  UpdateConfiguration(configId, *sheet);
  return added;
}

// The zero after each cell marks its end: "ab", "c" and "a", "bc" give different bytes.
uint64_t checksumOf(const Sheet& sheet) {
  uint64_t sum = 0;
  for (const auto& line : sheet)
    // Includes the zero that ends the text.
    for (const std::string& cell : line) sum = crc64(sum, cell.c_str(), cell.size() + 1);
  return sum;
}

// Loads the table from its file first if need be, then fills it from `sheet`. The result holds all
// mistakes, but only the first one that refuses the sheet is logged, and it brings back the former
// checksum.
std::vector<CellMistake> ConfigurationsModule::UpdateConfiguration(std::string_view configId, const Sheet& sheet) {
  std::string id(configId);
  ConfigurationBase* table = find(configId);
  if (!table) {
    contentlog::warning("#Configs# Update failed, configuration '" + id + "' wasn't found.");
    return {};
  }
  auto mistakes = table->Fill(sheet);
  const uint64_t former = std::exchange(table->checksum, ::checksumOf(sheet));
  for (const CellMistake& mistake : mistakes) {
    if (!mistake.refuses) continue;
    table->checksum = former;
    std::string place =
        "line " + std::to_string(mistake.line + 1) + (mistake.column.empty() ? "" : ", " + mistake.column);
    contentlog::error("#Configs# Update failed, exception '" + place + ": " + mistake.text +
                      "' when populating rows of configuration " + id + "!");
    break;
  }
  return mistakes;
}

// Asks for at most three tables and returns whether more are left, so the work can be spread:
// seven tables take three calls, which return true, true and false. A table that fails to load is
// passed over.
bool ConfigurationsModule::loadSome() {
  constexpr size_t AT_ONCE = 3;
  for (size_t i = 0; i < AT_ONCE && m_NextToLoad < m_Data.configurationList.size(); i++)
    find(m_Data.configurationList[m_NextToLoad++].name);
  return m_NextToLoad < m_Data.configurationList.size();
}

// Gives callers an empty table to refer to instead of null, one kept for each class. The class
// must be known to makeTable, as its result is dereferenced here.
const ConfigurationBase& ConfigurationsModule::missing(std::string_view configId, const std::type_info& table) {
  contentlog::error("#Configs# there is no table " + std::string(configId) + " of the wanted class");
  auto& empty = m_Missing[table];
  if (!empty) empty = makeTable(tableName(table));
  return *empty;
}

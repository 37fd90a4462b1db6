#include "framework/spreadsheets/SheetImport.h"

#include <filesystem>
#include <fstream>

#include "framework/content/ConfigurationsModule.h"
#include "framework/content/ContentCheck.h"
#include "framework/content/SheetVersions.h"
#include "tools/json/json.h"

namespace Corvane::Core {
namespace fs = std::filesystem;
using Lines = Spreadsheet::Lines;

// Makes all lines as long as the header. The service leaves out empty cells at the end of a line, but may send empty
// cells behind the header's last text.
static Lines filledUp(Lines lines) {
  const size_t header = likeWhich(lines).empty() ? 0 : 1;
  for (size_t i = 0; i < std::min(header + 1, lines.size()); i++)
    while (!lines[i].empty() && lines[i].back().empty()) lines[i].pop_back();
  for (size_t i = header; i < lines.size(); i++) lines[i].resize(lines[header].size());
  return lines;
}

// A long JSON document is written as such, not as one quoted text: people have to read it.
static std::string textOf(const std::string& cell) {
  constexpr size_t LONG = 500;
  const auto document =
      cell.size() < LONG ? nlohmann::ordered_json() : nlohmann::ordered_json::parse(cell, nullptr, false);
  return document.is_object() ? document.dump() : nlohmann::json(cell).dump();
}

// Writes each line of the sheet as one line of the file, with its columns aligned. After a long cell, the rest of the
// line isn't aligned.
static std::string textOf(const Lines& lines) {
  constexpr size_t LONG = 40;
  std::vector<size_t> widths(lines.empty() ? 0 : lines.back().size());
  std::vector<std::vector<std::string>> cells;
  for (const auto& line : lines) {
    cells.emplace_back();
    for (const std::string& cell : line) cells.back().push_back(textOf(cell));
    for (size_t i = 0; i + 1 < line.size(); i++)
      if (cells.back()[i].size() < LONG) widths[i] = std::max(widths[i], cells.back()[i].size() + 2);
  }
  std::string text;
  for (const auto& line : cells) {
    text += text.empty() ? "[[" : ",\n [";
    for (size_t i = 0; i < line.size(); i++) {
      std::string cell = line[i] + (i + 1 < line.size() ? ", " : "]");
      if (i + 1 < line.size() && cell.size() < widths[i]) cell.resize(widths[i], ' ');
      text += cell;
    }
  }
  return text + "]\n";
}

static void write(const std::string& path, const std::string& text) {
  std::ofstream file(path);
  file << text;
  file.close();
  if (!file) throw std::runtime_error("can't write " + path);
}

SheetImport importSheets(const Spreadsheet& from, const std::string& folder) {
  SheetImport result;
  ConfigurationsData data = ConfigurationsModule(folder).GetConfigurationsData();
  const std::string trial = folder + ".trial";
  fs::remove_all(trial);
  fs::copy(folder, trial, fs::copy_options::recursive);
  for (const Spreadsheet::Sheet& sheet : from.sheets) {
    auto& all = data.configurationList;
    auto known = std::find_if(all.begin(), all.end(), [&](auto& table) { return table.name == sheet.name; });
    if (known == all.end() && !makeTable(sheet.name)) {
      result.ignored.push_back(sheet.name);
      continue;
    }
    if (known == all.end()) known = all.insert(all.end(), {sheet.name, 0, sheet.name});
    write(trial + "/" + sheet.name + ".json", textOf(filledUp(sheet.data)));
    result.written.push_back(sheet.name);
  }
  raiseVersions(trial, std::move(data));  // also of tables that build on a changed one, or were changed by hand
  result.mistakes = checkSheets(trial);
  for (std::string& mistake : result.mistakes)
    if (mistake.starts_with(trial)) mistake.erase(0, trial.size() + 1);
  if (result.mistakes.empty() && !result.written.empty())
    fs::copy(trial, folder, fs::copy_options::recursive | fs::copy_options::overwrite_existing);
  fs::remove_all(trial);
  return result;
}

}  // namespace Corvane::Core

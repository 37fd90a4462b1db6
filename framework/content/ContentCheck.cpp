#include "framework/content/ContentCheck.h"

#include <filesystem>
#include <set>

#include "framework/content/ConfigurationsModule.h"
#include "framework/content/config/ContentLog.h"

namespace {
class SheetCheck {
 public:
  SheetCheck(std::string path, std::vector<std::string>& mistakes) : m_Path(std::move(path)), m_Mistakes(mistakes) {}

  void check(ConfigurationBase& table) {
    std::string error;
    auto sheet = readSheet(m_Path, error);
    if (!sheet) return m_Mistakes.push_back(error);
    for (const CellMistake& mistake : table.Fill(*sheet)) report(mistake.line, mistake.column, mistake.text);
    if (sheet->size() < 2) return;
    checkHeaders(table, (*sheet)[0], (*sheet)[1]);
    checkLines(*sheet);
    checkKeys(table, *sheet);
  }

 private:
  // A sheet keeps one line of the file for each of its own.
  void report(size_t line, std::string_view column, const std::string& text) {
    m_Mistakes.push_back(m_Path + ":" + std::to_string(line + 1) + ": " +
                         (column.empty() ? "" : std::string(column) + ": ") + text);
  }

  void checkHeaders(const ConfigurationBase& table, const std::vector<std::string>& headers,
                    const std::vector<std::string>& types) {
    for (size_t i = 0; i < headers.size(); i++) {
      auto column = std::find_if(table.columns().begin(), table.columns().end(),
                                 [&](const Column& c) { return c.fits(headers[i]); });
      if (column == table.columns().end()) report(0, headers[i], "the table has no such column");
      else if (column->format && i < types.size() && types[i] != column->format->typeWord)
        report(1, headers[i], "the column's type is " + std::string(column->format->typeWord) + ", not " + types[i]);
      if (std::count(headers.begin(), headers.end(), headers[i]) > 1) report(0, headers[i], "stands there twice");
    }
    for (const Column& column : table.columns())
      if (!column.series && std::find(headers.begin(), headers.end(), column.name) == headers.end())
        report(0, column.name, "is missing");
  }

  // Readers let a line end early; people who write one never mean it.
  void checkLines(const Sheet& sheet) {
    for (size_t line = 1; line < sheet.size(); line++)
      if (sheet[line].size() < sheet[0].size())
        report(line, "",
               std::to_string(sheet[line].size()) + " cells for " + std::to_string(sheet[0].size()) + " columns");
  }

  void checkKeys(const ConfigurationBase& table, const Sheet& sheet) {
    if (table.columns().front().format != &formatOf(static_cast<std::string*>(nullptr))) return;
    std::set<std::vector<std::string>> keys;
    std::set<std::string> names;
    for (size_t line = 2; line < sheet.size(); line++) {
      std::vector<std::string> key(sheet[line].begin(),
                                   sheet[line].begin() + long(std::min(table.keyColumns(), sheet[line].size())));
      if (key.empty()) continue;
      names.insert(key[0]);
      if (!keys.insert(key).second)
        report(line, sheet[0][0], "a row of that name stands above, and only that one counts");
    }
    std::string_view needed = table.neededRows();
    while (!needed.empty()) {
      size_t comma = std::min(needed.find(','), needed.size());
      std::string name(needed.substr(0, comma));
      if (!names.contains(name)) report(0, sheet[0][0], "there is no row " + name);
      needed.remove_prefix(std::min(comma + 2, needed.size()));
    }
  }

  std::string m_Path;
  std::vector<std::string>& m_Mistakes;
};
}  // namespace

std::vector<std::string> checkSheets(const std::string& folder) {
  std::vector<std::string> mistakes;
  contentlog::Listener listener([&](const std::string& text) { mistakes.push_back(text); });
  ConfigurationsModule module(folder);
  const ConfigurationsData& data = module.GetConfigurationsData();
  for (const auto& info : data.configurationList) {
    auto table = makeTable(info.tableClass);
    if (!table) {
      mistakes.push_back(module.PathOf("ConfigurationsData") + ": " + info.name + ": there is no class " +
                         info.tableClass);
      continue;
    }
    table->sheetId = info.name;
    SheetCheck(module.PathOf(info.name), mistakes).check(*table);
  }
  for (const auto& entry : std::filesystem::directory_iterator(folder)) {
    std::string name = entry.path().stem();
    if (name != "ConfigurationsData" && !data.find(name))
      mistakes.push_back(entry.path().string() + ": ConfigurationsData.json doesn't list it");
  }
  return mistakes;
}

std::vector<std::string> checkVariants(const std::string& folder, const std::string& variants) {
  std::vector<std::string> mistakes;
  ConfigurationsModule module(folder);
  for (const auto& entry : std::filesystem::recursive_directory_iterator(variants)) {
    if (entry.is_directory()) continue;
    const auto* info = module.GetConfigurationsData().find(entry.path().stem().string());
    if (info) SheetCheck(entry.path(), mistakes).check(*makeTable(info->tableClass));
    else mistakes.push_back(entry.path().string() + ": there is no such sheet to take the place of");
  }
  return mistakes;
}

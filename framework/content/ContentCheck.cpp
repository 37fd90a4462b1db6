/*
 * Reads sheets into tables and gathers as texts whatever is wrong with them. For each sheet, a
 * table is made by its class, and a SheetCheck fills it and then runs further checks on the lines.
 * Some checks look at the lines as they stand in the file, others at the whole sheet after it was
 * merged with the one it is like; check() prepares both before it calls them. All append to one
 * list, so the order of the texts is the order of the sheets and, within a sheet, of the checks.
 */
#include "framework/content/ContentCheck.h"

#include <filesystem>
#include <regex>
#include <set>

#include "framework/content/ConfigurationsModule.h"
#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/ClanTables.h"
#include "tools/json/json.h"

namespace {
class SheetCheck {
 public:
  // Keeps a reference to the caller's list, which must outlive this object.
  SheetCheck(std::string path, std::vector<std::string>& mistakes) : m_Path(std::move(path)), m_Mistakes(mistakes) {}

  void check(ConfigurationBase& table) {
    std::string error;
    auto sheet = readSheet(m_Path, error);
    if (!sheet) return m_Mistakes.push_back(error);
    // For a sheet that is like another, `sheet` is the merged result, while m_Lines has only what
    // the file says. Line numbers in messages must come from m_Lines.
    m_Lines = readSheetLines(m_Path, error).value_or(*sheet);
    // The line "like Bots" pushes the names of the columns down by one.
    m_Header = likeWhich(m_Lines).empty() ? 0 : 1;
    // Fill counts lines in the merged sheet, so inFile translates them and drops mistakes that
    // belong to the other sheet.
    for (const CellMistake& mistake : table.Fill(*sheet))
      if (auto line = inFile(*sheet, mistake)) report(*line, mistake.column, mistake.text);
    // A file may end after "like Bots" and change nothing. The checks below read the header and
    // the line of types without asking, so both must be there.
    if (m_Lines.size() < m_Header + 2) return;
    checkHeaders(table, m_Lines[m_Header], m_Lines[m_Header + 1]);
    checkLines();
    checkKeys(table);
    // This check gets the merged sheet, since a number may clash with a row that only the other
    // sheet has.
    checkNumbers(std::string(table.numberColumn()), *sheet);
    checkSigns();
    checkDocuments(table);
    if (dynamic_cast<ClanWarSettings*>(&table) && table.rowCount() != ClanWarSettings::DIVISIONS)
      report(0, "", "needs " + std::to_string(ClanWarSettings::DIVISIONS) + " rows, one for each division");
  }

 private:
  // `line` counts from 0, and the message from 1. Each line of a sheet stands on a line of its own in the file.
  void report(size_t line, std::string_view column, const std::string& text) {
    // Without a column, the text follows the line number at once, as in "ClanWarSettings.json:1:
    // needs 6 rows".
    m_Mistakes.push_back(m_Path + ":" + std::to_string(line + 1) + ": " +
                         (column.empty() ? "" : std::string(column) + ": ") + text);
  }

  // The line of this file that holds the mistake. None if the mistake is in a cell that was taken over from another
  // sheet: the check of that sheet reports it.
  std::optional<size_t> inFile(const Sheet& sheet, const CellMistake& mistake) const {
    if (m_Header == 0) return mistake.line;
    const std::vector<std::string>& cells = sheet[mistake.line];
    // In a sheet that is like another, m_Lines[1] is the header. If it lacks the column, the cell
    // came from the other sheet.
    if (cells.empty() || m_Lines.size() < 2 || !std::ranges::count(m_Lines[1], mistake.column)) return std::nullopt;
    for (size_t own = m_Header; own < m_Lines.size(); own++)
      if (!m_Lines[own].empty() && m_Lines[own][0] == cells[0]) return own;
    return std::nullopt;
  }

  void checkHeaders(const ConfigurationBase& table, const std::vector<std::string>& headers,
                    const std::vector<std::string>& types) {
    for (size_t i = 0; i < headers.size(); i++) {
      auto column = std::find_if(table.columns().begin(), table.columns().end(),
                                 [&](const Column& c) { return c.fits(headers[i]); });
      if (column == table.columns().end()) report(m_Header, headers[i], "the table has no such column");
      else if (column->format && i < types.size() && types[i] != column->format->typeWord)
        report(m_Header + 1, headers[i],
               "the column's type is " + std::string(column->format->typeWord) + ", not " + types[i]);
      // Each of the equal headers is reported, so a column that stands there twice gives two
      // messages.
      if (std::count(headers.begin(), headers.end(), headers[i]) > 1)
        report(m_Header, headers[i], "stands there twice");
    }
    // A sheet that is like another leaves out the columns that don't differ.
    if (m_Header > 0) return;
    for (const Column& column : table.columns())
      if (!column.series && std::find(headers.begin(), headers.end(), column.name) == headers.end())
        report(0, column.name, "is missing");
  }

  // Reports lines that end early: they can be read, but are surely mistakes.
  void checkLines() {
    // Starts at the line of types, which must be as long as the header, too.
    for (size_t line = m_Header + 1; line < m_Lines.size(); line++)
      if (const size_t cells = m_Lines[line].size(), columns = m_Lines[m_Header].size(); cells < columns)
        report(line, "", std::to_string(cells) + " cells for " + std::to_string(columns) + " columns");
  }

  void checkKeys(const ConfigurationBase& table) {
    // A row of a sheet that is like another is matched by its first cell alone, which can't tell
    // apart rows whose name takes several cells.
    if (m_Header > 0 && table.keyColumns() > 1) report(0, "", "rows of several names can't be like others");
    if (!holdsTexts(table.columns().front())) return;
    const std::string_view first = table.columns().front().name;
    std::set<std::vector<std::string>> keys;
    std::set<std::string> names;
    for (size_t line = m_Header + 2; line < m_Lines.size(); line++) {
      const auto& cells = m_Lines[line];
      // The name of a row is its first keyColumns() cells: with two of them, "aim, 1" and "aim, 2"
      // are different rows. A line that ends early gives a shorter name, and an empty line gives
      // none and is skipped before key[0] is read.
      std::vector<std::string> key(cells.begin(), cells.begin() + long(std::min(table.keyColumns(), cells.size())));
      if (key.empty()) continue;
      names.insert(key[0]);
      if (!keys.insert(key).second) report(line, first, "a row of that name stands above, and only one of them counts");
    }
    // In a sheet that is like another, a needed row may come from the other sheet, so none is
    // asked for here.
    std::string_view needed = m_Header > 0 ? "" : table.neededRows();
    while (!needed.empty()) {
      size_t comma = std::min(needed.find(','), needed.size());
      std::string name(needed.substr(0, comma));
      if (!names.contains(name)) report(0, first, "there is no row " + name);
      // Skips the comma and the space after it. From "a, bc", the first round takes "a" and leaves
      // "bc"; the second finds no comma, takes "bc" and leaves nothing, which ends the loop.
      needed.remove_prefix(std::min(comma + 2, needed.size()));
    }
  }

  void checkNumbers(const std::string& column, const Sheet& sheet) {
    // If the header lacks the column, this is the header's length, and lines that are no longer
    // than the header are passed over.
    const auto place = size_t(std::ranges::find(sheet[0], column) - sheet[0].begin());
    std::set<int> numbers;
    std::vector<size_t> repeating;
    for (size_t line = 2; line < sheet.size(); line++)
      if (place < sheet[line].size() && !numbers.insert(std::atoi(sheet[line][place].c_str())).second)
        repeating.push_back(line);
    // Waits until all numbers are known, because the free number is one above the highest in the
    // whole sheet: for 1, 1, 5 it is 6, not 2.
    for (const size_t line : repeating)
      if (const auto own = inFile(sheet, {line, column, "", false}))
        report(
            *own, column,
            "a row above has " + sheet[line][place] + ", too: " + std::to_string(*numbers.rbegin() + 1) + " is free");
  }

  // Finds negative numbers in columns where a negative number makes no sense. Numbers within JSON are checked
  // elsewhere, with rewards and prices.
  void checkSigns() {
    // Columns where a negative number is allowed, as sheet and column. The sheet's name is taken
    // from the file name, so the list also holds for variants.
    static const std::set<std::string> MEAN_SOMETHING{"ClanWarSettings.Size", "DecimalNumbers.Value",
                                                      "GameModes.BigCrate", "GeneralNumbers.Value"};
    // Must match the whole cell: an item of a comma-separated list has to begin with the minus
    // sign. "-5" and "3, -5" match; "10-20" and "crate-wood" don't.
    static const std::regex NEGATIVE(R"((.*,)? *-[0-9.]+(,.*)?)");
    const std::string name = std::filesystem::path(m_Path).stem();
    for (size_t line = m_Header + 2; line < m_Lines.size(); line++)
      for (size_t i = 0; i < std::min(m_Lines[line].size(), m_Lines[m_Header].size()); i++) {
        const std::string &cell = m_Lines[line][i], &column = m_Lines[m_Header][i];
        // Most cells have no minus sign and skip the slower regex. An empty cell is among them, so
        // cell[0] is read only where there is a first character.
        const bool mayBe = cell.find('-') == cell.npos || cell[0] == '{' || cell[0] == '[';
        if (!mayBe && std::regex_match(cell, NEGATIVE) && !MEAN_SOMETHING.contains(name + "." + column))
          report(line, column, cell + " must be 0 or more");
      }
  }

  // Texts such as "[5, 15, 40]" are read only by those who need them, perhaps while a player logs in.
  void checkDocuments(const ConfigurationBase& table) {
    for (const Column& column : table.columns()) {
      if (!holdsTexts(column)) continue;
      const auto place = size_t(std::ranges::find(m_Lines[m_Header], column.name) - m_Lines[m_Header].begin());
      for (size_t line = m_Header + 2; line < m_Lines.size(); line++) {
        // A column that this file leaves out, or a line that ends before it, gives an empty text,
        // which doesn't count as a document.
        const std::string cell = place < m_Lines[line].size() ? m_Lines[line][place] : "";
        if (isDocument(cell) && !nlohmann::json::accept(cell))
          report(line, column.name, "'" + cell + "' is not a JSON document");
      }
    }
  }
  // Whether `cell` is a list or a document, or would be one if it didn't lack a bracket. "Poison:[160, 4]" isn't.
  static bool isDocument(const std::string& cell) {
    const auto count = [&](char sign) { return std::ranges::count(cell, sign); };
    // "[1, 2" begins like a list, and "1, 2]" has a closing bracket without an opening one. Both
    // count as documents, so that the JSON parser gets to refuse them.
    return cell.starts_with('[') || cell.starts_with('{') || count('[') != count(']') || count('{') != count('}');
  }
  static bool holdsTexts(const Column& column) {
    // The null pointer only tells formatOf which type is meant. Formats are compared by address,
    // so formatOf must return the same object for a type each time.
    return column.format == &formatOf(static_cast<std::string*>(nullptr));
  }

  std::string m_Path;
  Sheet m_Lines;        // as they stand in the file
  size_t m_Header = 0;  // the line that names the columns
  std::vector<std::string>& m_Mistakes;
};
}  // namespace

std::vector<std::string> checkSheets(const std::string& folder) {
  std::vector<std::string> mistakes;
  // Made before the module, so that reports from loading ConfigurationsData.json end up among the
  // mistakes.
  contentlog::Listener listener([&](const std::string& text) { mistakes.push_back(text); });
  ConfigurationsModule module(folder);
  const ConfigurationsData& data = module.GetConfigurationsData();
  for (const auto& info : data.configurationList) {
    // A table of its own, not the module's: the module would load the sheet itself and not hand
    // over the mistakes with their lines.
    auto table = makeTable(info.tableClass);
    if (!table) {
      mistakes.push_back(module.pathOf("ConfigurationsData") + ": " + info.name + ": there is no class " +
                         info.tableClass);
      continue;
    }
    table->sheetId = info.name;
    SheetCheck(module.pathOf(info.name), mistakes).check(*table);
  }
  // The other direction: files that the list doesn't name. This comes last, after all listed
  // sheets.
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
    // The file name alone decides which sheet is replaced, however deep the file lies. A variant
    // needn't have every sheet; only the files that exist are checked.
    const auto* info = module.GetConfigurationsData().find(entry.path().stem().string());
    if (info) SheetCheck(entry.path(), mistakes).check(*makeTable(info->tableClass));
    else mistakes.push_back(entry.path().string() + ": there is no such sheet to take the place of");
  }
  return mistakes;
}

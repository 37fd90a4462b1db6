/*
 * Fills the rows of tables from sheets, changes single values in them, and keeps the registry from
 * which tables are made by class name. Columns carry an offset into the row, and a format or a
 * series that reads cells to that place, so one loop serves tables of all types. Mistakes in a
 * sheet are collected for the caller, while those in single values go to the content log. Tables
 * have to be registered before they are looked up or made.
 */
#include "framework/content/config/ConfigurationBase.h"

#include <typeindex>

#include "framework/content/config/ContentLog.h"

thread_local std::vector<Column>* columns::seen = nullptr;

ConfigurationBase::~ConfigurationBase() = default;

static char* place(void* row, const Column& column) { return static_cast<char*>(row) + column.offset; }

// A line may end early; its missing cells are those of the line before.
std::vector<CellMistake> ConfigurationBase::fillRows(const Sheet& sheet, const RowAt& row) const {
  if (sheet.size() < 2) return {{0, "", "a sheet has a line of headers and a line of types", true}};
  const auto& headers = sheet[0];
  // Lives across lines, which is how a short line gets its missing cells: after 4, a, b, a line
  // with only 5 is read as 5, a, b. Cells missing from the first line of data are empty.
  std::vector<std::string> cells(headers.size());
  std::vector<CellMistake> mistakes;
  for (size_t line = 2; line < sheet.size(); line++) {
    // This also keeps the copy below within `cells`. The line is skipped, but its row number stays
    // taken and the cells to be carried over don't change.
    if (sheet[line].size() > headers.size()) {
      mistakes.push_back({line, "", "more cells than headers", true});
      continue;
    }
    std::copy(sheet[line].begin(), sheet[line].end(), cells.begin());
    for (const Column& column : columns()) {
      void* value = place(row(line - 2), column);
      // A series gathers cells from several headers into one value, so it is told of the new line
      // before the first of them.
      if (column.series) column.series->newLine(value);
      for (size_t i = 0; i < headers.size(); i++) {
        if (!column.fits(headers[i])) continue;
        if (column.series ? column.series->read(headers[i], cells[i], value) : column.format->read(cells[i], value))
          continue;
        std::string wanted = column.series ? "malformed" : "not " + std::string(column.format->wanted);
        // Reading goes on after a mistake, so one pass finds them all. A malformed cell of a
        // series is always a strict mistake; otherwise the column's format decides.
        mistakes.push_back(
            {line, headers[i], "'" + cells[i] + "' is " + wanted, column.series || column.format->strict});
      }
    }
  }
  return mistakes;
}

// The first column must be a std::string, because its bytes are taken as one. The assertion can
// compare addresses, since each type has a single format object. The reference points into the row
// and lasts no longer than it does.
const std::string& ConfigurationBase::keyOf(const void* row) const {
  const Column& key = columns().front();
  assert(key.format == &formatOf(static_cast<std::string*>(nullptr)));
  return *reinterpret_cast<const std::string*>(static_cast<const char*>(row) + key.offset);
}

static bool sameIgnoringCase(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](char x, char y) { return std::tolower(uint8_t(x)) == std::tolower(uint8_t(y)); });
}

// Changes one cell of a filled table in place. Column names match in any case, but the row's name
// must match exactly. Only the first row with that name is changed, and if there is none, nothing
// happens and nothing is logged.
void ConfigurationBase::OverrideValue(std::string_view columnName, std::string_view rowName, std::string_view value) {
  const Column *key = nullptr, *wanted = nullptr;
  for (const Column& column : columns()) {
    if (sameIgnoringCase(column.name, "id") && column.format && column.format->typeWord == "string") key = &column;
    if (sameIgnoringCase(column.name, columnName)) wanted = &column;
  }
  if (!key || !wanted) {
    return contentlog::error("Please check if config " + sheetId + " has column " + std::string(columnName) +
                             " and row " + std::string(rowName));
  }
  for (size_t i = 0; i < rowCount(); i++) {
    if (*reinterpret_cast<std::string*>(place(rowAt(i), *key)) != rowName) continue;
    // A series has no format of its own to read a single cell with, so it is refused along with
    // JSON columns.
    if (!wanted->format || wanted->format->typeWord == "json")
      return contentlog::error(std::string(columnName) + " is not supported");
    std::string cell(value);
    return readValue(*this, rowName, &cell, *wanted->format, place(rowAt(i), *wanted));
  }
}

// Without a cell the value is left alone. After a malformed one it holds whatever the reader
// stored, which for a lenient format may be part of the number.
void readValue(const ConfigurationBase& table, std::string_view row, const std::string* cell, const CellFormat& format,
               void* value) {
  if (!cell) return contentlog::error(table.sheetId + " has no row " + std::string(row));
  if (!format.read(*cell, value))
    contentlog::error(table.sheetId + ", row " + std::string(row) + ": '" + *cell + "' is not " +
                      std::string(format.wanted));
}

static auto& tableClasses() {  // filled before main() begins
  // Made at the first call, so tables in other .cpp files can register during static
  // initialization in any order. The keys only refer to the names, whose texts must outlive the
  // map.
  static std::map<std::string_view, std::unique_ptr<ConfigurationBase> (*)()> classes;
  return classes;
}

static auto& tableNames() {
  static std::unordered_map<std::type_index, std::string_view> names;
  return names;
}

bool registerTable(std::string_view className, const std::type_info& type,
                   std::unique_ptr<ConfigurationBase> (*make)()) {
  // emplace keeps the first table of a name. The variable is used by the assertion alone, so it
  // would be unused where assertions are off.
  [[maybe_unused]] bool isNew = tableClasses().emplace(className, make).second;
  assert(isNew && "two tables have the same name");
  tableNames()[type] = className;
  return true;
}

std::string_view tableName(const std::type_info& table) {
  auto found = tableNames().find(table);
  assert(found != tableNames().end() && "a table needs its TABLE in a .cpp file, or whoever needs it names the sheet");
  return found->second;
}

// Gives a new table that the caller owns, or null for an unknown class.
std::unique_ptr<ConfigurationBase> makeTable(std::string_view className) {
  auto found = tableClasses().find(className);
  return found == tableClasses().end() ? nullptr : found->second();
}

#pragma once
// A table of design values: one row for each line of its sheet. The row's record states each column once, as a
// member that bears the column's name:
//
//   struct WeaponLevelsRow {
//     COLUMN(int32_t, Level);
//     COLUMN(int32_t, Xp);
//   };
//   struct WeaponLevels : ConfigurationTable<WeaponLevelsRow> {};
//
// Its .cpp file says TABLE(WeaponLevels) once; ConfigurationsData.json refers to the class by that name.
//
// That is all that is needed to read, check and update the table (see Cells.h for the formats). It works because COLUMN
// is a default member initialiser: when columnsOf() creates a sample row, each column reports its name, place and
// format.

#include "framework/content/config/Cells.h"
#include "tools/names/Enum.h"

// The cells of a table, line by line: first the headers, then a line with each column's type, then the rows. Only
// people and the content check read the types.
using Sheet = std::vector<std::vector<std::string>>;

// COLUMNS(QualityBoosts, boosts) declares one member that reads several columns, here Q0 to Q10. The member's type must
// have these functions, which SeriesFormat points to:
//   static bool fits(std::string_view header);                    is this one of my columns?
//   void newLine();                                                 called before each line of the sheet
//   bool read(std::string_view header, std::string_view cell);    false: malformed
struct SeriesFormat {
  bool (*fits)(std::string_view header);
  void (*newLine)(void* value);
  bool (*read)(std::string_view header, std::string_view cell, void* value);
};

struct Column {
  std::string_view name;
  size_t offset;
  const CellFormat* format;    // null for a series
  const SeriesFormat* series;  // null for a single column

  bool fits(std::string_view header) const { return series ? series->fits(header) : header == name; }
};

struct CellMistake {
  size_t line;  // of the sheet, from 0
  std::string column;
  std::string text;
  bool refuses;  // the table keeps its old rows because of it
};

class ConfigurationBase {
 public:
  ConfigurationBase() = default;
  ConfigurationBase(const ConfigurationBase&) = delete;
  ConfigurationBase& operator=(const ConfigurationBase&) = delete;
  virtual ~ConfigurationBase();

  std::string sheetId;
  uint64_t checksum = 0;  // of the sheet that it was filled from last

  virtual void RebuildIndex() {}  // called after each change of the rows
  // Replaces the rows, unless a mistake refuses the sheet. In columns that the sheet lacks, the new rows keep the cells
  // of the old ones.
  virtual std::vector<CellMistake> Fill(const Sheet& sheet) = 0;
  // Sets one cell of the first row of that name, for debugging. Numbers, flags and texts only.
  void OverrideValue(std::string_view columnName, std::string_view rowName, std::string_view value);

  virtual std::span<const Column> columns() const = 0;
  virtual size_t rowCount() const = 0;
  // How many columns, counted from the first, together identify a row. Ignored if the first column doesn't hold texts.
  virtual size_t keyColumns() const { return 1; }
  virtual std::string_view neededRows() const { return {}; }    // rows that the sheet must have: "CrateHp, BarrelHp"
  virtual std::string_view numberColumn() const { return {}; }  // in this column, each row needs a number of its own

 protected:
  using RowAt = std::function<void*(size_t)>;
  std::vector<CellMistake> fillRows(const Sheet& sheet, const RowAt& row) const;
  const std::string& keyOf(const void* row) const;  // the row's cell in the first column

 private:
  virtual void* rowAt(size_t index) = 0;
};

namespace columns {
extern thread_local std::vector<Column>* seen;  // not null only while columnsOf() collects a row's columns

template <class T> constexpr SeriesFormat SERIES = {[](std::string_view header) { return T::fits(header); },
                                                    [](void* value) { static_cast<T*>(value)->newLine(); },
                                                    [](std::string_view header, std::string_view cell, void* value) {
                                                      return static_cast<T*>(value)->read(header, cell);
                                                    }};

// Column::offset first holds the member's address; columnsOf() then subtracts the row's address from it.
template <class T> T single(std::string_view name, const T* place) {
  if (seen) seen->push_back({name, size_t(place), &formatOf(place), nullptr});
  return T();
}
template <class T> T series(std::string_view name, const T* place) {
  if (seen) seen->push_back({name, size_t(place), nullptr, &SERIES<T>});
  return T();
}
}  // namespace columns

#define COLUMN(Type, Name) Type Name = columns::single<Type>(#Name, &Name)
#define COLUMNS(Type, Name) Type Name = columns::series<Type>(#Name, &Name)

template <class Row> std::span<const Column> columnsOf() {
  static const std::vector<Column> found = [] {
    std::vector<Column> all;
    columns::seen = &all;
    Row row;
    columns::seen = nullptr;
    for (Column& column : all) column.offset -= size_t(&row);
    return all;
  }();
  return found;
}

template <class Row> class ConfigurationTable : public ConfigurationBase {
 public:
  std::vector<Row> rows;

  const Row* GetRow(std::string_view key) const {
    for (const Row& row : rows)
      if (keyOf(&row) == key) return &row;
    return nullptr;
  }

  std::vector<CellMistake> Fill(const Sheet& sheet) override {
    std::vector<Row> filled = rows;
    filled.resize(sheet.size() < 2 ? 0 : sheet.size() - 2);
    auto mistakes = fillRows(sheet, [&](size_t i) { return &filled[i]; });
    if (std::any_of(mistakes.begin(), mistakes.end(), [](const CellMistake& m) { return m.refuses; })) return mistakes;
    rows = std::move(filled);
    RebuildIndex();
    return mistakes;
  }
  std::span<const Column> columns() const override { return columnsOf<Row>(); }
  size_t rowCount() const override { return rows.size(); }

 private:
  void* rowAt(size_t index) override { return &rows[index]; }
};

// A table whose rows are known by name: one row for each member of Id, found without a search.
template <class Row, class Id> class IdTable : public ConfigurationTable<Row> {
 public:
  using Ids = Id;

  using ConfigurationTable<Row>::GetRow;
  const Row* GetRow(Ids id) const { return m_RowIndex[size_t(id)]; }  // none when the sheet lacks it
  std::string_view neededRows() const override { return memberNames(Ids{}); }
  void RebuildIndex() override {
    for (size_t i = 0; i < m_RowIndex.size(); i++) m_RowIndex[i] = GetRow(nameOf(Ids(i)));
  }

 private:
  std::array<const Row*, size_t(memberCount<Id>())> m_RowIndex{};
};

// Reads a cell into `value`. If the cell is missing or malformed, that is reported with its place, and `value` stays as
// it is or gets the part that could be read.
void readValue(const ConfigurationBase& table, std::string_view row, const std::string* cell, const CellFormat& format,
               void* value);

// Each row has a name and a value. Values have different types, so the caller names the type:
//   table.value<uint16_t>(Ids::CrateHp)
template <class Row, class Id> class ValueTable : public IdTable<Row, Id> {
 public:
  template <class T> T value(Id id) const { return read<T>(nameOf(id), this->GetRow(id)); }
  template <class T> T value(std::string_view key) const { return read<T>(key, this->GetRow(key)); }
  bool isOn(Id id) const { return value<std::string>(id) == "1"; }
  // Reads values into fields, one after the other: table.read(Ids::Hp, config.hp).read(Ids::Kevlar, config.kevlar)
  template <class T> const ValueTable& read(Id id, T& field) const {
    field = value<T>(id);
    return *this;
  }

 private:
  template <class T> T read(std::string_view key, const Row* row) const {
    T value{};
    readValue(*this, key, row ? &row->Value : nullptr, formatOf(&value), &value);
    return value;
  }
};

// An empty table of the class of that name; none when there is no such class.
std::unique_ptr<ConfigurationBase> makeTable(std::string_view className);
std::string_view tableName(const std::type_info& table);  // the name in the table's TABLE(...)
bool registerTable(std::string_view className, const std::type_info& type,
                   std::unique_ptr<ConfigurationBase> (*make)());

#define TABLE(Name)                                             \
  [[maybe_unused]] static const bool has##Name = registerTable( \
      #Name, typeid(Name), []() -> std::unique_ptr<ConfigurationBase> { return std::make_unique<Name>(); });

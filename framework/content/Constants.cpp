/*
 * Finds a row by its name in a table of constants and returns its Value, through one template for
 * numbers and texts; numberList then parses such a text as JSON.
 */
#include "framework/content/Constants.h"

#include "framework/content/config/ContentLog.h"
#include "framework/content/config/JsonFields.h"
#include "framework/content/tables/ConstantTables.h"

// A missing table gives two reports: need() makes one and returns an empty table, where the row is
// then missing, too.
template <class Table> static auto constant(ConfigurationsModule& tables, const char* sheet, std::string_view name) {
  const auto* row = tables.need<Table>(sheet).GetRow(name);
  if (!row) contentlog::error("#Configs# " + std::string(sheet) + " has no row " + std::string(name));
  return row ? row->Value : decltype(row->Value)();
}
int32_t generalNumber(ConfigurationsModule& tables, std::string_view name) {
  return constant<GeneralNumbers>(tables, "GeneralNumbers", name);
}
std::string stringConstant(ConfigurationsModule& tables, std::string_view name) {
  return constant<StringConstants>(tables, "StringConstants", name);
}
std::vector<int32_t> numberList(ConfigurationsModule& tables, std::string_view name) {
  std::string text = stringConstant(tables, name);
  // An empty text is no JSON, so it must not reach the parser.
  return text.empty() ? std::vector<int32_t>{} : jsonfields::fromText<std::vector<int32_t>>(text);
}

#pragma once
#include "framework/spreadsheets/GoogleSpreadsheetsService.h"

namespace Corvane::Core {

struct SheetImport {
  std::vector<std::string> written, ignored;  // tabs; the second ones have notes, for there is no such table
  std::vector<std::string> mistakes;          // if there are any, nothing was written
};

// Puts the tabs of a spreadsheet in the place of the sheets of those names in a folder of design tables, with a new
// version: servers send them to clients that have older ones.
SheetImport importSheets(const Spreadsheet& from, const std::string& folder);

}  // namespace Corvane::Core

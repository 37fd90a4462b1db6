#pragma once
#include "framework/spreadsheets/GoogleSpreadsheetsService.h"

namespace Corvane::Core {

struct SheetImport {
  std::vector<std::string> written, ignored;  // tabs; those ignored are notes, as no table has their names
  std::vector<std::string> mistakes;          // if there are any, nothing was written
};

// Replaces sheets in a folder of design tables by a spreadsheet's tabs of the same names, and raises their versions:
// servers send them to clients that have older ones.
SheetImport importSheets(const Spreadsheet& from, const std::string& folder);

}  // namespace Corvane::Core

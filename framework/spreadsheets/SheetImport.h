#pragma once
#include "framework/spreadsheets/GoogleSpreadsheetsService.h"

namespace Corvane::Core {

struct SheetImport {
  // Names of tabs. Those in `ignored` are taken for notes, because there is no table of that name.
  std::vector<std::string> written, ignored;
  std::vector<std::string> mistakes;  // if there are any mistakes, nothing was written
};

// Replaces sheets in a folder of design tables by a spreadsheet's tabs of the same names, and raises their versions:
// servers send them to clients that have older ones.
SheetImport importSheets(const Spreadsheet& from, const std::string& folder);

}  // namespace Corvane::Core

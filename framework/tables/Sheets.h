#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "tools/names/Fields.h"

namespace Corvane::Core {

// A table of design values as the server sends it.
struct DatabaseSheet {
  std::string sheetId, version;
  std::vector<std::vector<std::string>> data;  // cells by line
  int64_t timestamp = 0, hash = 0;             // timestamp: the table's version; `version` and `hash` aren't used
  FIELDS(sheetId, version, data, timestamp, hash)
};

// Which set of tables the server has.
struct DatabaseConfiguration {
  std::string variant, userId, message, clientVersion;
  std::map<std::string, std::string> sheetVersions;  // by sheet: "7-suffix" is version 7
  int64_t timestamp = 0, timestampVariant = 0;
  FIELDS(variant, userId, message, clientVersion, sheetVersions, timestamp, timestampVariant)
};

}  // namespace Corvane::Core

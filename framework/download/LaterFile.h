#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "tools/names/Fields.h"

namespace Corvane::Core {

// A file of the content that the server offers for download.
struct LaterFile {
  std::string file;  // its path in the content
  int64_t size = 0;
  std::string sha256;
  FIELDS(file, size, sha256)

  bool belongsTo(const std::string& key) const;  // the key is the file's name, or a folder that contains it
};

// What the server offers: {"files": [...]}. Throws std::runtime_error, if it is something else.
std::vector<LaterFile> catalogueFrom(const std::string& text);

}  // namespace Corvane::Core

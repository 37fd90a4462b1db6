#pragma once
#include <cstdint>
#include <map>
#include <string>

#include "tools/names/Fields.h"

namespace QV::Meta {

// Kept on the device: by the time that a payment is approved, the player may have closed the game, and what he saw may
// have ended.
struct StoreSheets {
  std::map<std::string, int64_t> opened;  // by product: when the store's sheet was last opened, in server time
  FIELDS(opened)
};

}  // namespace QV::Meta

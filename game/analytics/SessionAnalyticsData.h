#pragma once
#include <cstdint>

#include "tools/names/Fields.h"

namespace QV::Analytics {

// What this device remembers from one session to the next.
struct SessionAnalyticsData {
  int64_t installTimestamp = 0;  // 0: this is the first start
  FIELDS(installTimestamp)
};

}  // namespace QV::Analytics

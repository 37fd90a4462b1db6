#include "game/match/view/PerformanceStats.h"

#include "framework/content/config/JsonRecord.h"

namespace QV::Game {

JSON_RECORD(PerformanceStats)

}  // namespace QV::Game

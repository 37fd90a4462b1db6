/*
 * Applies JSON_RECORD to UnansweredReport, whose FIELDS name what is kept.
 */
#include "game/match/reports/UnansweredReport.h"

#include "framework/content/config/JsonRecord.h"

namespace QV::Game {

JSON_RECORD(UnansweredReport)

}  // namespace QV::Game

/*
 * Passes the reply structs that DebugRequests.h declares to JSON_RECORD, one line per struct.
 */
#include "game/requests/DebugRequests.h"

#include "game/requests/RewardRecord.h"

namespace QV::Server {

JSON_RECORD(AddResult)
JSON_RECORD(DebugAddBoostersResponse)
JSON_RECORD(DebugTrophyResult)
JSON_RECORD(MasteryPathData)
JSON_RECORD(SeasonPassResponse)

}  // namespace QV::Server

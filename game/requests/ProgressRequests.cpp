/*
 * Passes the reply structs that ProgressRequests.h declares to JSON_RECORD, one line per struct.
 */
#include "game/requests/ProgressRequests.h"

#include "game/requests/RewardRecord.h"

namespace QV::Server {

JSON_RECORD(TrophyRoadResult)
JSON_RECORD(TrophyResult)
JSON_RECORD(RefreshResult)
JSON_RECORD(ModeSlotsResult)
JSON_RECORD(ClaimResult)
JSON_RECORD(FnishResult)
JSON_RECORD(ClaimAssignmentGoalResult)

}  // namespace QV::Server

// The replies of the hero, shop, progress and debug requests.
#include "game/requests/DebugRequests.h"
#include "game/requests/HeroRequests.h"
#include "game/requests/ProgressRequests.h"
#include "game/requests/RewardRecord.h"

namespace QV::Server {

// The first two belong to HeroRequests.h, those from TrophyRoadResult to ClaimAssignmentGoalResult
// to ProgressRequests.h, the last five to DebugRequests.h. The .cpp files of these headers name
// the same types, so a renamed type has to change in both places.
JSON_RECORD(ClaimMasteryPathData)
JSON_RECORD(MergeAllResult)
JSON_RECORD(OfferResult)
JSON_RECORD(CheckResult)
JSON_RECORD(CratesAndRewards)
JSON_RECORD(UnlockingResponse)
JSON_RECORD(TrophyRoadResult)
JSON_RECORD(TrophyResult)
JSON_RECORD(RefreshResult)
JSON_RECORD(ModeSlotsResult)
JSON_RECORD(ClaimResult)
JSON_RECORD(FnishResult)
JSON_RECORD(ClaimAssignmentGoalResult)
JSON_RECORD(AddResult)
JSON_RECORD(DebugAddBoostersResponse)
JSON_RECORD(DebugTrophyResult)
JSON_RECORD(MasteryPathData)
JSON_RECORD(SeasonPassResponse)

}  // namespace QV::Server

/*
 * Passes the two reply structs of HeroRequests.h to JSON_RECORD.
 */
#include "game/requests/HeroRequests.h"

#include "game/requests/RewardRecord.h"

namespace QV::Server {

JSON_RECORD(ClaimMasteryPathData)
JSON_RECORD(MergeAllResult)

}  // namespace QV::Server

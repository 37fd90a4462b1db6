/*
 * Applies JSON_RECORD to each of the reply types that ShopRequests.h declares.
 */
#include "game/requests/ShopRequests.h"

#include "game/requests/RewardRecord.h"

namespace QV::Server {

JSON_RECORD(OfferResult)
JSON_RECORD(CheckResult)
JSON_RECORD(CratesAndRewards)
JSON_RECORD(UnlockingResponse)

}  // namespace QV::Server

#include "framework/server/AllianceActions.h"

#include "framework/server/ReplyRecord.h"

namespace Corvane::Core {

JSON_RECORD(UpdateAllianceResult)
JSON_RECORD(SearchAllianceResult)

}  // namespace Corvane::Core

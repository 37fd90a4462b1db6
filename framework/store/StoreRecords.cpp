/*
 * Lets the store's user, question and reply be converted as JSON.
 */
#include "framework/store/StoreRecords.h"

#include "framework/content/config/JsonRecord.h"

namespace Corvane::Core {

JSON_RECORD(StoreUser)
JSON_RECORD(StoreQuestion)
JSON_RECORD(StoreReply)

}  // namespace Corvane::Core

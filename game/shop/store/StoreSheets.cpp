#include "game/shop/store/StoreSheets.h"

#include "framework/content/config/JsonRecord.h"

namespace QV::Meta {

JSON_RECORD(StoreSheets)

}  // namespace QV::Meta

// How the server and the tables write what players wear.
#include "framework/server/ReplyRecord.h"
#include "game/looks/CustomizationsManager.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/requests/RewardRecord.h"

namespace QV::Meta {

template <class Each> void fields(CustomizationInventory& r, Each each) {
  each("s", r.selected);
  each("o", r.owned);
}
JSON_RECORD(CustomizationInventory)
JSON_RECORD(CustomizationsDataRaw)

}  // namespace QV::Meta

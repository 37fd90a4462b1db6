#include "game/match/networking/UnfinishedBattle.h"

#include "framework/content/config/JsonRecord.h"

namespace QV::Networking {

JSON_RECORD(UnfinishedBattle)

}  // namespace QV::Networking

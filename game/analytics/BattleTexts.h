#pragma once
// How positions and equipment are written in reports of battles.

#include "game/gear/match/GearRecords.h"
#include "lockstep/numbers/Vec2.h"
#include "tools/json/json.h"

namespace QV::Analytics {

std::string coordinates(Vec2 place);  // {"x": 1.5, "y": -3}

// {"Helmet":{"lvl":3,"id":"Crown","q":"1"},"Chest":{"lvl":1}, ...
std::string gearOf(const AttachmentsInventoryRaw& record, const std::string& heroId);

}  // namespace QV::Analytics

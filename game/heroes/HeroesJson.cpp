// Reads and writes the JSON of weapon prices (in tables) and of booster cards (in rewards). For the JSON of the
// server's hero records, see game/heroes/roster/HeroRecords.cpp.
#include "framework/content/Cost.h"
#include "framework/content/config/JsonRecord.h"
#include "game/heroes/HeroRewards.h"
#include "game/requests/RewardRecord.h"

namespace QV::Meta {

using PricesByWeapon = std::map<std::string, Server::Cost>;
JSON_RECORD(PricesByWeapon)
JSON_RECORD(BoosterInReward)

}  // namespace QV::Meta

// How tables and rewards write what belongs to heroes. What the server keeps of them is in the roster's records.
#include "framework/content/Cost.h"
#include "framework/content/config/JsonRecord.h"
#include "game/heroes/HeroRewards.h"
#include "game/requests/RewardRecord.h"

namespace QV::Meta {

using PricesByWeapon = std::map<std::string, Server::Cost>;
JSON_RECORD(PricesByWeapon)
JSON_RECORD(BoosterInReward)

}  // namespace QV::Meta

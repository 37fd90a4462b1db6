// The JSON of weapons' prices in tables, and of booster cards in rewards. The server's records of heroes have theirs in
// game/heroes/roster.
#include "framework/content/Cost.h"
#include "framework/content/config/JsonRecord.h"
#include "game/heroes/HeroRewards.h"
#include "game/requests/RewardRecord.h"

namespace QV::Meta {

using PricesByWeapon = std::map<std::string, Server::Cost>;
JSON_RECORD(PricesByWeapon)
JSON_RECORD(BoosterInReward)

}  // namespace QV::Meta

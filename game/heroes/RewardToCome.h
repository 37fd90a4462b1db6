#pragma once
#include "game/requests/Rewards.h"

namespace QV::Meta {

class LegendsManager;
class PlayerData;

// A reward as the server will give it: money in place of what the player has by now, and for cards that a hero can't
// use any more. Windows that promise or sell something show this one.
Server::RewardDataRaw rewardToCome(Server::RewardDataRaw reward, const PlayerData& data, const LegendsManager& heroes);
// Money of one kind lies together.
std::vector<Server::RewardDataRaw> rewardsToCome(const std::vector<Server::RewardDataRaw>& rewards,
                                                 const PlayerData& data, const LegendsManager& heroes);

}  // namespace QV::Meta

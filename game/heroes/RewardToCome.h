#pragma once
#include "game/requests/Rewards.h"

namespace QV::Meta {

class LegendsManager;
class PlayerData;

// A reward as the server will give it: money in place of things that the player has already, and of cards that a hero
// can't use any more. Windows that promise or sell a reward show it in this form.
Server::RewardDataRaw rewardToCome(Server::RewardDataRaw reward, const PlayerData& data, const LegendsManager& heroes);
// The same for several rewards; amounts of one currency are added up.
std::vector<Server::RewardDataRaw> rewardsToCome(const std::vector<Server::RewardDataRaw>& rewards,
                                                 const PlayerData& data, const LegendsManager& heroes);

}  // namespace QV::Meta

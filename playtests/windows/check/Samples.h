#pragma once
// Samples of what a new player doesn't have yet: years of play, long names, and one of everything.

#include "game/looks/PlayerProfile.h"
#include "game/match/networking/LobbyPlayerData.h"
#include "game/requests/Rewards.h"

std::vector<QV::Server::RewardDataRaw> everyReward();  // one of each kind, and some that the player had already
QV::Meta::PlayerProfileData veteran();                 // a player who has played for years, and has all heroes
std::vector<QV::Networking::LobbyPlayerData> pairs(int players);
std::string invitationBy(const std::string& name);  // into the party of `name`, as the chat's server sends it

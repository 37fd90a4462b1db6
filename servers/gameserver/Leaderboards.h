#pragma once
// Ranks: the leaderboard of each, who becomes a champion, and what the last season's rank brought.

#include "servers/gameserver/Requests.h"

int64_t trophiesOf(const json& player);    // of this season
void rankAnew(json& player);               // call it after his trophies have changed
json takeRankReward(json& player);         // claims the reward for the last season's rank, which comes once
json seasonRewards(const json& trophies);  // what a player gets for his rank when the season ends
// Decides at midnight whether he becomes a champion, or stays one. Call it before renew().
void passSeasonMidnight(Database& database, const std::string& playerId, json& player, int64_t now);
void keepRank(Database& database, const std::string& playerId, const json& record);  // called by keepRecord()

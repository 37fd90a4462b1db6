// Ranks: who else has them, and what the last season's brought.
#include "outside/gameserver/Granting.h"

static void claimRank(Call& call) {
  json& rewards = call.player["trophies"]["rankReward"];
  if (rewards.empty()) throw Refusal{NOT_VALID, "no reward of the last season is left"};
  grantAll(call, std::exchange(rewards, json::array()));
}

static const Answers ANSWERS{
    {"claimRank", claimRank},
    {"trophyLeaderboard", [](Call& call) { call.reply["leaderboard"] = json::object(); }},
    {"rankUpShown", [](Call& call) { call.player["trophies"]["showRankUp"] = false; }},
};

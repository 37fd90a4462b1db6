#pragma once
#include "framework/content/Cost.h"
#include "game/requests/Rewards.h"

namespace QV::Meta {

struct PiggyBankRaw {
  Server::Cost cost;
  std::vector<Server::RewardDataRaw> rewards;  // of a full bank
  int64_t availableFrom = INT64_MAX;
  int64_t expireOn = 0;  // when a full bank expires
  int32_t pointsToFill = 0, pointsToOpen = 0, piggyPoints = 0;
  int32_t level = 0;
  int32_t codeForAnalytics = -1;  // 0 or more: this bank is new, and is reported with this code; -1: it was reported

  bool isFull() const { return piggyPoints >= pointsToFill; }
  float progress() const;  // 0..1
  std::vector<Server::RewardDataRaw> GetCurrentRewardsPreview() const;
};

}  // namespace QV::Meta

#include "game/shop/piggy/PiggyBankRecord.h"

#include <algorithm>

#include "game/requests/RewardRecord.h"

namespace QV::Meta {
using Server::RewardDataRaw;

template <class Each> void fields(PiggyBankRaw& r, Each each) {
  each("cost", r.cost);
  each("rewards", r.rewards);
  each("from", r.availableFrom);
  each("expire", r.expireOn);
  each("max", r.pointsToFill);
  each("min", r.pointsToOpen);
  each("pp", r.piggyPoints);
  each("lvl", r.level);
  each("ac", r.codeForAnalytics);
}
JSON_RECORD(PiggyBankRaw)

float PiggyBankRaw::progress() const {
  return pointsToFill < 1 ? 1 : std::clamp(float(piggyPoints) / float(pointsToFill), 0.f, 1.f);
}
std::vector<RewardDataRaw> PiggyBankRaw::GetCurrentRewardsPreview() const {
  std::vector<RewardDataRaw> now = rewards;
  for (RewardDataRaw& reward : now)
    if (!isFull())
      reward.amount = std::max(int(int64_t(reward.amount) * piggyPoints / pointsToFill), std::min(reward.amount, 1));
  return now;
}

}  // namespace QV::Meta

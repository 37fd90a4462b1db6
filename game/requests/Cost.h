#pragma once
#include <string>

#include "tools/names/Enum.h"

namespace QV::Server {

// What something costs. Those below 125 lie in the player's wallet; the others are ways to pay.
enum class Currency : int32_t {
  Gold,
  Atoms,
  Bucks,
  Shards,
  ScavengeHuntTokens,
  ClanCredits,
  HeroTokens,
  EnumerateLimit,
  WatchAd = 125,
  RealMoney,
  Free
};

struct Cost {
  Currency currency = Currency::Gold;
  int32_t amount = 0;
  std::string inappId;  // the store's product, for real money

  bool isForWallet() const { return int(currency) < int(Currency::WatchAd); }
  std::string json() const;
};

}  // namespace QV::Server

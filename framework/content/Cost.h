#pragma once
// A price: a currency and an amount. In tables and requests it is a JSON object, {"c": 2, "a": 100}.

#include <nlohmann/json_fwd.hpp>
#include <string>

#include "tools/names/Enum.h"

namespace QV::Server {

// Currencies with a number below 125 are kept in the player's wallet; the others are ways to pay, such as real money.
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
  std::string inappId;  // for real money: the id of the product in the store

  bool isForWallet() const { return int(currency) < int(Currency::WatchAd); }
  bool isAd() const { return currency == Currency::WatchAd; }
  bool isInapp() const { return currency == Currency::RealMoney; }
  bool isFree() const { return currency == Currency::Free; }
  std::string json() const;
};

// For records with a price among their fields (JsonFields.h).
void readJson(const nlohmann::json& from, Cost& cost);
void writeJson(nlohmann::json& to, const Cost& cost);

}  // namespace QV::Server

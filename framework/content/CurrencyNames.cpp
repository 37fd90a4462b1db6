/*
 * Translates currencies to names and back through one table, and writes a price as JSON with the
 * currency's name in place of its number. Both directions search the table from its start, so a
 * currency added to the enum needs an entry here before it can be named. The names also end up in
 * written texts, which ties those texts to the spelling here.
 */
#include "framework/content/CurrencyNames.h"

#include <charconv>

#include "tools/json/json.h"

namespace QV::Server {

static constexpr std::pair<Currency, std::string_view> NAMES[] = {{Currency::Gold, "Gold"},
                                                                  {Currency::Atoms, "Atoms"},
                                                                  {Currency::Bucks, "Bucks"},
                                                                  {Currency::Shards, "Shards"},
                                                                  {Currency::ScavengeHuntTokens, "ScavengeHuntTokens"},
                                                                  {Currency::ClanCredits, "ClanCredits"},
                                                                  {Currency::HeroTokens, "HeroTokens"},
                                                                  {Currency::WatchAd, "WatchAd"},
                                                                  {Currency::RealMoney, "RealMoney"},
                                                                  {Currency::Free, "Free"}};

std::string_view nameOf(Currency currency) {
  for (auto [known, name] : NAMES)
    if (known == currency) return name;
  return "?";
}

// Names are tried first, then the whole text must be a number that fits in 32 bits. The number
// isn't looked up in the table: "2" gives Bucks, and "9" gives a value that nameOf calls "?".
std::optional<Currency> currencyNamed(std::string_view text) {
  for (auto [currency, name] : NAMES)
    if (name == text) return currency;
  int32_t number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (text.empty() || error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return Currency(number);
}

std::string reported(const Cost& cost) {
  // The ordered kind of JSON object keeps the order of insertion, so "c" comes first; the plain
  // kind would sort by key.
  nlohmann::ordered_json told{{"c", nameOf(cost.currency)}};
  if (cost.isForWallet()) told["a"] = cost.amount;
  if (cost.isInapp()) told["d"] = cost.inappId;
  return told.dump();
}

}  // namespace QV::Server

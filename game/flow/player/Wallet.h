#pragma once
// The player's money. Whatever costs something is first paid here; the server confirms it later.

#include "engine/core/Event.h"
#include "framework/content/Cost.h"
#include "framework/modules/DataAccessObject.h"

namespace QV::Events {
struct CurrencySpended {
  Server::Currency currency;
  int32_t oldAmount, newAmount;
};
}  // namespace QV::Events

namespace QV::Meta {
using namespace Corvane::Core;

struct WalletRaw {
  std::map<std::string, int32_t> currencies;  // by name
};

class Wallet : public DataAccessObject<Wallet, WalletRaw> {
 public:
  using Currency = Server::Currency;
  void Init(EventAggregator& eventAggregator) { m_EventAggregator = eventAggregator; }

  int32_t Get(Currency currency) const;
  bool CanPay(int32_t amount, Currency currency) const;  // false, even for 0, if the player never had the currency
  int32_t Add(int32_t amount, Currency currency);        // returns the new balance
  bool Pay(int32_t amount, Currency currency);           // false: too little, and nothing has changed
  engine::Event<Currency, int32_t /* balance */, int32_t /* change */>
      CurrencyChanged;  // called by Add() and Pay(), but not when a download replaces the balances

  std::string GetAnalyticsJson() const;  // all balances
  static std::string_view nameOf(Currency currency);
  static std::string textOf(const Server::Cost& cost);  // with the currency's icon; empty: it costs no currency
  static std::optional<Currency> IsCurrencyString(std::string_view text);  // `text`: the currency's name or number
  static Currency CurrencyFromString(std::string_view text);  // throws std::invalid_argument for any other text

 private:
  void change(Currency currency, int32_t amount);
  engine::Ref<EventAggregator> m_EventAggregator;
};

}  // namespace QV::Meta

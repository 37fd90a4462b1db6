/*
 * Keeps the balances by currency name and changes them in one place, change(), which also tells
 * the listeners. Add goes there directly, Pay only after CanPay has agreed, and Pay then publishes
 * the spending too. The remaining functions turn currencies, costs and balances into text or back.
 */
#include "game/flow/player/Wallet.h"

#include "framework/content/CurrencyNames.h"
#include "framework/content/config/JsonRecord.h"
#include "framework/presets/GamePresets.h"
#include "framework/texts/NumberFormatting.h"

namespace QV::Meta {

template <class Each> void fields(WalletRaw& r, Each each) { each("c", r.currencies); }
JSON_RECORD(WalletRaw)

std::string_view Wallet::nameOf(Currency currency) { return Server::nameOf(currency); }
std::string Wallet::textOf(const Server::Cost& cost) {
  if (!cost.isForWallet()) return "";
  const auto& look = DataPresets::preset<DataPresets::CurrencyPreset>(nameOf(cost.currency));
  return "<icon=" + look.iconSpriteSmall + "> " + NumberFormatting::Format(cost.amount);
}
int32_t Wallet::Get(Currency currency) const {
  // The map's keys are std::string, so the name has to be copied for the lookup.
  auto found = m_RawData.currencies.find(std::string(nameOf(currency)));
  return found == m_RawData.currencies.end() ? 0 : found->second;
}
bool Wallet::CanPay(int32_t amount, Currency currency) const {
  return m_RawData.currencies.contains(std::string(nameOf(currency))) && Get(currency) >= amount;
}

void Wallet::change(Currency currency, int32_t amount) {
  // A currency that isn't in the map yet starts at 0, so this also creates its entry.
  int32_t balance = m_RawData.currencies[std::string(nameOf(currency))] += amount;
  CurrencyChanged(currency, balance, amount);
}
int32_t Wallet::Add(int32_t amount, Currency currency) {
  change(currency, amount);
  // Read again, so it includes whatever the listeners of CurrencyChanged did to the balance.
  return Get(currency);
}
bool Wallet::Pay(int32_t amount, Currency currency) {
  if (!CanPay(amount, currency)) return false;
  // Taken before the change for the event: paying 30 out of 100 reports 100 and 70.
  int32_t before = Get(currency);
  change(currency, -amount);
  m_EventAggregator->Publish(Events::CurrencySpended{currency, before, before - amount});
  return true;
}

std::string Wallet::GetAnalyticsJson() const {
  std::string text;
  // Needs currencies numbered from 0 without gaps. Those the player never had appear with 0.
  for (int i = 0; i < int(Currency::EnumerateLimit); i++)
    text += (i == 0 ? "{\"" : ",\"") + std::string(nameOf(Currency(i))) + "\":" + std::to_string(Get(Currency(i)));
  return text + "}";
}

std::optional<Wallet::Currency> Wallet::IsCurrencyString(std::string_view text) { return Server::currencyNamed(text); }
Wallet::Currency Wallet::CurrencyFromString(std::string_view text) {
  if (auto currency = IsCurrencyString(text)) return *currency;
  throw std::invalid_argument("#Wallet# CurrencyFromString - " + std::string(text) + " is not a currency");
}

}  // namespace QV::Meta

#pragma once
#include "framework/presets/GamePresets.h"
#include "framework/texts/LocalizationModule.h"
#include "game/flow/player/Wallet.h"
#include "game/requests/Rewards.h"

namespace QV::Gui {

// What a currency is called, and what it looks like: `<icon=Gold>` in a text is its small picture.
struct CurrenciesGui {
  using Currency = Server::Currency;
  using Texts = Corvane::Core::LocalizationModule;
  static const DataPresets::CurrencyPreset& GetPreset(Currency currency);
  static std::string GetName(Currency currency, const Texts& texts);
  static std::string GetBigTexture(Currency currency) { return GetPreset(currency).iconBigTexture; }
  static std::string GetNotEnoughCurrencyTip(Currency currency, const Texts& texts);  // how to get it; may be empty

  // What a pack of the shop shows: a picture of its own, else the currency's, else none.
  static std::string ShopItemIdToTexture(const std::string& itemId, std::string_view currency);
  // How much a reward is: "140", or "10–20" where that is still open.
  static std::string GetRealCurrencyValueText(const Server::RewardDataRaw& reward, const Texts& texts);
};

}  // namespace QV::Gui

/*
 * Looks up the names, tips, pictures and amounts by which currencies are shown. The texts start
 * from the currency's preset, which GetPreset finds by the name that Wallet gives it.
 */
#include "game/gui/widgets/CurrenciesGui.h"

#include "engine/core/Log.h"
#include "framework/pictures/MenuPictures.h"
#include "framework/texts/NumberFormatting.h"

namespace QV::Gui {
using Corvane::Core::NumberFormatting;

const DataPresets::CurrencyPreset& CurrenciesGui::GetPreset(Currency currency) {
  return DataPresets::preset<DataPresets::CurrencyPreset>(Meta::Wallet::nameOf(currency));
}

std::string CurrenciesGui::GetName(Currency currency, const Texts& texts) {
  return texts.Localize(GetPreset(currency).localizationId);
}

std::string CurrenciesGui::GetNotEnoughCurrencyTip(Currency currency, const Texts& texts) {
  const std::string& id = GetPreset(currency).notEnoughCurrencyTipLocalizationId;
  // A preset without a tip gives an empty text, so callers must expect one.
  return id.empty() ? "" : texts.LocalizeFormat(id, GetName(currency, texts));
}

std::string CurrenciesGui::ShopItemIdToTexture(const std::string& itemId, std::string_view currency) {
  const std::string pack = "Currencies/Packs/" + itemId;
  // A pack's own picture goes first; otherwise the currency's big picture stands in. An unknown
  // currency is logged and gives an empty path.
  if (Corvane::Core::hasMenuPicture(pack)) return pack;
  if (const auto known = Meta::Wallet::IsCurrencyString(currency)) return GetBigTexture(*known);
  engine::logError("#CurrenciesGui# Unknown currency found in ShopItemIdToTexture");
  return "";
}

std::string CurrenciesGui::GetRealCurrencyValueText(const Server::RewardDataRaw& reward, const Texts& texts) {
  // A fixed reward is just its number; a range shows both its ends.
  if (!reward.isRange()) return NumberFormatting::Format(reward.amount);
  return texts.LocalizeFormat("ID_XToYCurrencyRange", NumberFormatting::Format(reward.minAmount),
                              NumberFormatting::Format(reward.maxAmount));
}

}  // namespace QV::Gui

#include "game/shop/offers/SpecialOfferClient.h"

#include "engine/core/Log.h"
#include "engine/core/Value.h"
#include "framework/basics/ColorJson.h"
#include "framework/presets/ColorPreset.h"
#include "framework/presets/RankGroups.h"
#include "framework/texts/FormatText.h"
#include "game/crates/CratesGui.h"
#include "game/flow/player/Wallet.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/requests/RewardRecord.h"
#include "game/requests/TableRewards.h"
#include "tools/json/json.h"

namespace QV::Meta {
using DataPresets::preset;
using Server::Cost, Server::priceIn, Server::RewardDataRaw, Server::RewardType;

template <class Each> void fields(OfferExtraGuiData& r, Each each) {
  each("color", r.color);
  each("background", r.background);
  each("bgAlpha", r.bgAlpha);
}
JSON_RECORD(OfferExtraGuiData)

static OfferType offerTypeOf(const OfferPackDataRaw& pack) {
  const std::string& id = pack.packId;
  const auto has = [&](std::string_view word) { return id.find(word) != id.npos; };
  if (id.starts_with("RankUp") || id.starts_with("LevelUp")) return OfferType::Simple;
  if (id == "VIPContinue" || id == "LegendaryPassContinue") return OfferType::Simple;
  if (has("SkipAds")) return OfferType::SkipAds;
  if (!has("Continue")) return named<OfferType>(id.substr(0, id.find('-'))).value_or(OfferType::Batch);
  const bool isWeapon = !pack.offers.empty() && std::ranges::find(pack.offers[0].rewards, RewardType::HeroWeapon,
                                                                  &RewardDataRaw::type) != pack.offers[0].rewards.end();
  return isWeapon                        ? OfferType::HeroWeapon
         : id.starts_with("StarterPack") ? OfferType::StarterPackChained
                                         : OfferType::Batch;
}

std::optional<SpecialOfferClient> SpecialOfferClient::of(const OfferPackDataRaw& offer, LegendsManager& heroes) {
  const OfferPacksRow* row = heroes.tables().need<OfferPacks>().GetRow(offer.packId);
  SpecialOfferClient client;
  for (const OfferSingleRaw& one : offer.offers)
    if (const auto* content = heroes.tables().need<SingleOffer>().GetRow(one.offerId))
      client.m_Contents.push_back(*content);
  if (!row || offer.offers.empty() || client.m_Contents.size() != offer.offers.size()) {
    engine::logError("#OFFERS# not existing offer " + offer.packId);
    return std::nullopt;
  }
  if (std::ranges::any_of(offer.offers, [](const OfferSingleRaw& one) { return one.rewards.empty(); })) {
    engine::logError("#OFFERS# nothing is in " + offer.packId);
    return std::nullopt;
  }
  client.m_Offer = offer;
  client.m_ConfigRow = *row;
  client.m_Type = offerTypeOf(offer);
  client.m_LegendsManager = heroes;
  return client;
}

bool SpecialOfferClient::isOneTimeOffer() const {
  const auto restrictions = nlohmann::json::parse(m_ConfigRow.Restrictions.text, nullptr, false);
  return restrictions.is_object() && restrictions.value("lifetime", nlohmann::json()) == 1;
}

// ---- Prices

Cost SpecialOfferClient::CreateCost(const Cost& base, const std::string& variant) {
  if (base.inappId.empty() || isBlank(variant)) return base;
  std::string ending = variant;
  for (char& letter : ending) letter = letter == '-' ? '.' : char(std::tolower(letter));
  return {.currency = base.currency, .inappId = base.inappId + "." + ending};
}

bool SpecialOfferClient::IsInSale(int index) const {
  return row(index).SaleTriggered > 0 && row(index).SaleCost.text != "{}" &&
         m_Offer.offers[size_t(index)].triggeredFromLastPurchase >= row(index).SaleTriggered;
}
bool SpecialOfferClient::GetIsAnyOnSale() const {
  for (int i = 0; i < count(); i++)
    if (IsInSale(i)) return true;
  return false;
}
int SpecialOfferClient::GetPurchaseValue(int index) const {
  return IsInSale(index) ? row(index).SaleValue : row(index).Value;
}
Cost SpecialOfferClient::GetCost(int index) const {
  return CreateCost(priceIn((IsInSale(index) ? row(index).SaleCost : row(index).Cost).text), m_Offer.variantId);
}
std::optional<Cost> SpecialOfferClient::GetPreviousCost(int index) const {
  if (!IsInSale(index)) return std::nullopt;
  return CreateCost(priceIn(row(index).Cost.text), m_Offer.variantId);
}

// ---- Looks

const RewardDataRaw* SpecialOfferClient::first(RewardType type) const {
  const auto found = std::ranges::find(rewards(), type, &RewardDataRaw::type);
  return found == rewards().end() ? nullptr : &*found;
}
PlayerLegend* SpecialOfferClient::hero() const {
  const auto named = [this](const std::string& id) {
    return m_LegendsManager->GetPlayerLegend(id.substr(0, id.find('-')));
  };
  if (PlayerLegend* ofVariant = named(m_Offer.variantId)) return ofVariant;
  for (RewardType type : {RewardType::HeroSkin, RewardType::HeroCard, RewardType::HeroWeapon})
    if (const RewardDataRaw* reward = first(type)) return named(reward->param);
  return nullptr;
}
int SpecialOfferClient::triggerNumber() const { return std::atoi(m_Offer.triggerData.c_str()); }

std::string SpecialOfferClient::text(const std::string& id, const std::vector<std::string>& arguments) const {
  const std::vector<Corvane::Core::TextArgument> all(arguments.begin(), arguments.end());
  return Corvane::Core::formatText(m_LegendsManager->localization().Localize(id), all);
}

static std::string coloured(const LegendBase& hero, const std::string& text) {
  return Graphic::ColorPreset::ColorText(text, preset<DataPresets::RarityPreset>(hero.rarity()).textColor);
}
std::string SpecialOfferClient::currencyName() const {
  const auto& currency = preset<DataPresets::CurrencyPreset>(m_Offer.variantId);
  return Graphic::ColorPreset::ColorText(text(currency.localizationId), currency.guiColor);
}

std::vector<std::string> SpecialOfferClient::weaponNames() const {
  const RewardDataRaw* reward = first(RewardType::HeroWeapon);
  if (!reward) return {"", "", ""};
  const auto [heroId, weapon] = WeaponCatalogue::GetWeaponAndHeroFromReward(reward->param);
  const PlayerLegend* hero = m_LegendsManager->GetPlayerLegend(heroId);
  const WeaponConcreteTier* tier = m_LegendsManager->weapons().GetWeaponTierByName(weapon);
  return {text("ID_Weapon_" + weapon), tier ? text("ID_WeaponType_" + std::string(nameOf(tier->type.weaponType))) : "",
          hero ? hero->name() : ""};
}

std::string SpecialOfferClient::nameLocalized() const {
  const std::string& id = m_ConfigRow.LocalizationName;
  const PlayerLegend* hero = this->hero();
  if (m_ConfigRow.Variant.starts_with("currency")) return text(id, {currencyName()});
  if (m_Type == OfferType::HeroWeapon) return text(id, weaponNames());
  if (m_Offer.packId.starts_with("RankUp"))
    return text(id, {text(preset<DataPresets::RankPreset>(rankGroupOf(triggerNumber())).nameLocalization)});
  return text(id, {hero ? hero->name() : ""});
}

std::string SpecialOfferClient::descriptionLocalized() const {
  const std::string& id = m_ConfigRow.LocalizationDescription;
  const PlayerLegend* hero = this->hero();
  switch (m_Type) {
    case OfferType::HeroWeapon: return text(id, weaponNames());
    case OfferType::Batch: return text(id);
    case OfferType::StarterPack:
      return hero ? text(id, {coloured(*hero, text("ID_XHero", {hero->rarityName()})), hero->name()}) : text(id);
    case OfferType::HeroBundle:
      return text(hero && hero->isOwned() ? "ID_HeroBundleDescriptionHeroOwned" : id, {hero ? hero->name() : ""});
    case OfferType::CurrencyPack: return text(id, {currencyName()});
    case OfferType::Simple:
      if (const RewardDataRaw* crate = first(RewardType::Lootbox))
        return text(id, {Gui::CratesGui::GetName(crate->param, true, m_LegendsManager->localization())});
      return text(id);
    default: return text(id, {hero ? coloured(*hero, hero->name()) : ""});
  }
}

std::string SpecialOfferClient::miniDescription() const {
  if (m_Type == OfferType::CurrencyPack) return text("ID_BigBoxDescriptionCurrencyX", {currencyName()});
  if (m_Type == OfferType::HeroWeapon) return descriptionLocalized();  // the description says whose weapon it is
  const PlayerLegend* hero = this->hero();
  if (!hero) return "";
  if (m_Type == OfferType::NemesisPack) return text("ID_BigBoxDescriptionNemesisX", {hero->name()});
  if (m_Type != OfferType::HeroBundle) return "";
  return text(hero->isOwned() ? "ID_BigBoxDescriptionHeroBundleXHeroOwned" : "ID_BigBoxDescriptionHeroBundleX",
              {hero->name()});
}

engine::Color SpecialOfferClient::themeColor() const {
  if (m_Type == OfferType::CurrencyPack && !rewards().empty())
    return preset<DataPresets::CurrencyPreset>(rewards()[0].param).guiColor;
  engine::Color color;
  engine::Value value;
  value.text = "#" + m_ConfigRow.GuiColor;
  try {
    read(value, color);
  } catch (const std::exception&) {
    return {};
  }
  return color;
}
std::optional<OfferExtraGuiData> SpecialOfferClient::extraGuiData() const {
  if (isBlank(m_ConfigRow.ExtraGuiData.text)) return std::nullopt;
  OfferExtraGuiData data;
  readJsonText(m_ConfigRow.ExtraGuiData.text, data);
  return data;
}

}  // namespace QV::Meta

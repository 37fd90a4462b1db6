#pragma once
// What is sold, and what crates hold. Prices and rewards are JSON.

#include "framework/content/config/ConfigurationBase.h"

struct OfferPacksRow {
  COLUMN(std::string, OfferId);
  // What the pack is about: hero, heroWeapon, implicit-hero (the hero whose name ends the OfferId), or
  // currency["Gold","Bucks"] (one of the currencies in this list). Empty: the pack is the same for everybody.
  COLUMN(std::string, Variant);
  COLUMN(int32_t, Duration);  // hours
  COLUMN(JsonText, Triggers);
  COLUMN(int32_t, Delay);
  COLUMN(JsonText, Restrictions);
  COLUMN(std::vector<std::string>, Offers);  // rows of the sheet SingleOffer
  COLUMN(std::string, LocalizationName);
  COLUMN(std::string, LocalizationDescription);
  COLUMN(std::string, GuiColor);
  COLUMN(JsonText, ExtraGuiData);
};
struct OfferPacks : ConfigurationTable<OfferPacksRow> {};

struct SingleOfferRow {
  COLUMN(std::string, OfferId);
  COLUMN(int32_t, Value);
  COLUMN(Json, Cost);
  COLUMN(int32_t, SaleTriggered);
  COLUMN(int32_t, SaleValue);
  COLUMN(Json, SaleCost);  // the reduced price; {}: the price is never reduced
  COLUMN(bool, RemoveAds);
  COLUMN(JsonText, Rewards);
};
struct SingleOffer : ConfigurationTable<SingleOfferRow> {};

struct CrateShopRow {
  COLUMN(std::string, SlotName);
  COLUMN(std::string, Crate);
  COLUMN(JsonText, MainCost);
  COLUMN(int32_t, EveryMinutes);  // in seconds, in spite of the column's name
  COLUMN(int32_t, Limit);
  COLUMN(JsonText, OtherCost);  // price from the second purchase on; empty: always MainCost
  COLUMN(int32_t, MultipleCount);
  COLUMN(JsonText, MultipleCost);
};
struct CrateShop : ConfigurationTable<CrateShopRow> {};

struct CurrencyShopRow {
  COLUMN(std::string, SlotName);
  COLUMN(JsonText, Cost);
  COLUMN(JsonText, OtherCost);
  COLUMN(std::string, Currency);
  COLUMN(int32_t, Amount);
  COLUMN(int32_t, Delay);  // seconds
  COLUMN(int32_t, Limit);
  COLUMN(int32_t, VisualHandle);
  COLUMN(int32_t, Extra);
};
struct CurrencyShop : ConfigurationTable<CurrencyShopRow> {};

// Columns S1, S2, ... with cells such as 70,1: a chance and a number of things. The first empty cell ends the list.
struct CountChances {
  struct ChanceData {
    int32_t chance = 0, count = 0;
  };
  std::vector<ChanceData> all;
  bool ended = false;
  static bool fits(std::string_view header);
  void newLine() { *this = {}; }
  bool read(std::string_view header, std::string_view cell);
};
// Each crate has a sheet of its own, which bears the crate's name.
struct CrateConfigRow {
  COLUMN(std::string, RewardType);
  COLUMN(std::string, RewardCategory);
  COLUMN(int32_t, SplitUpTo);
  COLUMN(int32_t, MinLimit);
  COLUMN(int32_t, TotalChance);
  COLUMNS(CountChances, CountAndChance);
};
struct CrateConfig : ConfigurationTable<CrateConfigRow> {
  using ConfigurationTable::GetRow;
  const CrateConfigRow* GetRow(std::string_view rewardType, std::string_view rewardCategory) const;
  size_t keyColumns() const override { return 2; }
};

// One sheet for each capsule.
struct CapsuleConfigRow {
  COLUMN(std::string, RewardType);
  COLUMN(std::string, RewardId);
  COLUMN(int32_t, Chance);
};
struct CapsuleConfig : ConfigurationTable<CapsuleConfigRow> {
  size_t keyColumns() const override { return 2; }
};

struct FTUECratesRow {
  COLUMN(std::string, CrateName);
  COLUMN(Json, Content);
};
struct FTUECrates : ConfigurationTable<FTUECratesRow> {
  std::string_view neededRows() const override { return "crate-first"; }  // what every player's first crate holds
};

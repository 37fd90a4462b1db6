#pragma once
// Looks, such as skins, trails and icons. A bot first draws a Group by the weights for its difficulty
// (BotCustomizations), then a look of that Group by the weights in Chance. Menus show a Hidden look only to players who
// own it.

#include "framework/content/config/ConfigurationBase.h"
#include "lockstep/numbers/RandomSession.h"

struct SkinsRow {
  COLUMN(std::string, skin);  // "<hero>.<variant>"
  COLUMN(int32_t, rarity);
  COLUMN(int32_t, Group);
  COLUMN(int32_t, Chance);
  COLUMN(int32_t, Shards);  // what the skin costs, in shards
  COLUMN(bool, Hidden);
};
struct Skins : ConfigurationTable<SkinsRow> {};

struct TrailsRow {
  COLUMN(std::string, Id);
  COLUMN(int32_t, Rarity);
  COLUMN(bool, Owned);    // true: everybody has it; the first such row is the default
  COLUMN(int32_t, Code);  // the number that stands for it in a match
  COLUMN(int32_t, Group);
  COLUMN(int32_t, Chance);
  COLUMN(int32_t, Shards);
  COLUMN(bool, Hidden);
};
ENUM(TrailsIds, uint8_t, White_Circels, Blue_Snow, Green_Stars, Pure_Gold, SoToxik, ZigZag, Royalty, Super_Pink,
     Black_n_White, Gold_Stars, Smile, RGB, Pink_Power, Sculls_Black, Sculls_White, Dino, ComixTrail, Stars_Hero,
     Shurikens, Bats, Cards, Mustangs, Christmas)
struct Trails : IdTable<TrailsRow, TrailsIds> {};

// The pods in which heroes land.
struct DropPadsRow {
  COLUMN(std::string, Id);
  COLUMN(int32_t, Rarity);
  COLUMN(bool, Owned);
  COLUMN(int32_t, Code);
  COLUMN(int32_t, Group);
  COLUMN(int32_t, Chance);
  COLUMN(int32_t, Shards);
  COLUMN(bool, Hidden);
};
ENUM(DropPadsIds, uint8_t, Bin, DropPad_Blue, Present_Blue, Present_Purple, DropPad_Brown, Present_Brown, Present_Red,
     Cube_Rubic_White, Heart_Present, Egg_Gold, Scull_Red, DropPad_Purple, Present_Green, Champagne_NewYear, Flower_IWD,
     Burger, Treasure_Chest, Crate_GreenWood, Dino_Gray, Dino_Orange, Cryestal_Greem, Crystal_Blue, Cofin_White,
     Heart_Red, Snake_Head, TreeBall_RedWhite, DropPad_Red, Present_Pink, MorningStar, EasterEgg_Yellow,
     EasterEgg_Lines, EasterEgg_Flower, Pot, Pineapple, Scull_Black, Toilet_Gold, Ronin_Had, Sarcofagus, Dynamite,
     Cube_Rubic_Black, Cube_Rubic_Invert, Cube_Rubic_Yellow, Cofin_Brown, Cofin_Gray, Cofin_Yellow, Scull_White,
     Ball_Football_Black, Ball_Football_Blue, Ball_Football_Gold, Crate_RedWood, Crate_BrownWood, Crate_YellowWood,
     Crate_DarkWood, Crate_Army, Potion_Green, Potion_Blue, Potion_Pink, Toilet_Base, Toilet_Dolph)
struct DropPads : IdTable<DropPadsRow, DropPadsIds> {};

struct IconsRow {
  COLUMN(int32_t, IconID);  // 10061 is picture 61 with a special border
  COLUMN(int32_t, Rarity);
  COLUMN(int32_t, Group);
  COLUMN(int32_t, Chance);
  COLUMN(bool, Hidden);
};
struct Icons : ConfigurationTable<IconsRow> {};

struct TitlesRow {
  COLUMN(int32_t, TitleID);
  COLUMN(int32_t, Rarity);
  COLUMN(int32_t, Group);
  COLUMN(int32_t, Chance);
  COLUMN(bool, Hidden);
  COLUMN(JsonText, GuiData);  // JSON: {"color": "#ffcc00"}
};
struct Titles : ConfigurationTable<TitlesRow> {};

// Shards that a player gets instead of a look that he has already.
struct ScrappedCosmeticsRow {
  COLUMN(std::string, Type);  // HeroSkin, Trail or DropPod
  COLUMN(int32_t, common);
  COLUMN(int32_t, rare);
  COLUMN(int32_t, epic);
  COLUMN(int32_t, legendary);
};
struct ScrappedCosmetics : ConfigurationTable<ScrappedCosmeticsRow> {
  std::string_view neededRows() const override { return "HeroSkin, Trail, DropPod"; }
};

// One column for each region that players connect to.
struct RegionChances : std::array<int32_t, 14> {
  static constexpr std::string_view REGIONS[] = {"asia", "eu",  "ru", "us", "uae", "sa", "au",
                                                 "in",   "usw", "kr", "jp", "hk",  "za", "ussc"};
  static bool fits(std::string_view header) { return regionOf(header) >= 0; }
  static int32_t regionOf(std::string_view code);  // -1: unknown
  void newLine() {}
  bool read(std::string_view header, std::string_view cell) { return readCell(cell, at(size_t(regionOf(header)))); }
};
struct FlagsRow {
  COLUMN(int32_t, ID);
  COLUMNS(RegionChances, chances);
};
struct Flags : ConfigurationTable<FlagsRow> {
  int32_t GetRandomFlagForRegion(std::string_view region, RandomSession& random) const;  // 0: the region has no flag
};

#pragma once
// The heroes: who there is, and what their levels cost.

#include "framework/content/config/ConfigurationBase.h"

// In the order of their abilities (PlayerAbility).
ENUM(HeroName, uint8_t, BigBob, Akira, Dolph, Lily, Fitz, Sarah, Murphy, Goro, JackO, Tommy, Dutch, Smoke, Lockheart,
     Ares, Jenn, Maverick, Riko, Zoe, Leon, Breach, Apex)

struct HeroesRow {
  COLUMN(std::string, Id);
  COLUMN(bool, Used);
  COLUMN(int32_t, Unlocked);  // 1: from the start; 2: a new player chooses one of these
  COLUMN(int32_t, Rarity);
  COLUMN(std::string, StartWeapon);
  COLUMN(JsonText, PremiumWeapons);  // JSON: the price of each weapon
  COLUMN(std::vector<std::string>, OfferWeapons);
  COLUMN(int32_t, StartSkin);
  COLUMN(int32_t, SpecialSkin);
  COLUMN(int32_t, Icon);
  COLUMN(std::string, FtueBooster);
  COLUMN(std::string, Class);  // Brute, Assassin or Striker
  COLUMN(std::string, FtueSeconHero);
  COLUMN(bool, OFFER);
  COLUMN(int32_t, BotChance);
};
ENUM(HeroesIds, uint8_t, BigBob, Sarah, Dolph, Tommy, Dutch, Lily, Murphy, Smoke, Fitz, Goro, Lockheart, Akira, JackO,
     Ares, Jenn, Maverick, Riko, Zoe, Leon, Breach, Apex)
struct Heroes : IdTable<HeroesRow, HeroesIds> {};

// Cards to reach the level, by the hero's rarity.
struct HeroLevelsRow {
  COLUMN(int32_t, Level);
  COLUMN(int32_t, CardsCommon);
  COLUMN(int32_t, CardsRare);
  COLUMN(int32_t, CardsEpic);
  COLUMN(int32_t, CardsLegendary);
};
struct HeroLevels : ConfigurationTable<HeroLevelsRow> {};

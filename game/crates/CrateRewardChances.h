#pragma once
// What a crate can give, as players may read it before they open or buy one. It comes from the tables by which the
// server draws (playtests/journey/CrateOdds_test.cpp compares the two).

#include "framework/content/tables/ShopTables.h"
#include "game/gear/match/GearQualities.h"
#include "game/requests/Rewards.h"

namespace QV::Meta {

class LegendsManager;

struct CrateRewardChances {
  struct Details {
    std::string param;  // name of a currency, a rarity or a quality; empty: any
    int valueMin = 0, valueMax = 0;
    std::vector<CountChances::ChanceData> countAndChance;  // a chance in percent for each count; a count may be 0

    std::string chanceRangeText() const;  // the amount, from valueMin to valueMax: "20 - 60"
    int chance() const;                   // percent: how likely the crate holds any of it
    void GenerateSingleChance() { countAndChance = {{100, valueMax}}; }
  };
  Server::RewardType type{};
  std::vector<Details> typeParams;

  // Money first, then blueprints, hero cards, boosters and gear. Empty: there is no such crate.
  static std::vector<CrateRewardChances> of(const std::string& crateId, const LegendsManager& heroes,
                                            bool isBoostersUnlocked);
  static std::vector<Server::RewardDataRaw> looksIn(const std::string& capsuleId, const LegendsManager& heroes);
  // Percent for each rarity, from common to legendary; a capsule holds one look.
  static std::array<float, 4> ofCapsule(const std::string& capsuleId, const LegendsManager& heroes);
};

}  // namespace QV::Meta

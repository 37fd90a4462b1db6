/*
 * Turns the tables of crates and capsules into the odds and contents that a player can read. A
 * crate with fixed contents is resolved for this player's heroes and its amounts are added up; any
 * other crate is read row by row from its table of chances. Both ways collect their results in
 * Groups, which puts them into one order for display. Capsules have tables of their own, from
 * which come the list of looks and the percentages by rarity.
 */
#include "game/crates/CrateRewardChances.h"

#include "engine/core/Log.h"
#include "framework/content/config/Json.h"
#include "framework/content/tables/CosmeticTables.h"
#include "framework/texts/NumberFormatting.h"
#include "game/gear/match/GearRecords.h"
#include "game/heroes/HeroRewards.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/BoosterCatalogue.h"
#include "tools/json/json.h"

namespace QV::Meta {
using Corvane::Core::NumberFormatting;
using Server::RewardDataRaw, Server::RewardType;

std::string CrateRewardChances::Details::chanceRangeText() const {
  return NumberFormatting::Format(valueMin) +
         (valueMax != valueMin ? " - " + NumberFormatting::Format(valueMax) : std::string());
}
// A count of 0 is a draw that gives nothing: with 30 percent for 0 and 70 percent for 5, the
// result is 70.
int CrateRewardChances::Details::chance() const {
  int sum = 0;
  for (const auto& one : countAndChance) sum += one.count > 0 ? one.chance : 0;
  return sum;
}

namespace {
// Groups what a crate holds by its kind. Money has a group for each currency.
class Groups {
 public:
  void add(RewardType type, CrateRewardChances::Details details) {
    if (type == RewardType::Currency) return void(m_Money.push_back({type, {std::move(details)}}));
    m_Others[type].push_back(std::move(details));
  }
  // Adds a reward. If there already is one of the same kind and `param`, the amounts are added up, except for money.
  void addUp(RewardType type, const std::string& param, int low, int high) {
    // Adding 5 and then 10 to 20 of the same rarity gives one entry of 15 to 30.
    for (CrateRewardChances::Details& known : m_Others[type])
      if (type != RewardType::Currency && known.param == param) {
        known.valueMin += low;
        known.valueMax += high;
        return;
      }
    // The list of chances stays empty here; all(true) fills it once the sums are final.
    add(type, {param, low, high});
  }
  // The order of the list below is the order of display, and a type that isn't in it would be
  // dropped silently.
  std::vector<CrateRewardChances> all(bool isCertain) const {
    std::vector<CrateRewardChances> all = m_Money;
    for (RewardType type :
         {RewardType::Blueprint, RewardType::HeroCard, RewardType::BoosterCard, RewardType::WeaponAttachment})
      if (auto found = m_Others.find(type); found != m_Others.end() && !found->second.empty())
        all.push_back({type, found->second});
    for (auto& group : all)
      for (auto& details : group.typeParams)
        if (isCertain) details.GenerateSingleChance();
    return all;
  }

 private:
  std::vector<CrateRewardChances> m_Money;
  std::map<RewardType, std::vector<CrateRewardChances::Details>> m_Others;
};

std::string rarityName(int rarity) { return std::string(nameOf(Rarity(std::clamp(rarity, 0, 3)))); }
}  // namespace

static std::vector<CrateRewardChances> drawnCrate(const CrateConfig& table, bool isBoostersUnlocked) {
  Groups groups;
  for (const CrateConfigRow& row : table.rows) {
    const RewardType type = RewardDataRaw::RewardTypeFromString(row.RewardType);
    CrateRewardChances::Details details{.param = row.RewardCategory, .countAndChance = row.CountAndChance.all};
    for (const auto& one : details.countAndChance) {
      // Without this, a row that may give nothing would show a range that starts at 0. Counts of
      // 0, 20 and 60 give 20 to 60.
      if (one.count < 1) continue;
      // A valueMin of 0 means that no count was seen yet, which works because counts below 1 never
      // get here.
      details.valueMin = details.valueMin ? std::min(details.valueMin, one.count) : one.count;
      details.valueMax = std::max(details.valueMax, one.count);
    }
    const bool isKnown = type == RewardType::Currency || type == RewardType::HeroCard ||
                         type == RewardType::Blueprint || type == RewardType::WeaponAttachment ||
                         (type == RewardType::BoosterCard && isBoostersUnlocked);
    // Leaves out rows of other types, and boosters as long as the player hasn't unlocked them.
    if (isKnown) groups.add(type, std::move(details));
  }
  return groups.all(false);
}

// Rewards that are certain, as this player gets them. Cards with "" in place of a hero are those of the player's chosen
// hero; the gear "Scope#0" is a scope of the lowest quality.
static std::vector<CrateRewardChances> certainCrate(const std::string& content, const LegendsManager& heroes,
                                                    bool isBoostersUnlocked) {
  Groups groups;
  for (const nlohmann::json& one : nlohmann::json::parse(content)) {
    RewardDataRaw reward;
    readJsonText(one.dump(), reward);
    // A reward without a range has the same lower and upper amount.
    const int low = reward.isRange() ? reward.minAmount : reward.amount;
    const int high = reward.isRange() ? reward.maxAmount : reward.amount;
    std::string param = reward.param;
    switch (reward.type) {
      case RewardType::Currency: break;
      // Without a param, all blueprints of the crate add up to one entry.
      case RewardType::Blueprint: param.clear(); break;
      case RewardType::HeroCard: {
        const PlayerLegend* hero = param.empty() ? heroes.selected : heroes.GetPlayerLegend(param);
        // Leaves the switch and goes on with the next reward: a card without a known hero has no
        // rarity to show.
        if (!hero) continue;
        param = rarityName(int(hero->rarity()));
        break;
      }
      case RewardType::BoosterCard: {
        BoosterInReward card;
        if (param.starts_with('{')) readJsonText(param, card);
        const BoosterCatalogue catalogue(heroes.tables());
        const BoosterBase* booster = catalogue.find(card.id);
        if (!isBoostersUnlocked || !booster) continue;
        param = rarityName(booster->rarity);
        break;
      }
      case RewardType::WeaponAttachment: {
        AttachmentRaw piece;
        // The param is either a JSON record or a text with the quality behind '#': "Scope#2" gives
        // 2. Without '#', find returns npos, adding 1 wraps it to 0, and the text is read from its
        // start, so a plain name gives 0.
        if (param.starts_with('{')) readJsonText(param, piece);
        else piece.quality = std::atoi(param.c_str() + std::min(param.find('#') + 1, param.size()));
        param = GEAR_QUALITY_NAMES[std::clamp(piece.quality, 0, 10)];
        break;
      }
      default: continue;
    }
    groups.addUp(reward.type, param, low, high);
  }
  return groups.all(true);
}

std::vector<CrateRewardChances> CrateRewardChances::of(const std::string& crateId, const LegendsManager& heroes,
                                                       bool isBoostersUnlocked) {
  ConfigurationsModule& tables = heroes.tables();
  // Fixed contents go first, so they win over a table of chances with the same id.
  if (const FTUECratesRow* fixed = tables.need<FTUECrates>().GetRow(crateId))
    return certainCrate(fixed->Content.text, heroes, isBoostersUnlocked);
  if (const CrateConfig* table = tables.GetConfig<CrateConfig>(crateId)) return drawnCrate(*table, isBoostersUnlocked);
  engine::logError("#CratesManager# Crate [" + crateId + "] config file not found!");
  return {};
}

std::vector<Server::RewardDataRaw> CrateRewardChances::looksIn(const std::string& capsuleId,
                                                               const LegendsManager& heroes) {
  std::vector<Server::RewardDataRaw> looks;
  const auto* table = heroes.tables().GetConfig<CapsuleConfig>(capsuleId);
  if (!table) return looks;
  for (const CapsuleConfigRow& row : table->rows) {
    Server::RewardDataRaw look{.type = Server::RewardDataRaw::RewardTypeFromString(row.RewardType),
                               .param = row.RewardId};
    // A skin's row id joins hero and number: "Zoe.3" becomes param "Zoe" and amount 3. Other looks
    // keep their whole id as param.
    if (look.type == Server::RewardType::HeroSkin) {
      const size_t point = row.RewardId.rfind('.');
      look.param = row.RewardId.substr(0, point);
      look.amount = std::atoi(row.RewardId.c_str() + point + 1);
    }
    looks.push_back(std::move(look));
  }
  return looks;
}

std::array<float, 4> CrateRewardChances::ofCapsule(const std::string& capsuleId, const LegendsManager& heroes) {
  std::array<float, 4> chances{};
  ConfigurationsModule& tables = heroes.tables();
  const CapsuleConfig* table = tables.GetConfig<CapsuleConfig>(capsuleId);
  if (!table) return chances;
  float sum = 0;
  for (const CapsuleConfigRow& row : table->rows) {
    // A look without a row in its table counts as common, so its chance isn't lost from the total.
    int rarity = 0;
    if (row.RewardType == "HeroSkin") {
      if (const auto* skin = tables.need<Skins>().GetRow(row.RewardId)) rarity = skin->rarity;
    } else if (row.RewardType == "Trail") {
      if (const auto* trail = tables.need<Trails>().GetRow(row.RewardId)) rarity = trail->Rarity;
    } else if (const auto* pod = tables.need<DropPads>().GetRow(row.RewardId)) {
      rarity = pod->Rarity;
    }
    chances[size_t(std::clamp(rarity, 0, 3))] += float(row.Chance);
    sum += float(row.Chance);
  }
  // The chances in the table are weights that needn't add up to 100: 3 for common and 1 for rare
  // give 75 and 25 percent. The lower bound of 1 prevents a division by zero when the table has no
  // rows.
  for (float& chance : chances) chance *= 100 / std::max(sum, 1.f);
  return chances;
}

}  // namespace QV::Meta

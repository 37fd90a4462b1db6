/*
 * Loads a hero's upgrade path from JSON and applies its nodes to an entry in a match. Loading
 * tolerates errors: a node that can't be read is logged and left empty. The three fill functions
 * differ only in which nodes they take: those bought by a player, those up to a boss's level, or a
 * partly random choice for a bot. They all pass these to add(), which changes the entry and counts
 * passives and booster slots for the caller.
 */
#include "game/heroes/roster/HeroPath.h"

#include "framework/content/config/ContentLog.h"
#include "game/heroes/roster/HeroRecords.h"
#include "simulation/combat/heroes/AllHeroes.h"
#include "tools/json/json.h"

using nlohmann::json;

#define ITS_PERKS(NAME) memberNames(NAME##Perks{})
// Each hero's perk names are one text, separated by a comma and a space. From "Rage, Dash" the
// loop takes "Rage", drops six characters and goes on with "Dash". The order matters, as a perk's
// position here becomes its code.
std::vector<std::string_view> perkNames(PlayerAbility hero) {
  static constexpr std::string_view NAMES[] = {EACH_HERO(ITS_PERKS)};
  std::vector<std::string_view> names;
  for (std::string_view rest = NAMES[size_t(hero)]; !rest.empty();) {
    size_t comma = std::min(rest.find(','), rest.size());
    names.push_back(rest.substr(0, comma));
    rest.remove_prefix(std::min(comma + 2, rest.size()));
  }
  return names;
}

// Values of several nodes for the same gadget upgrade add up. The other kinds of node change
// nothing here; HeroPath::add() counts passives and booster slots.
void HeroUpgradeNode::AddToPlayerData(RuntimePlayer& player) const {
  if (auto* gadget = as<HeroUpgradeGadget>()) player.gadgetboosts[size_t(gadget->upgradeType)] += gadget->value;
  if (auto* perk = as<HeroUpgradePerkActive>()) player.perks.AddPerk(perk->perkCode);
}

namespace {
// An enumeration is written by name or by number.
template <class E> E readEnum(const json& from, const char* key) {
  // A missing key, an unknown name or a number outside the enumeration ends in an exception, which
  // HeroPath::fromJson() catches for that one node.
  const json& value = from.at(key);
  if (value.is_string()) {
    if (auto found = named<E>(value.get<std::string>())) return *found;
  } else if (value.is_number_integer() && value >= 0 && value < memberCount<E>()) return E(value.get<int>());
  throw std::runtime_error(std::string(key) + " " + value.dump() + " doesn't exist");
}

HeroUpgradeNode readNode(const json& from, PlayerAbility hero) {
  HeroUpgradeNode node;
  if (auto cost = from.find("cost"); cost != from.end()) readJson(*cost, node.cost);
  std::string type = from.at("$type");
  if (type == "gadget") node.kind = HeroUpgradeGadget{readEnum<GadgetUpgrades>(from, "upgradeType"), from.at("value")};
  else if (type == "passive") node.kind = HeroUpgradePerkPassive{};
  else if (type == "booster") node.kind = HeroUpgradeBoosterSlot{readEnum<BoosterStyleType>(from, "type")};
  else if (type == "weapon") node.kind = HeroUpgradeWeapon{};
  else if (type == "perk") {
    HeroUpgradePerkActive perk{from.at("perk")};
    auto names = perkNames(hero);
    auto found = std::find(names.begin(), names.end(), perk.perk);
    if (found == names.end()) throw std::runtime_error("the hero has no perk " + perk.perk);
    perk.perkCode = uint8_t(found - names.begin());
    // `variant` names a gadget, whose number is added to the perk's code. No other perk may come after this one in
    // perkNames(), or two perks could have the same code.
    if (std::string variant = from.value("variant", ""); !variant.empty())
      perk.perkCode += uint8_t(named<GadgetType>(variant).value_or(GadgetType::NOABILITY));
    node.kind = perk;
  } else throw std::runtime_error("there is no node of type " + type);
  return node;
}
}  // namespace

HeroPath HeroPath::fromJson(std::string_view text, PlayerAbility hero, const std::string& place) {
  HeroPath path;
  // With these arguments parse() doesn't throw on broken text but returns a value that isn't an
  // object, so the check below covers that case too and the path stays empty.
  json all = json::parse(text, nullptr, false);
  if (!all.is_object() || !all.contains("levels")) {
    contentlog::error(place + ": a path has levels");
    return path;
  }
  for (const json& level : all["levels"]) {
    // A level is added even if it has no rows, so that the index of each later level still matches
    // its number.
    auto& rows = path.levels.emplace_back();
    for (const json& row : level.value("rows", json::array())) {
      Row& nodes = rows.emplace_back();
      for (size_t i = 0; i < nodes.size(); i++) {
        static constexpr const char* KEYS[] = {"mainNode", "leftNode", "rightNode"};
        auto node = row.find(KEYS[i]);
        if (node == row.end() || node->is_null()) continue;
        // Each node has its own try, so one bad node stays empty and the rest of the path still
        // loads.
        try {
          nodes[i] = readNode(*node, hero);
        } catch (const std::exception& e) {
          // Both sizes already include the current entry, so the log counts levels and rows from
          // 1, while GetNode() counts rows from 0.
          contentlog::error(place + ", level " + std::to_string(path.levels.size()) + ", row " +
                            std::to_string(rows.size()) + ", " + KEYS[i] + ": " + e.what());
        }
      }
    }
  }
  return path;
}

// Null means either that the place is outside the path or that it has no node. Otherwise the
// pointer leads into this path and is valid only as long as the path is.
const HeroUpgradeNode* HeroPath::GetNode(int level, int row, int node) const {
  if (level < 1 || size_t(level) > levels.size() || row < 0 || size_t(row) >= levels[size_t(level) - 1].size() ||
      node < 0 || node > 2)
    return nullptr;
  const auto& found = levels[size_t(level) - 1][size_t(row)][size_t(node)];
  return found ? &*found : nullptr;
}

int HeroPath::GetTotalUpgrades() const {
  int count = 0;
  eachNode([&](int, int, int, const HeroUpgradeNode&) { count++; });
  return count;
}

// Counts the weapon nodes in main places up to and including the level. With such nodes at levels
// 2 and 5, level 4 gives tier 1 and level 5 gives tier 2.
int HeroPath::weaponTierAt(int level) const {
  int tier = 0;
  eachNode([&](int of, int, int index, const HeroUpgradeNode& node) {
    tier += of <= level && index == 0 && node.as<HeroUpgradeWeapon>();
  });
  return tier;
}

void HeroPath::add(const HeroUpgradeNode& node, RuntimePlayer& player, PathCounts& counts) {
  node.AddToPlayerData(player);
  counts.passives += node.as<HeroUpgradePerkPassive>() != nullptr;
  if (auto* slot = node.as<HeroUpgradeBoosterSlot>()) counts.boosterSlots[size_t(slot->type)]++;
}

// It walks the nodes of the path, not the player's purchases, so a purchase whose node no longer
// exists has no effect.
PathCounts HeroPath::FillRuntimeData(RuntimePlayer& player, const HeroPathDataRaw& unlocked) const {
  PathCounts counts;
  eachNode([&](int level, int row, int place, const HeroUpgradeNode& node) {
    if (unlocked.IsPurchased(level, row, place)) add(node, player, counts);
  });
  return counts;
}

// A boss gets main and side nodes alike. His heroLevel must be set before the call; as the index
// counts from 0, level 3 takes indexes 0 to 2.
PathCounts HeroPath::FillHeroBossRuntime(RuntimePlayer& boss) const {
  PathCounts counts;
  for (size_t level = 0; level < levels.size() && int(level) < boss.heroLevel; level++)
    for (const Row& row : levels[level])
      for (const auto& node : row)
        if (node) add(*node, boss, counts);
  return counts;
}

PathCounts HeroPath::FillBotRuntime(RuntimePlayer& bot, RandomSession& random) const {
  PathCounts counts;
  for (size_t level = 0; level < levels.size() && int(level) < bot.heroLevel; level++) {
    size_t rows = levels[level].size();
    // Levels below the bot's own are taken with all rows, its own level only in part. The upper
    // bound is exclusive: with 4 rows the bot gets the first 0 to 3 of them, as if it were still
    // working on that level.
    if (int(level) + 1 == bot.heroLevel) rows = size_t(random.nextInt(0, int(rows)));
    // A main node is always taken, a side node in one of two cases. The random number is drawn
    // only for side nodes that exist, so a change to the path also changes the draws that follow.
    for (size_t row = 0; row < rows; row++)
      for (size_t i = 0; i < 3; i++)
        if (const auto& node = levels[level][row][i]; node && (i == 0 || random.nextInt(0, 2) == 0))
          add(*node, bot, counts);
  }
  return counts;
}

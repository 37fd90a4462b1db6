/*
 * Joins the heroes' tables with one player's record and makes match entries from the result. The
 * constructor creates a PlayerLegend for each ability, holding both the settings and a copy of the
 * player's data, and then picks the available heroes and the selected one. Later calls therefore
 * need no record: entries for the player and for bots that take over his hero read the copy. Other
 * bots get random upgrades and a random weapon. Each entry gets its path first and its passive
 * boost after that, since the boost depends on the passive nodes counted on the way.
 */
#include "game/heroes/roster/LegendsManager.h"

#include <nlohmann/json.hpp>

#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/BotTables.h"

using HeroTable = ConfigurationTable<HeroRow>;

// The row may be missing; readValue then gets a null cell along with the table and the row's name,
// and `value` is what it leaves there.
static std::string valueOf(const HeroTable& table, std::string_view row) {
  std::string value;
  const HeroRow* found = table.GetRow(row);
  readValue(table, row, found ? &found->Value : nullptr, formatOf(&value), &value);
  return value;
}

// Reads a boss's equipment from his own table. A skin that can't be read is reported and doesn't
// stop the rest.
static HeroBossPreset readBossPreset(const HeroTable& table) {
  HeroBossPreset preset{valueOf(table, "Weapon")};
  if (!readCell(valueOf(table, "Skin"), preset.skinVariant))
    contentlog::error(table.sheetId + ", row Skin: not a whole number from 0 to 255");
  std::string boosters = valueOf(table, "Boosters");
  // Each round cuts off one piece up to the next comma, or all that is left when there is none.
  // Thus "A, B" gives "A" and then " B", whose space is removed below.
  for (std::string_view rest = boosters; !rest.empty();) {
    size_t comma = std::min(rest.find(','), rest.size());
    std::string_view id = rest.substr(0, comma);
    rest.remove_prefix(std::min(comma + 1, rest.size()));
    id.remove_prefix(std::min(id.find_first_not_of(' '), id.size()));
    // In a piece of blanks nothing is left at this point; npos + 1 is 0, so `id` stays empty and
    // isn't added.
    id = id.substr(0, id.find_last_not_of(' ') + 1);
    if (!id.empty()) preset.boosters.emplace_back(id);
  }
  return preset;
}

// More passives than the list has values take the last value: with two values, 5 passives use
// index 1. An empty list must be caught first, as size() - 1 would wrap around.
Fixed PlayerLegend::passiveBoost(int passives) const {
  return passiveBoosts.empty() ? Fixed() : passiveBoosts[std::min(size_t(passives), passiveBoosts.size() - 1)];
}

LegendsManager::LegendsManager(ConfigurationsModule& tables, const WeaponTypeManager& weapons,
                               const HeroesDataRaw& player)
    : m_Weapons(weapons) {
  const auto& rows = tables.Need<Heroes>("Heroes");
  for (int i = 0; i < memberCount<PlayerAbility>(); i++) {
    // Name and ability come from one index, which requires the same order in both enums.
    std::string name(nameOf(HeroName(i)));
    PlayerLegend& legend = legends.emplace_back();
    legend.ability = PlayerAbility(i);
    legend.definitionName = name;
    if (const HeroesRow* row = rows.GetRow(name)) legend.config = *row;
    // Copies the record, so the start weapon set below doesn't reach `player`, and later changes
    // to `player` aren't seen here. A hero without a record keeps the defaults.
    if (auto record = player.heroes.find(name); record != player.heroes.end()) legend.raw = record->second;
    // A hero always has something to shoot with.
    HeroWeaponDataRaw& arms = legend.raw.weapons;
    if (arms.selected.empty() || arms.owned.empty())
      arms = {legend.config.StartWeapon, {legend.config.StartWeapon}, {}};

    const auto& hero = tables.Need<HeroTable>("Hero" + name);
    const auto& boss = tables.Need<HeroTable>("Boss" + name);
    legend.heroPathDefinition =
        HeroPath::FromJson(valueOf(hero, "HeroPath"), legend.ability, hero.sheetId + ", HeroPath");
    legend.bossPathDefinition =
        HeroPath::FromJson(valueOf(boss, "HeroPath"), legend.ability, boss.sheetId + ", HeroPath");
    legend.passiveBoosts = TypeExtensions::FPArrayFromStringExact(valueOf(hero, "PassiveBoost"));
    legend.bossPreset = readBossPreset(boss);
  }
  // Pointers to the entries are taken only after the last one was added, since a growing list may
  // move them. For the same reason nothing may be added to `legends` later.
  for (const HeroesRow& row : rows.rows)
    if (const PlayerLegend* legend = GetPlayerLegend(row.Id); legend && row.Used) availableLegends.push_back(legend);
  // Looks among all heroes, whether available or not. It stays null only if the name is unknown
  // and no hero is available.
  selected = GetPlayerLegend(player.selected);
  if (!selected && !availableLegends.empty()) selected = availableLegends.front();
}

// Null for an unknown name, which callers must check.
const PlayerLegend* LegendsManager::GetPlayerLegend(std::string_view legendId) const {
  for (const PlayerLegend& legend : legends)
    if (legend.definitionName == legendId) return &legend;
  return nullptr;
}

RuntimePlayer LegendsManager::GetRuntimeData(const PlayerLegend& legend, std::string playerId, std::string playerName,
                                             uint8_t teamId, uint8_t inTeamIndex, ShootingVariant shooting) const {
  RuntimePlayer player;
  player.playerId = std::move(playerId);
  player.playerName = std::move(playerName);
  player.teamId = teamId;
  player.inteamIndex = inTeamIndex;
  player.shootingType = shooting;
  player.playerAbility = legend.ability;
  player.skinVariant = legend.selectedVariantIndex();
  player.heroLevel = legend.level();
  player.weaponIndex = m_Weapons.IndexOf(legend.raw.weapons.selected, legend.definitionName);
  // Unlocked nodes go straight into the entry; only their counts come back, and the passive boost
  // needs them.
  PathCounts unlocked = legend.heroPathDefinition.FillRuntimeData(player, legend.raw.heroPath);
  player.passiveAbilityBoost = legend.passiveBoost(unlocked.passives);
  return player;
}

PlayerAbility LegendsManager::GetRandomLegend(bool isOverlimit, RandomSession& random) const {
  std::vector<const PlayerLegend*> candidates;
  std::vector<int32_t> chances;
  for (const PlayerLegend* legend : availableLegends) {
    // Skipped before either list grows, which keeps the candidates and their weights at equal
    // indexes. If none is left, the result is the first ability and nothing is drawn.
    if (!isOverlimit && !legend->isBaseHero()) continue;
    candidates.push_back(legend);
    chances.push_back(legend->config.BotChance);
  }
  return candidates.empty() ? PlayerAbility{} : candidates[drawWeighted(chances, random)]->ability;
}

RuntimePlayer LegendsManager::CreatPlayerForBot(const BotForGame& bot, const BotDifficultyEngine& difficulty,
                                                bool isFtue, ShootingVariant shooting, bool playerHero,
                                                std::array<int, 3>& maxBoosterCounts, RandomSession& random) const {
  const PlayerLegend& legend = GetPlayerLegend(bot.ability);
  // Only a bot with random upgrades reports booster slots; otherwise the caller gets zeros,
  // whatever the array held before.
  maxBoosterCounts = {};
  RuntimePlayer player;
  player.playerName = bot.botName;
  player.playerAbility = bot.ability;
  player.skinVariant = bot.skinVariant;
  player.heroLevel = bot.heroLevel;
  player.ico = bot.ico;
  player.title = bot.title;
  player.dropPad = bot.dropPod;
  player.teamId = bot.botTeam;
  player.inteamIndex = bot.botInTeamIndex;
  player.shootingType = shooting;
  PathCounts path;
  if (playerHero) {
    // Takes the upgrades and the weapon from this manager's copy of the player's record, while
    // name, skin and level remain those of the bot.
    path = legend.heroPathDefinition.FillRuntimeData(player, legend.raw.heroPath);
    player.weaponIndex = m_Weapons.IndexOf(legend.raw.weapons.selected, legend.definitionName);
  } else {
    // Reads the heroLevel set above. Path and weapon share one random session, so their order is
    // part of what a seed produces.
    path = legend.heroPathDefinition.FillBotRuntime(player, random);
    maxBoosterCounts = path.boosterSlots;
    player.weaponIndex = GetWeaponForBot(legend, difficulty, isFtue, random);
  }
  player.passiveAbilityBoost = legend.passiveBoost(path.passives);
  return player;
}

uint16_t LegendsManager::GetWeaponForBot(const PlayerLegend& legend, const BotDifficultyEngine& bot, bool isFtue,
                                         RandomSession& random) const {
  std::vector<std::string> choice;
  // The drawn index chooses the group: 1 for premium weapons, 2 for offers, otherwise the start
  // weapon. A bot with isFtue always gets the start weapon.
  size_t kind = isFtue ? 0 : drawWeighted(bot.weaponChances, random);
  if (kind == 1) {
    // The reader sorts objects by key: every participant draws from the same order.
    auto premium = nlohmann::json::parse(legend.config.PremiumWeapons.text, nullptr, false);
    // Text that can't be parsed gives a discarded value instead of an exception and fails this
    // test, so `choice` stays empty.
    if (premium.is_object())
      for (const auto& [weapon, cost] : premium.items()) choice.push_back(weapon);
  }
  if (kind == 2) choice = legend.config.OfferWeapons;
  // Also covers a group without weapons, so the draw below has at least one entry.
  if (choice.empty()) choice = {legend.config.StartWeapon};
  return m_Weapons.IndexOf(choice[size_t(random.next(0, int(choice.size())))], "Heroes, row " + legend.definitionName);
}

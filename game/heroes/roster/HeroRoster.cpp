/*
 * Builds the list of heroes from the configuration tables and turns a hero into an entry for a
 * match. The constructor reads each hero's settings, upgrade paths and boss equipment once; the
 * other methods only read them. For a player, the entry follows from his record, which complete()
 * can first fill up with what it lacks. For a bot, the hero can be drawn by weight, and upgrades
 * and weapon come from a given record or from the random session. In both cases the path is
 * applied first, because the number of passive nodes it returns decides the passive boost.
 */
#include "game/heroes/roster/HeroRoster.h"

#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/BotTables.h"
#include "framework/content/tables/HeroStatTables.h"
#include "game/heroes/roster/HeroRecords.h"
#include "tools/json/json.h"

// Fetches one setting by the name of its row. A missing row is passed on to readValue as a null
// cell, so that case is handled there.
static std::string valueOf(const HeroTable& table, std::string_view row) {
  std::string value;
  const HeroRow* found = table.GetRow(row);
  readValue(table, row, found ? &found->Value : nullptr, formatOf(&value), &value);
  return value;
}

static HeroBossPreset readBossPreset(const HeroTable& table) {
  HeroBossPreset preset{valueOf(table, "Weapon")};
  // A bad skin is reported, but the preset is still completed with its boosters.
  if (!readCell(valueOf(table, "Skin"), preset.skinVariant))
    contentlog::error(table.sheetId + ", row Skin: not a whole number from 0 to 255");
  std::string boosters = valueOf(table, "Boosters");
  // Splits at commas and trims spaces: "A, ,B" gives A and B, as blank pieces are dropped. After
  // the last comma find() returns npos, which std::min cuts to the length. For a blank piece
  // find_last_not_of() gives npos as well, and adding 1 wraps it to 0, an empty piece.
  for (std::string_view rest = boosters; !rest.empty();) {
    size_t comma = std::min(rest.find(','), rest.size());
    std::string_view id = rest.substr(0, comma);
    rest.remove_prefix(std::min(comma + 1, rest.size()));
    id.remove_prefix(std::min(id.find_first_not_of(' '), id.size()));
    id = id.substr(0, id.find_last_not_of(' ') + 1);
    if (!id.empty()) preset.boosters.emplace_back(id);
  }
  return preset;
}

// The count is the index: with three values, 0 passives take the first, and 2 or more take the
// third. Without values the boost is Fixed().
Fixed HeroKind::passiveBoost(int passives) const {
  return passiveBoosts.empty() ? Fixed() : passiveBoosts[std::min(size_t(passives), passiveBoosts.size() - 1)];
}

HeroRoster::HeroRoster(ConfigurationsModule& tables, const WeaponCatalogue& weapons) : m_Weapons(&weapons) {
  const auto& rows = tables.need<Heroes>();
  for (size_t i = 0; i < kinds.size(); i++) {
    // The same index makes the name and the ability, so HeroName and PlayerAbility must list the
    // heroes in the same order. kind() relies on it, too.
    std::string name(nameOf(HeroName(i)));
    HeroKind& hero = kinds[i];
    hero.ability = PlayerAbility(i);
    hero.definitionName = name;
    if (const HeroesRow* row = rows.GetRow(name)) hero.config = *row;

    const auto& own = tables.need<HeroTable>("Hero" + name);
    const auto& boss = tables.need<HeroTable>("Boss" + name);
    hero.heroPathDefinition = HeroPath::fromJson(valueOf(own, "HeroPath"), hero.ability, own.sheetId + ", HeroPath");
    hero.bossPathDefinition = HeroPath::fromJson(valueOf(boss, "HeroPath"), hero.ability, boss.sheetId + ", HeroPath");
    hero.passiveBoosts = TypeExtensions::FPArrayFromStringExact(valueOf(own, "PassiveBoost"));
    hero.bossPreset = readBossPreset(boss);
  }
  // Needs the loop above to be done, since find() compares the names set there. Rows with an
  // unknown hero are skipped.
  for (const HeroesRow& row : rows.rows)
    if (const HeroKind* hero = find(row.Id); hero && row.Used) available.push_back(hero->ability);
}

// The pointer leads into `kinds`, so it must not outlive the roster.
const HeroKind* HeroRoster::find(std::string_view heroId) const {
  for (const HeroKind& hero : kinds)
    if (hero.definitionName == heroId) return &hero;
  return nullptr;
}

void HeroRoster::complete(HeroesDataRaw& player) const {
  for (const HeroKind& hero : kinds) {
    // operator[] adds a missing hero; what an existing entry holds besides weapons stays as it is.
    HeroWeaponDataRaw& arms = player.heroes[hero.definitionName].weapons;
    // If either the selected weapon or the owned ones are missing, the whole weapon record is
    // replaced, battle counts included.
    if (arms.selected.empty() || arms.owned.empty()) arms = {hero.config.StartWeapon, {hero.config.StartWeapon}, {}};
  }
  if (!find(player.selected)) player.selected = kind(available.empty() ? PlayerAbility{} : available[0]).definitionName;
}

RuntimePlayer HeroRoster::GetRuntimeData(const HeroKind& hero, const HeroDataRaw& raw, std::string playerId,
                                         std::string playerName, uint8_t teamId, uint8_t inTeamIndex,
                                         ShootingVariant shooting) const {
  RuntimePlayer player;
  player.playerId = std::move(playerId);
  player.playerName = std::move(playerName);
  player.teamId = teamId;
  player.inteamIndex = inTeamIndex;
  player.shootingType = shooting;
  player.playerAbility = hero.ability;
  player.skinVariant = raw.selectedVariantIndex();
  player.heroLevel = raw.level;
  player.weaponIndex = m_Weapons->indexOf(raw.weapons.selected, hero.definitionName);
  PathCounts unlocked = hero.heroPathDefinition.FillRuntimeData(player, raw.heroPath);
  player.passiveAbilityBoost = hero.passiveBoost(unlocked.passives);
  return player;
}

PlayerAbility HeroRoster::GetRandomLegend(bool isOverlimit, RandomSession& random) const {
  std::vector<PlayerAbility> candidates;
  std::vector<int32_t> chances;
  for (PlayerAbility ability : available) {
    // Both lists skip the same heroes, so that an index drawn from `chances` fits `candidates`.
    if (!isOverlimit && !kind(ability).isBaseHero()) continue;
    candidates.push_back(ability);
    chances.push_back(kind(ability).config.BotChance);
  }
  return candidates.empty() ? PlayerAbility{} : candidates[drawWeighted(chances, random)];
}

RuntimePlayer HeroRoster::CreatPlayerForBot(const BotForGame& bot, const BotDifficultyEngine& difficulty, bool isFtue,
                                            ShootingVariant shooting, const HeroDataRaw* playerHero,
                                            std::array<int, 3>& maxBoosterCounts, RandomSession& random) const {
  const HeroKind& hero = kind(bot.ability);
  // Cleared for both branches; a bot with a player's record leaves it at zero.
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
    path = hero.heroPathDefinition.FillRuntimeData(player, playerHero->heroPath);
    player.weaponIndex = m_Weapons->indexOf(playerHero->weapons.selected, hero.definitionName);
  } else {
    // The level must be in the entry by now, as FillBotRuntime goes by it. The path draws from
    // `random` before the weapon does; swapping them would change the bots that a seed gives.
    path = hero.heroPathDefinition.FillBotRuntime(player, random);
    maxBoosterCounts = path.boosterSlots;
    player.weaponIndex = GetWeaponForBot(hero, difficulty, isFtue, random);
  }
  player.passiveAbilityBoost = hero.passiveBoost(path.passives);
  return player;
}

uint16_t HeroRoster::GetWeaponForBot(const HeroKind& hero, const BotDifficultyEngine& bot, bool isFtue,
                                     RandomSession& random) const {
  std::vector<std::string> choice;
  // Kind 1 stands for premium weapons, 2 for offered ones, and the rest for the start weapon. With
  // isFtue nothing is drawn here.
  size_t kind = isFtue ? 0 : drawWeighted(bot.weaponChances, random);
  if (kind == 1) {
    // The JSON reader sorts objects by key, so every device draws from the same order.
    auto premium = nlohmann::json::parse(hero.config.PremiumWeapons.text, nullptr, false);
    // Exceptions are off in parse(), so malformed text gives a value that is no object, and the
    // start weapon is used.
    if (premium.is_object())
      for (const auto& [weapon, cost] : premium.items()) choice.push_back(weapon);
  }
  if (kind == 2) choice = hero.config.OfferWeapons;
  if (choice.empty()) choice = {hero.config.StartWeapon};
  return m_Weapons->indexOf(choice[size_t(random.nextInt(0, int(choice.size())))],
                            "Heroes, row " + hero.definitionName);
}

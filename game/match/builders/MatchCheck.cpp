#include "game/match/builders/MatchCheck.h"

#include <regex>
#include <set>

#include "framework/content/Constants.h"
#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/content/tables/NpcTables.h"
#include "framework/content/tables/ProgressTables.h"
#include "game/match/builders/MatchBuilder.h"
#include "game/match/builders/NpcsAssetCreator.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/maps/MapCompiler.h"
#include "simulation/match/MatchSimulation.h"
#include "tools/json/json.h"

static void checkBoosters(ConfigurationsModule& tables, const HeroRoster& heroes) {
  const auto& boosters = tables.need<Boosters>();
  const auto check = [&](const std::string& id, const std::string& place) {
    if (!boosters.GetRow(id)) contentlog::error(place + ": there is no booster " + id);
  };
  for (const HeroKind& hero : heroes.kinds) {
    check(hero.config.FtueBooster, "Heroes, row " + hero.definitionName + ", FtueBooster");
    for (const std::string& id : hero.bossPreset.boosters) check(id, "Boss" + hero.definitionName + ", row Boosters");
  }
  for (const BoostersRow& row : boosters.rows)
    for (const std::string& hero : row.Heroes)
      if (!heroes.find(hero)) contentlog::error("Boosters, row " + row.BoosterId + ": there is no hero " + hero);
}

// Checks all weapons that heroes may have: bots draw from them, and the shop offers them.
static void checkHeroesAndWeapons(ConfigurationsModule& tables, const std::string& definitions) {
  WeaponCatalogue weapons(tables, definitions);
  for (const WeaponsDefinitionRow& row : tables.need<WeaponsDefinition>().rows)
    if (!weapons.GetWeaponTierByName(row.WeaponName))
      contentlog::error("WeaponsDefinition, row " + row.WeaponName +
                        ": no type in Weapons.json has it among its looks");
  for (const HeroesRow& row : tables.need<Heroes>().rows) {
    std::string place = "Heroes, row " + row.Id;
    if (row.StartSkin != 0) contentlog::error(place + ", StartSkin: must be 0, or he is never found");
    weapons.indexOf(row.StartWeapon, place + ", StartWeapon");
    for (const std::string& weapon : row.OfferWeapons) weapons.indexOf(weapon, place + ", OfferWeapons");
    auto premium = nlohmann::json::parse(row.PremiumWeapons.text, nullptr, false);
    if (!premium.is_object()) contentlog::error(place + ", PremiumWeapons: isn't an object from weapon to price");
    else
      for (const auto& [weapon, price] : premium.items()) {
        weapons.indexOf(weapon, place + ", PremiumWeapons");
        if (!price.is_object())
          contentlog::error(place + ", PremiumWeapons: " + weapon + R"( needs a price, such as {"c": 0, "a": 400})");
      }
  }
  checkBoosters(tables, HeroRoster(tables, weapons));
}

static bool endsWithLastOne(const RuntimeConfig& match) {
  const auto* hunt = match.modeData.as<HeadHunterModeData>();
  switch (match.gameType) {
    case GameType::Deathmatch:
    case GameType::TeamDeathmatch:
    case GameType::Teambattle:
    case GameType::Tournament: return true;
    default: return hunt && !hunt->reviveAllowed;
  }
}

static bool hasCircle(const MapSettings& field) {
  const auto shrinks = [](const ReducingSettings& circle) { return circle.mapScaledownSteps > 0; };
  if (const auto* one = field.as<MapReducing>()) return shrinks(one->reducingData);
  const auto* rounds = field.as<MapReducingMultiround>();
  return rounds && !rounds->roundData.empty() &&
         std::ranges::all_of(rounds->roundData, shrinks, &RedicingDataWithLimit::reducing);
}

// Reports what would keep the mode's matches from ending, or end them too early.
static void checkEnd(const GameModeSetting& mode, const RuntimeConfig& match, const std::string& maps) {
  const std::string place = "GameModes, " + mode.modeName() + ", SpecificData: ";
  if (endsWithLastOne(match) && !hasCircle(match.mapSettings))
    contentlog::error(place + "the last one standing wins, who may never meet the others without " +
                      (match.gameType == GameType::Tournament ? "a circle in each of the rounds" : "a cricle"));
  const auto specific = nlohmann::json::parse(mode.config.SpecificData.text, nullptr, false);
  for (const auto& [key, most] : {std::pair("kills", 255), std::pair("deadDrop", 255), std::pair("duration", 65535)})
    if (specific.contains(key) && !(specific[key].is_number_unsigned() && specific[key] <= most))
      contentlog::error(place + key + " is " + specific[key].dump() + ", not a whole number from 0 to " +
                        std::to_string(most));
  if (match.gameType != GameType::Payload) return;
  for (const std::string& map : mode.config.Maps) {
    Assets assets;
    loadMap(assets, maps, map);
    const auto* field = assets.find<GameMapData>("Maps/" + map);
    if (field && field->payloadPath.paths[0].checkpoints.empty())
      contentlog::error("GameModes, " + mode.modeName() + ", Maps: " + map + " has no track for the payload");
  }
}

// A bot without a chance is passed over when the table is read: only the file shows it.
static void checkBotGroups(const std::string& file) {
  static const std::regex BOT(R"([1-9]\d*:.+)");
  std::string error;
  const Sheet sheet = readSheet(file, error).value_or(Sheet());
  constexpr size_t HEADER = 2;  // names and types of the columns
  for (size_t i = HEADER; i < sheet.size(); i++)
    for (size_t column = 1; column < sheet[i].size(); column++)
      if (const std::string& cell = sheet[i][column]; !cell.empty() && !std::regex_match(cell, BOT))
        contentlog::error("BotGroups, difficulty " + sheet[i][0] + ": '" + cell +
                          "' must be a chance and a bot, such as 40:Casual");
}

// Zombies ambush players in waves, which the mode chooses by their tags.
static void checkAmbush(ConfigurationsModule& tables, const GameModeSetting& mode) {
  const auto specific = nlohmann::json::parse(mode.config.SpecificData.text, nullptr, false);
  if (!specific.is_object() || !specific.contains("ambush")) return;
  const auto& waves = tables.need<AmbushZombies>().rows;
  for (const std::string& tag : specific["ambush"].value("tags", std::vector<std::string>()))
    if (std::ranges::find(waves, tag, &AmbushZombiesRow::Tags) == waves.end())
      contentlog::error("GameModes, " + mode.modeName() + ", SpecificData: AmbushZombies has no wave with the tag " +
                        tag);
}

// Reports what would drop nothing in the mode, as ItemSpawns lacks its row. A mode without an ItemChanceSuffix says on
// purpose that nothing drops.
static void checkDrops(ConfigurationsModule& tables, const GameModeSetting& mode, const NpcsAssetCreator& npcs) {
  std::set<std::string> sources;
  for (const auto& [source, drops] : SimGameConfig::DROPS) sources.insert(source);
  for (const auto* kinds : {&npcs.zombies, &npcs.mercenaries})
    for (const NpcKind& kind : *kinds) sources.insert(kind.ItemChancePrefix);
  const std::string& suffix = mode.config.ItemChanceSuffix;
  for (const std::string& source : sources)
    if (!suffix.empty() && !source.empty() && !tables.need<ItemSpawns>().GetRow(source + suffix))
      contentlog::error("ItemSpawns: there is no row " + source + suffix + ", which says what drops in " +
                        mode.modeName() + "; if nothing does, only its Nothing is above 0");
}

static void checkMatch(ConfigurationsModule& tables, MatchBuilder& builder, const GameModeSetting& mode, int hero,
                       const std::string& maps) {
  MatchOrder order{mode};
  order.matchmakingDifficulty = hero;  // so that the matches of a mode ask for all rows of BotGroups
  order.modifiersDifficulty = hero * 5;
  order.strength.heroLevel = 1 + hero / 2;
  order.heroBoss = HeroBossDef{PlayerAbility(hero)};
  Assets assets;
  RandomSession random(hero);
  const RuntimeConfig match = builder.Build(order, assets, random);
  if (hero == 0) {
    checkEnd(mode, match, maps);
    checkAmbush(tables, mode);
    checkDrops(tables, mode, *builder.cast().npcs);
  }
  const std::vector<uint8_t> config = RuntimeConfig::ToByteArray(match);
  const std::string refusal = config.empty()
                                  ? "the configuration of a match is too large"
                                  : MatchSimulation(assets).Start({.playerCount = mode.GetPlayersCount()}, config);
  if (!refusal.empty()) contentlog::error("GameModes, " + mode.modeName() + ": " + refusal);
}

// Checks the modes that other tables name, and that players can open each slot.
static void checkModeNames(ConfigurationsModule& tables, const std::vector<GameModeSetting>& modes) {
  const auto check = [&](const std::string& name, const std::string& place) {
    if (std::ranges::find(modes, name, &GameModeSetting::modeName) == modes.end())
      contentlog::error(place + ": there is no mode '" + name + "'");
  };
  for (const ModeSlotsRow& slot : tables.need<ModeSlots>().rows) {
    const std::string place = "ModeSlots, slot " + std::to_string(slot.SlotID);
    for (const std::string& name : slot.modes()) check(name, place);
    if (slot.UnlockGroup != "Default" && tables.need<TrophyRoad>().GetModeUnlockTrophies(slot.UnlockGroup) < 0)
      contentlog::error(place + ": no step of TrophyRoad unlocks " + slot.UnlockGroup);
  }
  for (const GameModesRow& row : tables.need<GameModes>().rows)
    if (!row.ParentMode.empty()) check(row.ParentMode, "GameModes, row " + row.Name + ", ParentMode");
  for (const char* first : {"FTUEBattlesPvE", "FTUEBattlesPvP"})
    for (const std::string& name : namesIn(stringConstant(tables, first)))
      if (!name.empty()) check(name, std::string("StringConstants, row ") + first);
}

// The server tells modes apart only by their name before the "#" and their RewardSheet. So modes that share both must
// also count the same places as wins.
static void checkPlaces(ConfigurationsModule& tables) {
  const auto nameOf = [](const GameModesRow& row) { return row.Name.substr(0, row.Name.find('#')); };
  const auto& rows = tables.need<GameModes>().rows;
  for (const GameModesRow& row : rows) {
    const auto first = std::ranges::find_if(rows, [&](const GameModesRow& other) {
      return nameOf(other) == nameOf(row) && other.RewardSheet == row.RewardSheet;
    });
    if (first->WinLosePlace != row.WinLosePlace)
      contentlog::error("GameModes, " + row.Name + ", WinLosePlace: must be that of " + first->Name +
                        ", or the mode needs a RewardSheet of its own: else its battles count as that one's");
  }
}

static void checkLevels(ConfigurationsModule& tables) {
  const auto& settings = tables.need<LevelSettings>().rows;
  for (const HeroLevelsRow& row : tables.need<HeroLevels>().rows)
    if (std::ranges::find(settings, row.Level, &LevelSettingsRow::Level) == settings.end())
      contentlog::error("HeroLevels, level " + std::to_string(row.Level) + ": LevelSettings has no row for it");
}

std::vector<std::string> checkMatches(const std::string& content) {
  std::vector<std::string> mistakes;
  contentlog::Listener listener([&](const std::string& mistake) {
    if (std::find(mistakes.begin(), mistakes.end(), mistake) == mistakes.end()) mistakes.push_back(mistake);
  });
  ConfigurationsModule tables(content + "/Configurations");
  MatchBuilder builder(tables, content + "/Definitions", {});
  const std::vector<std::string> maps = mapNames(content + "/maps");
  for (const GameModeSetting& mode : builder.modes()) {
    for (const std::string& map : mode.config.Maps)
      if (!std::ranges::count(maps, map))
        contentlog::error("GameModes, " + mode.modeName() + ": there is no map " + map);
    for (const std::string& effect : mode.allowedModifiers())
      if (!named<BattleEffect>(effect))
        contentlog::error("GameModes, " + mode.modeName() + ": there is no battle effect " + effect);
    // Checks the mode with each hero as the boss. The bots' heroes and kinds are random in each of these matches.
    for (int hero = 0; hero < memberCount<PlayerAbility>(); hero++) {
      try {
        checkMatch(tables, builder, mode, hero, content + "/maps");
      } catch (const std::exception& error) {
        contentlog::error("GameModes, " + mode.modeName() + ": its match can't be built: " + error.what());
      }
    }
  }
  checkModeNames(tables, builder.modes());
  checkPlaces(tables);
  checkLevels(tables);
  checkBotGroups(content + "/Configurations/BotGroups.json");
  checkHeroesAndWeapons(tables, content + "/Definitions");
  for (const WeaponUpgradesRow& row : tables.need<WeaponUpgrades>().rows)
    if (!std::ranges::count(WEAPON_UPGRADE_SHORT_NAMES, row.UpgradeType))
      contentlog::error("WeaponUpgrades: weapons have no " + row.UpgradeType);
  for (const BattleModifiersRow& row : tables.need<BattleModifiers>().rows)
    if (!named<BattleEffect>(row.ModifierId))
      contentlog::error("BattleModifiers: there is no battle effect " + row.ModifierId);
  // Only the match's views need this value: it is read here so that a mistake in it is reported, too.
  (void)tables.need<GameplayConstants>().value<std::vector<float>>("CriticalDamageRatio");
  return mistakes;
}

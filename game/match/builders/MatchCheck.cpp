#include "game/match/builders/MatchCheck.h"

#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/content/tables/ProgressTables.h"
#include "game/match/builders/MatchBuilder.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/maps/MapCompiler.h"
#include "simulation/match/MatchSimulation.h"
#include "tools/json/json.h"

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
      for (const auto& [weapon, price] : premium.items()) weapons.indexOf(weapon, place + ", PremiumWeapons");
  }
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

static void checkMatch(MatchBuilder& builder, const GameModeSetting& mode, int hero, const std::string& maps) {
  MatchOrder order{mode};
  order.matchmakingDifficulty = order.modifiersDifficulty = hero * 5;
  order.strength.heroLevel = 1 + hero / 2;
  order.heroBoss = HeroBossDef{PlayerAbility(hero)};
  Assets assets;
  RandomSession random(hero);
  const RuntimeConfig match = builder.Build(order, assets, random);
  if (hero == 0) checkEnd(mode, match, maps);
  const std::vector<uint8_t> config = RuntimeConfig::ToByteArray(match);
  const std::string refusal = config.empty()
                                  ? "the configuration of a match is too large"
                                  : MatchSimulation(assets).Start({.playerCount = mode.GetPlayersCount()}, config);
  if (!refusal.empty()) contentlog::error("GameModes, " + mode.modeName() + ": " + refusal);
}

static void checkSlots(ConfigurationsModule& tables, const std::vector<GameModeSetting>& modes) {
  for (const ModeSlotsRow& slot : tables.need<ModeSlots>().rows)
    for (const std::string& name : slot.modes())
      if (std::ranges::find(modes, name, &GameModeSetting::modeName) == modes.end())
        contentlog::error("ModeSlots, slot " + std::to_string(slot.SlotID) + ": there is no mode '" + name + "'");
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

// Nothing drops in a mode that no row of ItemSpawns fits. An empty suffix, which fits all, says so on purpose.
static void checkDrops(ConfigurationsModule& tables, const GameModeSetting& mode) {
  const std::string& suffix = mode.config.ItemChanceSuffix;
  const auto fits = [&](const ItemSpawnsRow& row) { return row.SpawnType.ends_with(suffix); };
  if (std::ranges::none_of(tables.need<ItemSpawns>().rows, fits))
    contentlog::error("GameModes, " + mode.modeName() + ", ItemChanceSuffix: ItemSpawns has no row that ends with " +
                      suffix);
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
    checkDrops(tables, mode);
    // Checks the mode with each hero as the boss. The bots' heroes and kinds are random in each of these matches.
    for (int hero = 0; hero < memberCount<PlayerAbility>(); hero++) {
      try {
        checkMatch(builder, mode, hero, content + "/maps");
      } catch (const std::exception& error) {
        contentlog::error("GameModes, " + mode.modeName() + ": its match can't be built: " + error.what());
      }
    }
  }
  checkSlots(tables, builder.modes());
  checkPlaces(tables);
  checkLevels(tables);
  checkHeroesAndWeapons(tables, content + "/Definitions");
  // Only the match's views need this value: it is read here so that a mistake in it is reported, too.
  (void)tables.need<GameplayConstants>().value<std::vector<float>>("CriticalDamageRatio");
  return mistakes;
}

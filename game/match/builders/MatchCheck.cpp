#include "game/match/builders/MatchCheck.h"

#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/ConstantTables.h"
#include "game/match/builders/MatchBuilder.h"
#include "simulation/maps/MapCompiler.h"
#include "tools/json/json.h"

// Bots draw from all that heroes may have, the shop offers them.
static void checkWeapons(ConfigurationsModule& tables, const std::string& definitions) {
  WeaponCatalogue weapons(tables, definitions);
  for (const WeaponsDefinitionRow& row : tables.need<WeaponsDefinition>().rows)
    if (!weapons.GetWeaponTierByName(row.WeaponName))
      contentlog::error("WeaponsDefinition, row " + row.WeaponName +
                        ": no type in Weapons.json has it among its looks");
  for (const HeroesRow& row : tables.need<Heroes>().rows) {
    std::string place = "Heroes, row " + row.Id;
    weapons.indexOf(row.StartWeapon, place + ", StartWeapon");
    for (const std::string& weapon : row.OfferWeapons) weapons.indexOf(weapon, place + ", OfferWeapons");
    auto premium = nlohmann::json::parse(row.PremiumWeapons.text, nullptr, false);
    if (!premium.is_object()) contentlog::error(place + ", PremiumWeapons: isn't an object from weapon to price");
    else
      for (const auto& [weapon, price] : premium.items()) weapons.indexOf(weapon, place + ", PremiumWeapons");
  }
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
    // Heroes and kinds of bots are drawn: some matches of each mode meet them all.
    for (int hero = 0; hero < memberCount<PlayerAbility>(); hero++) {
      MatchOrder order{mode};
      order.matchmakingDifficulty = order.modifiersDifficulty = hero * 5;
      order.strength.heroLevel = 1 + hero / 2;
      order.heroBoss = HeroBossDef{PlayerAbility(hero)};
      Assets assets;
      RandomSession random(hero);
      if (RuntimeConfig::ToByteArray(builder.Build(order, assets, random)).empty())
        contentlog::error("GameModes, " + mode.modeName() + ": the configuration of a match is too large");
    }
  }
  checkWeapons(tables, content + "/Definitions");
  (void)tables.need<GameplayConstants>().value<std::vector<float>>("CriticalDamageRatio");  // for those who watch
  return mistakes;
}

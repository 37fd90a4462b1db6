#include "game/match/builders/NpcsAssetCreator.h"

#include <fstream>

#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/content/tables/NpcTables.h"
#include "game/match/builders/GameModeSetting.h"
#include "tools/json/json.h"

using nlohmann::ordered_json;  // keeps the order of the text, on which the random choice of NPCs depends

static void fillCommon(NpcDefinition& npc, const BaseNpcRow& row, size_t skinIndex) {
  const auto& detect = row.DetectRadius;
  npc.skinIndex = uint8_t(skinIndex);
  npc.level = row.Level;
  npc.hp = row.HP;
  npc.kevlar = row.Kevlar;
  npc.plunderDropCoins = row.PlunderDropCoins;
  npc.detectValues = {detect[0], detect[1], detect[2], detect[3]};
  npc.servingDetectValues = {detect[0] * 10, detect[1] * 10, detect[2] * 8, detect[3]};
}

static TargetDistanceValues keepDistance(Two hundredths) { return {hundredths.first / 100, hundredths.second / 100}; }

static MerceneryGrenadier grenadier(const GrenadeMercenaryRow& row) {
  return {row.MoveSpeed,     row.ThrowDistance, row.ThrowTime.first, row.ThrowTime.second,
          row.ExplodeRadius, row.FuseTime,      row.Damage};
}
static MerceneryMortar mortar(const MortarMercenaryRow& row) {
  MerceneryMortar mortar;
  static_cast<MerceneryGrenadier&>(mortar) = {row.MoveSpeed,
                                              row.LaunchMinMaxDistance.second,
                                              row.LaunchTime.first,
                                              row.LaunchTime.second,
                                              row.ExplodeRadius,
                                              row.FlySpeed,
                                              row.Damage};
  mortar.minRange = row.LaunchMinMaxDistance.first;
  mortar.explodeDieDamage = row.ExplodeDieDamage;
  mortar.explodeDieRange = row.ExplodeDieRadius;
  mortar.randomAimRange = row.RandomAimRadiusMultiplier;
  return mortar;
}

// The cell has the form Explosion:[damage, radius, duration]. If the kind of damage or a value is missing, the zombie
// doesn't explode.
static ZombieDefinition::ExplosionData readExplosion(const ZombiesRow& row) {
  size_t colon = row.Explosive.find(':');
  if (row.Explosive.empty()) return {};
  auto type = named<DamageType>(std::string_view(row.Explosive).substr(0, colon));
  auto values = colon == std::string::npos
                    ? std::vector<std::string>()
                    : TypeExtensions::ArrayForFPValues(std::string_view(row.Explosive).substr(colon + 1));
  uint16_t damage = 0;
  if (!type || values.size() < 2 || !readCell(values[0], damage)) {
    contentlog::error("Zombies, row " + row.Id + ", Explosive: '" + row.Explosive +
                      "' is not a kind of damage and its values");
    return {};
  }
  return {*type, TypeExtensions::FPFromStringExact(values[1]), damage,
          values.size() > 2 ? TypeExtensions::FPFromStringExact(values[2]) : Fixed()};
}

static std::string lowerCase(std::string text) {
  for (char& c : text) c = char(std::tolower(uint8_t(c)));
  return text;
}

NpcsAssetCreator::NpcsAssetCreator(ConfigurationsModule& tables, const WeaponCatalogue& weapons,
                                   const std::string& definitions, const GameModeSetting& mode)
    : npcDefinitions(std::make_unique<NpcDefinitions>()) {
  npcDefinitions->Id = NpcDefinitions::ID;
  npcDefinitions->path = "npcConfigs";
  try {
    ordered_json file = ordered_json::parse(std::ifstream(definitions + "/Npcs.json"));
    for (const ordered_json& category : file.at("mercenaries")) {
      bool isMortar = category.value("specialCode", "") == "Mod_Mortar";
      for (const ordered_json& variant : category.at("variants"))
        addMercenary(tables, weapons, category.at("configName"), isMortar, variant.at("variant"),
                     variant.at("skinName"));
    }
    for (const ordered_json& zombie : file.at("zombies"))
      addZombie(tables, weapons, zombie.at("name"), zombie.at("skinname"));
  } catch (const std::exception& e) {
    contentlog::error(definitions + "/Npcs.json: " + e.what());
  }
  // In the tutorial, mercenaries never lose interest in an enemy.
  if (mode.isTutorial())
    for (MerceneryDefinition& mercenary : npcDefinitions->definitions)
      mercenary.detectValues.working.lostInterestRadiusSqr = fixed::LARGEST;
  auto isGrenadier = [](const MerceneryDefinition& m) { return m.as<MerceneryGrenadier>() != nullptr; };
  auto& all = npcDefinitions->definitions;
  if (auto first = std::find_if(all.begin(), all.end(), isGrenadier);
      npcDefinitions->ftueGrenadierIndex < 0 && first != all.end())
    npcDefinitions->ftueGrenadierIndex = int32_t(first - all.begin());

  readSpawnData(mode.config.SpawnData.text, "GameModes, row " + mode.modeName() + ", SpawnData");
  if (mode.isTutorial()) {  // the tutorial's script places NPCs itself
    for (size_t kind : {0, 1, 7}) needSkin(zombies.at(kind).skinName);
    for (int32_t kind : {npcDefinitions->ftueGrenadierIndex, npcDefinitions->ftueShotgunnerIndex})
      if (kind >= 0) needSkin(mercenaries.at(size_t(kind)).skinName);
  }

  using Ids = GameplayConstants::Ids;
  const auto& constants = tables.need<GameplayConstants>();
  auto radius = [&](Ids id) { return constants.value<Fixed>(id); };
  npcDefinitions->droneDetection = {radius(Ids::DroneDetectBase), radius(Ids::DroneDetectMax), 0, 0};
  npcDefinitions->spiderlingDetection = {radius(Ids::SpiderlingDetectBase), radius(Ids::SpiderlingDetectMax),
                                         radius(Ids::SpiderlingSeeBase), radius(Ids::SpiderlingSeeLimit)};
  // 8100 is the distance beyond which the boss loses interest in an enemy. No map is so large.
  npcDefinitions->heroBossDetection = {50, 75, 8100, 100};
  npcDefinitions->baseTargetLimits = {Fixed::ratio(1, 4), Fixed::ratio(3, 4)};
}

void NpcsAssetCreator::addMercenary(ConfigurationsModule& tables, const WeaponCatalogue& weapons,
                                    const std::string& sheet, bool isMortar, const std::string& variant,
                                    const std::string& skin) {
  MerceneryDefinition mercenary;
  const BaseNpcRow* row = nullptr;
  auto find = [&]<class Table>(const Table* table, auto&& fill) {
    auto* found = table ? table->GetRow(variant) : nullptr;
    if (!found) return;
    row = found;
    mercenary.targetDistances = keepDistance(found->KeepDistance);
    mercenary.kind = fill(*found);
  };
  find(tables.GetConfig<ShootingMercenary>(sheet), [&](const ShootingMercenaryRow& r) {
    return MerceneryShooter{weapons.indexOf(r.Weapon, sheet + ", row " + variant)};
  });
  find(tables.GetConfig<GrenadeMercenary>(sheet), grenadier);
  find(tables.GetConfig<MortarMercenary>(sheet), mortar);
  if (!row) return contentlog::error("Npcs.json: there is no row " + variant + " in a sheet " + sheet);

  auto index = int32_t(npcDefinitions->definitions.size());
  fillCommon(mercenary, *row, size_t(index));
  mercenary.specialCode = isMortar;
  if (variant == "BootCamp")
    (mercenary.as<MerceneryGrenadier>() ? npcDefinitions->ftueGrenadierIndex : npcDefinitions->ftueShotgunnerIndex) =
        index;
  npcDefinitions->definitions.push_back(std::move(mercenary));
  mercenaries.push_back({.name = sheet + "-" + variant,
                         .skinName = skin,
                         .ItemChancePrefix = row->ItemChancePrefix,
                         .level = row->Level});
}

void NpcsAssetCreator::addZombie(ConfigurationsModule& tables, const WeaponCatalogue& weapons, const std::string& name,
                                 const std::string& skin) {
  const ZombiesRow* row = tables.need<Zombies>().GetRow(name);
  if (!row) return contentlog::error("Npcs.json: there is no row " + name + " in the sheet Zombies");
  ZombieDefinition& zombie = npcDefinitions->zombies.emplace_back();
  fillCommon(zombie, *row, zombies.size());
  std::string id = lowerCase(row->Id);
  zombie.isBoss = id.find("boss") != id.npos;
  zombie.isFire = id.starts_with("fire");
  zombie.isToxic = id.starts_with("toxic");
  zombie.explosionData = readExplosion(*row);
  zombie.weaponIndex = weapons.indexOf(row->Weapon, "Zombies, row " + name);
  if (name == "Green-Boss") npcDefinitions->heroBossZombie = int32_t(zombies.size());
  zombies.push_back({name, skin, row->ItemChancePrefix, zombie.isBoss, row->Weapon});
}

void NpcsAssetCreator::needSkin(const std::string& skin) {
  if (std::find(neededSkins.begin(), neededSkins.end(), skin) == neededSkins.end()) neededSkins.push_back(skin);
}

uint8_t NpcsAssetCreator::GetAndRegisterZombieSkin(std::string_view zombieName) {
  for (size_t i = 0; i < zombies.size(); i++) {
    if (zombies[i].name != zombieName) continue;
    needSkin(zombies[i].skinName);
    return uint8_t(i);
  }
  return NO_SKIN;
}

int NpcsAssetCreator::GetBaseZombieIndex(int zombieIndex) const {
  const std::string& name = zombies.at(size_t(zombieIndex)).name;
  const auto base = std::ranges::find(zombies, name.substr(0, name.find("-Boss")), &NpcKind::name);
  return base == zombies.end() ? zombieIndex : int(base - zombies.begin());
}

// The cell has steps by time, or a list of such steps for each round:
//   [{"t": 0, "npc": ..., "zomb": {"max": 40, "poinChance": 0, "nearPlayer": "possible", "spawn": {"Green": 5}}}]
void NpcsAssetCreator::readSpawnData(std::string_view text, const std::string& place) {
  auto readGroup = [&](const ordered_json& step, const char* key, const std::vector<NpcKind>& kinds, bool& have) {
    SpawnGroup group;
    ordered_json from = step.value(key, ordered_json());
    if (!from.is_object() || from.at("max") <= 0) return group;
    for (const auto& [name, chance] : from.at("spawn").items()) {
      auto kind =
          std::find_if(kinds.begin(), kinds.end(), [&, &name = name](const NpcKind& k) { return k.name == name; });
      if (kind == kinds.end() || chance < 1) {
        contentlog::error(place + ": Missing skin data for " + name + ", skipping");
        continue;
      }
      group.AddVariant(uint8_t(kind - kinds.begin()), chance);
      needSkin(kind->skinName);
      if (kind->isBoss) needSkin("Zombie_BossHelm");
    }
    if (group.possibles.empty()) return group;
    std::string near = from.value("nearPlayer", "never");
    group.limit = from["max"];
    group.useSpawnpoint = from.value("poinChance", 0);
    group.spawnArounPlayer = near == "yes"        ? SpawnGroup::NotLimited
                             : near == "possible" ? SpawnGroup::TryAvoid
                                                  : SpawnGroup::Never;
    have = true;
    return group;
  };
  auto readSteps = [&](const ordered_json& steps) {
    NpcSpawnSimple simple;
    for (const ordered_json& step : steps)
      simple.push_back({step.at("t"), readGroup(step, "zomb", zombies, haveZombies),
                        readGroup(step, "npc", mercenaries, haveMercs),
                        readGroup(step, "mod-mortar", mercenaries, haveMortars),
                        readGroup(step, "mod-zBoss", zombies, haveZombieBosses),
                        readGroup(step, "mod-zToxic", zombies, haveToxicZombie),
                        readGroup(step, "mod-zFire", zombies, haveFireZombie)});
    return simple;
  };
  try {
    ordered_json data = ordered_json::parse(text);
    if (!data.empty() && data.at(0).is_array())
      for (const ordered_json& round : data) npcDefinitions->spawnerSettings.push_back(readSteps(round));
    else npcDefinitions->spawnerSettings.push_back(readSteps(data));
  } catch (const std::exception& e) {
    contentlog::error(place + ": " + e.what());
  }
}

/*
 * Fills a match's RuntimeConfig in two passes. The constructor takes values from a JSON file,
 * matches them to fields by name, and logs what doesn't fit. SetFromConfigs then writes the
 * tables' values over them, in steps that share runtimeConfig. The drops depend on gameType and
 * ingameEvents as they stand at that moment, so both must be set before the call. The rules need
 * the npcBoost that the NPC step has just written.
 */
#include "game/match/builders/SimGameConfig.h"

#include <cmath>
#include <fstream>

#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/content/tables/GearTables.h"
#include "framework/content/tables/HeroStatTables.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/builders/NpcsAssetCreator.h"
#include "simulation/model/CoinModes.h"
#include "tools/json/json.h"

using nlohmann::json;

// Reads a number, a yes or no, or a list of numbers: fields of other types can't be set by the file.
template <class T> static bool readNumber(const json& from, T& field) {
  // The order of the branches matters: bool is an integral type too, so it must be caught before
  // the integers. A value of the wrong kind returns false and leaves the field as it was. An
  // integer field refuses 5.0, because the parser keeps that as a floating-point number.
  if constexpr (std::is_same_v<T, Fixed>) return readCell(from.dump(), field);
  else if constexpr (std::is_same_v<T, bool>) return from.is_boolean() && (field = from.get<bool>(), true);
  else if constexpr (std::is_integral_v<T>) return from.is_number_integer() && (field = from.get<T>(), true);
  else if constexpr (requires { field.push_back(0u); }) return from.is_array() && (field = from.get<T>(), true);
  else return false;
}

// Problems are logged and not thrown on. A missing or broken file leaves the fields at their
// defaults; an exception halfway keeps what was read before it and skips the rest.
SimGameConfig::SimGameConfig(const std::string& definitions) : simulationConfig(std::make_unique<SimulationConfig>()) {
  simulationConfig->path = "simulation-config";
  const std::string path = definitions + "/SimGameConfig.json";
  try {
    json file = json::parse(std::ifstream(path));
    json& values = file.at("runtimeConfig");
    runtimeConfig.withFields([&](auto&... field) {
      // Names and fields are paired by position alone, so FIELD_NAMES must list the fields in the
      // order in which withFields passes them. The fold over the comma runs from left to right,
      // which keeps place in step.
      auto names = record::names<sizeof...(field)>(RuntimeConfig::FIELD_NAMES);
      size_t place = 0;
      auto take = [&](auto& f) {
        std::string name(names[place++]);
        // A field that the file doesn't mention keeps its default without a message. The name was
        // already counted by place++, so the next field still gets its own name.
        if (!values.contains(name)) return;
        if (!readNumber(values[name], f))
          contentlog::error(path + ": " + name + ": " + values[name].dump() + " doesn't fit");
        // Erased even if the value didn't fit, so that the loop below reports just the names that
        // belong to no field.
        values.erase(name);
      };
      (take(field), ...);
    });
    for (const auto& [name, value] : values.items()) contentlog::error(path + ": a match has no " + name);

    const json& world = file.at("simulationConfig");
    // The first value that doesn't fit ends the chain, and those after it keep their defaults. A
    // missing name throws in at() and is logged by the catch below.
    bool fits = readNumber(world.at("fallSpeedUp"), simulationConfig->fallSpeedUp) &&
                readNumber(world.at("barrelExplodeRadius"), simulationConfig->barrelExplodeRadius) &&
                readNumber(world.at("baseExplosionRadius"), simulationConfig->baseExplosionRadius) &&
                readNumber(world.at("bulletShieldHalfSize"), simulationConfig->bulletShieldHalfSize);
    if (!fits) contentlog::error(path + ": simulationConfig has numbers only");
  } catch (const std::exception& e) {
    contentlog::error(path + ": " + e.what());
  }
}

static bool isBlank(std::string_view text) { return text.find_first_not_of(" \t") == text.npos; }

// Writes each item's code into the list as often as its column says. With Scrap 3, Grenade 2 and
// Nothing 5, the list is three times 0, twice 4 and five times 15, so scrap has 3 of 10 entries. A
// blank prefix or suffix means no drops, without a look into the table.
ItemDropChances SimGameConfig::ParseSpawnConfig(const ItemSpawns& table, std::string_view prefix,
                                                std::string_view suffix) const {
  // The codes that stand in the lists. The ten gadgets take 4 to 13, which leaves 15 free for
  // nothing.
  constexpr uint8_t SCRAP = 0, FIRST_GADGET = 4, NOTHING = 15;
  static_assert(FIRST_GADGET + GADGET_TYPES <= NOTHING, "the last gadget would drop where nothing should");
  ItemDropChances drops;
  const ItemSpawnsRow* row =
      isBlank(prefix) || isBlank(suffix) ? nullptr : table.GetRow(std::string(prefix) + std::string(suffix));
  if (!row) return drops;
  auto add = [&](uint8_t item, int32_t chances) {
    // A negative chance counts as 0; cast to size_t as it is, it would ask for a gigantic list.
    drops.chances.insert(drops.chances.end(), size_t(std::max(chances, 0)), item);
  };
  // Without scrap the list gets shorter and the other items' shares grow: in the example above,
  // the grenade rises from 2 of 10 to 2 of 7.
  if (!isAboutCoins(runtimeConfig.gameType)) add(SCRAP, row->Scrap);
  // The position in this array becomes the item's code: Turret is at index 2, so it drops as 4 + 2
  // = 6. The assertion below compares the number of columns, not their order, so a new gadget must
  // be put in the right place by hand.
  const std::array gadgets{row->Grenade,     row->Spiderling, row->Turret,           row->ElectryTrap, row->Mine,
                           row->HealingPole, row->Shield,     row->InvisibilityPole, row->Medkit,      row->Kevlar};
  static_assert(gadgets.size() == GADGET_TYPES, "a gadget needs its column in ItemSpawns, in the order of GadgetType");
  for (size_t gadget = 0; gadget < gadgets.size(); gadget++) add(uint8_t(FIRST_GADGET + gadget), gadgets[gadget]);
  add(NOTHING, row->Nothing);
  return drops;
}

// The chance that a token of the scavenger hunt drops, cut to a byte.
static uint8_t scavengeChance(const ScavengeSpawnChances& table, std::string_view prefix, std::string_view suffix) {
  const auto* row =
      isBlank(prefix) || isBlank(suffix) ? nullptr : table.GetRow(std::string(prefix) + std::string(suffix));
  return row ? uint8_t(row->Chance) : uint8_t(0);
}

// Finds the first scavenger hunt among the match's events, or null if it has none. The pointer
// leads into match.ingameEvents and is good only while that list stays unchanged.
static ScavengeHuntEvent* scavengeEvent(RuntimeConfig& match) {
  for (IngameEvent& event : match.ingameEvents)
    if (auto* hunt = std::get_if<ScavengeHuntEvent>(&event.kind)) return hunt;
  return nullptr;
}

// Can be called once the mode's gameType and events are in runtimeConfig. In a first battle the
// seed is fixed and no number is drawn from random.
void SimGameConfig::SetFromConfigs(const GameModeSetting& mode, const NpcsAssetCreator& npcs,
                                   ConfigurationsModule& tables, const MatchStrength& strength, RandomSession& random) {
  // The first battle is the same for everybody.
  runtimeConfig.Seed = strength.isFirstBattle ? 150 : random.nextInt(100, 1000000);
  setDrops(mode, npcs, tables);
  setNpcs(tables, strength);
  setCars(mode, tables);
  setRules(mode, tables, strength);  // after setNpcs: the storm's damage grows with npcBoost
  setItems(mode, tables);
  setGadgets(tables);
}

void SimGameConfig::setDrops(const GameModeSetting& mode, const NpcsAssetCreator& npcs, ConfigurationsModule& tables) {
  RuntimeConfig& c = runtimeConfig;
  const std::string& suffix = mode.config.ItemChanceSuffix;
  const auto& spawns = tables.need<ItemSpawns>();
  const auto& tokenChances = tables.need<ScavengeSpawnChances>();
  ScavengeHuntEvent* hunt = scavengeEvent(c);
  // Kinds of NPCs with the same ItemChancePrefix share one list of drops.
  auto drops = [&](const std::vector<NpcKind>& kinds, std::vector<uint8_t> ScavengeHuntEvent::*tokens) {
    ItemDropGroup group;
    std::vector<std::string> prefixes;
    for (const NpcKind& kind : kinds) {
      // For a new prefix, found is the end, and its distance from the beginning is the index the
      // prefix gets when it is added below. The index must be taken before push_back, which can
      // invalidate found. Kinds with the prefixes A, B, A give skinToDrop 0, 1, 0 and two lists of
      // drops.
      auto found = std::find(prefixes.begin(), prefixes.end(), kind.ItemChancePrefix);
      group.skinToDrop.push_back(uint8_t(found - prefixes.begin()));
      if (found == prefixes.end()) prefixes.push_back(kind.ItemChancePrefix);
    }
    // The token chances are filled in the same order as dropChances, so one index from skinToDrop
    // serves both. Clearing them first keeps old entries from shifting that order.
    if (hunt) (hunt->*tokens).clear();
    for (const std::string& prefix : prefixes) {
      group.dropChances.push_back(ParseSpawnConfig(spawns, prefix, suffix));
      if (hunt) (hunt->*tokens).push_back(scavengeChance(tokenChances, prefix, suffix));
    }
    return group;
  };
  // The kinds are ordered by skin index, so skinToDrop can be looked up by an NPC's skin.
  c.zombieDrops = drops(npcs.zombies, &ScavengeHuntEvent::zombieChances);
  c.mercenaryDrops = drops(npcs.mercenaries, &ScavengeHuntEvent::merceneryChances);
  if (hunt) {
    hunt->bigCrateChance = scavengeChance(tokenChances, "BigCrate", suffix);
    hunt->smallCrateChance = scavengeChance(tokenChances, "SmallCrate", suffix);
    hunt->playerChance = scavengeChance(tokenChances, "Player", suffix);
  }
  // Goes through the member pointers in DROPS, so a further source of items needs an entry there
  // and no code here.
  for (const auto& [source, chances] : DROPS) c.*chances = ParseSpawnConfig(spawns, source, suffix);
}

// npcBoost counts in thousandths, so 1000 changes nothing. An NPCBonus of 5 and a GetNpcBoost of
// 120 make 1000 + 50 + 120 = 1170, which is 17% more.
void SimGameConfig::setNpcs(ConfigurationsModule& tables, const MatchStrength& strength) {
  const auto& levels = tables.need<LevelSettings>().rows;
  // Hero level 1 uses the first row. Lower levels use it too, and levels beyond the table use the
  // last row. An empty table must be caught first, because size() - 1 would wrap around.
  int32_t levelBonus =
      levels.empty() ? 0 : levels[std::min(size_t(std::max(strength.heroLevel - 1, 0)), levels.size() - 1)].NPCBonus;
  runtimeConfig.npcBoost = uint16_t(std::clamp(
      1000 + 10 * levelBonus + tables.need<waBase>().GetNpcBoost(strength.slotLevel, strength.slotQuality), 0, 65535));
}

void SimGameConfig::setCars(const GameModeSetting& mode, ConfigurationsModule& tables) {
  using V = VehicleConstants::Ids;
  RuntimeConfig& c = runtimeConfig;
  const auto& cars = tables.need<VehicleConstants>();
  cars.read(V::vehicleHp, c.vehicleBaseHP);
  cars.read(V::vehicleCollisionDamage, c.vehicleCollisionDamage);
  cars.read(V::vehicleExplodeDamage, c.vehicleExplodeDamage);
  cars.read(V::vehicleMaxSpeed, c.vehicleSpeed);
  cars.read(V::vehicleAcceleration, c.vehicleSpeedUp);
  cars.read(V::vehicleNitraMaxSpeed, c.vehicleNitroSpeed);
  cars.read(V::vehicleNitroDuration, c.vehicleNitroDuration);
  cars.read(V::vehicleNitroCooldown, c.vehicleNitroColldown);
  cars.read(V::vehicleDeathScraps, c.vehicleDeathScraps);
  cars.read(V::vehicleAutoDestroyTimer, c.vehicleAutodestructionTimer);
  cars.read(V::vehicleSelfDestroyedExplosiveRadius, c.vehicleSelfDestroyedExplosiveRadius);
  cars.read(V::vehicleDestroyedExplosiveRadius, c.vehicleDestroyedExplosiveRadius);
  // Has to stay after the reads, as it replaces the table's value.
  if (mode.isTutorial()) c.vehicleCollisionDamage = 10000;
}

void SimGameConfig::setRules(const GameModeSetting& mode, ConfigurationsModule& tables, const MatchStrength& strength) {
  using G = GameplayConstants::Ids;
  RuntimeConfig& c = runtimeConfig;
  const auto& rules = tables.need<GameplayConstants>();
  rules.read(G::PrefireFract, c.prefireMultiplier);
  rules.read(G::DashFastSpeed, c.dashSpeed);
  rules.read(G::DashFastDuration, c.dashMainDuration);
  rules.read(G::DashSlowDuration, c.dashSlowDownDuration);
  rules.read(G::DashSlowDownPart, c.dashSlowDown);
  rules.read(G::DashCooldown, c.dashCooldown);
  rules.read(G::HookCooldown, c.hookCooldown);
  rules.read(G::JumppadsUsage, c.jumppadUsages);
  tables.need<HeroMurphy>().read(HeroMurphy::Ids::SphereRadius, c.abilityShieldSphereRadius);

  // Read from the table as a byte, then widened to the field's int.
  c.autoHealAfter = int(rules.value<uint8_t>(G::AutohealStartDuration));
  rules.read(G::AutohealBase, c.playerAutohealLimit);
  rules.read(G::AutohealPercent, c.autohealPercent);
  // The two numbers of this cell aren't a range: min is how many times, max is how much per time.
  // Fractions are cut, so 5.8 becomes 5.
  const auto ticks = rules.value<Minmax>(G::AutohealTicks);
  c.autohealTimes = ticks.min.floor();
  c.autohealPer = ticks.max.floor();
  rules.read(G::PlayerReviveHpPercent, c.playerRevivedHpPercent);
  auto reductions = rules.value<std::vector<uint8_t>>(G::MaxDamageReductionFTUE);
  size_t step = size_t(mode.GetDamageReductionIndex(strength.playedBattles));
  // A step beyond the end of the list means no reduction: with three entries, steps 0 to 2 use
  // them and step 3 gives 0. A negative index becomes a huge size_t and ends up at 0 as well.
  c.maxDamageReduction = step < reductions.size() ? reductions[step] : uint8_t(0);

  rules.read(G::ForceVisibleAfterShoot, c.invisibleDenyAfterShootTime);
  rules.read(G::InvisibilityRangeMult, c.invisibleRangeMult);
  rules.read(G::StormDamage, c.stormDamage);
  // Scales the damage just read: 40 with an npcBoost of 1170 becomes 46, as the division cuts the
  // fraction. The product needs 64 bits, since 65535 * 65535 doesn't fit into an int32_t.
  for (uint16_t& damage : c.stormDamage)
    damage = uint16_t(std::min(int64_t(damage) * c.npcBoost / 1000, int64_t(65535)));

  c.ignoreHeroFriendlyHero = rules.isOn(G::CollisionIgnoreHeroFriendlyHero);
  c.ignoreHeroFriendlyOther = rules.isOn(G::CollisionIgnoreHeroFriendlyOther);
  c.ignoreHeroEnemyHero = rules.isOn(G::CollisionIgnoreHeroEnemyHero);
  c.ignoreHeroEnemyOther = rules.isOn(G::CollisionIgnoreHeroEnemyOther);
  c.ignoreHeroNPC = rules.isOn(G::CollisionIgnoreHeroNPC);
  c.ignoreHeroEnv = rules.isOn(G::CollisionIgnoreHeroEnv);
  c.ignoreNpcNpc = rules.isOn(G::CollisionIgnoreNpcNpc);
  c.ignoreNpcEnv = rules.isOn(G::CollisionIgnoreNpcEnv);
}

void SimGameConfig::setItems(const GameModeSetting& mode, ConfigurationsModule& tables) {
  using G = GameplayConstants::Ids;
  RuntimeConfig& c = runtimeConfig;
  const auto& rules = tables.need<GameplayConstants>();
  rules.read(G::CrateSpawnDuration, c.cratePrepareTimer);
  rules.read(G::CrateHp, c.crateHp);
  rules.read(G::BarrelHp, c.barrelHp);
  rules.read(G::BarrelDamage, c.barrelDamage);
  rules.read(G::SpawnExplosion, c.spawnExplosionDamage);

  rules.read(G::MedkitAdd, c.medkitAddHp);
  rules.read(G::KevlarAdd, c.kevlarAddKevlar);
  rules.read(G::TakeItemBaseTime, c.takeItemBaseTime);
  rules.read(G::TakeInstantModifier, c.takeItemInstant);
  rules.read(G::TakeSameGadget, c.takeSameGadget);
  rules.read(G::TakeDisassemble, c.takeDisassemble);
  rules.read(G::CoinTakeRadiusMult, c.coinTakeRadiusMult);
  // The tutorial has a fixed price and doesn't look at the table.
  c.craftingScraps = mode.isTutorial() ? uint8_t(6) : rules.value<uint8_t>(G::ScrapsToCraft);

  rules.read(G::GearSkillSpawnCooldown, c.overspawnItemEvery);
  rules.read(G::GearSkillQualityCooldown, c.betterItemEvery);
  rules.read(G::GearQualityChance, c.betterItemChances);
  // Turns separate chances into running sums: 50, 30, 20 become 50, 80, 100. The loop must go
  // forwards, because each step adds the sum that the step before has stored. Sums stop at 255,
  // the most a byte holds.
  for (size_t i = 1; i < c.betterItemChances.size(); i++)
    c.betterItemChances[i] = uint8_t(std::min(c.betterItemChances[i] + c.betterItemChances[i - 1], 255));

  // The row's name depends on the mode: "itemCommonLive" with the suffix "Raid" is
  // itemCommonLiveRaid. A mode without such a row gets -1.
  auto liveTime = [&](const char* kind) {
    const std::string row = kind + mode.config.ItemChanceSuffix;
    return rules.GetRow(row) ? rules.value<int32_t>(row) : -1;
  };
  c.commonItemLiveTime = liveTime("itemCommonLive");
  c.gadgetBaseLiveTime = liveTime("gadgetBaseLive");
  c.gadgetSpecialLiveTime = liveTime("gadgetSpecialLive");
}

void SimGameConfig::setGadgets(ConfigurationsModule& tables) {
  using G = GameplayConstants::Ids;
  RuntimeConfig& c = runtimeConfig;
  const auto& rules = tables.need<GameplayConstants>();
  rules.read(G::SpiderlingSpeed, c.spiderlingCommonSpeed);
  rules.read(G::SpiderlingDamage, c.spiderlingCommonDamage);
  rules.read(G::SpiderlingLiveTime, c.spiderlingCommonLive);
  rules.read(G::SpiderlingStartDelay, c.spiderlingCommonStartTime);
  rules.read(G::SpiderlingHP, c.spiderlingMaxHp);
  rules.read(G::SpiderlingExplodeNear, c.spiderlingExplodeRange);
  rules.read(G::SpiderlingExplosionRadius, c.spiderlingExplodeRadius);
  rules.read(G::TurretDamage, c.turretDamage);
  rules.read(G::TurretLiveTime, c.turretCommonLive);
  rules.read(G::TurretHP, c.turretMaxHp);
  rules.read(G::TurretShootRange, c.turretRange);
  rules.read(G::TurretTimeToShoot, c.turretTimeToShoot);
  rules.read(G::GrenadeExplodeTime, c.grenadeExplodeAfter);
  rules.read(G::GrenadeAimDistance, c.grenadeAimRadius);
  rules.read(G::GrenadeExplodeRadius, c.grenadeCommonExplode);
  rules.read(G::GrenadeDamage, c.grenadeCommonDamage);
  rules.read(G::MineDamage, c.mineDamage);
  rules.read(G::MineExplosionRadius, c.mineExplosionRadius);
  rules.read(G::MineStartDelay, c.mineStartTime);
  rules.read(G::ElectryTrapDamage, c.electryTrapDamage);
  rules.read(G::ElectryTrapStartDelay, c.electryTrapStartTime);
  const auto heal = rules.value<Minmax>(G::HealingPoleHeal);
  // The amount of health is cut to a whole number, while the time between two amounts keeps its
  // fraction.
  c.healingPoleHpUp = uint16_t(heal.min.floor());
  c.healingPoleHealEvery = heal.max;
  rules.read(G::HealingPoleDuration, c.healingPoleMaxDuration);
  rules.read(G::HealingPoleRadius, c.healingPoleRadius);
  rules.read(G::StationsHP, c.stationsHp);
  // Again two separate values in one cell, not a range: the base duration and what is added to it.
  const auto hidden = rules.value<Minmax>(G::InvisibilityPoleDuration);
  c.invisibilityPoleBaseDuration = hidden.min;
  c.invisibilityPoleAddDuration = hidden.max;
  rules.read(G::InvisibilityPoleRadius, c.invisibilityPoleRadius);
}

// Reads the tables directly and not runtimeConfig, so it doesn't depend on SetFromConfigs having
// run. Upgrades without a case of their own give 0.
uint16_t SimGameConfig::GetBaseValueForgadgetUpgrade(ConfigurationsModule& tables, GadgetUpgrades upgrade) const {
  using G = GameplayConstants::Ids;
  const auto& rules = tables.need<GameplayConstants>();
  switch (upgrade) {
    case GadgetUpgrades::medkitBoost: return rules.value<uint16_t>(G::MedkitAdd);
    case GadgetUpgrades::kevlarBoost: return rules.value<uint16_t>(G::KevlarAdd);
    case GadgetUpgrades::turretHpBoost: return rules.value<uint16_t>(G::TurretHP);
    case GadgetUpgrades::turretDamageBoost: return rules.value<uint16_t>(G::TurretDamage);
    case GadgetUpgrades::trapsDamageBoost: return rules.value<uint16_t>(G::ElectryTrapDamage);
    case GadgetUpgrades::mineDamageBoost: return rules.value<uint16_t>(G::MineDamage);
    case GadgetUpgrades::grenadeDamageBoost: return rules.value<uint16_t>(G::GrenadeDamage);
    case GadgetUpgrades::spiderlingHpBoost: return rules.value<uint16_t>(G::SpiderlingHP);
    case GadgetUpgrades::spiderlingDamageBoost: return rules.value<uint16_t>(G::SpiderlingDamage);
    case GadgetUpgrades::stationsHpBoost: return rules.value<uint16_t>(G::StationsHP);
    case GadgetUpgrades::healingStationHealBoost: {
      // min is an amount of health, max the seconds between two amounts.
      Minmax heal = rules.value<Minmax>(G::HealingPoleHeal);
      // Health per second: 50 every 2 seconds gives 25. Dividing the raw values cancels the scale
      // of Fixed. By default nearbyint rounds halves to the even number, so 25 every 2 seconds
      // gives 12. An interval of 0 gives 0 instead of a division by zero.
      return heal.max.raw == 0 ? uint16_t(0) : uint16_t(std::nearbyint(double(heal.min.raw) / double(heal.max.raw)));
    }
    default: return 0;
  }
}

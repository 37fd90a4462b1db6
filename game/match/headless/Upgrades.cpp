/*
 * Collects named upgrades from the configuration tables and measures one by letting bots play
 * matches with and without it. The constructor fills `all`; each entry carries a function that
 * writes the upgrade into a RuntimePlayer. For each seed, worthOf() lets pairsOf() draw the
 * heroes, then has play() run one match without the upgrade and one with it on either side. All
 * three share seed and heroes, so they differ only by what `give` wrote.
 */
#include "game/match/headless/Upgrades.h"

#include <cmath>

#include "framework/content/tables/GearTables.h"
#include "game/match/builders/MatchBuilder.h"
#include "game/match/headless/HeadlessMatch.h"
#include "simulation/model/RuntimeConfig.h"

// ---- All upgrades

void Upgrades::addBoosters(ConfigurationsModule& tables, const HeroRoster& roster) {
  for (const BoosterBase& booster : BoosterCatalogue(tables).allBoosters) {
    Upgrade upgrade{booster.fullId, {}, [type = booster.boosterType, variant = booster.variant](RuntimePlayer& player) {
                      player.boosters.AddBooster(type, variant, BoosterCatalogue::BOOSTER_TIER_MAX);
                    }};
    for (const std::string& hero : booster.heroes) upgrade.heroes.push_back(roster.find(hero)->ability);
    all.push_back(std::move(upgrade));
  }
}

void Upgrades::addGear(ConfigurationsModule& tables, const HeroRoster& roster) {
  constexpr uint8_t ANY_LEVEL = 255;  // as far as the hero's level allows
  uint16_t id = 0;
  // Ids are counted from 1 in the order of the rows, and each function keeps its own copy. Passing
  // over a row without counting it would shift the ids of all rows after it.
  for (const waDefinitionRow& row : tables.need<waDefinition>().rows)
    all.push_back({row.Key, roster.available, [id = ++id, slot = size_t(row.Slot)](RuntimePlayer& player) {
                     player.attachments.attachments.at(slot) = {ANY_LEVEL, id, uint8_t(GEAR_QUALITIES - 1)};
                   }});
}

// An empty name means that the node is no upgrade by itself; addPath() leaves it out.
static std::string nameOfNode(const HeroUpgradeNode& node) {
  if (auto* perk = node.as<HeroUpgradePerkActive>()) return perk->perk;
  if (auto* gadget = node.as<HeroUpgradeGadget>()) return std::string(nameOf(gadget->upgradeType));
  return node.as<HeroUpgradePerkPassive>() ? "passive" : "";
}

// All nodes of a hero's path that have the same name are one upgrade.
void Upgrades::addPath(const HeroKind& hero) {
  std::map<std::string, std::vector<HeroUpgradeNode>> byName;
  hero.heroPathDefinition.eachNode([&](int, int, int, const HeroUpgradeNode& node) {
    if (const std::string name = nameOfNode(node); !name.empty()) byName[name].push_back(node);
  });
  for (auto& [name, nodes] : byName)
    all.push_back({hero.definitionName + "." + name,
                   {hero.ability},
                   [nodes = std::move(nodes), boosts = hero.passiveBoosts](RuntimePlayer& player) {
                     // The boost depends on how many passive nodes were given, not on which. The
                     // count is the index into `boosts`, capped at the last one: 4 passive nodes
                     // with 3 boosts take boosts[2]. Without passive nodes the player keeps the
                     // boost he has.
                     size_t passives = 0;
                     for (const HeroUpgradeNode& node : nodes) {
                       node.AddToPlayerData(player);
                       passives += node.as<HeroUpgradePerkPassive>() != nullptr;
                     }
                     if (passives) player.passiveAbilityBoost = boosts.at(std::min(passives, boosts.size() - 1));
                   }});
}

Upgrades::Upgrades(const std::string& content) : m_Content(content) {
  ConfigurationsModule tables(content + "/Configurations");
  const WeaponCatalogue weapons(tables, content + "/Definitions");
  const HeroRoster roster(tables, weapons);
  addBoosters(tables, roster);
  addGear(tables, roster);
  for (PlayerAbility hero : roster.available) addPath(roster.kind(hero));
  // play() resets each bot to this value, so it is needed for all kinds, not only for the
  // available heroes whose paths are listed.
  for (const HeroKind& hero : roster.kinds) m_Passives[size_t(hero.ability)] = hero.passiveBoost(0);
}

// ---- What an upgrade is worth

static constexpr int TEAM = 3;

// Draws the TEAM heroes of a side and lists each of them twice, as the other side has the same ones. The first
// `wearers` of them come from `heroes`, who can have the upgrade. If `heroes` has fewer than TEAM members, the same
// hero may be drawn again.
static std::vector<PlayerAbility> pairsOf(const std::vector<PlayerAbility>& heroes, int wearers, int seed) {
  RandomSession random(seed);
  std::vector<PlayerAbility> pairs;
  for (int place = 0; place < TEAM; place++) {
    // With fewer than TEAM heroes to choose from, wearers may repeat; otherwise the loop below
    // would search forever for a third hero among two.
    const bool isWearer = place < wearers, isAlone = isWearer && heroes.size() < TEAM;
    PlayerAbility hero;
    do
      hero = isWearer ? heroes[size_t(random.nextInt(0, int(heroes.size())))]
                      : PlayerAbility(random.nextInt(0, memberCount<HeroName>()));
    while (!isAlone && std::ranges::count(pairs, hero));
    // Places 0, 1 and 2 fill slots 0-1, 2-3 and 4-5. play() relies on this order: even slots are
    // side 0, odd ones side 1, and slot / 2 is the place.
    pairs.insert(pairs.end(), 2, hero);
  }
  return pairs;
}

Upgrades::Course Upgrades::play(const Upgrade* upgrade, int side, const UpgradeTrial& trial, int seed,
                                const std::vector<PlayerAbility>& heroes) const {
  MatchChoice choice{.mode = trial.mode,
                     .seed = seed,
                     .players = 2 * TEAM,
                     .difficulty = 5,
                     .heroes = heroes,
                     .heroLevel = 20,
                     .content = m_Content};
  // Strips all bots of what the configuration gave them before anything is given, so that only the
  // tried upgrade can make a difference. Both heroes of a pair also get the weapon of the even
  // slot: slot 5 takes that of slot 4. With one wearer, only slots 0 and 1 get past the check of
  // `wearers`.
  choice.change = [&](RuntimeConfig& config) {
    for (size_t slot = 0; slot < config.bots.size(); slot++) {
      RuntimePlayer& player = config.bots[slot].playerData;
      player.weaponIndex = config.bots[slot & ~size_t(1)].playerData.weaponIndex;
      player.perks = {};
      player.boosters = {};
      player.attachments = {};
      player.gadgetboosts.assign(player.gadgetboosts.size(), 0);
      player.passiveAbilityBoost = m_Passives[size_t(player.playerAbility)];
      if (!upgrade || int(slot / 2) >= trial.wearers) continue;
      if (int(slot % 2) == side) upgrade->give(player);
      else if (trial.against) trial.against->give(player);
    }
  };
  HeadlessMatch match(choice);
  Course course;
  // A match that doesn't end by itself is cut off after 36000 ticks.
  for (constexpr int LONGEST = 60 * 600; course.ticks < LONGEST && !match.isOver(); course.ticks++) match.tick();
  course.winner = match.winner();
  return course;
}

// The standard error of a share p among n decided matches, sqrt(p * (1 - p) / n): 60 wins of 100
// give about 0.049. Without a decided match it is 0.5.
double UpgradeWorth::error() const { return decided ? std::sqrt(share() * (1 - share()) / decided) : 0.5; }

// A mode that the tables don't know is refused with the same message.
static void requireTwoSides(const std::string& content, const std::string& mode) {
  ConfigurationsModule tables(content + "/Configurations");
  const MatchBuilder builder(tables, content + "/Definitions", {});
  const GameModeSetting* found = builder.mode(mode);
  if (!found || !found->IsWinLoose())
    throw std::runtime_error("An upgrade is tried in a mode with two sides, and " + mode + " is none.");
}

UpgradeWorth Upgrades::worthOf(const Upgrade& upgrade, const UpgradeTrial& trial) const {
  requireTwoSides(m_Content, trial.mode);
  UpgradeWorth worth;
  for (int seed = trial.seed; seed < trial.seed + trial.repeat; seed++) {
    const std::vector<PlayerAbility> heroes = pairsOf(upgrade.heroes, trial.wearers, seed);
    // The match without the upgrade serves both sides and isn't counted in `all`: 3 seeds play 9
    // matches, and `all` is 6. It also leaves out `trial.against`, so `changed` includes what that
    // does.
    const Course without = play(nullptr, 0, trial, seed, heroes);
    for (int side : {0, 1}) {
      const Course course = play(&upgrade, side, trial, seed, heroes);
      worth.all++;
      // Courses are compared by length and winner only. A match that went differently but ended at
      // the same tick with the same winner counts as unchanged.
      worth.changed += course != without;
      worth.decided += course.winner.has_value();
      // A draw has no winner and equals neither side, so it is no win.
      worth.wins += course.winner == side;
    }
  }
  return worth;
}

// Compares heroes, weapons or bots: lets two bots fight, with each pair in turn
// CMake links: game/match/headless game/heroes/roster simulation lockstep
#include "framework/content/tables/BotTables.h"
#include "framework/content/tables/HeroTables.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/match/headless/HeadlessMatch.h"
#include "game/match/headless/MatchStatistics.h"
#include "tools/options/Options.h"

static constexpr int HEROES = memberCount<HeroName>();

namespace {
struct Duellist {
  std::string name;
  uint16_t weapon = 0;
  int fights = 0, wins = 0;  // fights: only those that somebody won
  PlayerStatistics sum;
};
}  // namespace

// Plays until one of the two falls. Returns the winner's index; none if neither falls within two minutes.
static std::optional<int> duel(HeadlessMatch& match, std::array<Duellist*, 2> sides, std::vector<int>& lengths) {
  MatchStatistics statistics;
  match.onEvent = [&](const RaisedEvent& event) { statistics.hear(match.frame(), event); };
  const PlayerStatistics &one = statistics.players[0], &other = statistics.players[1];
  for (int tick = 0; tick < 60 * 120 && !one.deaths && !other.deaths && !match.isOver(); tick++) {
    match.tick();
    statistics.look(match.frame());
  }
  std::optional<int> winner;
  if (one.kills || other.kills) winner = !one.kills;
  for (int slot = 0; slot < 2; slot++) {
    if (!winner) continue;
    sides[size_t(slot)]->fights++;
    sides[size_t(slot)]->wins += winner == slot;
    sides[size_t(slot)]->sum += statistics.players[size_t(slot)];
  }
  lengths.insert(lengths.end(), statistics.fights.begin(), statistics.fights.end());
  return winner;
}

static std::vector<Duellist> listBots(ConfigurationsModule& tables) {
  std::vector<Duellist> all;
  for (const BotsRow& row : tables.need<Bots>().rows) all.push_back({row.BotID});
  return all;
}
static std::vector<Duellist> listHeroes() {
  std::vector<Duellist> all;
  for (int hero = 0; hero < HEROES; hero++) all.push_back({std::string(nameOf(HeroName(hero)))});
  return all;
}
static std::vector<Duellist> listWeapons(const WeaponCatalogue& weapons) {
  std::vector<Duellist> all;
  for (size_t i = 3; i < weapons.allWeapons.size(); i++) {
    const std::string& name = weapons.allWeapons[i].skinName;
    if (!name.starts_with("Merc") && !name.starts_with("Zombie")) all.push_back({name, uint16_t(i)});
  }
  return all;
}

static double percent(int part, int of) { return 100.0 * part / std::max(of, 1); }

static void tellWins(const std::vector<Duellist>& all, const std::vector<std::vector<int>>& wins) {
  for (size_t a = 0; a < all.size(); a++) {
    std::printf("%-16s beats", all[a].name.c_str());
    for (size_t b = 0; b < all.size(); b++) std::printf(" %3.0f", percent(wins[a][b], wins[a][b] + wins[b][a]));
    std::printf(" %%\n");
  }
}

static void tell(std::vector<Duellist> all, std::vector<int> lengths, int undecided) {
  std::ranges::sort(all, std::greater(), [](const Duellist& one) { return percent(one.wins, one.fights); });
  for (const Duellist& one : all) {
    double fights = std::max(one.fights, 1);
    std::printf(
        "%-16s wins %3.0f %% of %3d | hits %3.0f %% of %5.1f bullets | damage %5.0f abilities %3.1f gadgets %3.1f\n",
        one.name.c_str(), percent(one.wins, one.fights), one.fights, percent(one.sum.hits, one.sum.bullets),
        one.sum.bullets / fights, one.sum.damage / fights, one.sum.abilities / fights, one.sum.gadgets / fights);
  }
  std::ranges::sort(lengths);
  auto at = [&](double share) {
    return lengths.empty() ? 0 : lengths[size_t(share * double(lengths.size() - 1))] / 60.0;
  };
  std::printf("fights last %.1f, %.1f, %.1f s (quarters); %d undecided\n", at(0.25), at(0.5), at(0.75), undecided);
}

int main(int argc, char** argv) try {
  MatchChoice choice{.mode = "Teambattle",
                     .players = 2,
                     .difficulty = 5,
                     .heroes = {PlayerAbility::Invisible, PlayerAbility::Invisible}};
  std::string of = "heroes";
  int rounds = 1;
  bool onlyNext = false;
  readOptions(argc, argv,
              {{"--of KIND", of, {"heroes", "weapons", "bots"}, "what is compared"},
               {"--rounds N", rounds, 1, 10000, "how often each meets each"},
               {"--next", onlyNext, "each only meets the one below it in its table"},
               {"--seed N", choice.seed, 0, INT32_MAX, "of the first duel"},
               {"--difficulty N", choice.difficulty, -1, 1000, "how good the bots are, a row of the table BotGroups"},
               {"--content FOLDER", choice.content, Path::OldFolder, "other tables"}});
  ConfigurationsModule tables(choice.content + "/Configurations");
  WeaponCatalogue weapons(tables, choice.content + "/Definitions");
  std::vector<Duellist> all = of == "weapons" ? listWeapons(weapons) : of == "bots" ? listBots(tables) : listHeroes();
  std::vector<std::vector<int>> wins(all.size(), std::vector<int>(all.size()));
  std::vector<int> lengths;
  int undecided = 0;

  auto fight = [&](size_t a, size_t b) {
    if (of == "heroes") choice.heroes = {PlayerAbility(a), PlayerAbility(b)};
    if (of == "bots") {
      choice.heroes.assign(2, PlayerAbility(choice.seed % HEROES));
      choice.botKinds = {all[a].name, all[b].name};
    }
    if (of == "weapons")
      choice.change = [&](RuntimeConfig& config) {
        config.bots[0].playerData.weaponIndex = all[a].weapon;
        config.bots[1].playerData.weaponIndex = all[b].weapon;
      };
    HeadlessMatch match(choice);
    choice.seed++;
    std::optional<int> winner = duel(match, {&all[a], &all[b]}, lengths);
    if (!winner) undecided++;
    else if (*winner == 0) wins[a][b]++;
    else wins[b][a]++;
  };
  for (int round = 0; round < rounds; round++)
    for (size_t a = 0; a < all.size(); a++)
      for (size_t b = 0; b < all.size(); b++)
        if (a != b && (!onlyNext || a == b + 1 || b == a + 1)) fight(a, b);
  if (of == "bots") tellWins(all, wins);
  tell(std::move(all), std::move(lengths), undecided);
} catch (const std::exception& error) {
  std::fprintf(stderr, "duels: %s\n", error.what());
  return 2;
}

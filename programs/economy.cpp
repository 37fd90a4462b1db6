// Tells what becomes of players who pay nothing, on the game server's own rules and without windows
// CMake links: playtests/economy
#include "playtests/economy/Goals.h"
#include "tools/options/Options.h"

static void tell(const Saver& player) {
  std::printf("\n%s: %d battles on %d days a week\n", player.habits.name.c_str(), player.habits.battles,
              player.habits.daysAWeek);
  std::printf("  day  level  rank  trophies  heroes  levels  best    Gold   earned    Bucks   earned  new\n");
  for (const size_t day : {1, 2, 3, 5, 7, 10, 14, 21, 30, 45, 60, 90, 120, 180, 365}) {
    if (day > player.days.size()) break;
    const SavedDay& then = player.days[day - 1];
    const auto earned = [&](const char* currency) {
      const auto found = then.earned.find(currency);
      return found == then.earned.end() ? 0 : long(found->second);
    };
    std::printf("%5zu %6ld %5ld %9ld %7ld %7ld %5ld %7ld %8ld %8ld %8ld %4zu\n", day, long(then.level), long(then.rank),
                long(then.trophies), long(then.heroes), long(then.heroLevels), long(then.bestHero),
                long(then.purse.at("Gold")), earned("Gold"), long(then.purse.at("Bucks")), earned("Bucks"),
                then.news.size());
  }
  const Goals goals(player);
  std::printf("  first hero of the last level on day %d, all heroes on day %d (0: not yet); nothing new for %d days\n",
              goals.firstMaster, goals.wholeTeam, goals.longestWait);
  int64_t full = 0, earned = 0, emptied = 0;
  for (const SavedDay& day : player.days) {
    full += day.fullSlots;
    earned += day.experience;
    emptied += day.emptied;
  }
  const SavedDay& last = player.days.back();
  std::printf(
      "  lost: %ld %% of experience to the empty pool, the crate tokens of %ld battles, %ld cards; gear has %ld "
      "levels, and %ld blueprints left\n",
      long(100 * emptied / std::max<int64_t>(earned, 1)), long(full), long(last.uselessCards), long(last.gearLevels),
      long(last.blueprints));
  std::printf("  idle, in days' pay:");
  for (const auto& [currency, days] : goals.idleDays) std::printf(" %s %.1f", currency.c_str(), days);
  std::printf("\n");
  for (const std::string& missed : goals.missed) std::printf("  MISSED: %s\n", missed.c_str());
}

// What two weeks bring somebody who plays an hour a day, and others who try a trick instead.
static void tellTricks() {
  // HOUR_A_DAY: battles in a day. TIMES: how often the two weeks are played, each time with other luck.
  constexpr int HOUR_A_DAY = 18, DAYS = 14, TIMES = 5;
  std::printf("in two weeks:                       trophies    Gold   Bucks  of wars: Gold   Bucks\n");
  for (const auto& [name, battles, trick] : {std::tuple("plays an hour a day", HOUR_A_DAY, Trick::None),
                                             {"ends the game before a defeat", HOUR_A_DAY, Trick::EndsBeforeDefeat},
                                             {"loses on purpose in between", HOUR_A_DAY, Trick::LosesOnPurpose},
                                             {"loses at once, again and again", HOUR_A_DAY, Trick::LosesAtOnce},
                                             {"plays on two devices at once", HOUR_A_DAY, Trick::PlaysOnTwoDevices},
                                             {"loses one battle a day for a clan", 1, Trick::LivesOnHisClan}}) {
    int64_t trophies = 0;
    std::map<std::string, int64_t> earned, wages;
    for (unsigned luck = 1; luck <= TIMES; luck++) {
      Saver player({name, battles, 7, trick, luck});
      while (player.days.size() < DAYS) player.live();
      trophies += player.days.back().trophies;
      for (const SavedDay& day : player.days)
        for (const auto& [currency, amount] : day.earned) earned[currency] += amount;
      for (const auto& [currency, amount] : player.wages()) wages[currency] += amount;
    }
    std::printf("%-35s %8ld %7ld %7ld %14ld %7ld\n", name, long(trophies / TIMES), long(earned["Gold"] / TIMES),
                long(earned["Bucks"] / TIMES), long(wages["Gold"] / TIMES), long(wages["Bucks"] / TIMES));
  }
}

int main(int argc, char** argv) {
  size_t days = 60;
  bool isOfTricks = false;
  std::vector<Habits> all{{"casual", 4, 5}, {"regular", 12, 7}, {"keen", 30, 7}};
  int battles = 0;
  readOptions(argc, argv,
              {{"--days N", days, 1, 3650, "for so long"},
               {"--battles N", battles, 1, 1000, "only of one who fights as often a day"},
               {"--tricks", isOfTricks, "whether anything pays better than to play"}});
  if (isOfTricks) return tellTricks(), 0;
  if (battles > 0) all = {{"one", battles, 7}};
  for (const Habits& habits : all) {
    Saver player(habits);
    while (player.days.size() < days) player.live();
    tell(player);
  }
}

/*
 * Judges the days that a Saver has lived. The constructor does all the work: it first draws the
 * figures from the days (first master, whole team, longest wait, idle income), then compares them
 * with fixed limits and writes a sentence into missed for each one that is broken. It needs at
 * least one day, because it reads the last one for the purse and the levels.
 */
#include "playtests/economy/Goals.h"

#include "framework/content/tables/ModeTables.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/content/tables/ShopTables.h"

// The first day, counted from 1, for which `is` holds; 0: there is none.
template <class Is> static int firstDay(const std::vector<SavedDay>& days, Is is) {
  const auto found = std::ranges::find_if(days, is);
  return found == days.end() ? 0 : int(found - days.begin()) + 1;
}

// The price of the dearest thing that players save this currency for. Savings up to this price don't count as idle.
static int64_t savedFor(const std::string& currency) {
  // Stays 0 for a currency without a line below, so that its whole purse counts as idle.
  int64_t dearest = 0;
  const auto add = [&dearest](const json& price) { dearest = std::max(dearest, numberAt(price, "a")); };
  const json &events = liveContent("Events"), &offers = liveContent("Offers");
  if (currency == "HeroTokens") add(events["HeroOfTheWeek"]["shop"][0]["items"][0]["cost"]);
  if (currency == "ScavengeHuntTokens")
    for (const json& item : events["ScavengerHunt"]["shop"][0]["items"]) add(item["cost"]);
  if (currency == "ClanCredits")
    for (const json& deal : offers["clanShop"]) add(deal["c"]);
  if (currency == "Shards") add(json::parse(rowOf<CrateShop>("CrateShop", "Capsule").MainCost.text));
  if (currency == "Atoms")
    for (const auto& row : designTables().need<BoosterRarityConstants>().rows)
      dearest = std::max<int64_t>(dearest, row.AtomsToConvert[0]);
  return dearest;
}

Goals::Goals(const Saver& player) {
  const std::vector<SavedDay>& days = player.days;
  const auto lastLevel = int64_t(designTables().need<HeroLevels>().rows.size());
  const int64_t heroes = std::ranges::count(heroTable().rows, true, &HeroesRow::Used);
  firstMaster = firstDay(days, [&](const SavedDay& day) { return day.bestHero == lastLevel; });
  wholeTeam = firstDay(days, [&](const SavedDay& day) { return day.heroes == heroes; });
  int wait = 0;
  for (const SavedDay& day : days) {
    if (day.earned.empty()) continue;  // he didn't play
    // A day off neither lengthens nor resets the wait: nothing new on Monday, no play on Tuesday,
    // nothing new on Wednesday makes 2.
    wait = day.news.empty() ? wait + 1 : 0;
    longestWait = std::max(longestWait, wait);
  }
  constexpr size_t LATELY = 14;  // days
  std::map<std::string, int64_t> earned;
  // Starts at index 46 of 60 days. The min keeps the unsigned difference from wrapping when there
  // are fewer than 14 days.
  for (size_t i = days.size() - std::min(days.size(), LATELY); i < days.size(); i++)
    for (const auto& [currency, amount] : days[i].earned) earned[currency] += amount;
  // What lies beyond the dearest price, divided by the average income of a day. With 3000 in the
  // purse, a price of 1000 and 1400 earned in 14 days, it is 2000 * 14 / 1400 = 20 days.
  for (const auto& [currency, amount] : earned)
    idleDays[currency] = double(std::max<int64_t>(days.back().purse.at(currency) - savedFor(currency), 0)) *
                         double(std::min(days.size(), LATELY)) / double(amount);

  constexpr int MOST_WAIT = 3, MOST_IDLE = 2;  // days
  if (longestWait > MOST_WAIT) missed.push_back("nothing new for " + std::to_string(longestWait) + " days");
  for (const auto& [currency, idle] : idleDays)
    if (idle > MOST_IDLE) missed.push_back(currency + " of " + std::to_string(int(idle)) + " days lies idle");
  // Row n - 1 holds what level n needs to rise, so a level above the number of rows has no next
  // one.
  if (size_t(days.back().level) > designTables().need<PlayerLevels>().rows.size())
    missed.push_back("no player level is left");
  if (days.back().heroLevels == heroes * lastLevel) missed.push_back("no hero can rise any more");
  if (player.habits.name != "regular") return;
  // Day 0 lies below every range used here and is reported as "not yet"; day 28 for a range of 35
  // to 50 is named as too early.
  const auto expect = [&](const char* what, int day, int from, int until) {
    if (day < from || day > until)
      missed.push_back(what + (day ? " on day " + std::to_string(day) : std::string(" not yet")) + ", not between " +
                       std::to_string(from) + " and " + std::to_string(until));
  };
  expect("the first hero of the last level", firstMaster, 35, 50);
  expect("all heroes", wholeTeam, 30, 45);
}

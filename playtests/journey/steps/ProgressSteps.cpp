// Progress and its rewards: levels, the trophy road, leaderboards, calendars and the season's pass.
#include "game/flow/player/PlayerManager.h"
#include "game/progression/SeasonPassManager.h"
#include "game/progression/TrophyRoadManager.h"
#include "game/progression/calendars/CalendarsManager.h"
#include "playtests/journey/steps/EventSteps.h"
#include "playtests/journey/steps/Step.h"
#include "playtests/journey/steps/Traveller.h"

static const Answer LEVEL{"PlayerLevelUpDialog", "Page/Continue/Claim"}, SEASON{"NewSeasonDialog", "Window/Continue"};

static const engine::Object* claimable(Traveller& player) {
  return player.findInList("TrophyRoadScreen/View", [](auto& button) { return button.name() == "Claimable"; });
}

// The yellow rewards on the road can be claimed now; some of them open further modes.
static bool claimRoad(Traveller& player) {
  constexpr int MOST = 30;  // rewards that are claimed in one visit to the road
  const bool isAnyDue = Traveller::services().get<QV::Meta::TrophyRoadManager>().rewardsToClaim() > 0;
  if (!player.press("RankAndTrophyRewardWidget/Content") || !player.until("TrophyRoadScreen")) return false;
  player.run.wait(1);
  player.picture("trophy road", 0);
  int claimed = 0;
  for (const engine::Object* gift; claimed < MOST && (gift = claimable(player)); claimed++) {
    player.tapOn(*gift);
    player.run.wait(1);
    player.takeAll();
  }
  return player.goHome() && (claimed > 0) == isAnyDue;
}

// Fights until a step of the trophy road is reached: not every battle brings trophies.
static bool earnAndClaim(Traveller& player) {
  constexpr int PATIENCE = 6;  // battles
  const auto& road = Traveller::services().get<QV::Meta::TrophyRoadManager>();
  for (int i = 0; i < PATIENCE && road.rewardsToClaim() == 0; i++)
    if (!player.battle()) return false;
  return claimRoad(player);
}

static int roadDue() {
  const auto& road = Traveller::services().get<QV::Meta::TrophyRoadManager>();
  return road.isUnlocked() ? road.rewardsToClaim() : 0;
}

static const Habit ALONG_THE_ROAD{"trophy road", Habit::Takes, roadDue, claimRoad};
static const Step ROAD{"trophy road", "crate opened", Step::Everybody, earnAndClaim};

// These windows open by themselves. The player closes them, and may come back to them later.
static const Answer CALENDAR{"CalendarDialog", "Window/Close"}, FRENZY{"FrenzyDialog", "Window/Close"};

// Looks at the players who have the same rank.
static bool lookAtRanks(Traveller& player) {
  constexpr const char* SOMEBODY = "PlayerLeaderboardsScreen/Rows/Player";
  if (!player.press("RankAndTrophyRewardWidget/Rank/Reach") || !player.until(SOMEBODY)) return false;
  player.run.wait(0.5);
  player.picture("leaderboards", 0);
  if (!player.press(SOMEBODY) || !player.run.until("PlayerProfileDialog")) return false;
  player.run.wait(0.5);
  player.picture("rival", 0);
  return player.goHome();
}

static const Step RANKS{"leaderboards", "trophy road", Step::Everybody, lookAtRanks};

static int presentsDue() {
  const auto& calendars = Traveller::services().get<QV::Meta::CalendarsManager>();
  if (!calendars.isCalendarsFeatureUnlocked()) return 0;
  return int(std::ranges::count_if(calendars.GetAllActiveCalendars(),
                                   [&](const auto* calendar) { return calendars.CanClaimForFree(*calendar); }));
}

// Takes one present from the open calendar. False: none can be taken.
static bool takeDay(Traveller& player) {
  for (const char* present : {"CalendarDialog/Days/Day/Claimable", "CalendarDialog/Days/BigDay/Claimable"})
    if (player.run.until(present, 0.5)) {
      player.run.wait(0.5);
      player.run.tap(present);
      player.run.until("RewardDialog");
      player.takeAll();
      return true;
    }
  return false;
}
static bool takePresents(Traveller& player) {
  return lookThroughEvents(player, presentsDue, [&player] { return takeDay(player); });
}

static const Habit PRESENT{"calendar", Habit::Takes, presentsDue, takePresents};

static const engine::Object* ofPass(Traveller& player) {
  return player.findInList("SeasonPassScreen/View", [](auto& button) {
    return button.find("Claimable", engine::Search::ActiveOnly) != nullptr;
  });
}

static bool claimPass(Traveller& player) {
  constexpr int MOST = 10;  // tiers at once
  if (!player.press("MainScreen/SeasonPass") || !player.until("SeasonPassScreen")) return false;
  player.run.wait(1);
  int claimed = 0;
  for (const engine::Object* reward; claimed < MOST && (reward = ofPass(player)); claimed++) {
    player.tapOn(*reward);
    player.run.wait(1);
    player.takeAll();
  }
  return player.goHome() && claimed > 0;
}

static int tiersOfPassDue() {
  const auto& pass = Traveller::services().get<QV::Meta::SeasonPassManager>();
  return pass.isSeasonPassButtonUnlocked() && pass.isAnythingToClaim();
}

static const Habit PASS{"season's pass", Habit::Takes, tiersOfPassDue, claimPass};

// The player comes back each day, until the last present of the welcome calendar: a new hero.
static bool claimWeek(Traveller& player) {
  constexpr int64_t DAY = 86400;
  engine::Container& services = Traveller::services();
  const auto isGoingOn = [&calendars = services.get<QV::Meta::CalendarsManager>()] {
    return std::ranges::any_of(calendars.GetAllActiveCalendars(),
                               [](const auto* calendar) { return calendar->calendarId == "welcome"; });
  };
  while (isGoingOn()) {
    if (!takePresents(player) || !player.goHome()) return false;
    player.server.skipTime(DAY);
    auto refreshed = services.get<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync();
    while (!refreshed.isDone()) player.run.wait(0.1);
    if (!player.goHome()) return false;
  }
  return true;
}

static const Step DAYS{"calendar", "tasks", Step::AllModes, claimWeek};

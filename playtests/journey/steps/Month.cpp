#include "playtests/journey/steps/Month.h"

#include <malloc.h>

#include <limits>

#include "engine/core/Content.h"
#include "engine/core/Rect.h"
#include "engine/interface/Button.h"
#include "framework/gui/GUIModule.h"
#include "framework/modules/Project.h"
#include "game/assignments/AssignmentManager.h"
#include "game/flow/events/MatchEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/heroes/LegendsManager.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/liveevents/ScavengerHuntManager.h"
#include "game/liveevents/TugOfWarManager.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/TrophyManager.h"
#include "game/progression/calendars/CalendarsManager.h"
#include "playtests/journey/steps/Step.h"
#include "playtests/journey/steps/Traveller.h"

using nlohmann::json;
using namespace QV::Meta;

Month::Month(Traveller& player) : m_Player(player) {
  player.engine.at(engine::Stage::Layout).add(this, [this] { noteWindows(); });
  auto& events = Corvane::Core::Project::current().container().get<Corvane::Core::EventAggregator>();
  events.GetEvent<QV::Events::BattleEndForMeEvent>().Subscribe([this](const QV::Events::BattleEndForMeEvent& end) {
    m_Places.push_back({end.gameMode ? end.gameMode->modeName() : "", end.playerPosition});
  });
}

static const Corvane::Core::GUIModule& windows() {
  return Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>();
}

void Month::noteWindows() {
  const auto& gui = windows();
  if (gui.currentScreen) m_Windows.insert(gui.currentScreen->object().name());
  for (const auto& dialog : gui.visibleDialogs)
    if (dialog) m_Windows.insert(dialog->object().name());
}

// Windows that this player never sees, however many days he plays. Beside each: who does see it.
static const std::set<std::string> ELSEWHERE{
    "ATTDialog",                  // phones that ask before apps may track their owner
    "AccountRestoreDialog",       // players who change to another phone
    "CrateUnlockReminderDialog",  // players who leave all their crates unopened
    "PickNameScreen",             // nobody: the game's start doesn't ask for a name
    "UpdateDialog"                // players whose server is under maintenance, or too new for their client
};

std::vector<std::string> Month::dead() const {
  std::vector<std::string> unseen;
  for (const std::string& file : engine::Content::all("", ".template")) {
    std::string name = file.substr(file.rfind('/') + 1);
    name.resize(name.rfind('.'));
    const bool isWindow = name.ends_with("Dialog") || name.ends_with("Screen");
    if (isWindow && file.find("/hud/") == file.npos && file.find("/gallery/") == file.npos &&
        !m_Windows.contains(name) && !ELSEWHERE.contains(name))
      unseen.push_back(name);
  }
  return unseen;
}

json Month::memory() const {
  return {{"days", days},       {"windows", m_Windows},    {"known", m_Known},  {"touched", m_Touched},
          {"failed", m_Failed}, {"waiting", m_LeftInARow}, {"dull", m_DullDays}};
}
void Month::remember(const json& memory) {
  days = memory["days"];
  memory["windows"].get_to(m_Windows);
  memory["known"].get_to(m_Known);
  memory["touched"].get_to(m_Touched);
  memory["failed"].get_to(m_Failed);
  memory["waiting"].get_to(m_LeftInARow);
  memory["dull"].get_to(m_DullDays);
}

// What the player has, as he and the server must both know it.
static json possessions() {
  engine::Container& services = Traveller::services();
  const auto& data = services.get<PlayerManager>().data;
  json heroes;
  for (const auto* hero : services.get<LegendsManager>().availableLegends)
    if (hero->isOwned()) heroes[hero->definitionName()] = hero->level();
  json tasks = json::array();
  for (const AssignmentGroup* group : services.get<AssignmentManager>().groups)
    for (const auto& task : group->assignments) tasks.push_back(task->progress);
  return {{"level", data.playerLevel()},
          {"xp", data.playerXp()},
          {"trophies", services.get<TrophyManager>().totalTrophies()},
          {"money", json::parse(data.wallet.GetAnalyticsJson())},
          {"points",
           {services.get<TugOfWarManager>().currentPoints(), services.get<HeroOfTheWeekManager>().currentPoints()}},
          {"tasks", tasks},
          {"heroes", heroes}};
}

// What the player has seen or got so far, such as "rank 5". live() compares it with the days before to find news.
std::set<std::string> Month::knownThings() const {
  engine::Container& services = Traveller::services();
  std::set<std::string> known = m_Windows;
  const auto add = [&known](const std::string& what, int64_t number) { known.insert(what + std::to_string(number)); };
  for (const auto* hero : services.get<LegendsManager>().availableLegends)
    if (hero->isOwned()) add("hero " + hero->definitionName() + " ", hero->level());
  constexpr int SLOTS = 4;
  for (int slot = 1; slot <= SLOTS; slot++)
    if (const auto mode = services.get<ModeSlotsManager>().GetModeForSlot(slot))
      known.insert("mode " + mode->modeName());
  add("rank ", services.get<TrophyManager>().rank());
  add("season ", services.get<SeasonManager>().seasonNumber());
  const auto addEvent = [&](const char* name, const QV::Meta::LiveEvent& event) {
    if (event.isRunning()) add(std::string(name) + " until ", event.endTimestamp());
  };
  addEvent("tug of war", services.get<TugOfWarManager>());
  addEvent("scavenger hunt", services.get<ScavengerHuntManager>());
  addEvent("hero of the week", services.get<HeroOfTheWeekManager>());
  for (const auto* calendar : services.get<CalendarsManager>().GetAllActiveCalendars())
    add("calendar " + calendar->calendarId + " ", calendar->claimed);
  for (const AssignmentGroup* group : services.get<AssignmentManager>().groups)
    for (const auto& milestone : group->milestones())
      if (milestone.claimed) add("milestone " + group->groupCode + " ", milestone.target);
  return known;
}

void Month::play() {
  constexpr int DAY = 86400;
  for (int day = int(days.size()) + 1; day <= m_Player.wishes.days; day++) {
    if (!m_Player.milestone("day " + std::to_string(day), [&] { return live(); })) {
      complaints.push_back("day " + std::to_string(day) + " doesn't end at home");
      return;
    }
    complainOfMemory();
    m_Player.lookAway(DAY - int(m_Player.played()) % 3600);
  }
  constexpr size_t LONG = 28;  // days after which everything has come once
  if (days.size() >= LONG)
    for (const std::string& window : dead()) complaints.push_back(window + " was never to be seen");
}

// Measured after a battle, when the menu has just been loaded: later it also holds whatever the player has opened
// today. The graphics driver keeps the memory of a screenshot until the next one is taken. So a screenshot that looks
// the same each day is taken just before the measurement.
double Month::memoryInUse() {
  m_Player.step = "back from battle";
  m_Player.picture(m_Player.step, 0);
  const struct mallinfo2 memory = mallinfo2();
  return double(memory.uordblks + memory.hblkhd) / (1 << 20);
}

bool Month::live() {
  const int day = int(days.size()) + 1;
  json today{{"day", day},
             {"claimed", json::array()},
             {"bought", json::array()},
             {"tried", json::array()},
             {"waits", json::object()}};
  if (!m_Player.goHome()) return false;
  takeAll(today["claimed"]);
  for (int i = 0; i < m_Player.wishes.battles; i++)
    if (!m_Player.battle()) {
      const auto& screen = windows().currentScreen;
      complaints.push_back("day " + std::to_string(day) + ": a battle doesn't lead home, but to " +
                           (screen ? screen->object().name() : "no screen"));
    }
  today["MB"] = memoryInUse();
  readInPeace(day);
  takeAll(today["claimed"]);
  follow(Habit::Buys, today["bought"]);
  tryNew(today["tried"]);
  lookAround();
  if (!m_Player.goHome()) return false;

  for (const std::string& words : std::exchange(m_Player.lost, {}))
    complaints.push_back("day " + std::to_string(day) + ": " + words);
  complainOfWhatWaits(day, today);
  const json counted = possessions();
  auto refreshed = Traveller::services().get<PlayerManager>().RefreshPlayerDayaAsync();
  while (!refreshed.isDone()) m_Player.run.wait(0.1);
  today["has"] = possessions();
  if (today["has"] != counted)
    complaints.push_back("day " + std::to_string(day) + ": he has " + counted.dump() + ", but the server knows " +
                         today["has"].dump());

  today["places"] = std::exchange(m_Places, json::array());

  const std::set<std::string> known = knownThings();
  std::vector<std::string> news;
  std::ranges::set_difference(known, m_Known, std::back_inserter(news));
  m_Known.insert(news.begin(), news.end());
  constexpr int DULL = 3;
  m_DullDays = news.empty() ? m_DullDays + 1 : 0;
  if (m_DullDays == DULL) complaints.push_back("nothing new on three days, until day " + std::to_string(day));
  today["new"] = news;
  days.push_back(today);
  return true;
}

// Complains if the last week needed more memory than each earlier week. The first week doesn't count: windows and modes
// that are seen for the first time take memory that stays in use. Runs in which the program is killed aren't judged, as
// each new process begins with little memory.
void Month::complainOfMemory() {
  constexpr size_t WEEK = 7;
  constexpr double MOST = 1;  // MB by which the memory may grow each day
  if (m_Player.wishes.kills > 0 || days.size() != size_t(m_Player.wishes.days) || days.size() < 4 * WEEK) return;
  const auto leastFrom = [this](size_t first) {
    double least = days[first]["MB"];
    for (size_t i = first; i < first + WEEK; i++) least = std::min<double>(least, days[i]["MB"]);
    return least;
  };
  const size_t last = days.size() - WEEK;
  double growth = std::numeric_limits<double>::max();
  for (size_t first = WEEK; first + WEEK <= last; first += WEEK)
    growth = std::min(growth, (leastFrom(last) - leastFrom(first)) / double(last - first));
  if (growth > MOST) complaints.push_back("memory grows by " + std::to_string(growth) + " MB a day");
}

// One reward may lead to the next: a task to a tier of the pass, and that tier to a new hero. So he goes on until
// nothing is left.
void Month::takeAll(json& done) {
  for (size_t before = done.size() + 1; before != done.size();) {
    before = done.size();
    follow(Habit::Takes, done);
  }
  for (const Habit* habit : Habit::all()) {
    if (habit->kind != Habit::Takes) continue;
    const int left = habit->waiting();
    int& times = m_LeftInARow[habit->name];
    times = left > 0 ? times + 1 : 0;
    if (times == 1)
      complaints.push_back("day " + std::to_string(days.size() + 1) + ": he has taken all that is his, but for " +
                           habit->name + " (" + std::to_string(left) + ")");
  }
}

void Month::follow(int kind, json& done) {
  const int times = kind == Habit::Buys ? 6 : 1;  // he buys up to six things, as long as his money lasts
  for (const Habit* habit : Habit::all())
    for (int i = 0; i < times; i++) {
      const int before = habit->kind == kind ? habit->waiting() : 0;
      if (before == 0) break;
      m_Player.step = habit->name;
      const bool isDone = habit->play(m_Player);
      if (!m_Player.goHome()) return;
      if (isDone && habit->waiting() < before) done.push_back(habit->name);
    }
}

void Month::complainOfWhatWaits(int day, json& today) {
  constexpr int PATIENCE = 2;  // days
  for (const Habit* habit : Habit::all()) {
    if (habit->kind == Habit::Tries) continue;
    const int count = habit->waiting();
    if (count > 0) today["waits"][habit->name] = count;
    if (habit->kind == Habit::Takes) continue;  // takeAll has complained of it
    int& days = m_LeftInARow[habit->name];
    const json& bought = today["bought"];
    const bool isBought = std::find(bought.begin(), bought.end(), habit->name) != bought.end();
    days = count > 0 && !isBought ? days + 1 : 0;
    if (days == PATIENCE)
      complaints.push_back("day " + std::to_string(day) + ": " + habit->name + " can't be had for two days");
  }
}

// A window that is due to open by itself has to wait until the player has closed the one that he reads.
void Month::readInPeace(int day) {
  constexpr double LONG = 30;  // seconds
  const auto& dialogs = windows().visibleDialogs;
  m_Player.step = "reads";
  if (!m_Player.goHome() || !m_Player.press("SettingsWidget/Settings") || !m_Player.until("SettingsDialog")) return;
  m_Player.run.wait(LONG);
  if (dialogs.size() > 1 && dialogs.back())
    complaints.push_back("day " + std::to_string(day) + ": " + dialogs.back()->object().name() +
                         " opens by itself over the settings");
  m_Player.goHome();
}

void Month::tryNew(json& done) {
  constexpr int ENOUGH = 2, GIVES_UP = 3;
  int count = 0;
  for (const Habit* habit : Habit::all()) {
    int& failed = m_Failed[habit->name];
    if (habit->kind != Habit::Tries || failed < 0 || failed == GIVES_UP || count == ENOUGH || habit->waiting() == 0)
      continue;
    count++;
    m_Player.step = habit->name;
    if (!m_Player.goHome()) return;
    if (habit->play(m_Player)) {
      failed = -1;
      done.push_back(habit->name);
    } else if (++failed == GIVES_UP) {
      complaints.push_back(habit->name + " can't be done, on " + std::to_string(GIVES_UP) + " days");
    }
  }
}

// Goes from the main screen deeper and deeper into windows, by the buttons that he has touched least.
void Month::lookAround() {
  constexpr int CURIOSITY = 4, DEEPEST = 3;
  for (int i = 0; i < CURIOSITY; i++) {
    if (!m_Player.goHome()) return;
    for (int depth = 0; depth < DEEPEST; depth++) {
      const engine::Object* next = leastTouched();
      if (!next) break;
      m_Player.step = "looks at " + next->parent()->name() + " " + next->name();
      m_Player.tapOn(*next);
      m_Player.run.wait(1.5);
      m_Player.picture(m_Player.step, 0);
    }
  }
}

const engine::Object* Month::leastTouched() {
  // Buttons that he doesn't touch: what they do can't be undone, or they lead out of the window.
  static const std::set<std::string> SPARED{"Play",   "Pay", "ConfirmButton", "Switch", "Leave",
                                            "Remove", "Yes", "Close",         "Back"};
  const auto& dialogs = windows().visibleDialogs;
  std::vector<engine::Button*> buttons;
  if (!dialogs.empty() && dialogs.back())
    buttons = dialogs.back()->object().all<engine::Button>(engine::Search::ActiveOnly);
  else  // the buttons of the screen and of its widgets
    for (const engine::Scene* scene : m_Player.engine.scenes.all())
      for (engine::Button* button : scene->all<engine::Button>(engine::Search::ActiveOnly)) buttons.push_back(button);
  const engine::Object* least = nullptr;
  int* touches = nullptr;
  for (const engine::Button* button : buttons) {
    const engine::Object& object = button->object();
    if (SPARED.contains(object.name()) || SPARED.contains(object.parent()->name())) continue;
    int& count = m_Touched[object.parent()->name() + "/" + object.name()];
    if (least && count >= *touches) continue;
    least = &object;
    touches = &count;
  }
  if (least) ++*touches;
  return least;
}

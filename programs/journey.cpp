// Plays the game as a newcomer would, by touches alone, and tells how far he got
// CMake links: engine framework game servers playtests simulation lockstep
//
// The newcomer's steps are in playtests/journey/steps. Each must be reached.

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <iostream>
#include <random>

#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Usage.h"
#include "engine/window/Window.h"
#include "framework/modules/Project.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ServerModule.h"
#include "framework/texts/LocalizationModule.h"
#include "framework/texts/TestLanguages.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/MatchEvents.h"
#include "playtests/journey/Fate.h"
#include "playtests/journey/Leftovers.h"
#include "playtests/journey/Witness.h"
#include "playtests/journey/steps/Month.h"
#include "playtests/journey/steps/Step.h"
#include "playtests/journey/steps/Traveller.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/FaultsOption.h"
#include "servers/gameserver/GameServer.h"

using namespace engine;
using nlohmann::json;

namespace {

// Words of errors in the log that tell of a bad server.
constexpr const char* OF_SERVERS[] = {
    "Server error",      "from server",       "report to server", "the reply to",
    "ServerErrorObject", "ID_ParsingError",   "signing in",       "the identity service",
    "the store answers", "#AuthModule#",      "#ACCOUNT#",        "ID_UnableToConnectToServer",
    "parse_error",       "PlayerDataNotExist"};

void tell(int pipe, const json& result) {
  const std::string text = result.dump();
  for (size_t at = 0; at < text.size();)
    at += size_t(std::max<ssize_t>(0, write(pipe, text.data() + at, text.size() - at)));
}

// Seconds from now to the player's first day, chosen so that he sees a new season begin: on the last of his `days`
// days, but on day 29 at the latest.
int64_t untilFirstDay(int days) {
  constexpr int64_t MORNING = 8 * 3600;
  const int64_t now = std::time(nullptr), first = SEASON - std::min<int64_t>(days - 1, SEASON / DAY) * DAY + MORNING;
  return (first - now % SEASON + 2 * SEASON) % SEASON;
}

// One run of the program, from its start to its end.
class Life {
 public:
  Life(const Wishes& wishes, int pipe, const json& before)
      : m_Wishes(wishes),
        m_Before(before),
        m_Pipe(pipe),
        m_Window(m_Engine,
                 {.title = "Journey", .width = int(wishes.size.x), .height = int(wishes.size.y), .isHidden = true}) {
    m_Listener = addLogListener([this](std::string_view text, std::string_view, LogLevel level) {
      if (level != LogLevel::Log && level != LogLevel::Warning) m_Errors.insert(std::string(text));
    });
    Random::setSeed(wishes.seed);
    m_Engine.drawEach = 0;
    m_Engine.at(Stage::Touch).add(&m_Window, [this] { m_FrameBegan = cpuSeconds(); });
    m_Engine.at(Stage::Layout).add(&m_Window, [this] { measure(); });
    auto& project = Corvane::Core::Project::start().container();
    if (!wishes.language.empty())
      (void)Corvane::Core::speak(project.get<Corvane::Core::LocalizationModule>(), wishes.language);
    m_Server = GameServer::unlessSet(project.get<Corvane::Core::ServerEnviroment>(),
                                     {.veterans = wishes.isVeteran, .neighbours = true, .seed = unsigned(wishes.seed)});
    skipTime(before.value("ahead", wishes.days > 0 ? untilFirstDay(wishes.days) : 0));
    if (!wishes.faults.empty()) m_Server->setFaults(faultsFrom(wishes.faults, unsigned(wishes.seed)));
    m_Player.emplace(wishes, m_Engine, Traveller::ServerClock{[this](int64_t seconds) { skipTime(seconds); }});
    m_Player->lookAway = [this](int seconds) { lookAway(seconds); };
    m_Player->reached = [this](const std::string& moment) { reach(moment); };
    auto& events = project.get<Corvane::Core::EventAggregator>();
    m_Witness.emplace(events);
    using QV::Events::StartLoading;
    events.Subscribe<StartLoading>(
        &*m_Witness, [this](auto& loading) { m_IsLoading = loading.type == StartLoading::LoadingType::StartGame; });
    events.Subscribe<QV::Events::GameStart>(&*m_Witness, [this](auto&) { m_IsLoading = false; });
    m_Fate.emplace(m_Engine, events, [this](auto& moment, auto& last) { die(moment, last); });
    m_Engine.at(Stage::Input).add(&m_Window, [this] {
      if (std::exchange(m_IsAway, false)) m_Engine.pauseApp(false);
    });
    m_Engine.at(Stage::Layout).add(&m_Window, [this] {
      followTime();
      if (m_Wishes.naps > 0) napAtTimes();
    });
    Corvane::Core::holdScripts(m_Engine);
    (void)m_Engine.scenes.load("Start", Scenes::Load::Alone);
  }
  ~Life() { removeLogListener(m_Listener); }

  void first() {
    bool wasHome = false;
    if (m_Wishes.days > 0) m_Month.emplace(*m_Player);  // created now, as it also watches the first windows
    for (const Step* step : stepsOf(m_Wishes)) {
      m_Player->milestone(step->name, [&] { return (!wasHome || m_Player->goHome()) && step->play(*m_Player); });
      wasHome |= step->name == "menu";
      if (step->name == m_Wishes.until) return;
    }
    if (m_Month) liveOn();
  }
  // Goes on with the player's days where the last run of the program ended.
  void goOn() {
    m_Month.emplace(*m_Player).remember(m_Before["memory"]);
    if (!m_Player->until("MainScreen", 30)) throw std::runtime_error("he doesn't get home any more");
    liveOn();
  }
  void second() {
    m_Player->milestone("restart", [this] { return m_Player->until("MainScreen", 30); });
  }
  static std::vector<const Step*> stepsOf(const Wishes& wishes) {
    std::vector<const Step*> steps = Step::all();
    std::erase_if(steps, [&](const Step* step) {
      return (step->whom == Step::Newcomers && wishes.isVeteran) ||
             (step->whom == Step::AllModes && !wishes.hasAllModes);
    });
    // With --days, no steps follow "menu": Month plays the player's days instead.
    const auto menu = std::ranges::find(steps, "menu", &Step::name);
    if (wishes.days > 0 && menu != steps.end()) steps.erase(menu + 1, steps.end());
    return steps;
  }

  // Plays a newcomer's steps until he is in the main menu, from wherever he is now.
  void newcomer() {
    constexpr double PATIENCE = 1500;
    const double end = m_Player->played() + PATIENCE;
    const auto is = [this](auto path) { return m_Player->run.until(path, 0); };
    for (; !m_Player->isHome(); m_Player->run.wait(0.3)) {
      if (m_Player->played() > end) throw std::runtime_error("a newcomer doesn't get home");
      m_Player->until("MainScreen", 0);  // doesn't wait: only answers any open dialog
      if (is(Traveller::HERO)) {
        reach("hero to pick");
        m_Player->press(Traveller::HERO);
        reach("hero picked");
      } else if (is(Traveller::STYLE)) {
        reach("style to choose");
        m_Player->press(Traveller::STYLE);
        reach("style chosen");
      } else if (is("Hud")) m_Player->playUntil([&] { return is(Traveller::STYLE) || m_Player->isHome(); });
    }
    reach("home");
  }

  // Plays battles until the game is killed, at a random moment that strike() chooses.
  void endless() {
    m_Fate->strike();
    newcomer();
    while (m_Player->until("MainScreen", 30) && m_Player->isHome() && m_Player->battle()) {
    }
    throw std::runtime_error("no further battle can be played");
  }

  json result() const {
    std::set<std::string> errors = m_Errors;
    errors.insert(m_Leftovers.found.begin(), m_Leftovers.found.end());
    errors.insert(m_Witness->found.begin(), m_Witness->found.end());
    json all{{"milestones", m_Player->milestones},
             {"errors", errors},
             {"lost", m_Player->lost},
             {"slowest", {{"ms", m_Slowest}, {"during", m_SlowestStep}}},
             {"slowestWhileLoading", m_SlowestWhileLoading},
             {"MB", memoryMB()},
             {"ahead", m_Ahead}};
    if (m_Fate->first) all["first"] = told(*m_Fate->first);
    if (m_Month) {
      all["days"] = m_Month->days;
      all["dead"] = m_Month->dead();
      for (const std::string& complaint : m_Month->complaints) all["errors"].push_back(complaint);
    }
    return all;
  }

 private:
  void liveOn() {
    const int left = m_Wishes.kills - m_Before.value("kills", 0);
    if (left > 0) {
      const int battles = m_Wishes.battles * (m_Wishes.days - int(m_Month->days.size()));
      // How many battles pass before the program is killed. The limit leaves enough battles for later kills.
      const int spared = Random::between(0, std::max(battles / left, 1));
      // The most frames that pass in the menu before the program is killed there. With fewer frames, what the player
      // does later in the menu would never be interrupted.
      constexpr int MOST_FRAMES = 6000;
      m_Fate->strike(spared, MOST_FRAMES);
    }
    m_Month->play();
  }
  // What the player has, to be compared with what he has in the next run of the program.
  static json told(const Fate::Possessions& his) {
    return {{"battles", his.battles},
            {"gold", his.gold},
            {"paid", his.paid},
            {"reported", his.isReported},
            {"asking", his.isAsking}};
  }
  void die(const std::string& moment, const Fate::Possessions& last) {
    json end = result();
    end["moment"] = moment;
    end["kills"] = m_Before.value("kills", 0) + 1;
    end["last"] = told(last);
    if (m_Month) end["memory"] = m_Month->memory();
    tell(m_Pipe, end);
    raise(SIGKILL);
  }

  void skipTime(int64_t seconds) {
    m_Server->skipTime(seconds);
    m_Ahead += seconds;
  }
  // Keeps the server's clock as fast as the player's: a battle of two minutes takes only three seconds here.
  void followTime() {
    const double real = std::chrono::duration<double>(std::chrono::steady_clock::now() - m_Began).count();
    const int64_t ahead = int64_t(m_Player->played() - real) - m_Followed;
    if (ahead < 1) return;
    skipTime(ahead);
    m_Followed += ahead;
  }

  // Now and then the device shows another program for a while, or sleeps. All of that time passes in the frame in which
  // the game comes back.
  void napAtTimes() {
    if (m_Player->played() < m_NextNap) return;
    constexpr int LENGTHS[] = {1, 60, 900, 2 * 86400};  // seconds
    const int length = LENGTHS[m_Naps() % std::size(LENGTHS)];
    logInfo("the player looks elsewhere for " + std::to_string(length) + " s");
    m_NextNap = m_Player->played() + m_Wishes.naps * std::uniform_real_distribution(0.0, 2.0)(m_Naps);
    lookAway(length);
  }
  void lookAway(int seconds) {
    m_Engine.pauseApp(true);
    skipTime(seconds);
    m_IsAway = true;
    m_Player->napped += seconds;
    m_Engine.step(seconds);
  }

  void measure() {
    const double ms = (cpuSeconds() - m_FrameBegan) * 1e3;
    if (m_IsLoading) m_SlowestWhileLoading = std::max(m_SlowestWhileLoading, ms);
    if (ms > m_Slowest) {
      m_Slowest = ms;
      m_SlowestStep = m_Player->step;
    }
  }

  void reach(const std::string& name) {
    if (!m_Wishes.isKilled) return;
    m_Player->milestones.push_back({{"name", name}});
    if (m_Wishes.survived.contains(name)) return;
    tell(m_Pipe, result());
    raise(SIGKILL);
  }

  const Wishes& m_Wishes;
  const json& m_Before;  // how the last run of the program has ended; empty: this is the first one
  const int m_Pipe;      // to the process that has started this run of the program
  Engine m_Engine;
  Window m_Window;
  std::unique_ptr<GameServer> m_Server;
  std::optional<Traveller> m_Player;
  Leftovers m_Leftovers{m_Engine};
  std::optional<Witness> m_Witness;
  std::optional<Fate> m_Fate;
  std::optional<Month> m_Month;
  int m_Listener;
  std::set<std::string> m_Errors;
  const std::chrono::steady_clock::time_point m_Began = std::chrono::steady_clock::now();
  double m_FrameBegan = 0;
  int64_t m_Followed = 0;  // seconds by which followTime() has set the server's clock forward
  int64_t m_Ahead = 0;     // seconds by which the server's clock is ahead of the real time
  double m_Slowest = 0;    // ms that the slowest frame took, without its drawing
  double m_SlowestWhileLoading = 0;
  bool m_IsLoading = false;  // a battle is being loaded
  std::string m_SlowestStep;
  std::minstd_rand m_Naps{unsigned(m_Wishes.seed)};
  double m_NextNap = m_Wishes.naps;
  bool m_IsAway = false;
};

// Runs the program once, in a process of its own, so that nothing stays in memory for the next run.
json live(const Wishes& wishes, void (Life::*play)(), const json& before = json::object()) {
  std::fflush(stdout);  // or the child prints the buffered text once more
  int ends[2];
  if (pipe(ends) != 0) throw std::runtime_error("no pipe");
  const pid_t child = fork();
  if (child == 0) {
    close(ends[0]);
    json result;
    try {
      Life life(wishes, ends[1], before);
      (life.*play)();
      result = life.result();
    } catch (const std::exception& error) {
      result = {{"errors", {error.what()}}};
    }
    tell(ends[1], result);
    _exit(0);
  }
  close(ends[1]);
  std::string text;
  char part[4096];
  for (ssize_t count; (count = read(ends[0], part, sizeof part)) > 0;) text.append(part, size_t(count));
  int status = 0;
  waitpid(child, &status, 0);
  if (text.empty()) return {{"errors", {"the program ended with " + std::to_string(status)}}};
  return json::parse(text);
}

// Kills the game at one step after another. The next run has to go on in the chapter in which the last one was killed,
// not in an earlier one.
int killAgainAndAgain(Wishes wishes) {
  auto chapter = [](const std::string& step) {
    if (step.starts_with("hero")) return 0;
    if (step.starts_with("Bootcamp")) return 1;
    if (step.starts_with("style")) return 2;
    return step == "home" ? 4 : 3;  // 3: a lesson of the second battle; each has a name of its own
  };
  int errors = 0;
  for (std::string end = "the first start"; end != "home";) {
    const json life = live(wishes, &Life::newcomer);
    for (auto& error : life["errors"]) {
      std::fprintf(stderr, "error: %s\n", std::string(error).c_str());
      errors++;
    }
    if (!life.contains("milestones") || life["milestones"].empty()) return 1;
    const std::string begin = life["milestones"].front()["name"];
    const bool isBack = !wishes.survived.empty() && chapter(begin) < chapter(end);
    std::printf("%-36s goes on at %s%s\n", end.c_str(), begin.c_str(), isBack ? ", and that is too early" : "");
    errors += isBack;
    wishes.survived.insert(end = life["milestones"].back()["name"]);
  }
  return errors > 0;
}

struct Comparison {
  std::string words;
  bool isRight;
};
// Compares what the player had when the game was killed with what he has in the next run of the program.
Comparison compare(const json& before, const json& life) {
  const json &last = before["last"], &first = life["first"];
  const int battles = int(last["battles"]) + bool(last["reported"]), gold = int(last["gold"]) + int(first["paid"]);
  const bool isRight = first["battles"] == battles && (first["gold"] == gold || last["asking"]);
  char words[200];
  std::snprintf(words, sizeof words, "killed in the %-8s with %3d battles and %5d gold, goes on with %3d and %5d%s",
                std::string(before["moment"]).c_str(), int(last["battles"]), int(last["gold"]), int(first["battles"]),
                int(first["gold"]), isRight ? "" : "  WRONG");
  return {words, isRight};
}

int killAtRandom(Wishes wishes) {
  int mistakes = 0;
  json before;
  for (int i = 0; i <= wishes.kills; i++, wishes.seed++) {
    const json life = live(wishes, &Life::endless);
    for (auto& error : life["errors"]) std::fprintf(stderr, "error: %s\n", std::string(error).c_str());
    mistakes += int(life["errors"].size());
    if (!life.contains("last")) return 1;
    if (!before.is_null()) {
      const auto [words, isRight] = compare(before, life);
      std::printf("%s\n", words.c_str());
      mistakes += !isRight;
    }
    before = life;
  }
  return mistakes > 0;
}

// Plays the whole journey. Each time the program is killed, a new run goes on with the journey.
json playAll(Wishes wishes) {
  json all{{"milestones", json::array()}, {"errors", json::array()}, {"lost", json::array()}};
  json last = json::object();
  const auto live = [&](void (Life::*play)()) {
    const json before = std::exchange(last, ::live(wishes, play, last));
    for (const char* list : {"milestones", "errors", "lost"})
      for (const json& one : last.value(list, json::array())) all[list].push_back(one);
    for (const char* latest : {"days", "dead"})
      if (last.contains(latest)) all[latest] = last[latest];
    if (last.contains("slowest") && (!all.contains("slowest") || last["slowest"]["ms"] > all["slowest"]["ms"]))
      all["slowest"] = last["slowest"];
    for (const char* most : {"slowestWhileLoading", "MB"})
      all[most] = std::max(all.value(most, 0.0), last.value(most, 0.0));
    if (!before.contains("moment") || !last.contains("first")) return;
    const auto [words, isRight] = compare(before, last);
    all["kills"].push_back(words);
    if (!isRight) all["errors"].push_back(words);
  };
  live(&Life::first);
  while (last.contains("moment")) {
    wishes.seed++;  // or the game is killed at the same moment again
    live(&Life::goOn);
  }
  if (wishes.until.empty()) live(&Life::second);  // starts the program once more after the journey
  return all;
}

}  // namespace

int main(int argc, char** argv) try {
  Wishes wishes;
  Option::Names steps;
  for (const Step* step : Step::all()) steps.push_back(step->name);
  std::vector<Option> options = wishes.options(std::move(steps));
  options.insert(
      options.end(),
      {{"--each SECONDS", wishes.each, 0, 3600, "with --pictures, one of every other moment of a battle"},
       {"--json", wishes.isJson, "what happened, for programs"},
       {"--veteran", wishes.isVeteran, "begins with the first steps behind him, and only picks a hero"},
       {"--modes", wishes.hasAllModes, "goes on with a battle in each mode, as somebody who has opened them all"},
       {"--hands HOW", wishes.hands, {"left", "swipe", "left swipe"}, "left-handed, and dashes without a button"},
       faultsOption(wishes.faults),
       {"--naps SECONDS", wishes.naps, 0, 86400, "looks elsewhere so often, for a moment, some minutes or two days"},
       {"--killed", wishes.isKilled,
        "kills the game at each step of a newcomer's way in turn, and tells where he goes on after it"},
       {"--kills N", wishes.kills, 0, 10000,
        "kills it at so many moments drawn by lot, and compares what the player has before and after"}});
  readOptions(argc, argv, options);
  if (wishes.data.empty()) {
    std::string folder = std::filesystem::temp_directory_path() / "journey-XXXXXX";
    wishes.data = mkdtemp(folder.data());
  }
  std::filesystem::create_directories(wishes.data);
  if (!wishes.pictures.empty()) std::filesystem::create_directories(wishes.pictures);
  Device::get().dataFolder = wishes.data;
  printLog(!wishes.isJson);
  // With threads of its own, the software renderer keeps the images of some earlier frames: over a month of play,
  // memory would seem to grow.
  if (wishes.days > 0) setenv("LP_NUM_THREADS", "0", 0);

  if (wishes.isKilled) return killAgainAndAgain(wishes);
  if (wishes.kills > 0 && wishes.days == 0) return killAtRandom(wishes);
  json all = playAll(wishes);

  std::set<std::string> reached;
  for (auto& milestone : all["milestones"]) {
    if (milestone["reached"]) reached.insert(milestone["name"]);
    if (!wishes.isJson)
      std::printf("%-24s %7.1f s  %s\n", std::string(milestone["name"]).c_str(), double(milestone["seconds"]),
                  milestone["reached"] ? "" : "not reached");
  }
  // Errors that a bad server explains aren't errors of the game.
  std::erase_if(all["errors"].get_ref<json::array_t&>(), [&](const std::string& error) {
    return !wishes.faults.empty() && std::any_of(std::begin(OF_SERVERS), std::end(OF_SERVERS),
                                                 [&](const char* words) { return error.find(words) != error.npos; });
  });
  int missed = 0;
  for (const Step* step : Life::stepsOf(wishes)) {
    if (!reached.contains(step->name)) {
      std::fprintf(stderr, "missed: %s\n", step->name.c_str());
      missed++;
    }
    if (step->name == wishes.until) break;
  }
  if (wishes.until.empty() && !reached.contains("restart")) missed++;
  for (auto& error : all["errors"]) std::fprintf(stderr, "error: %s\n", std::string(error).c_str());
  if (wishes.isJson) std::cout << all.dump() << std::endl;
  return missed || !all["errors"].empty();
} catch (const std::exception& error) {
  std::fprintf(stderr, "journey: %s\n", error.what());
  return 2;
}

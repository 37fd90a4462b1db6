// Two players become friends, play together, found a clan, fight its war and part, by touches alone
// CMake links: engine framework game servers playtests simulation lockstep
//
// What they do is told in playtests/journey/company/Story.cpp. All clocks go six times as fast as real ones.
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <set>
#include <thread>

#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/window/Window.h"
#include "framework/modules/Project.h"
#include "framework/realtime/RelayAddress.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ServerModule.h"
#include "framework/texts/TestLanguages.h"
#include "playtests/journey/company/Story.h"
#include "playtests/journey/steps/Traveller.h"
#include "servers/gameserver/GameServer.h"
#include "servers/relay/RelayServer.h"

using namespace engine;
using nlohmann::json;
using Clock = std::chrono::steady_clock;

namespace {
constexpr int SPEED = 6;  // at a higher speed, a busy machine can't keep up with its matches

double secondsSince(Clock::time_point begin) { return std::chrono::duration<double>(Clock::now() - begin).count(); }

// ---- One of the two games, in a process of its own. It plays the chapters that it is told.

// What the two processes say to each other, a line of text for each message.
class Line {
 public:
  explicit Line(int end) : m_End(end) {}
  void say(const json& message) {
    const std::string text = message.dump() + "\n";
    for (size_t at = 0; at < text.size();) {
      const ssize_t count = write(m_End, text.data() + at, text.size() - at);
      if (count <= 0) throw std::runtime_error("the other process is gone");
      at += size_t(count);
    }
  }
  std::optional<json> hear() {  // none: no new message has come
    char part[4096];
    ssize_t count = 0;
    while ((count = recv(m_End, part, sizeof part, MSG_DONTWAIT)) > 0) m_Rest.append(part, size_t(count));
    if (count == 0) throw std::runtime_error("the other process is gone");
    const size_t end = m_Rest.find('\n');
    if (end == std::string::npos) return std::nullopt;
    json message = json::parse(m_Rest.substr(0, end));
    m_Rest.erase(0, end + 1);
    return message;
  }

 private:
  int m_End;
  std::string m_Rest;
};

class Phone {
 public:
  Phone(const Wishes& wishes, Line& line, const json& servers)
      : m_Line(line),
        m_Window(m_Engine,
                 {.title = "Company", .width = int(wishes.size.x), .height = int(wishes.size.y), .isHidden = true}),
        m_Project(Corvane::Core::Project::start()),
        m_Player(wishes, m_Engine, Traveller::ServerClock{[this](int64_t seconds) {
                   m_Line.say({{"skipped", seconds}});
                 }}) {
    m_Listener = addLogListener([this](std::string_view text, std::string_view, LogLevel level) {
      if (level != LogLevel::Log && level != LogLevel::Warning) m_Line.say({{"error", text}});
    });
    Random::setSeed(wishes.seed);
    m_Engine.drawEach = 0;
    auto& project = m_Project.container();
    if (!wishes.language.empty())
      (void)Corvane::Core::speak(project.get<Corvane::Core::LocalizationModule>(), wishes.language);
    project.get<Corvane::Core::ServerEnviroment>().url = servers["url"];
    project.get<Corvane::Core::ServerEnviroment>().wsUrl = servers["socket"];
    m_Relay = servers["relay"];
    m_Engine.at(Stage::Input).add(&m_Window, [this] {
      if (std::exchange(m_IsAway, false)) m_Engine.pauseApp(false);
      keepPace();
    });
    Corvane::Core::holdScripts(m_Engine);
    (void)m_Engine.scenes.load("Start", Scenes::Load::Alone);
  }
  ~Phone() { removeLogListener(m_Listener); }

  void live() {
    while (true) {
      m_Player.run.wait(1 / 60.0);
      if (const auto order = m_Line.hear()) play(*order);
    }
  }

 private:
  void play(const json& order) {
    const Chapter& chapter = story()[order["chapter"]];
    m_IsAlone = chapter.isAlone;
    m_Project.container().get<Corvane::Core::RelayAddress>().address = m_IsAlone ? "" : m_Relay;
    if (chapter.seconds > 0) lookAway(chapter.seconds);
    const bool isReached = m_Player.milestone(chapter.name, [&] { return chapter.play(m_Player); });
    m_IsAlone = false;
    m_Line.say({{"reached", isReached}, {"played", m_Player.played()}});
  }
  // The phone lies aside for so many seconds. All of them pass in the frame in which the player takes it up again.
  void lookAway(int seconds) {
    m_Engine.pauseApp(true);
    m_IsAway = true;
    m_Player.napped += seconds;
    m_Engine.step(seconds);
  }
  // Both phones must see the same time while their players meet. A player alone goes as fast as he can.
  void keepPace() {
    const auto now = Clock::now();
    m_Next = std::max(m_Next + std::chrono::microseconds(int64_t(Time::unscaledDelta() * 1e6 / SPEED)),
                      now - std::chrono::milliseconds(100));
    if (m_IsAlone || Time::unscaledDelta() > 1) m_Next = now;
    std::this_thread::sleep_until(m_Next);
    if (const auto second = int64_t(m_Player.played());
        second > std::exchange(m_LastTold, std::max(second, m_LastTold)))
      m_Line.say({{"played", second}});
  }

  Line& m_Line;
  Engine m_Engine;
  Window m_Window;
  Corvane::Core::Project& m_Project;
  Traveller m_Player;
  std::string m_Relay;  // the address of the relay over which the players meet
  int m_Listener;
  bool m_IsAway = false, m_IsAlone = false;
  Clock::time_point m_Next;
  int64_t m_LastTold = 0;
};

// ---- The servers, and the process that tells both games what comes next

class Player {
 public:
  Player(std::string name, Wishes wishes, int number) : m_Name(std::move(name)) {
    wishes.seed += uint64_t(number);
    for (std::string* folder : {&wishes.data, &wishes.pictures})
      if (!folder->empty()) std::filesystem::create_directories(*folder += "/" + m_Name);
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM, 0, ends) != 0) throw std::runtime_error("no way to another process");
    std::fflush(stdout);  // or the child prints the buffered text once more
    m_Process = fork();
    if (m_Process == 0) {
      close(ends[0]);
      live(wishes, ends[1]);
    }
    close(ends[1]);
    m_Line.emplace(ends[0]);
  }
  void say(const json& message) { m_Line->say(message); }
  void play(size_t chapter) {
    say({{"chapter", chapter}});
    isBusy = true;
  }
  void listen(const Chapter& chapter, std::set<std::string>& faults) {
    while (const auto message = m_Line->hear()) {
      played = message->value("played", played);
      toSkip += message->value("skipped", int64_t(0));
      if (message->contains("error")) faults.insert(m_Name + ": " + std::string((*message)["error"]));
      if (!message->contains("reached")) continue;
      isBusy = false;
      if (!(*message)["reached"]) faults.insert(m_Name + " missed: " + chapter.name);
    }
  }
  void end() {
    kill(m_Process, SIGKILL);
    waitpid(m_Process, nullptr, 0);
  }

  double played = 0;   // seconds that he has played
  int64_t toSkip = 0;  // seconds by which the server's clock must still be set forward
  bool isBusy = false;

 private:
  [[noreturn]] static void live(const Wishes& wishes, int end) {
    Line line(end);
    try {
      Device::get().dataFolder = wishes.data;
      printLog(false);
      std::ofstream log(wishes.data + "/log");
      addLogListener([&log](std::string_view text, std::string_view, LogLevel) {
        log << Time::unscaledNow() << " " << text << std::endl;
      });
      std::optional<json> servers;
      while (!(servers = line.hear())) std::this_thread::sleep_for(std::chrono::milliseconds(1));
      Phone(wishes, line, *servers).live();
    } catch (const std::exception& error) {
      std::fprintf(stderr, "company: %s\n", error.what());
    }
    _exit(1);
  }
  const std::string m_Name;
  pid_t m_Process;
  std::optional<Line> m_Line;
};

class Company {
 public:
  explicit Company(const Wishes& wishes)
      : m_Players{{"Ann", wishes, 0}, {"Ben", wishes, 1}},
        m_Server({.data = wishes.data + "/players.db", .veterans = true, .neighbours = true}),
        m_Relay({.players = wishes.data + "/players.db", .speed = SPEED}) {
    for (Player& player : m_Players)
      player.say({{"url", m_Server.url()}, {"socket", m_Server.wsUrl()}, {"relay", m_Relay.address()}});
  }
  ~Company() {
    for (Player& player : m_Players) player.end();
  }

  void play(size_t number) {
    const Chapter& chapter = story()[number];
    const Clock::time_point begin = Clock::now();
    if (chapter.seconds > 0) m_Server.skipTime(chapter.seconds);
    for (size_t who = 0; who < std::size(m_Players); who++)
      if (chapter.who & 1 << who) m_Players[who].play(number);
    for (; std::ranges::any_of(m_Players, &Player::isBusy); followTime()) {
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
      for (Player& player : m_Players) {
        player.listen(chapter, faults);
        m_Server.skipTime(std::exchange(player.toSkip, 0));
      }
    }
    std::printf("%-30s %5.1f s\n", chapter.name, secondsSince(begin));
    std::fflush(stdout);
  }
  std::set<std::string> faults;

 private:
  // Puts the server's clock ahead, so that it goes as fast as the players' clocks.
  void followTime() {
    const double played = std::max(m_Players[0].played, m_Players[1].played);
    const auto ahead = int64_t(played - secondsSince(m_Began)) - m_Followed;
    if (ahead < 1) return;
    m_Server.skipTime(ahead);
    m_Followed += ahead;
  }

  Player m_Players[2];  // their processes are forked before the servers start threads
  GameServer m_Server;
  RelayServer m_Relay;
  const Clock::time_point m_Began = Clock::now();
  int64_t m_Followed = 0;  // seconds by which followTime() has set the server's clock forward
};
}  // namespace

int main(int argc, char** argv) try {
  Wishes wishes;
  Option::Names chapters;
  for (const Chapter& chapter : story()) chapters.emplace_back(chapter.name);
  readOptions(argc, argv, wishes.options(std::move(chapters)));
  std::string folder = std::filesystem::temp_directory_path() / "company-XXXXXX";
  if (wishes.data.empty()) wishes.data = mkdtemp(folder.data());
  std::filesystem::create_directories(wishes.data);
  signal(SIGPIPE, SIG_IGN);

  const Clock::time_point begin = Clock::now();
  Company company(wishes);
  for (size_t i = 0; i < story().size() && company.faults.empty(); i++) {
    const int times = story()[i].isDaily ? wishes.days : 1;
    for (int time = 0; time < times && company.faults.empty(); time++) company.play(i);
    if (story()[i].name == wishes.until) break;
  }
  for (const std::string& fault : company.faults) std::fprintf(stderr, "%s\n", fault.c_str());
  std::printf("%.0f s, %s; their devices and logs lie in %s\n", secondsSince(begin),
              company.faults.empty() ? "all well" : "FAULTS", wishes.data.c_str());
  return !company.faults.empty();
} catch (const std::exception& error) {
  std::fprintf(stderr, "company: %s\n", error.what());
  return 2;
}

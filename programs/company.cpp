// Two players become friends, play together, found a clan, fight its war and part, by touches alone: ./run company
// rooms: engine framework game outside simulation lockstep
//
// --pictures FOLDER   what either of them sees at the end of each chapter
// --size 540x960  --language trial  --seed 1  --until "a clan war"
// --data FOLDER       where their devices lie
// What they do is told in outside/journey/company/Story.cpp. All clocks go eight times as fast as real ones.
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
#include "framework/core/LocalizationModule.h"
#include "framework/core/Project.h"
#include "framework/realtime/RelayAddress.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ServerModule.h"
#include "outside/gameserver/GameServer.h"
#include "outside/journey/company/Story.h"
#include "outside/journey/steps/Traveller.h"
#include "outside/relay/RelayServer.h"

using namespace engine;
using nlohmann::json;
using Clock = std::chrono::steady_clock;

namespace {
constexpr int SPEED = 8;

double secondsSince(Clock::time_point begin) { return std::chrono::duration<double>(Clock::now() - begin).count(); }

// ---- One of the two games, in a process of its own. It plays the chapters that it is told.

// Between the two processes, a line for each message.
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
  std::optional<json> hear() {  // none: nothing was said since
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
        m_Player(wishes, m_Engine, {}) {
    m_Listener = addLogListener([this](std::string_view text, std::string_view, LogLevel level) {
      if (level != LogLevel::Log && level != LogLevel::Warning) m_Line.say({{"error", text}});
    });
    Random::setSeed(wishes.seed);
    m_Engine.drawEach = 0;
    auto& project = m_Project.container();
    if (!wishes.language.empty()) project.get<Corvane::Core::LocalizationModule>().ChangeLanguage(wishes.language);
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
  // The phone lies aside; the frame in which he takes it up again has all that time.
  void lookAway(int seconds) {
    m_Engine.pauseApp(true);
    m_IsAway = true;
    m_Player.napped += seconds;
    m_Engine.step(seconds);
  }
  // Both must see the same time while they have to do with each other. Who plays alone goes as fast as he can.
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
  std::string m_Relay;  // where others are met
  int m_Listener;
  bool m_IsAway = false, m_IsAlone = false;
  Clock::time_point m_Next;
  int64_t m_LastTold = 0;
};

// ---- Their servers, and who tells them what comes next

class Player {
 public:
  Player(std::string name, Wishes wishes) : name(std::move(name)) {
    for (std::string* folder : {&wishes.data, &wishes.pictures})
      if (!folder->empty()) std::filesystem::create_directories(*folder += "/" + this->name);
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM, 0, ends) != 0) throw std::runtime_error("no way to another process");
    std::fflush(stdout);  // or the child prints it once more
    m_Process = fork();
    if (m_Process == 0) {
      close(ends[0]);
      live(wishes, ends[1]);
    }
    close(ends[1]);
    m_Line.emplace(ends[0]);
  }
  void say(const json& message) { m_Line->say(message); }
  std::optional<json> hear() { return m_Line->hear(); }
  void end() {
    kill(m_Process, SIGKILL);
    waitpid(m_Process, nullptr, 0);
  }

  const std::string name;
  double played = 0;  // seconds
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
  pid_t m_Process;
  std::optional<Line> m_Line;
};

}  // namespace

int main(int argc, char** argv) try {
  Wishes wishes;
  for (int i = 1; i + 1 < argc; i += 2) {
    const std::string option = argv[i], value = argv[i + 1];
    if (option == "--seed") wishes.seed = std::stoull(value);
    else if (option == "--size") read(Value{Value::Kind::Word, value, {}, {}}, wishes.size);
    else if (option == "--language") wishes.language = value;
    else if (option == "--pictures") wishes.pictures = value;
    else if (option == "--data") wishes.data = value;
    else if (option == "--until") wishes.until = value;
    else throw std::runtime_error("there is no option " + option);
  }
  std::string folder = std::filesystem::temp_directory_path() / "company-XXXXXX";
  if (wishes.data.empty()) wishes.data = mkdtemp(folder.data());
  std::filesystem::create_directories(wishes.data);
  signal(SIGPIPE, SIG_IGN);

  Wishes his = wishes;
  his.seed++;
  Player players[] = {{"Ann", wishes}, {"Ben", his}};  // before the servers have threads
  GameServer server({.data = wishes.data + "/players.db", .veterans = true, .neighbours = true});
  RelayServer relay({.players = wishes.data + "/players.db", .speed = SPEED});
  for (Player& player : players)
    player.say({{"url", server.url()}, {"socket", server.wsUrl()}, {"relay", relay.address()}});

  const Clock::time_point begin = Clock::now();
  std::set<std::string> faults;
  int64_t ahead = 0;  // seconds by which the server's clock was moved, as the players' are faster
  for (size_t i = 0; i < story().size() && faults.empty(); i++) {
    const Chapter& chapter = story()[i];
    const Clock::time_point chapterBegan = Clock::now();
    if (chapter.seconds > 0) server.skipTime(chapter.seconds);
    for (int who = 0; who < 2; who++)
      if (chapter.who & 1 << who) {
        players[who].say({{"chapter", i}});
        players[who].isBusy = true;
      }
    while (std::ranges::any_of(players, &Player::isBusy)) {
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
      for (Player& player : players)
        while (const auto message = player.hear()) {
          player.played = message->value("played", player.played);
          if (message->contains("error")) faults.insert(player.name + ": " + std::string((*message)["error"]));
          if (!message->contains("reached")) continue;
          player.isBusy = false;
          if (!(*message)["reached"]) faults.insert(player.name + " missed: " + chapter.name);
        }
      const auto early = int64_t(std::max(players[0].played, players[1].played) - secondsSince(begin)) - ahead;
      if (early < 1) continue;
      server.skipTime(early);
      ahead += early;
    }
    std::printf("%-30s %5.1f s\n", chapter.name, secondsSince(chapterBegan));
    std::fflush(stdout);
    if (chapter.name == wishes.until) break;
  }
  for (Player& player : players) player.end();
  for (const std::string& fault : faults) std::fprintf(stderr, "%s\n", fault.c_str());
  std::printf("%.0f s, %s; their devices and logs lie in %s\n", secondsSince(begin),
              faults.empty() ? "all well" : "FAULTS", wishes.data.c_str());
  return !faults.empty();
} catch (const std::exception& error) {
  std::fprintf(stderr, "company: %s\n", error.what());
  return 2;
}

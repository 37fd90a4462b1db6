// Several games play matches over one relay, and are killed, stopped and started again
// CMake links: engine framework game servers playtests simulation lockstep
#include <fcntl.h>
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <iostream>
#include <random>
#include <set>
#include <sstream>
#include <thread>

#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/ScriptedRun.h"
#include "engine/window/Window.h"
#include "framework/modules/Project.h"
#include "framework/modules/Scene.h"
#include "framework/realtime/RelayAddress.h"
#include "framework/server/ServerModule.h"
#include "game/flow/events/MatchEvents.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/hud/parts/ScriptedThumbs.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/headless/MatchOptions.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/networking/RealtimePartyBuilder.h"
#include "game/match/view/PlayerCamera.h"
#include "game/requests/DebugRequests.h"
#include "servers/gameserver/GameServer.h"
#include "servers/relay/RelayServer.h"

using namespace engine;
using namespace QV;
using Clock = std::chrono::steady_clock;

namespace {
// ---- One game, in a process of its own. It prints a line for each event, and the referee reads the lines:
//   home CODE (before a match), playing ROOM, back ROOM (reconnected), master (of the room), round (has ended),
//   frame NUMBER CHECKSUM, desync, astray (the camera shows somebody else), decided (the match is over for the player),
//   over PLACE KILLS COINS (the server has answered), home (after the last match), error TEXT

struct Seat {
  std::string relay, server, socket, data, mode, party;  // party: "leads", or the leader's code
  uint64_t seed;
};

class OneGame {
 public:
  explicit OneGame(const Seat& seat)
      : m_Seat(seat),
        m_Window(m_Engine, {.title = "Together", .width = 540, .height = 1170, .isHidden = true}),
        m_Run(m_Engine) {
    Random::setSeed(seat.seed);
    m_Engine.drawEach = 0;
    auto& project = Corvane::Core::Project::start().container();
    auto& enviroment = project.get<Corvane::Core::ServerEnviroment>();
    enviroment.url = seat.server;
    enviroment.wsUrl = seat.socket;
    project.get<Corvane::Core::RelayAddress>().address = seat.relay;
    // In real time, as other players don't wait.
    m_Engine.at(Stage::Input).add(&m_Window, [next = Clock::now()]() mutable {
      next = std::max(next + std::chrono::microseconds(int64_t(Time::unscaledDelta() * 1e6)),
                      Clock::now() - std::chrono::milliseconds(100));
      Time::setDate(double(std::time(nullptr)));  // as Window::run does
      std::this_thread::sleep_until(next);
    });
    auto& events = project.get<Corvane::Core::EventAggregator>();
    events.GetEvent<Events::GameStart>().Subscribe([this](auto&) { begin("playing"); });
    events.GetEvent<Events::GameReconnected>().Subscribe([this](auto&) { begin("back"); });
    events.GetEvent<Events::ShowRoundEndTeamBattle>().Subscribe([](auto&) { std::puts("round"); });
    events.GetEvent<Events::ShowRoundEndTournament>().Subscribe([](auto&) { std::puts("round"); });
    events.GetEvent<Events::BattleEndedForMe>().Subscribe([](auto&) { std::puts("decided"); });
    events.GetEvent<Events::BattleEndForMeEvent>().Subscribe([](const Events::BattleEndForMeEvent& end) {
      std::printf("over %d %d %d\n", end.playerPosition, end.playerKills, end.playerCoins);
    });
    (void)m_Engine.scenes.load("Start", Scenes::Load::Alone);
  }

  // Goes to the main menu, plays one battle to its end, and returns to the menu.
  void play() {
    until([this] { return isSeen("MainScreen") || tap("PickHeroScreen/Page/Choice/Left/Pick") || comesBack(); }, 120);
    for (int attempts = 0; !m_HasPlayed && attempts < 3; attempts++) {  // he may be thrown out before a match begins
      goIntoBattle();
      until(
          [this] {
            return m_HasPlayed || (comesBack(), isSeen("MainScreen") && !service<GameFlowManager>().isInGameState());
          },
          150);
    }
    for (bool isHome = false; !isHome; m_Run.wait(0.5)) {
      if (m_PictureAt > 0 && Time::unscaledNow() > m_PictureAt) {
        m_Run.picture(m_Seat.data + "/" + m_How + ".png");
        m_PictureAt = 0;
      }
      comesBack();
      tap("Continue");
      isHome = m_HasPlayed && isSeen("MainScreen");
    }
    std::printf("home\n");
  }

 private:
  template <class T> T& service() { return *m_Engine.scenes.find("MainScene")->all<T>().front(); }
  bool isSeen(std::string_view path) { return m_Run.until(path, 0); }
  bool tap(std::string_view path) {
    if (!isSeen(path)) return false;
    m_Run.wait(0.5);
    m_Run.tap(path);
    return false;
  }
  // Says yes to whatever the game asks. True once the player has come into a match.
  bool comesBack() {
    for (const char* yes : {"TermsDialog/Window/Agree", "GenericDialog/Window/Main", "GenericDialog/Window/Confirm"})
      tap(yes);
    return m_HasPlayed;
  }
  template <class Condition> void until(Condition condition, double seconds) {
    for (const double end = Time::unscaledNow() + seconds; !condition(); m_Run.wait(0.2))
      if (Time::unscaledNow() > end) throw std::runtime_error("waited in vain");
  }

  void openTeamModes() {
    auto gift = std::make_shared<Server::DebugAddRewardServerAction>(Server::RewardType::ModeSlot, 1, "Group1");
    auto task = Corvane::Core::Project::current().container().get<Corvane::Core::ServerModule>().LoadRequest(gift);
    until([&] { return task.isDone(); }, 30);
    auto refresh = service<Meta::PlayerManager>().RefreshPlayerDayaAsync();
    until([&] { return refresh.isDone(); }, 30);
  }

  void goIntoBattle() {
    if (!m_Seat.party.empty()) openTeamModes();
    auto& record = service<Meta::PlayerManager>().data;
    record.battleAnalytics().gameModsData["Deathmatch"].played += 10;  // else he would count as a beginner
    auto& flow = service<GameFlowManager>();
    auto code = service<Meta::PlayerManager>().GenerateTeamCodeAction();
    until([&] { return code.isDone(); }, 30);
    std::printf("home %s\n", record.teamCode().c_str());
    auto mode = service<Meta::ModeSlotsManager>().GetGameModeSettings(m_Seat.mode);
    if (!mode) throw std::runtime_error("there is no mode " + m_Seat.mode);
    // Without a `party`, the player starts alone. After a restart, he may still be in the party of his last battle. He
    // leaves that party, or he would wait for its members in vain.
    if (m_Seat.party.empty()) {
      if (flow.teamState() != Events::TeamCreatingState::NoTeam) flow.LeaveTeam();
      return void(flow.StartGameMode(mode));
    }
    if (m_Seat.party == "leads") {  // players who know his code join him; he waits until all are ready
      until([&] { return flow.teamState() == Events::TeamCreatingState::AllReady; }, 60);
      service<Networking::RealtimeConnection>().partyBuilder()->ChangeGameMode(mode, true);
      (void)flow.StartSelectedGameMode();
    } else {
      auto join = flow.JoinTeamAsync(m_Seat.party);
      until([&] { return join.isDone(); }, 60);
      m_Run.wait(2);
      flow.SetReady();
    }
    // Until the battle begins, the main screen is still open, and play() would believe that the player was thrown out.
    until([&] { return flow.isInGameState(); }, 60);
  }

  void begin(const char* how) {
    m_HasPlayed = true;
    m_How = how;
    m_PictureAt = Time::unscaledNow() + 4;
    const auto* room = service<Networking::RealtimeConnection>().client().room();
    std::printf("%s %s\n", how, room ? room->name.c_str() : "alone");
    for (engine::Scene* scene : m_Engine.scenes.all())
      for (QV::Game::MatchRunner* runner : scene->all<QV::Game::MatchRunner>())
        runner->viewUpdated.add(runner, [this](const QV::Game::Moment& moment) { tell(moment); });
    if (!m_Thumbs) m_Thumbs = &Object::create("Thumbs").add<Gui::ScriptedThumbs>();
  }
  void tell(const QV::Game::Moment& moment) {
    constexpr int EACH = 20;
    // Ticks often come in pairs, of which only the second one's frame is seen here: its number may always be odd.
    if (moment.verified.Number % EACH < 2 && moment.verified.Number != m_LastTold) {
      m_LastTold = moment.verified.Number;
      std::printf("frame %d %llx\n", m_LastTold, (unsigned long long)moment.game.verified().CalculateChecksum());
    }
    if (moment.game.desync() && !std::exchange(m_HasDrifted, true))
      std::printf("desync %d %s\n", moment.game.desync()->frame, moment.game.desync()->record.c_str());
    lookAtCamera(moment);
    auto& relay = service<Networking::RealtimeConnection>();
    const bool isMaster = relay.isOnline() && relay.client().room()->isMaster();
    if (isMaster && !std::exchange(m_IsMaster, isMaster)) std::printf("master\n");
  }

  // While a player lives, the camera must show him.
  void lookAtCamera(const QV::Game::Moment& moment) {
    const PlayerHolder& own = moment.now.Global().playerHolders[moment.local];
    const EntityRef seen = m_Engine.scenes.find("GameScene1")->all<QV::Game::PlayerCamera>().front()->showedFor;
    const bool isAstray =
        own.state == PlayerState::Live && moment.verified.exists(own.character) && seen != own.character;
    m_Astray = isAstray ? m_Astray + 1 : 0;
    if (m_Astray == 30) std::printf("astray\n");
  }

  const Seat& m_Seat;
  Engine m_Engine;
  Window m_Window;
  ScriptedRun m_Run;
  Ref<Gui::ScriptedThumbs> m_Thumbs;
  bool m_HasPlayed = false, m_HasDrifted = false, m_IsMaster = false;
  int m_LastTold = 0, m_Astray = 0;  // astray: frames in which the camera shows somebody else
  std::string m_How;                 // how he came into the match: "playing" (from its start) or "back"
  double m_PictureAt = 0;            // when a picture of the match is due; 0: never
};

// ---- The referee

struct Player {
  std::string name, folder, code;
  pid_t process = 0;
  int lines = -1;
  std::string rest, room;
  bool isPlaying = false, isOver = false, hasFinished = false, isMaster = false, isGone = false;
  bool isDecided = false;     // the match is over for him: he needn't come back to it
  bool hasLostMatch = false;  // he missed the end of his match: judge() expects no result from him
  int newest = 0;
  std::string awaitedIn;  // the room that he should come back to; empty: he needn't
  std::string result;
  Clock::time_point stoppedUntil{};  // he is stopped by a signal until then
};

class Match {
 public:
  Match(int number, const Seat& seat, int players, bool isCalm, bool isParty)
      : m_Number(number), m_Seat(seat), m_Random(unsigned(seat.seed) + unsigned(number)), m_IsCalm(isCalm) {
    m_Seat.seed += uint64_t(number) * 1000;
    for (int i = 0; i < players; i++) {
      Player& player = m_Players.emplace_back();
      player.name = std::string(1, char('A' + i));
      player.folder = seat.data + "/" + std::to_string(number) + player.name;
      std::filesystem::create_directories(player.folder);
      if (i != 1 || !isParty) start(player, isParty && i == 0 ? "leads" : "");
    }
    m_IsParty = isParty;
  }

  bool run() {
    const auto end = Clock::now() + std::chrono::minutes(8);
    auto next = Clock::time_point::max();
    int left = m_IsCalm ? 0 : 3;
    while (Clock::now() < end && !std::ranges::all_of(m_Players, &Player::hasFinished)) {
      listen();
      const auto now = Clock::now();
      if (next == Clock::time_point::max() && std::ranges::all_of(m_Players, &Player::isPlaying))
        next = now + seconds(5, 20);
      for (Player& player : m_Players)
        if (player.stoppedUntil != Clock::time_point() && now > player.stoppedUntil) {
          kill(player.process, SIGCONT);
          player.stoppedUntil = {};
          if (std::exchange(player.isGone, false)) {
            if (mustComeBack(player)) player.awaitedIn = player.room;
            else player.hasLostMatch = true;
          }
          next = now + seconds(15, 25);
        }
      if (m_BetweenRounds && left > 0) {
        killAndRestart(*m_BetweenRounds, " between two rounds");
        left--;
        next = now + seconds(20, 40);
      }
      m_BetweenRounds = nullptr;
      if (left > 0 && now > next) {
        disturb(left-- == 2);
        next = now + seconds(20, 40);
      }
    }
    return judge();
  }

 private:
  std::chrono::seconds seconds(int least, int most) {
    return std::chrono::seconds(std::uniform_int_distribution(least, most)(m_Random));
  }

  void start(Player& player, const std::string& party) {
    int out[2];
    if (pipe(out) != 0) throw std::runtime_error("no pipe");
    const std::string seed = std::to_string(m_Seat.seed + uint64_t(player.name[0])), logFile = player.folder + "/log";
    player.process = fork();
    if (player.process == 0) {
      const int log = open(logFile.c_str(), O_CREAT | O_APPEND | O_WRONLY, 0644);
      dup2(out[1], 1);
      dup2(log, 2);
      for (int each : {out[0], out[1], log}) close(each);
      execl("/proc/self/exe", "together", "--play", m_Seat.relay.c_str(), m_Seat.server.c_str(), m_Seat.socket.c_str(),
            player.folder.c_str(), m_Seat.mode.c_str(), party.c_str(), seed.c_str(), nullptr);
      _exit(127);
    }
    close(out[1]);
    player.lines = out[0];
    fcntl(player.lines, F_SETFL, O_NONBLOCK);
    fcntl(player.lines, F_SETFD, FD_CLOEXEC);
  }
  void stop(Player& player) {
    kill(player.process, SIGKILL);
    waitpid(player.process, nullptr, 0);
    close(player.lines);
    player.isMaster = false;
  }

  void listen() {
    std::vector<pollfd> all;
    for (const Player& player : m_Players) all.push_back({player.process ? player.lines : -1, POLLIN, 0});
    poll(all.data(), all.size(), 100);
    for (size_t i = 0; i < all.size(); i++) {
      Player& player = m_Players[i];
      char text[65536];
      ssize_t count = all[i].revents ? 1 : 0;
      while (count > 0 && (count = read(player.lines, text, sizeof text)) > 0) player.rest.append(text, size_t(count));
      const bool hasEnded = all[i].revents && count == 0;
      for (size_t line; (line = player.rest.find('\n')) != std::string::npos; player.rest.erase(0, line + 1))
        hear(player, player.rest.substr(0, line));
      if (hasEnded && !std::exchange(player.hasFinished, true)) m_Faults.insert(player.name + " ended too early");
    }
  }

  void hear(Player& player, const std::string& line) {
    std::istringstream words(line);
    std::string what;
    words >> what;
    if (what == "frame") {
      int number = 0;
      std::string checksum;
      words >> number >> checksum;
      player.newest = number;
      if (m_Checksums.try_emplace({player.room, number}, checksum).first->second != checksum)
        m_Faults.insert(player.name + " has drifted away");
      m_Compared++;
      return;
    }
    std::printf("  %d %s %s\n", m_Number, player.name.c_str(), line.c_str());
    std::fflush(stdout);
    if (what == "home" && !(words >> player.code)) player.hasFinished = true;
    else if (what == "home" && m_IsParty) introduce(player);
    if (what == "home" && !player.awaitedIn.empty()) comesHomeInstead(player);
    if (what == "playing" || what == "back") {
      std::getline(words, player.room);
      if (player.room == " alone") player.room = player.name;  // against bots, each in a match of his own
    }
    if (what == "playing") player.isPlaying = true;
    if (what == "back") player.awaitedIn.clear();
    if (what == "master")
      for (Player& each : m_Players) each.isMaster = &each == &player;
    if (what == "decided") player.isDecided = true;
    if (what == "over") {
      player.isOver = true;
      player.result = line;
    }
    if (what == "round" && isAble(player) && m_Random() % 2) m_BetweenRounds = &player;
    if (what == "astray") m_Faults.insert(player.name + " lives and sees somebody else");
    if (what == "desync" || what == "error") m_Faults.insert(player.name + ": " + line);
  }
  // Starts the second player, who joins the leader by his code. This is done only once, though the leader may return to
  // the main menu several times.
  void introduce(Player& player) {
    if (&player == &m_Players[0] && !m_Players[1].process) start(m_Players[1], player.code);
  }

  // A player who should return to his match has come to the main menu instead. That is a fault only while others still
  // play the match: without them, the match may have ended.
  void comesHomeInstead(Player& player) {
    if (hasCompany(player, player.awaitedIn)) m_Faults.insert(player.name + " didn't come back");
    else player.hasLostMatch |= player.hasFinished;  // a player who hasn't finished plays another match to its end
    player.awaitedIn.clear();
  }

  bool hasCompany(const Player& player, const std::string& room) const {
    return std::ranges::any_of(m_Players, [&](const Player& other) {
      const bool isThere = !other.isOver && other.stoppedUntil == Clock::time_point();
      return &other != &player && other.room == room && isThere;
    });
  }

  // Without other players, a match may end as soon as the player leaves it: then he needn't come back.
  bool mustComeBack(const Player& player) const { return !player.isDecided && hasCompany(player, player.room); }

  static bool isAble(const Player& player) { return !player.isOver && player.stoppedUntil == Clock::time_point(); }
  void disturb(bool atMaster) {
    std::vector<Player*> able;
    for (Player& player : m_Players)
      if (isAble(player) && (!atMaster || player.isMaster)) able.push_back(&player);
    if (able.empty()) return;
    Player& player = *able[m_Random() % able.size()];
    const char* who = player.isMaster ? " (master)" : "";
    if (m_Random() % 2) killAndRestart(player, who);
    else {
      const auto time = std::chrono::seconds(std::array{5, 12, 35}[m_Random() % 3]);
      player.isGone = time > std::chrono::seconds(30);  // stopped for so long, a player is thrown out of the match
      std::printf("  %d %s%s stands still for %d s\n", m_Number, player.name.c_str(), who, int(time.count()));
      kill(player.process, SIGSTOP);
      player.stoppedUntil = Clock::now() + time;
    }
    std::fflush(stdout);
  }

  void killAndRestart(Player& player, const char* when) {
    std::printf("  %d %s%s is killed, and starts again\n", m_Number, player.name.c_str(), when);
    std::fflush(stdout);
    stop(player);
    start(player, "");
    if (mustComeBack(player)) player.awaitedIn = player.room;
    player.isDecided = false;  // a player whose result was known now plays another match
    player.room.clear();       // until he is back, he doesn't count as company for others
  }

  bool judge() {
    std::map<std::string, int> newestIn;  // the newest frame that any player has told, by room
    int newest = 0;
    for (const Player& player : m_Players) {
      newest = std::max(newest, player.newest);
      newestIn[player.room] = std::max(newestIn[player.room], player.newest);
    }
    for (Player& player : m_Players) {
      if (!player.isOver && !player.hasLostMatch) m_Faults.insert(player.name + " didn't see its end");
      const bool isBehind = !player.hasLostMatch && player.newest < newestIn[player.room] - 600;
      if (isBehind) m_Faults.insert(player.name + " fell behind");
      if (!player.awaitedIn.empty()) m_Faults.insert(player.name + " didn't come back");
      if (player.process) stop(player);
    }
    std::printf("match %d: %d s in %zu rooms, %d frames compared, %s\n", m_Number, newest / 60, newestIn.size(),
                m_Compared, m_Faults.empty() ? "all well" : "FAULTS");
    for (const std::string& fault : m_Faults) std::printf("  %s\n", fault.c_str());
    std::fflush(stdout);
    return m_Faults.empty();
  }

  int m_Number;
  Seat m_Seat;
  std::mt19937 m_Random;
  bool m_IsCalm, m_IsParty = false;
  std::vector<Player> m_Players;
  std::map<std::pair<std::string, int>, std::string> m_Checksums;  // by room and frame
  std::set<std::string> m_Faults;
  int m_Compared = 0;
  Player* m_BetweenRounds = nullptr;  // a player who has just seen a round end: run() may kill and restart his program
};
}  // namespace

static int playAlone(char** words) try {
  const Seat seat{words[0], words[1], words[2], words[3], words[4], words[5], std::stoull(words[6])};
  setvbuf(stdout, nullptr, _IOLBF, 0);
  printLog(false);
  addLogListener([](std::string_view text, std::string_view, engine::LogLevel) {
    std::fprintf(stderr, "%.1f %.*s\n", Time::unscaledNow(), int(text.size()), text.data());
  });
  Device::get().dataFolder = seat.data;
  OneGame(seat).play();
  return 0;
} catch (const std::exception& error) {
  std::printf("error %s\n", error.what());
  return 1;
}

int main(int argc, char** argv) try {
  if (argc == 9 && std::string(argv[1]) == "--play") return playAlone(argv + 2);
  int matches = 3, players = 4, delay = 0;
  bool isCalm = false, isParty = false;
  Seat seat{.seed = 1};
  readOptions(argc, argv,
              {{"--matches N", matches, 1, 10000, "one after the other"},
               {"--players N", players, 1, 20, "games that take part"},
               {"--mode NAME", seat.mode, modeNames, "what they play"},
               {"--seed N", seat.seed, 0, UINT64_MAX, "the same seed disturbs them alike"},
               {"--party", isParty, "the first two go as a party"},
               {"--calm", isCalm, "nobody is disturbed"},
               {"--delay N", delay, 0, 5000, "milliseconds that a message takes, there and back"},
               {"--data FOLDER", seat.data, Path::OwnFolder, "where the devices lie, and their logs"}});
  if (seat.mode.empty()) seat.mode = isParty ? "TeamDeathmatch" : "Plunder";
  std::string folder = std::filesystem::temp_directory_path() / "together-XXXXXX";
  if (seat.data.empty()) seat.data = mkdtemp(folder.data());
  std::filesystem::create_directories(seat.data);
  Device::get().dataFolder = seat.data;
  signal(SIGPIPE, SIG_IGN);
  GameServer server({.data = seat.data + "/players.db", .veterans = true});
  RelayServer relay({.regions = {{.delay = delay, .jitter = delay / 8}}, .players = seat.data + "/players.db"});
  seat.relay = relay.address();
  seat.server = server.url();
  seat.socket = server.wsUrl();
  int well = 0;
  for (int i = 1; i <= matches; i++) well += Match(i, seat, players, isCalm, isParty).run();
  std::printf("%d of %d matches went well; their devices and logs lie in %s\n", well, matches, seat.data.c_str());
  return well < matches;
} catch (const std::exception& error) {
  std::fprintf(stderr, "together: %s\n", error.what());
  return 2;
}

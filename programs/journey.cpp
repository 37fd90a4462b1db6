// Plays the game as a newcomer would, by touches alone, and tells how far he got: ./run journey --seed 3 --pictures DIR
// rooms: engine framework game outside simulation lockstep
//
// --size 540x960  --language Trial  --battles 5  --pictures FOLDER  --json  --data FOLDER
// --veteran   begins with the first steps behind him, and only picks a hero
// --modes yes                        goes on with a battle in each mode, as a player who has opened them all
// --until "first tutorial"           and no further
// --each 2                           with --pictures, one of every other second of a battle
// --hands "left swipe"               for a left-handed player, who dashes without a button
// --killed yes   kills the game at each step of a newcomer's way in turn, and tells where he goes on after it
// --kills 20     kills it at so many moments drawn by lot, and compares what the player has before and after
// --faults "delay=300 502=3 cut=2"   a bad server: what goes wrong then is no error of the game
// --naps 15   the player looks elsewhere each 15 seconds or so, for a moment, some minutes or two days
// The milestones that must be reached stand in programs/journey.reached, in their order: whoever builds a step adds its
// line there. Those of modes are asked for with --modes.

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <nlohmann/json.hpp>
#include <random>
#include <set>

#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/ScriptedRun.h"
#include "engine/interface/Label.h"
#include "engine/window/Window.h"
#include "framework/core/LocalizationModule.h"
#include "framework/core/Project.h"
#include "framework/gui/GUIMenu.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ServerModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/flow/player/SettingsManager.h"
#include "game/gui/hud/parts/ScriptedThumbs.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/requests/DebugRequests.h"
#include "outside/gameserver/GameServer.h"
#include "outside/journey/Fate.h"
#include "outside/journey/Leftovers.h"
#include "outside/journey/Witness.h"

using namespace engine;
using nlohmann::json;

namespace {

// What the log calls an error because a server was bad.
constexpr const char* OF_SERVERS[] = {"Server error",
                                      "from server",
                                      "report to server",
                                      "the reply to",
                                      "ServerErrorObject",
                                      "ID_ParsingError",
                                      "signing in",
                                      "the identity service",
                                      "#AuthModule#",
                                      "#ACCOUNT#",
                                      "ID_UnableToConnectToServer",
                                      "parse_error",
                                      "PlayerDataNotExist"};

struct Wishes {
  uint64_t seed = 1;
  Vector2 size{540, 1170};
  std::string language, pictures, data, faults, hands, until;
  int battles = 3, kills = 0;
  double each = 0, naps = 0;  // seconds
  bool hasAllModes = false, isKilled = false;
  std::set<std::string> survived;  // steps at which the game was killed already
  bool isJson = false, isVeteran = false;
};

void tell(int pipe, const json& result) {
  const std::string text = result.dump();
  for (size_t at = 0; at < text.size();)
    at += size_t(std::max<ssize_t>(0, write(pipe, text.data() + at, text.size() - at)));
}

// One run of the program, from its start to its end. What a player does is a step, and a step that succeeds is a
// milestone.
class Life {
 public:
  Life(const Wishes& wishes, int pipe)
      : m_Wishes(wishes),
        m_Pipe(pipe),
        m_Window(m_Engine,
                 {.title = "Journey", .width = int(wishes.size.x), .height = int(wishes.size.y), .isHidden = true}),
        m_Run(m_Engine) {
    m_Listener = addLogListener([this](std::string_view text, std::string_view, LogLevel level) {
      if (level != LogLevel::Log && level != LogLevel::Warning) m_Errors.insert(std::string(text));
    });
    Random::setSeed(wishes.seed);
    m_Engine.drawEach = 0;
    m_Engine.at(Stage::Touch).add(&m_Window, [this] { m_FrameBegan = std::chrono::steady_clock::now(); });
    m_Engine.at(Stage::Layout).add(&m_Window, [this] { measure(); });
    auto& project = Corvane::Core::Project::start().container();
    if (!wishes.language.empty()) project.get<Corvane::Core::LocalizationModule>().ChangeLanguage(wishes.language);
    m_Server = GameServer::unlessSet(project.get<Corvane::Core::ServerEnviroment>(),
                                     {.veterans = wishes.isVeteran, .neighbours = true});
    if (!wishes.faults.empty()) m_Server->setFaults(faultsFrom(wishes.faults, unsigned(wishes.seed)));
    auto& events = project.get<Corvane::Core::EventAggregator>();
    events.GetEvent<QV::Events::TutorialStepComplete>().Subscribe([this](auto& step) { m_Lesson = step.stepName; });
    events.GetEvent<QV::Events::Tutorial2Progress>().Subscribe([this](auto& step) { m_Lesson = step.stepName; });
    m_Witness.emplace(events);
    if (wishes.naps > 0) {
      m_Engine.at(Stage::Input).add(&m_Window, [this] {
        if (std::exchange(m_IsAway, false)) m_Engine.pauseApp(false);
      });
      m_Engine.at(Stage::Layout).add(&m_Window, [this] { napAtTimes(); });
    }
    Corvane::Core::holdScripts(m_Engine);
    (void)m_Engine.scenes.load("Start", Scenes::Load::Alone);
  }
  ~Life() { removeLogListener(m_Listener); }

  static constexpr const char *HERO = "PickHeroScreen/Page/Choice/Left/Pick",
                              *STYLE = "StyleChoiceScreen/Page/Choices/PvP";
  void first() {
    step("hero picked", [this] { return press(HERO, 30); });
    if (!m_Wishes.hands.empty()) setHands();
    if (!m_Wishes.isVeteran) {
      step("first tutorial", [this] { return playUntil([this] { return m_Run.until("StyleChoiceScreen", 0); }); });
      step("style chosen", [this] { return press(STYLE); });
      step("second tutorial", [this] { return playUntil([this] { return isHome(); }); });
    }
    step("menu", [this] { return until("MainScreen", 30); });
    for (int i = 0; i < m_Wishes.battles; i++) {
      const std::string name = "battle " + std::to_string(i + 1);
      step(name, [this] { return battle(); });
    }
    step("crate opened", [this] { return openCrate(); });
    step("node unlocked", [this] { return openHeroPath() && unlockNode(); });
    step("booster put in", [this] { return openHeroPath() && putInBooster(); });
    step("hero raised", [this] { return openHeroPath() && raiseHero(); });
    step("mode chosen", [this] { return chooseMode(); });
    step("settings", [this] { return openAndClose("SettingsWidget/Settings", "SettingsDialog"); });
    step("language changed", [this] { return changeLanguage(); });
    step("heroes", [this] { return openAndBack("BottomWidget/Heroes", "LegendsScreen"); });
    if (m_Wishes.hasAllModes) playAllModes();
  }
  void second() {
    step("restart", [this] { return until("MainScreen", 30); });
  }
  // A newcomer's way from wherever he is.
  void newcomer() {
    constexpr double PATIENCE = 1500;
    const double end = played() + PATIENCE;
    for (auto is = [this](auto path) { return m_Run.until(path, 0); }; !isHome(); m_Run.wait(0.3)) {
      if (played() > end) throw std::runtime_error("a newcomer doesn't get home");
      until("MainScreen", 0);  // answers what the game asks
      if (is(HERO)) {
        reach("hero to pick");
        press(HERO);
        reach("hero picked");
      } else if (is(STYLE)) {
        reach("style to choose");
        press(STYLE);
        reach("style chosen");
      } else if (is("Hud")) playUntil([&] { return is(STYLE) || isHome(); });
    }
    reach("home");
  }

  // Battle after battle, until his fate ends it.
  void endless() {
    auto told = [](const Fate::Possessions& his) {
      return json{{"battles", his.battles},
                  {"gold", his.gold},
                  {"paid", his.paid},
                  {"reported", his.isReported},
                  {"asking", his.isAsking}};
    };
    m_Fate.emplace(m_Engine, Corvane::Core::Project::current().container().get<Corvane::Core::EventAggregator>(),
                   [this, told](const std::string& moment, const Fate::Possessions& last) {
                     json end = result();
                     end["moment"] = moment;
                     end["first"] = told(*m_Fate->first);
                     end["last"] = told(last);
                     tell(m_Pipe, end);
                     raise(SIGKILL);
                   });
    if (m_Run.until(HERO, 5)) press(HERO);
    while (until("MainScreen", 30) && takeRewards() && battle()) {
    }
    throw std::runtime_error("no further battle can be played");
  }

  json result() const {
    std::set<std::string> errors = m_Errors;
    errors.insert(m_Leftovers.found.begin(), m_Leftovers.found.end());
    errors.insert(m_Witness->found.begin(), m_Witness->found.end());
    return {{"milestones", m_Milestones},
            {"errors", errors},
            {"lost", m_Lost},
            {"slowest", {{"ms", m_Slowest}, {"during", m_SlowestStep}}}};
  }

 private:
  // Waits for something to be seen, and says yes to whatever the game asks meanwhile.
  bool until(std::string_view path, double seconds = 5) {
    for (double end = played() + seconds;; m_Run.wait(0.3)) {
      for (const char* yes :
           {"GenericDialog/Window/Main", "GenericDialog/Window/Confirm", "ClaimRewardsDialog/Window/Claim"})
        if (m_Run.until(yes, 0)) {
          m_Run.wait(0.3);
          m_Run.tap(yes);
          m_Run.gone("GenericDialog", 1);
        }
      if (m_Run.until(path, 0)) return true;
      if (played() >= end) return false;
      for (const char* choice : {HERO, STYLE})  // a bad server has forgotten it
        if (!m_Wishes.faults.empty() && m_Run.until(choice, 0)) {
          m_Run.wait(0.3);
          m_Run.tap(choice);
        }
    }
  }
  // Presses what is there, lies on top and answers.
  bool press(std::string_view path, double seconds = 5) {
    if (!until(path, seconds)) return false;
    m_Run.wait(0.3);
    return m_Run.tap(path);
  }

  void tapOn(const Object& object) {  // whatever lies there
    const auto corners = object.rect()->worldCorners();
    m_Run.tap((corners[0] + corners[2]).xy() / 2);
  }

  // What a battle has brought is shown before one can go on.
  bool isHome() { return m_Run.until("MainScreen", 0) && takeRewards(); }
  bool takeRewards() {
    for (int i = 0; i < 40 && m_Run.until("RewardDialog", 1); i++) {
      if (i == 1) picture("reward");
      if (m_Run.until("RewardDialog/Go", 0)) m_Run.tap("RewardDialog/Go");
      else m_Run.tap(m_Wishes.size * Vector2{0.5f, 0.1f});
      m_Run.wait(0.5);
    }
    if (m_Run.until("HowToActivateHeroDialog", 0)) {
      picture("hero found");
      press("HowToActivateHeroDialog/Window/Close");
    }
    if (m_Run.until("ModeUnlockedDialog", 0)) {
      picture("new modes");
      press("ModeUnlockedDialog/Window/Close");
    }
    return m_Run.gone("RewardDialog") && m_Run.gone("HowToActivateHeroDialog") && m_Run.gone("ModeUnlockedDialog");
  }

  bool battle() {
    if (!until("MainScreen") || !takeRewards() || !press("MainScreen/Play")) return false;
    if (m_Run.until("HowToPlayDialog", 1)) {
      m_Run.wait(3);
      picture("how to play");
      press("HowToPlayDialog/Window/Continue");
    }
    if (m_Run.until("PickSpawnScreen", 30)) picture("where to land");
    return playUntil([this] { return isHome(); });
  }
  // Plays the battle that comes, and leaves what follows it.
  template <class IsThere> bool playUntil(IsThere isThere) {
    if (!until("Hud", 60)) return false;
    Object* match = m_Engine.scenes.find("GameScene1")->roots().front().get();
    Object::create("Thumbs", match).add<QV::Gui::ScriptedThumbs>().thumbs = 2;
    if (m_Wishes.each == 0) {
      m_Run.wait(m_Lesson.empty() ? 10 : 2);
      picture("battle");
    }
    for (double end = played() + 400; played() < end; m_Run.wait(0.5)) {
      if (const std::string lesson = std::exchange(m_Lesson, ""); !lesson.empty()) {
        reach(lesson);
        picture(lesson, m_Wishes.each > 0 ? 0 : 1);
      }
      if (m_Wishes.each > 0 && played() >= m_NextPicture) picture("moment", 0);
      if (isThere()) return true;
      if (until("Continue", 0)) press("Continue");
    }
    return false;
  }

  // Battles fill the places for crates, and the first one opens at a touch.
  bool openCrate() {
    constexpr int PATIENCE = 4;
    for (int i = 0; i < PATIENCE && !until("Crates/Whole/Crate", 5); i++)
      if (!battle()) return false;
    picture("crate");
    if (!press("Crates/Whole/Crate") || !press("CrateUnlockingDialog/Choices/Free") || !until("RewardDialog"))
      return false;
    m_Run.wait(1.5);
    picture("crate opens");
    return isHome();
  }

  // The path of the hero whom he plays.
  bool openHeroPath() {
    for (int i = 0; i < 5 && !m_Run.until("MainScreen", 1); i++) m_Run.key(Key::Back);
    return press("BottomWidget/Heroes") && press("LegendsScreen/Cards/Card") &&
           press("LegendsScreen/Buttons/Details") && press("HeroDetailsScreen/Buttons/Upgrade") &&
           until("HeroPathScreen");
  }
  // Whatever glows there can be had now.
  bool unlockNode() {
    m_Run.wait(1);
    for (Scene* scene : m_Engine.scenes.all())
      if (const Object* glow = scene->find("HeroPathScreen/Glow", Search::ActiveOnly)) tapOn(*glow);
    picture("node");
    return press("UpgradeNodeDialog/Window/Unlock") && m_Run.gone("UpgradeNodeDialog");
  }
  // The first place for boosters comes with one.
  bool putInBooster() {
    while (!m_Run.until("RewardDialog", 1))
      if (!unlockNode()) return false;
    if (!takeRewards()) return false;
    m_Run.key(Key::Back);
    if (!press("HeroDetailsScreen/BoosterSlots/Slot") || !press("BoosterDeckScreen/Cards/Card")) return false;
    picture("booster");
    return press("BoosterDetailsDialog/Window/Equip") && until("HeroDetailsScreen/BoosterSlots/Slot/Booster");
  }
  bool raiseHero() {
    m_Run.wait(1);
    if (!press("HeroPathScreen/Ready") || !press("HeroLevelUpDialog/Window/LevelUp")) return false;
    const bool isRaised = until("HeroLevelUpDialog/Window/Claimed");
    picture("level");
    for (int i = 0; i < 5 && !m_Run.until("MainScreen", 1); i++) m_Run.key(Key::Back);
    return isRaised;
  }

  static Container& services() {  // each scene has its own
    return Corvane::Core::Project::current().container().get<Corvane::Core::GUIModule>().menu()->container();
  }
  void setHands() {
    auto& settings = services().get<QV::SettingsManager>();
    settings.setLeftHandMode(m_Wishes.hands.find("left") != std::string::npos);
    settings.setDashButtonOn(m_Wishes.hands.find("swipe") == std::string::npos);
  }

  // Plays each mode once, as somebody who has opened them all. A slot turns to its next one after some hours.
  void playAllModes() {
    constexpr int TURNS = 6, SECONDS = 4 * 3600;
    std::set<std::string> played;
    for (int turn = 0; turn < TURNS; turn++, m_Server->skipTime(SECONDS)) {
      auto refreshed = openAllModes(services());
      while (!refreshed.isDone()) m_Run.wait(0.1);
      for (int slot = 1; slot <= 4; slot++) {
        const auto mode = services().get<QV::Meta::ModeSlotsManager>().GetModeForSlot(slot);
        if (mode && played.insert(mode->modeName()).second)
          step("battle " + mode->modeName(), [this, slot] { return choose(slot) && battle(); });
      }
    }
  }
  static Task<> openAllModes(Container& services) {
    using QV::Server::DebugAddRewardServerAction;
    for (const char* group : {"Group1", "Group2"}) {
      auto gift = std::make_shared<DebugAddRewardServerAction>(QV::Server::RewardType::ModeSlot, 1, group);
      co_await services.get<Corvane::Core::ServerModule>().LoadRequest(gift);
    }
    co_await services.get<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync();
  }
  // The first press may only show what is new in a slot.
  bool choose(int slot) {
    if (!press("MainScreen/Mode") || !until("ModeSelectDialog")) return false;
    for (int i = 0; i < 3 && m_Run.until("ModeSelectDialog", 0); i++) {
      m_Run.wait(1);
      for (Scene* scene : m_Engine.scenes.all())
        if (Object* panels = scene->find("ModeSelectDialog/Window/Panels", Search::ActiveOnly))
          tapOn(*panels->children()[size_t(slot) - 1]);
      m_Run.wait(1);
    }
    return m_Run.gone("ModeSelectDialog");
  }

  bool chooseMode() {
    if (!press("MainScreen/Mode") || !until("ModeSelectDialog")) return false;
    m_Run.wait(1);
    picture("modes");
    m_Run.key(Key::Back);
    return m_Run.gone("ModeSelectDialog");
  }
  bool openAndClose(std::string_view button, std::string_view dialog) {
    if (!press(button) || !until(dialog)) return false;
    m_Run.wait(1);
    m_Run.key(Key::Back);
    if (m_Run.gone(dialog)) return true;
    m_Lost.push_back(std::string(dialog) + " stays when one goes back");
    return false;
  }
  // Presses the button that says so.
  bool pressWords(const std::string& words) {
    for (Scene* scene : m_Engine.scenes.all())
      for (Label* label : scene->all<Label>(Search::ActiveOnly))
        if (label->text() == words) {
          tapOn(label->object());
          return true;
        }
    return false;
  }
  // To another language, which must be downloaded first, and back.
  bool changeLanguage() {
    const auto& texts = Corvane::Core::Project::current().container().get<Corvane::Core::LocalizationModule>();
    const auto languages = texts.GetLanguages();
    const auto* before = &texts.currentLanguage();
    const auto* other = languages.front() == before ? languages.back() : languages.front();
    bool isChanged = true;
    for (const auto* language : {other, before}) {
      if (!press("SettingsWidget/Settings") || !press("SettingsDialog/Window/Rows/Language/Choose")) return false;
      m_Run.wait(0.5);
      isChanged = pressWords(texts.GetLanguageGuiName(*language)) && isChanged;
      if (m_Run.until("DownloadDialog", 1)) {
        picture("download");
        press("DownloadDialog/Window/Answers/Yes");
      }
      m_Run.wait(1);
      takeRewards();  // the menu begins anew, and hands out what is due
      isChanged = &texts.currentLanguage() == language && isChanged;
      if (language == other) picture("language");
    }
    return isChanged;
  }
  bool openAndBack(std::string_view button, std::string_view screen) {
    if (!press(button) || !until(screen)) return false;
    m_Run.wait(1);
    picture(std::string(screen));
    m_Run.key(Key::Back);
    return until("MainScreen");
  }

  // The device shows another program meanwhile, or sleeps. The frame in which it comes back has all that time.
  void napAtTimes() {
    if (played() < m_NextNap) return;
    constexpr int LENGTHS[] = {1, 60, 900, 2 * 86400};  // seconds
    const int length = LENGTHS[m_Naps() % std::size(LENGTHS)];
    logInfo("the player looks elsewhere for " + std::to_string(length) + " s");
    m_NextNap = played() + m_Wishes.naps * std::uniform_real_distribution(0.0, 2.0)(m_Naps);
    m_Engine.pauseApp(true);
    m_Server->skipTime(length);
    m_IsAway = true;
    m_Napped += length;
    m_Engine.step(length);
  }

  double played() const { return Time::unscaledNow() - m_Napped; }  // seconds

  void measure() {
    const auto time = std::chrono::steady_clock::now() - m_FrameBegan;
    const double ms = std::chrono::duration<double, std::milli>(time).count();
    if (ms > m_Slowest) {
      m_Slowest = ms;
      m_SlowestStep = m_Step;
    }
  }

  template <class Play> void step(const std::string& name, Play play) {
    if (!m_Step.empty() && m_Step == m_Wishes.until) return;
    m_Step = name;
    const double begin = played();
    const bool isReached =
        play() || (!m_Wishes.faults.empty() && play());  // a bad server may send one back to the start
    m_Milestones.push_back({{"name", name}, {"seconds", played() - begin}, {"reached", isReached}});
    picture(name);
  }
  void reach(const std::string& name) {
    if (!m_Wishes.isKilled) return;
    m_Milestones.push_back({{"name", name}});
    if (m_Wishes.survived.contains(name)) return;
    tell(m_Pipe, result());
    raise(SIGKILL);
  }
  void picture(const std::string& name, double after = 1) {
    if (m_Wishes.pictures.empty()) return;
    m_Run.wait(after);  // what has just opened is still dark
    m_NextPicture = played() + m_Wishes.each;
    char number[8];
    std::snprintf(number, sizeof number, "%02d ", ++m_Pictures);
    m_Run.picture(m_Wishes.pictures + "/" + number + name + ".png");
  }

  const Wishes& m_Wishes;
  const int m_Pipe;  // to whoever has begun this life
  Engine m_Engine;
  Window m_Window;
  std::unique_ptr<GameServer> m_Server;
  ScriptedRun m_Run;
  Leftovers m_Leftovers{m_Engine};
  std::optional<Witness> m_Witness;
  std::optional<Fate> m_Fate;
  int m_Listener, m_Pictures = 0;
  json m_Milestones = json::array();
  std::set<std::string> m_Errors;
  std::vector<std::string> m_Lost;
  std::chrono::steady_clock::time_point m_FrameBegan;
  double m_Slowest = 0;  // picture, without its drawing
  double m_NextPicture = 0;
  std::minstd_rand m_Naps{unsigned(m_Wishes.seed)};
  double m_NextNap = m_Wishes.naps;
  double m_Napped = 0;
  bool m_IsAway = false;
  std::string m_Step, m_SlowestStep;
  std::string m_Lesson;  // of a tutorial battle that has just gone on
};

// A process of its own: what ends there is really gone.
json live(const Wishes& wishes, void (Life::*play)()) {
  std::fflush(stdout);  // or the child prints it once more
  int ends[2];
  if (pipe(ends) != 0) throw std::runtime_error("no pipe");
  const pid_t child = fork();
  if (child == 0) {
    close(ends[0]);
    json result;
    try {
      Life life(wishes, ends[1]);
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

// Each life ends at another step; the next one has to go on there, and not before it.
int killAgainAndAgain(Wishes wishes) {
  auto chapter = [](const std::string& step) {
    if (step.starts_with("hero")) return 0;
    if (step.starts_with("Bootcamp")) return 1;
    if (step.starts_with("style")) return 2;
    return step == "home" ? 4 : 3;  // lessons of the second battle have names of their own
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

int killAtRandom(Wishes wishes) {
  int mistakes = 0;
  json before;
  for (int i = 0; i <= wishes.kills; i++, wishes.seed++) {
    const json life = live(wishes, &Life::endless);
    for (auto& error : life["errors"]) std::fprintf(stderr, "error: %s\n", std::string(error).c_str());
    mistakes += int(life["errors"].size());
    if (!life.contains("last")) return 1;
    if (!before.is_null()) {
      const json &last = before["last"], &first = life["first"];
      const int battles = int(last["battles"]) + bool(last["reported"]), gold = int(last["gold"]) + int(first["paid"]);
      const bool isRight = first["battles"] == battles && (first["gold"] == gold || last["asking"]);
      std::printf("killed in the %-8s with %3d battles and %5d gold, goes on with %3d and %5d%s\n",
                  std::string(before["moment"]).c_str(), int(last["battles"]), int(last["gold"]), int(first["battles"]),
                  int(first["gold"]), isRight ? "" : "  WRONG");
      mistakes += !isRight;
    }
    before = life;
  }
  return mistakes > 0;
}

}  // namespace

int main(int argc, char** argv) try {
  Wishes wishes;
  for (int i = 1; i < argc; i++) {
    const std::string option = argv[i];
    if (option == "--json" || option == "--veteran") {
      (option == "--json" ? wishes.isJson : wishes.isVeteran) = true;
      continue;
    }
    if (i + 1 == argc) throw std::runtime_error(option + " needs a value");
    const std::string value = argv[++i];
    if (option == "--seed") wishes.seed = std::stoull(value);
    else if (option == "--size") read(Value{Value::Kind::Word, value, {}, {}}, wishes.size);
    else if (option == "--language") wishes.language = value;
    else if (option == "--pictures") wishes.pictures = value;
    else if (option == "--data") wishes.data = value;
    else if (option == "--faults") wishes.faults = value;
    else if (option == "--modes") wishes.hasAllModes = value == "yes";
    else if (option == "--hands") wishes.hands = value;
    else if (option == "--until") wishes.until = value;
    else if (option == "--each") wishes.each = std::stod(value);
    else if (option == "--killed") wishes.isKilled = value == "yes";
    else if (option == "--naps") wishes.naps = std::stod(value);
    else if (option == "--battles") wishes.battles = std::stoi(value);
    else if (option == "--kills") wishes.kills = std::stoi(value);
    else throw std::runtime_error("there is no option " + option);
  }
  if (wishes.data.empty()) {
    std::string folder = std::filesystem::temp_directory_path() / "journey-XXXXXX";
    wishes.data = mkdtemp(folder.data());
  }
  std::filesystem::create_directories(wishes.data);
  if (!wishes.pictures.empty()) std::filesystem::create_directories(wishes.pictures);
  Device::get().dataFolder = wishes.data;
  printLog(!wishes.isJson);

  if (wishes.isKilled) return killAgainAndAgain(wishes);
  if (wishes.kills > 0) return killAtRandom(wishes);
  json all = live(wishes, &Life::first);
  const json after = wishes.until.empty() ? live(wishes, &Life::second) : json::object();
  for (const char* list : {"milestones", "errors", "lost"})
    for (const json& one : after.value(list, json::array())) all[list].push_back(one);

  std::set<std::string> reached;
  for (auto& milestone : all["milestones"]) {
    if (milestone["reached"]) reached.insert(milestone["name"]);
    if (!wishes.isJson)
      std::printf("%-24s %7.1f s  %s\n", std::string(milestone["name"]).c_str(), double(milestone["seconds"]),
                  milestone["reached"] ? "" : "not reached");
  }
  // What a bad server explains is no error of the game.
  std::erase_if(all["errors"].get_ref<json::array_t&>(), [&](const std::string& error) {
    return !wishes.faults.empty() && std::any_of(std::begin(OF_SERVERS), std::end(OF_SERVERS),
                                                 [&](const char* words) { return error.find(words) != error.npos; });
  });
  int missed = 0;
  std::ifstream promised("programs/journey.reached");
  for (std::string name, last; last != wishes.until || last.empty(); last = name) {
    if (!std::getline(promised, name)) break;
    const bool isOfMode = name.starts_with("battle ") && !std::isdigit(name.back());
    const bool isOfNewcomers = name.ends_with("tutorial") || name == "style chosen";
    if (reached.contains(name) || (isOfMode && !wishes.hasAllModes) || (wishes.isVeteran && isOfNewcomers)) continue;
    std::fprintf(stderr, "missed: %s\n", name.c_str());
    missed++;
  }
  for (auto& error : all["errors"]) std::fprintf(stderr, "error: %s\n", std::string(error).c_str());
  if (wishes.isJson) std::cout << all.dump() << std::endl;
  return missed || !all["errors"].empty();
} catch (const std::exception& error) {
  std::fprintf(stderr, "journey: %s\n", error.what());
  return 2;
}

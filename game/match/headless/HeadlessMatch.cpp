/*
 * Builds a match from a choice or a replay and runs it tick by tick. The first constructor turns
 * the choice into an order and the order into a configuration, and start() opens the session with
 * it. The session asks for inputs through the play function, and its events come back through
 * hear(), which sets the end and the winner. Errors from content, simulation and session meet in
 * fail(). predicts() and rollsBack() play on the live frame with its events cut off, and then put
 * it back.
 */
#include "game/match/headless/HeadlessMatch.h"

#include <filesystem>

#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/HeroTables.h"
#include "game/match/builders/MatchBuilder.h"
#include "game/match/headless/ScriptedPlayer.h"
#include "lockstep/state/Snapshot.h"
#include "simulation/ai/BehaviourFiles.h"
#include "simulation/maps/MapCompiler.h"
#include "simulation/model/Events.h"

static constexpr int PRACTISED = 20;                // level of heroes whom the caller has chosen
static constexpr int LONGEST_MATCH = 60 * 60 * 15;  // frames
static constexpr std::string_view MAPS = "Maps/";

static std::string list(std::string text, std::vector<std::string> names) {
  std::ranges::sort(names);
  for (size_t i = 0; i < names.size(); i++) text += (i ? ", " : " ") + names[i];
  return text + ".";
}

static const GameModeSetting& findMode(const MatchBuilder& builder, const std::string& name, RandomSession& random) {
  const auto& modes = builder.modes();
  // This draw happens just for an empty name, so naming the mode shifts what the same seed draws
  // afterwards.
  if (name.empty()) return modes[size_t(random.nextInt(0, int(modes.size())))];
  if (const GameModeSetting* mode = builder.mode(name)) return *mode;
  std::vector<std::string> names;
  for (const GameModeSetting& mode : modes) names.push_back(mode.modeName());
  throw std::runtime_error(list("There is no mode '" + name + "'. There are:", names));
}

static void requireMap(const std::string& folder, const std::string& name) {
  std::vector<std::string> names;
  for (const auto& entry : std::filesystem::directory_iterator(folder))
    if (entry.path().extension() == ".map") names.push_back(entry.path().stem());
  if (std::ranges::find(names, name) == names.end())
    throw std::runtime_error(list("There is no map '" + name + "'. There are:", names));
}

// Changes the mode to this number of players, in teams of equal size.
static void resize(GameModeSetting& mode, int players) {
  if (!players || players == mode.GetPlayersCount()) return;
  bool isFixed = mode.isTutorial(), isSolo = mode.config.TeamSize == 1;
  // In a solo mode each player is a team, so the number needn't be a multiple of anything, and
  // Teams changes. Otherwise it must be a multiple of the teams: with 2 teams, 8 players give a
  // TeamSize of 4, and 7 are refused.
  int step = isSolo || isFixed ? 1 : mode.config.Teams;
  if (isFixed || players > MAX_PLAYERS || players < 2 || players % step)
    throw std::runtime_error(
        mode.modeName() + " is played by " +
        (isFixed ? std::to_string(mode.GetPlayersCount()) : "2 to " + std::to_string(MAX_PLAYERS)) + " players" +
        (step > 1 ? " in " + std::to_string(step) + " equal teams" : "") + ", not by " + std::to_string(players) + ".");
  (isSolo ? mode.config.Teams : mode.config.TeamSize) = players / step;
}

static std::vector<PlayerAbility> drawHeroes(int count, RandomSession& random) {
  std::vector<PlayerAbility> heroes;
  // A hero who is already in the list is drawn again, so count must not exceed the number of
  // heroes, or the loop wouldn't end.
  while (int(heroes.size()) < count) {
    auto hero = PlayerAbility(random.nextInt(0, memberCount<HeroName>()));
    if (std::ranges::find(heroes, hero) == heroes.end()) heroes.push_back(hero);
  }
  return heroes;
}

static void setLength(RuntimeConfig& config, int seconds) {
  auto set = [seconds](auto& mode) {
    // Modes without a duration stay as they are. The field holds at most 65535 seconds.
    if constexpr (requires { mode.duration; }) mode.duration = uint16_t(seconds);
  };
  std::visit(set, config.modeData.mode);
}

HeadlessMatch::HeadlessMatch(const MatchChoice& choice) {
  // It is local, so content errors count towards this match until the constructor ends.
  contentlog::Listener hearing([this](const std::string& text) { fail(text); });
  // One generator serves all draws in turn: an added or moved draw changes those after it for the
  // same seed, and can change the checksums in endings.txt.
  RandomSession random(choice.seed);
  PlayerRecord player;  // has the first slot; his hero is drawn: otherwise it would be the same in each match
  player.heroes.selected = nameOf(HeroName(random.nextInt(0, memberCount<HeroName>())));
  ConfigurationsModule tables(choice.content + "/Configurations");
  MatchBuilder builder(tables, choice.content + "/Definitions", std::move(player));
  MatchOrder order{findMode(builder, choice.mode, random)};
  resize(order.mode, choice.players);
  m_Mode = order.mode.modeName();
  const std::string& map = choice.map.empty() ? order.mode.pickedMapName : choice.map;
  requireMap(choice.content + "/maps", map);
  std::vector<std::string> mistakes = loadMap(m_Assets, choice.content + "/maps", map);
  std::ranges::move(Behaviour::load(m_Assets, choice.content + "/behaviours"), std::back_inserter(mistakes));
  if (!mistakes.empty()) throw std::runtime_error(mistakes.front());
  order.matchmakingDifficulty = choice.difficulty;
  order.botKinds = choice.botKinds;
  order.effect1 = choice.effects[0];
  order.effect2 = choice.effects[1];
  order.map = m_Assets.find<GameMapData>(std::string(MAPS) + map)->Id;

  std::vector<PlayerAbility> heroes = choice.heroes;
  // Without a level, and outside Survival, order.bots stays empty and the line-up is left to
  // Build().
  if (heroes.empty() && (choice.heroLevel || order.mode.simulationModeType == GameType::Survival))
    heroes = drawHeroes(order.mode.GetPlayersCount(), random);
  for (PlayerAbility hero : heroes) {
    // bots.size() is the index of the bot about to be added, so with 2 teams the slots go 0, 1, 0,
    // 1.
    auto team = uint8_t(order.mode.isPartyMode() ? int(order.bots.size()) % order.mode.config.Teams : 255);
    order.bots.push_back({.botName = std::string(nameOf(HeroName(hero))),
                          .ability = hero,
                          .heroLevel = choice.heroLevel ? choice.heroLevel : PRACTISED,
                          .botTeam = team});
  }

  RuntimeConfig config = builder.Build(order, m_Assets, random);
  config.Seed = choice.seed;
  GameType type = config.gameType;
  bool isForOne =
      choice.person || type == GameType::Tutorial || type == GameType::Tutorial2 || type == GameType::Survival;
  if (isForOne && heroes.empty()) config.bots.at(0).playerData = builder.localPlayer(order);
  // Slots below this index are polled for input, and bots play from it on. With 12 players it is 1
  // for a single person, 12 when scripted, and else 0.
  config.botStartIndex = isForOne ? 1 : choice.scripted ? uint8_t(config.bots.size()) : 0;
  if (choice.seconds > 0) setLength(config, choice.seconds);
  // Comes after all settings, so that it can override each of them, botStartIndex included, which
  // is read again below.
  choice.change(config);

  // person is copied because the session may call this function when choice is long gone. A
  // script's command goes out by SendCommand(), as the polled input is given the word alone.
  auto play = [this, person = choice.person](int slot) {
    if (person) return person(slot);
    SlotInput input = scripted(slot);
    m_Session->SendCommand(std::move(input.payload), slot);
    return PolledInput{input.word};
  };
  int people = config.botStartIndex;
  start({.gameMode = GameMode::Local,
         .sessionConfig = {.playerCount = int(config.bots.size()), .debugCommands = true},
         .runtimeConfig = RuntimeConfig::ToByteArray(config),
         .localPlayerCount = people,
         .initialFrame = choice.snapshot,
         .recording = choice.recording,
         .PollInput = play});
  if (choice.snapshot) return;
  // Each player sends his own data, as clients do when a match has started.
  for (int slot = 0; slot < people; slot++)
    m_Session->sendPlayerData(slot, RuntimePlayer::ToByteArray(config.bots[size_t(slot)].playerData));
}

HeadlessMatch::HeadlessMatch(Replay replay) : m_Replay(std::move(replay)) {
  start({.gameMode = GameMode::Replay, .replayProvider = &m_Replay, .log = [this](const std::string& text) {
           fail(text);
         }});
  // The configuration comes with the replay, so it can be read after start() but not before.
  m_Mode = nameOf(config().gameType);
}

void HeadlessMatch::start(StartParameters parameters) {
  m_Simulation.log = [this](LogLevel level, const std::string& text) {
    if (level == LogLevel::Error) fail(text);
    else log.push_back(text);
  };
  // The simulation's log is set before this, and the session's listeners before update(0), so that
  // errors and events of the first update are heard.
  m_Session.emplace(m_Simulation, std::move(parameters));
  m_Session->events.log = [this](const std::string& text) { fail(text); };
  m_Events = m_Session->events.subscribeAll([this](const RaisedEvent& event) { hear(event); });
  m_Session->update(0);
  if (!m_Session->isRunning()) throw std::runtime_error(m_Session->error());
}

void HeadlessMatch::fail(const std::string& text) {
  log.push_back("ERROR " + text);
  // Adds 1, or 0 while frames are played that get taken back: their errors are logged but not
  // counted.
  errors += !m_Ahead;
}

std::string HeadlessMatch::map() const {
  const GameMapData* map = m_Assets.find<GameMapData>(config().Map);
  return map ? map->path.substr(MAPS.size()) : "";
}

SlotInput HeadlessMatch::scripted(int slot) {
  // If the script fails, this empty one stays, and the slot does nothing in this frame.
  Script script;
  try {
    script = config().gameType == GameType::Tutorial ? playLesson(frame()) : playScript(frame(), slot);
  } catch (const std::out_of_range& error) {  // a frame that came from outside may name players who aren't there
    fail("The script of player " + std::to_string(slot) + " failed: " + error.what());
  }
  if (!script.command) return {script.input.inputCode, 0, {}};
  return {script.input.inputCode, PAYLOAD_IS_COMMAND, CommandFactories(config()).write(*script.command)};
}

void HeadlessMatch::tick() {
  log.clear();
  m_Session->step();
  if (isOver() || frame().Number < LONGEST_MATCH) return;
  // Ending the match by force lets loops that wait for isOver() finish, here without a winner.
  fail("The match doesn't end.");
  m_Ended = true;
}

void HeadlessMatch::playAhead(int frames) {
  for (int i = 0; i < frames; i++) {
    // Bots' slots keep empty inputs. Scripts fill the others, even the one that a person plays in
    // the match itself.
    TickInputs inputs(config().bots.size());
    for (int slot = 0; slot < config().botStartIndex; slot++) inputs[size_t(slot)] = scripted(slot);
    frame().Number++;
    m_Simulation.advance(frame(), inputs);
  }
}

void HeadlessMatch::predicts(int frames) {
  if (!m_Kept) m_Kept = m_Simulation.newFrame();
  m_Kept->Copy(frame());
  // Without a queue, nobody hears events of frames that are taken back.
  EventQueue* events = std::exchange(frame().events, nullptr);
  m_Ahead = true;
  playAhead(frames);
  frame().Copy(*m_Kept);
  frame().events = events;
  m_Ahead = false;
}

bool HeadlessMatch::rollsBack(int frames) {
  std::unique_ptr<FrameBase> now = m_Simulation.newFrame();
  // This copy brings the match back in the end, so a snapshot that loses something shows in the
  // result but doesn't change the match.
  now->Copy(frame());
  std::vector<uint8_t> snapshot = takeSnapshot(frame());
  EventQueue* events = std::exchange(frame().events, nullptr);
  m_Ahead = true;
  uint64_t ends[2];
  // The first run starts from the live frame, the second from the restored snapshot. Different
  // checksums mean that the snapshot missed something, or that the same frames don't play alike
  // twice.
  for (uint64_t& end : ends) {
    playAhead(frames);
    end = checksum();
    std::string error = restoreSnapshot(frame(), snapshot);
    if (!error.empty()) throw std::runtime_error(error);
  }
  frame().Copy(*now);
  frame().events = events;
  m_Ahead = false;
  if (ends[0] == ends[1]) return true;
  fail("Frame " + std::to_string(frame().Number + frames) + " comes out differently when it's played again after " +
       std::to_string(frames) + " frames were taken back.");
  return false;
}

void HeadlessMatch::hear(const RaisedEvent& event) {
  auto end = [this](int winner) {
    m_Ended = true;
    // -1 stands for nobody: the match ends, and m_Winner stays empty.
    if (winner >= 0 && winner < MAX_PLAYERS) m_Winner = winner;
  };
  if (event.id == EventTeamGameEnd::KIND.id) {
    m_TeamsWin = true;
    end(event.as<EventTeamGameEnd>().winnerTeam);
  }
  if (event.id == EventGameEnd::KIND.id) {
    // Survival names its player as the winner even when he fell.
    const auto* horde = frame().Global().modeSpecific.get<SurviveGame>();
    end(horde && horde->toKill ? -1 : event.as<EventGameEnd>().winner.slot());
  }
  // Called last, so that a listener already finds isOver() and winner() as this event leaves them.
  onEvent(event);
}

std::string HeadlessMatch::result() const {
  if (!isOver()) return "still running";
  // Also the answer when tick() stopped a match that lasted too long.
  if (!m_Winner) return "nobody won";
  return m_TeamsWin ? "won by team " + textOf(*m_Winner) : "won by " + textOf(PlayerRef(*m_Winner));
}

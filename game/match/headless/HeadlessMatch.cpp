#include "game/match/headless/HeadlessMatch.h"

#include "game/match/builders/MatchBuilder.h"
#include "game/match/headless/ScriptedPlayer.h"
#include "lockstep/state/Snapshot.h"
#include "simulation/ai/Behaviour.h"
#include "simulation/maps/MapCompiler.h"
#include "simulation/model/Events.h"

static constexpr int PRACTISED = 20;  // level of heroes who are asked for

HeadlessMatch::HeadlessMatch(const MatchChoice& choice) {
  MatchBuilder builder(choice.content, {});
  const GameModeSetting* mode = builder.mode(choice.mode);
  if (!mode) throw std::runtime_error("there is no mode " + choice.mode);
  MatchOrder order{*mode};
  RandomSession random(choice.seed);
  order.matchmakingDifficulty = choice.difficulty;
  const std::string& map = choice.map.empty() ? mode->pickedMapName : choice.map;
  std::vector<std::string> mistakes = loadMap(m_Assets, choice.content + "/maps", map);
  std::ranges::move(Behaviour::load(m_Assets, choice.content + "/behaviours"), std::back_inserter(mistakes));
  if (!mistakes.empty()) throw std::runtime_error(mistakes.front());
  order.map.carSize = 3;
  order.effect1 = choice.effects[0];
  order.effect2 = choice.effects[1];
  order.map.asset = m_Assets.find<GameMapData>("Maps/" + map)->Id;

  for (PlayerAbility hero : choice.heroes) {
    auto team = uint8_t(mode->isPartyMode() ? int(order.bots.size()) % mode->config.Teams : 255);
    order.bots.push_back({.botName = std::string(nameOf(hero)), .ability = hero, .heroLevel = PRACTISED, .botTeam = team});
  }

  RuntimeConfig config = builder.Build(order, m_Assets, random);
  config.Seed = choice.seed;
  if (choice.players) config.bots.resize(size_t(choice.players));
  GameType type = config.gameType;
  bool isForOne = type == GameType::Tutorial || type == GameType::Tutorial2 || type == GameType::Survival;
  if (isForOne) config.bots.at(0).playerData = builder.LocalPlayer(order);
  config.botStartIndex = isForOne ? 1 : choice.scripted ? uint8_t(config.bots.size()) : 0;
  choice.change(config);

  m_Simulation.log = [this](LogLevel level, const std::string& text) { log.push_back((level == LogLevel::Error ? "ERROR " : "") + text); };
  auto play = [this](int slot) {
    SlotInput input = scripted(slot);
    m_Session->SendCommand(std::move(input.payload), slot);
    return PolledInput{input.word};
  };
  int people = config.botStartIndex;
  m_Session.emplace(m_Simulation, StartParameters{.gameMode = GameMode::Local,
                                                  .sessionConfig = {.playerCount = int(config.bots.size()), .debugCommands = true},
                                                  .runtimeConfig = RuntimeConfig::ToByteArray(config),
                                                  .localPlayerCount = people,
                                                  .recording = choice.recording,
                                                  .PollInput = play});
  m_Events = m_Session->events.SubscribeAll([this](const RaisedEvent& event) { hear(event); });
  m_Session->update(0);
  if (!m_Session->isRunning()) throw std::runtime_error(m_Session->error());
  // Each tells who he is, as clients do when a match has started.
  for (int slot = 0; slot < people; slot++) m_Session->SendPlayerData(slot, RuntimePlayer::ToByteArray(config.bots[size_t(slot)].playerData));
}

SlotInput HeadlessMatch::scripted(int slot) {
  Script script = config().gameType == GameType::Tutorial ? playLesson(frame()) : playScript(frame(), slot);
  if (!script.command) return {script.input.inputCode, 0, {}};
  return {script.input.inputCode, PAYLOAD_IS_COMMAND, CommandFactories(config()).write(*script.command)};
}

void HeadlessMatch::tick() {
  log.clear();
  m_Session->Step();
}

bool HeadlessMatch::rollsBack(int frames) {
  std::unique_ptr<FrameBase> now = m_Simulation.NewFrame();
  now->Copy(frame());
  std::vector<uint8_t> snapshot = takeSnapshot(frame());
  EventQueue* events = std::exchange(frame().events, nullptr);
  uint64_t ends[2];
  for (uint64_t& end : ends) {
    for (int i = 0; i < frames; i++) {
      TickInputs inputs(config().bots.size());
      for (int slot = 0; slot < config().botStartIndex; slot++) inputs[size_t(slot)] = scripted(slot);
      frame().Number++;
      m_Simulation.Advance(frame(), inputs);
    }
    end = checksum();
    std::string error = restoreSnapshot(frame(), snapshot);
    if (!error.empty()) throw std::runtime_error(error);
  }
  frame().Copy(*now);
  frame().events = events;
  return ends[0] == ends[1];
}

void HeadlessMatch::hear(const RaisedEvent& event) {
  if (event.id == EventGameEnd::KIND.id) m_Result = "won by " + textOf(event.as<EventGameEnd>().winner);
  if (event.id == EventTeamGameEnd::KIND.id) m_Result = "won by team " + textOf(event.as<EventTeamGameEnd>().winnerTeam);
  onEvent(event);
}

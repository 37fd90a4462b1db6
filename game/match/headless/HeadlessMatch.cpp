#include "game/match/headless/HeadlessMatch.h"

#include "game/match/builders/MatchBuilder.h"
#include "game/match/headless/ScriptedPlayer.h"
#include "simulation/ai/Behaviour.h"
#include "simulation/maps/MapCompiler.h"
#include "simulation/model/Events.h"

static constexpr int FIRST_FRAME = 60, PRACTISED = 20;

HeadlessMatch::HeadlessMatch(const MatchChoice& choice) {
  MatchBuilder builder(choice.content, {});
  const GameModeSetting* mode = builder.mode(choice.mode);
  if (!mode) throw std::runtime_error("there is no mode " + choice.mode);
  MatchOrder order{*mode};
  RandomSession random(choice.seed);
  std::vector<std::string> mistakes = loadMap(m_Assets, choice.content + "/maps", choice.map);
  std::ranges::move(Behaviour::load(m_Assets, choice.content + "/behaviours"), std::back_inserter(mistakes));
  if (!mistakes.empty()) throw std::runtime_error(mistakes.front());
  order.map.carSize = 3;
  order.effect1 = choice.effects[0];
  order.effect2 = choice.effects[1];
  order.map.asset = m_Assets.find<GameMapData>("Maps/" + choice.map)->Id;

  for (PlayerAbility hero : choice.heroes) {
    auto team = uint8_t(mode->isPartyMode() ? int(order.bots.size()) % mode->config.Teams : 255);
    order.bots.push_back({.botName = std::string(nameOf(hero)), .ability = hero, .heroLevel = PRACTISED, .botTeam = team});
  }

  RuntimeConfig config = builder.Build(order, m_Assets, random);
  config.Seed = choice.seed;
  if (choice.players) config.bots.resize(size_t(choice.players));
  GameType type = config.gameType;
  bool isForOne = type == GameType::Tutorial || type == GameType::Tutorial2 || type == GameType::Survival;
  config.botStartIndex = isForOne ? 1 : choice.scripted ? uint8_t(config.bots.size()) : 0;
  m_Setup.emplace(config, m_Assets, int(config.bots.size()));
  m_Setup->context.events = &m_Events;
  m_Setup->context.log = [this](LogLevel level, const std::string& text) { log.push_back((level == LogLevel::Error ? "ERROR " : "") + text); };

  m_Frame.emplace(m_Setup->context);
  m_Frame->Number = FIRST_FRAME;
  m_Frame->IsVerified = true;
  m_Frame->Init();
}

void HeadlessMatch::advance(Frame& f) const {
  f.Number++;
  for (int slot = 0; slot < config().botStartIndex; slot++) {
    if (f.Number != FIRST_FRAME + 1) {
      Script script = f.Config().gameType == GameType::Tutorial ? playLesson(f) : playScript(f, slot);
      std::vector<uint8_t> command = script.command ? CommandFactories(config()).write(*script.command) : std::vector<uint8_t>();
      f.SetPlayerInput(slot, script.input, script.command ? PAYLOAD_IS_COMMAND : 0, command);
      continue;
    }
    // Each tells who he is, as clients do when a match has started.
    std::vector<uint8_t> entry = RuntimePlayer::ToByteArray(config().bots[size_t(slot)].playerData);
    entry.resize(entry.size() + 4);  // the number of who sent it
    f.SetPlayerInput(slot, {}, 0, entry);
  }
  f.Update();
}

void HeadlessMatch::tick() {
  log.clear();
  advance(*m_Frame);
  for (const RaisedEvent& event : m_Events.take()) hear(event);
}

bool HeadlessMatch::rollsBack(int frames) {
  Frame now(m_Setup->context);
  now.Copy(*m_Frame);
  m_Frame->events = nullptr;
  uint64_t ends[2];
  for (uint64_t& end : ends) {
    for (int i = 0; i < frames; i++) advance(*m_Frame);
    end = m_Frame->CalculateChecksum();
    m_Frame->Copy(now);
  }
  m_Frame->events = &m_Events;
  return ends[0] == ends[1];
}

void HeadlessMatch::hear(const RaisedEvent& event) {
  if (event.id == EventGameEnd::KIND.id) m_Result = "won by " + textOf(event.as<EventGameEnd>().winner);
  if (event.id == EventTeamGameEnd::KIND.id) m_Result = "won by team " + textOf(event.as<EventTeamGameEnd>().winnerTeam);
  onEvent(event);
}

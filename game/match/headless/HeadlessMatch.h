#pragma once
// A match without window, network and clock: built from the tables, on a map of content/maps, all in one place.
//
//   HeadlessMatch match({.mode = "Deathmatch", .seed = 7});
//   while (!match.isOver()) match.tick();

#include "lockstep/session/Session.h"
#include "lockstep/state/Assets.h"
#include "simulation/match/MatchSimulation.h"

struct MatchChoice {
  std::string mode = "Deathmatch";
  std::string map;                    // empty: the mode's first
  int seed = 1;
  int players = 0;                    // 0: as many as the mode has
  int difficulty = 0;                 // row of BotGroups
  std::vector<PlayerAbility> heroes;  // by slot, for as many players; empty: whoever comes
  std::array<BattleEffect, 2> effects{};  // what changes the whole match
  bool scripted = false;              // scripts play them, as people would; else each is a bot. Tutorials and survival always have one person
  std::string content = "content";
  bool recording = false;
  std::function<void(RuntimeConfig&)> change = [](RuntimeConfig&) {};  // the last word, for experiments
};

class HeadlessMatch {
 public:
  explicit HeadlessMatch(const MatchChoice& choice);
  HeadlessMatch(const HeadlessMatch&) = delete;

  void tick();
  bool isOver() const { return !m_Result.empty(); }
  const std::string& result() const { return m_Result; }
  uint64_t checksum() { return frame().CalculateChecksum(); }
  // Plays some frames ahead, as prediction does, goes back by a snapshot and plays them again: both must end alike. Goes
  // back once more, by a copy, and the match plays on from there.
  bool rollsBack(int frames);

  Frame& frame() { return static_cast<Frame&>(m_Session->verified()); }
  const RuntimeConfig& config() const { return m_Simulation.config(); }
  Replay finishRecording() { return m_Session->finishRecording(); }  // of all that was played; nothing can follow it

  std::vector<std::string> log;                           // the last tick's lines
  std::function<void(const RaisedEvent&)> onEvent = [](const RaisedEvent&) {};

 private:
  SlotInput scripted(int slot);
  void hear(const RaisedEvent& event);

  Assets m_Assets;
  MatchSimulation m_Simulation{m_Assets};
  std::optional<Session> m_Session;
  Subscription m_Events;
  std::string m_Result;
};

#pragma once
// A match without window, network and clock: built from the tables, on a map of content/maps, in one process.
//
//   HeadlessMatch match({.mode = "Deathmatch", .seed = 7});
//   while (!match.isOver()) match.tick();
//
// A recorded match plays again from its replay alone.

#include "lockstep/session/Session.h"
#include "lockstep/state/Assets.h"
#include "simulation/match/MatchSimulation.h"

enum class BattleEffect : uint8_t;

struct MatchChoice {
  std::string mode = "Deathmatch";  // its name, or that of its game type; empty: the seed decides
  std::string map;                  // empty: the mode's first map
  int seed = 1;
  int players = 0;                    // 0: as many as the mode has
  int seconds = 0;                    // the longest that it may last, in modes with a clock; 0: the mode's own limit
  int difficulty = 0;                 // row of BotGroups
  std::vector<std::string> botKinds;  // by slot, rows of the table Bots; empty: drawn for the difficulty
  std::vector<PlayerAbility> heroes;  // by slot, one for each player; empty: drawn at random
  // The level of all heroes. 0: level 20 in survival and where `heroes` is set, else low levels, as for a new player.
  int heroLevel = 0;
  std::array<BattleEffect, 2> effects{};  // what changes the whole match
  // True: scripts play all slots, as people would; false: bots do. In tutorials and survival, the first slot always has
  // a script, and the others have bots.
  bool scripted = false;
  std::string content = "content";
  bool recording = false;
  std::optional<FrameSnapshot> snapshot;  // of the same match, which goes on from there
  OwnInputs::Poll person;                 // plays the first slot; none: a bot does, or a script
  std::function<void(RuntimeConfig&)> change = [](RuntimeConfig&) {};  // changes the configuration, for experiments
};

class HeadlessMatch {
 public:
  explicit HeadlessMatch(const MatchChoice& choice);
  explicit HeadlessMatch(Replay replay);
  HeadlessMatch(const HeadlessMatch&) = delete;

  void tick();
  bool isOver() const { return m_Ended || !m_Session->isRunning(); }
  std::optional<int> winner() const { return m_Winner; }  // a slot, or a team where teams win; none: nobody won
  bool teamsWin() const { return m_TeamsWin; }
  std::string result() const;
  uint64_t checksum() { return frame().CalculateChecksum(); }
  // Plays some frames ahead, as prediction does, goes back by a snapshot, and does both once more. False: the two runs
  // ended differently. In the end the match is where it was before the call.
  bool rollsBack(int frames);
  // Plays some frames ahead on a copy, as a device does whenever it learns what others did.
  void predicts(int frames);

  Session& session() { return *m_Session; }  // for callers who show the match and advance it
  Frame& frame() { return static_cast<Frame&>(m_Session->verified()); }
  const RuntimeConfig& config() const { return m_Simulation.config(); }
  const std::string& mode() const { return m_Mode; }
  std::string map() const;
  Replay finishRecording() { return m_Session->finishRecording(); }  // all that was played; ends the match

  std::vector<std::string> log;  // the last tick's lines; those of errors start with ERROR
  int errors = 0;                // logged so far, the building of the match included
  std::function<void(const RaisedEvent&)> onEvent = [](const RaisedEvent&) {};

 private:
  void fail(const std::string& text);
  void playAhead(int frames);
  void start(StartParameters parameters);
  SlotInput scripted(int slot);
  void hear(const RaisedEvent& event);

  Replay m_Replay;  // the recording that this match replays, if there is one
  std::string m_Mode;
  Assets m_Assets;
  MatchSimulation m_Simulation{m_Assets};
  std::optional<Session> m_Session;
  EventSubscription m_Events;
  std::optional<int> m_Winner;
  bool m_Ended = false, m_TeamsWin = false;
  std::unique_ptr<FrameBase> m_Kept;  // predicts() saves frame() here, and restores it in the end
  bool m_Ahead = false;               // true while it plays frames that are taken back
};

#pragma once
// Runs a match: alone on this device, with others over a network, or from a replay.
//
//   Session session(simulation, {.gameMode = GameMode::Local, .runtimeConfig = bytes, .PollInput = fingers});
//   auto kills = session.events.Subscribe<EventKilled>([](const EventKilled& event, int32_t tick) { ... });
//   while (session.isRunning()) session.update(microseconds);   // once for each frame on the screen
//
// In a match with others, frames are verified once the input authority has closed their tick, and predicted until
// then: `verified()` is certain, `predicted()` is what a player sees. A program without a clock calls step() instead.

#include "lockstep/session/EventDelivery.h"
#include "lockstep/session/FrameSnapshot.h"
#include "lockstep/session/Participant.h"
#include "lockstep/session/Replay.h"
#include "lockstep/session/Timeline.h"

enum class GameMode : uint8_t { Multiplayer, Local, Replay };

class Session;

struct StartParameters {
  GameMode gameMode = GameMode::Multiplayer;
  SessionConfig sessionConfig;  // if several devices play, the configuration of one of them is used for all
  std::vector<uint8_t> runtimeConfig;
  int localPlayerCount = 1;
  Connection* networkClient = nullptr;  // if null, GameMode::Multiplayer becomes Local
  const ::Replay* replayProvider = nullptr;
  std::optional<FrameSnapshot> initialFrame;  // of a match that is running already
  bool recording = false;
  uint64_t build = 0;  // of the program

  OwnInputs::Poll PollInput;                   // once for each local player and tick
  std::function<void(Session&)> OnGameStart;   // the first frame is ready
  std::function<void(Session&)> OnGameResync;  // a session that began with a snapshot has caught up with the others
  std::function<void(const std::string&)> log;
};

class Session {
 public:
  Session(Simulation& simulation, StartParameters parameters);
  ~Session();
  Session(const Session&) = delete;

  // Runs the ticks that are due. `microseconds` is the time since the last call. The first call may pass 0, and makes
  // the first frame.
  void update(int64_t microseconds);
  void step();  // one tick, whatever the clock says; for programs without a screen

  // Goes on from another device's frame: after a desync, or when this device lags too far behind. Until OnGameResync,
  // the screen stands still. What the players sent shortly before may be lost.
  void resync(FrameSnapshot snapshot);

  void SendCommand(std::vector<uint8_t> command, int localPlayer = 0) {
    m_Own.send(localPlayer, true, std::move(command));
  }
  void sendPlayerData(int localPlayer, std::vector<uint8_t> data) { m_Own.send(localPlayer, false, std::move(data)); }

  // Both take effect at the next update.
  void shutdown() { m_Shutdown = true; }
  static bool shutdownAll();  // false: no session was running
  static Session* Default() { return s_All.empty() ? nullptr : s_All.front(); }

  bool isRunning() const { return !m_Ended; }  // also true while it waits for the others
  bool hasFrames() const { return m_Timeline.has_value(); }
  bool isCatchingUp() const { return m_CatchingUp; }    // it goes on from a snapshot, still behind the others
  const std::string& error() const { return m_Error; }  // why the session ended, if it wasn't on purpose

  FrameBase& verified() const { return m_Timeline->verified(); }
  FrameBase& predicted() const { return m_Timeline->predicted(); }
  // The frame before predicted(). The screen shows a moment between the two.
  FrameBase& previous() const { return m_Timeline->previous(); }
  Fixed interpolation() const;  // 0: the screen shows previous(), 1: predicted()
  // The frame that predicted() returned before the latest update, corrected by this update: players' real inputs may
  // differ from the predicted ones. Null: the update didn't simulate that frame again.
  FrameBase* revised() const { return m_Timeline->revised(); }

  GameMode gameMode() const { return m_Parameters.gameMode; }
  const SessionConfig& config() const { return m_Config; }
  Fixed deltaTime() const { return Fixed::ratio(1, m_Config.updateRate); }
  int32_t initialTick() const { return m_Parameters.initialFrame ? m_Parameters.initialFrame->tick : 0; }
  int localPlayerCount() const { return m_Parameters.localPlayerCount; }
  int localSlot(int localPlayer) const { return m_FirstSlot + localPlayer; }

  FrameSnapshot snapshot() const;  // of the verified frame
  ::Replay finishRecording() { return std::exchange(m_Recorder, std::nullopt)->finish(); }

  struct Desync {
    int32_t frame;
    std::string record;  // the first record that differs; empty until it is found, and in replays
  };
  const std::optional<Desync>& desync() const { return m_Desync; }

  struct Statistics {
    int predictedFrames = 0;    // that lie ahead of the verified one
    int resimulatedFrames = 0;  // in the last update
    int64_t updateTime = 0;     // microseconds
    int ping = 0;               // milliseconds
    int inputOffset = 0;        // ticks by which inputs come early
    bool isStalling = false;    // it waits: its verified frame is too far behind
  };
  const Statistics& statistics() const { return m_Statistics; }

  EventDelivery events;

 private:
  void advance(int ticks);
  void playAlone(int ticks);
  void playReplay(int ticks);
  void playWithOthers(int ticks);
  void join();
  void begin(const SessionConfig& config, std::span<const uint8_t> runtimeConfig, std::span<const uint8_t> snapshot);
  std::span<const uint8_t> initialSnapshot() const;
  void predict();
  void catchUp();
  void verify(const TickInputs& inputs, bool isSeen = true);
  void check();
  void explainDesync(int ticks);
  void report(Desync desync, const std::string& why);
  void end(const std::string& error);

  Simulation& m_Simulation;
  StartParameters m_Parameters;
  SessionConfig m_Config;
  OwnInputs m_Own;
  std::optional<Participant> m_Participant;  // in a match with others
  std::optional<Timeline> m_Timeline;
  std::optional<ReplayReader> m_Reader;
  std::optional<ReplayRecorder> m_Recorder;

  int m_SinceSent = 1;   // ticks since the last message was sent
  bool m_IsSeen = true;  // false during step(), which serves programs without a screen
  bool m_Shutdown = false, m_Ended = false;
  bool m_Began = false;       // the first frame is there; false again after resync()
  int m_FirstSlot = 0;        // of this device's players
  bool m_CatchingUp = false;  // see isCatchingUp(): nothing is shown or heard meanwhile
  std::string m_Error;
  std::optional<Desync> m_Desync;
  Statistics m_Statistics;
  int64_t m_Clock = 0;      // microseconds
  int64_t m_Remainder = 0;  // how much of the next tick has passed, in millionths of a tick
  // A tick was due, but the match waits. The screen goes on showing predicted(): previous() would be a step back.
  bool m_IsStanding = false;

  struct Checked {
    int32_t frame;
    uint64_t checksum;
    std::vector<RecordSum> records;
  };
  std::deque<Checked> m_Checked;  // the last few frames whose checksums were told
  int m_SinceRecordSums = 0;      // ticks since the last RecordSumsMessage, counted while the authority asks for one

  static inline std::vector<Session*> s_All;
};

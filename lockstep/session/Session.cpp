#include "lockstep/session/Session.h"

#include <chrono>

#include "lockstep/state/Snapshot.h"

namespace {
constexpr int64_t SECOND = 1000000;  // microseconds
// How much of a tick has passed when the first frame is shown. At the edge of a tick, a display's small variations
// would show no tick in one picture and two in the next; with half a tick, every second picture at 120 Hz lies at an
// edge.
constexpr int64_t FIRST_REMAINDER = SECOND * 3 / 8;
constexpr int MOST_TICKS = 10;  // the most ticks in an update() without other players; further ones are dropped
// As MOST_TICKS, for a match with others: they play on during a pause, so all its ticks count.
constexpr int LONGEST_PAUSE = 1 << 20;
constexpr int MOST_VERIFIED = 120;       // ticks verified in an update while catching up
constexpr size_t REMEMBERED_CHECKS = 8;  // checked frames; the authority doesn't ask for older ones
constexpr int SEND_EVERY = 2;            // ticks
constexpr int TELL_EVERY = 20;           // ticks between two RecordSumsMessages, as long as the authority asks for them
}  // namespace

Session::Session(Simulation& simulation, StartParameters parameters)
    : m_Simulation(simulation),
      m_Parameters(std::move(parameters)),
      m_Config(m_Parameters.sessionConfig),
      m_Own(m_Parameters.localPlayerCount, m_Parameters.PollInput) {
  s_All.push_back(this);
  events.log = m_Parameters.log;
  if (m_Parameters.gameMode == GameMode::Multiplayer && !m_Parameters.networkClient)
    m_Parameters.gameMode = GameMode::Local;
  if (m_Parameters.gameMode == GameMode::Multiplayer) join();
}

Session::~Session() { std::erase(s_All, this); }

bool Session::shutdownAll() {
  bool any = false;
  for (Session* session : s_All) {
    any |= session->isRunning();
    session->shutdown();
  }
  return any;
}

FrameSnapshot Session::snapshot() const { return {verified().Number, takeSnapshot(verified())}; }

Fixed Session::interpolation() const { return m_IsStanding ? 1 : Fixed::ratio(m_Remainder, SECOND); }

void Session::update(int64_t microseconds) {
  m_Clock += microseconds;
  m_Remainder += microseconds * m_Config.updateRate;
  int64_t ticks = m_Remainder / SECOND;
  m_Remainder %= SECOND;
  m_IsSeen = true;
  const int32_t last = hasFrames() ? predicted().Number : 0;
  advance(int(std::min<int64_t>(ticks, m_Participant ? LONGEST_PAUSE : MOST_TICKS)));
  if (ticks > 0) m_IsStanding = hasFrames() && predicted().Number == last;
}

void Session::step() {
  m_Clock += SECOND / m_Config.updateRate;
  m_IsSeen = false;
  advance(1);
}

void Session::advance(int ticks) {
  if (m_Shutdown) m_Ended = true;
  if (m_Ended) return;
  using Clock = std::chrono::steady_clock;
  const auto before = m_IsSeen ? Clock::now() : Clock::time_point();
  if (m_Participant) playWithOthers(ticks);
  else if (m_Parameters.gameMode == GameMode::Replay) playReplay(ticks);
  else playAlone(ticks);
  if (!m_Timeline) return;
  std::vector<RaisedEvent> raised = m_Timeline->events.take();
  if (!m_CatchingUp) events.deliver(raised, verified().Number);
  if (m_IsSeen)
    m_Statistics.updateTime = std::chrono::duration_cast<std::chrono::microseconds>(Clock::now() - before).count();
}

void Session::end(const std::string& error) {
  m_Error = error;
  m_Ended = true;
  if (m_Parameters.log) m_Parameters.log(error);
}

void Session::join() {
  JoinMessage message{
      .build = m_Parameters.build, .haveFrame = initialTick(), .localPlayers = uint8_t(m_Parameters.localPlayerCount)};
  message.session = m_Config;
  message.runtimeConfig = m_Parameters.runtimeConfig;
  m_Participant.emplace(*m_Parameters.networkClient, m_Own, std::move(message));
}

// For the authority, it looks as if this device had left the match and joined it again.
void Session::resync(FrameSnapshot snapshot) {
  if (!m_Participant) return;
  m_Parameters.initialFrame = std::move(snapshot);
  m_Own = OwnInputs(m_Parameters.localPlayerCount, m_Parameters.PollInput);
  m_Began = false;
  join();
}

// The first frame: of a fresh match, or from another device's snapshot.
void Session::begin(const SessionConfig& config, std::span<const uint8_t> runtimeConfig,
                    std::span<const uint8_t> snapshot) {
  bool isFirst = !m_Timeline;
  std::string error;
  if (isFirst) {
    m_Config = config;
    error = m_Simulation.Start(config, runtimeConfig);
    if (!error.empty()) return end(error);
    m_Timeline.emplace(m_Simulation);
  }
  if (snapshot.empty()) m_Timeline->start(config.rollbackWindow);
  else error = m_Timeline->restore(snapshot);
  if (error.empty() && m_Participant && !snapshot.empty() && verified().Number != initialTick())
    error = "The snapshot is of another frame than it says.";
  if (!error.empty()) return end(error);
  m_Began = true;
  m_Remainder = FIRST_REMAINDER;
  m_Desync.reset();
  m_Checked.clear();
  events.forget();
  m_CatchingUp = !snapshot.empty() && m_Participant;
  if (m_Parameters.recording)
    m_Recorder.emplace(::Replay{.build = m_Parameters.build,
                                .session = config,
                                .runtimeConfig = {runtimeConfig.begin(), runtimeConfig.end()},
                                .assets = m_Simulation.saveAssets(),
                                .snapshot = {snapshot.begin(), snapshot.end()}});
  if (isFirst && m_Parameters.OnGameStart) m_Parameters.OnGameStart(*this);
}

std::span<const uint8_t> Session::initialSnapshot() const {
  return m_Parameters.initialFrame ? std::span<const uint8_t>(m_Parameters.initialFrame->data)
                                   : std::span<const uint8_t>();
}

void Session::playAlone(int ticks) {
  if (!m_Began) begin(m_Config, m_Parameters.runtimeConfig, initialSnapshot());
  for (; ticks > 0 && !m_Ended; ticks--) {
    int32_t tick = verified().Number + 1;
    m_Own.poll(tick);
    TickInputs inputs(size_t(m_Config.playerCount), SlotInput{0, PLAYER_NOT_PRESENT, {}});
    m_Own.fill(tick, inputs, 0, 0);
    m_Own.drop(tick + 1, m_Own.nextPayload());
    verify(inputs, m_IsSeen && ticks == 1);
  }
}

void Session::playReplay(int ticks) {
  const ::Replay& replay = *m_Parameters.replayProvider;
  if (!m_Began) {
    std::string error = m_Simulation.LoadAssets(replay.assets);
    if (!error.empty()) return end(error);
    begin(replay.session, replay.runtimeConfig, replay.snapshot);
    m_Reader.emplace(replay);
  }
  for (; ticks > 0 && !m_Ended; ticks--) {
    if (const TickInputs* inputs = m_Reader->next()) verify(*inputs, m_IsSeen && ticks == 1);
    else m_Ended = true;
  }
}

void Session::playWithOthers(int ticks) {
  auto milliseconds = uint32_t(m_Clock / 1000);
  m_Participant->receive(milliseconds);
  if (!m_Participant->refusal().empty()) return end(m_Participant->refusal());
  if (const auto& start = m_Participant->start(); start && !m_Began) {
    m_FirstSlot = start->firstSlot;
    begin(start->session, start->runtimeConfig, initialSnapshot());
  }
  if (m_Ended) return;
  if (m_Began) {
    const TickInputs* closed = nullptr;
    for (int i = 0; i < MOST_VERIFIED && (closed = m_Participant->close()); i++) verify(*closed);
    if (m_CatchingUp) catchUp();
    m_Participant->poll(ticks, verified().Number);
    if (!m_CatchingUp) predict();
    explainDesync(ticks);
  }
  // Each message holds all that the authority hasn't confirmed yet. So one message every second tick is enough, and
  // saves the radio's energy.
  if (ticks > 0 && (m_SinceSent += ticks) >= SEND_EVERY) {
    m_SinceSent = 0;
    m_Participant->send(milliseconds);
  }
}

void Session::predict() {
  int simulated =
      m_Timeline->predict(m_Participant->predictable(), [this](int32_t tick) { return m_Participant->guess(tick); });
  m_Statistics.predictedFrames = predicted().Number - verified().Number;
  m_Statistics.resimulatedFrames = std::max(simulated - 1, 0);
  m_Statistics.ping = m_Participant->ping();
  m_Statistics.inputOffset = m_Participant->spare();
  m_Statistics.isStalling = m_Participant->isStalling();
}

void Session::catchUp() {
  if (m_Participant->now() == 0 || verified().Number + m_Config.latenessLimit + 1 < m_Participant->now()) return;
  m_CatchingUp = false;
  if (m_Parameters.OnGameResync) m_Parameters.OnGameResync(*this);
}

void Session::verify(const TickInputs& inputs, bool isSeen) {
  m_Participant ? m_Timeline->verify(inputs) : m_Timeline->play(inputs, isSeen);
  if (m_Recorder) m_Recorder->add(inputs);
  bool compared = m_Recorder || m_Participant || m_Reader;
  if (compared && verified().Number % m_Config.checksumInterval == 0) check();
}

void Session::check() {
  Checked checked{verified().Number, 0, {}};
  checked.checksum = verified().CalculateChecksum(m_Participant ? &checked.records : nullptr);
  if (m_Recorder) m_Recorder->add(checked.checksum);
  if (m_Participant) m_Participant->tell(checked.frame, checked.checksum);
  if (m_Reader && !m_Desync && !m_Reader->compare(checked.checksum))
    report({checked.frame, ""}, "this program plays it otherwise than the one that recorded it");
  m_Checked.push_back(std::move(checked));
  if (m_Checked.size() > REMEMBERED_CHECKS) m_Checked.pop_front();
}

void Session::report(Desync desync, const std::string& why) {
  m_Desync = std::move(desync);
  if (m_Parameters.log)
    m_Parameters.log("Frame " + std::to_string(m_Desync->frame) + " is the first compared one that differs: " + why);
}

// After a desync, sends this device's record sums until the authority has found the first record that differs. Then
// reports that record.
void Session::explainDesync(int ticks) {
  const auto [frame, record] = m_Participant->desync();
  if (!frame || (m_Desync && m_Desync->frame == frame)) return;
  auto found = std::find_if(m_Checked.begin(), m_Checked.end(),
                            [frame = frame](const Checked& checked) { return checked.frame == frame; });
  if (record >= 0) {
    std::string name = "a record that is gone";
    if (found != m_Checked.end() && size_t(record) < found->records.size())
      name = found->records[size_t(record)].name();
    report({frame, name}, name);
  } else if (found != m_Checked.end() && (m_SinceRecordSums += ticks) >= TELL_EVERY) {
    m_SinceRecordSums = 0;
    std::vector<uint32_t> sums;
    for (const RecordSum& sum : found->records) sums.push_back(sum.sum);
    m_Participant->tell(frame, std::move(sums));
  }
}

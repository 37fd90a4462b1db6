/*
 * Feeds damaged or excessive inputs, snapshots, assets and configurations to the simulation, and
 * checks that it either refuses them or plays on. The dice have fixed seeds, so a failure can be
 * repeated. The first test advances a MatchSimulation by hand, with the settings of a recorded
 * HeadlessMatch; the others damage a match that was played, or build one bad piece of data for
 * each case.
 */
#include <doctest/doctest.h>

#include "game/match/headless/HeadlessMatch.h"
#include "lockstep/navigation/NavMesh.h"
#include "lockstep/state/Snapshot.h"
#include "lockstep/streams/Gzip.h"

namespace {
constexpr int LAST_COMMAND = 27;  // number of the last kind of command

// Random bytes, and often those at which numbers overflow or change their sign.
uint8_t wildByte(RandomSession& dice) {
  static constexpr uint8_t EDGES[] = {0, 1, 0x7f, 0x80, 0xff};
  // The upper bound of nextInt is exclusive: half of the bytes come from EDGES, the others from
  // the whole range of 0 to 255.
  return dice.nextInt(0, 2) ? EDGES[dice.nextInt(0, 5)] : uint8_t(dice.nextInt(0, 256));
}

// What a tampered device might send: any input word, any command, and players' data with a few bytes changed.
SlotInput wildInput(RandomSession& dice, const RuntimePlayer& entry, int slot, bool isFirst) {
  SlotInput input{dice.nextRaw(), 0, {}};
  // The first tick sends each player's data unchanged, so that the match begins with sound
  // players. Later about one input in 300 sends them again, with up to 7 bytes changed.
  if (isFirst || dice.nextInt(0, 300) == 0) {
    input.payload = RuntimePlayer::ToByteArray(entry);
    for (int changes = isFirst ? 0 : dice.nextInt(0, 8); changes > 0; changes--)
      input.payload[size_t(dice.nextInt(0, int(input.payload.size())))] = wildByte(dice);
    // Signed after the changes, so that the signature is made for the bytes that are sent.
    sign(input.payload, slot);
  } else if (dice.nextInt(0, 6) == 0) {
    input.flags = PAYLOAD_IS_COMMAND;
    // Draws 0 to 28, so that one number beyond the last kind is tried too. The 0 to 19 bytes that
    // follow ignore what the kind needs, so commands also come too short or too long.
    input.payload = {uint8_t(dice.nextInt(0, LAST_COMMAND + 2)), 0};
    for (int length = dice.nextInt(0, 20); length > 0; length--) input.payload.push_back(wildByte(dice));
  }
  return input;
}
}  // namespace

TEST_CASE("whatever devices send, no rule fails, and a restored frame goes on alike") {
  for (const char* mode : {"Deathmatch", "Payload", "Plunder", "Survival"}) {
    INFO(mode);
    HeadlessMatch plan({.mode = mode, .seed = 5, .scripted = true, .recording = true});
    Replay match = plan.finishRecording();
    match.session.debugCommands = true;
    Assets assets;
    MatchSimulation simulation(assets);
    std::string failures;
    simulation.log = [&](LogLevel, const std::string& line) {
      // The test knows a failing rule only by these words in the log. If the message changes, this
      // must change with it, or failures go unnoticed.
      if (line.find("failed in frame") != line.npos) failures += line + "\n";
    };
    REQUIRE(simulation.LoadAssets(match.assets) == "");
    REQUIRE(simulation.Start(match.session, match.runtimeConfig) == "");
    std::unique_ptr<FrameBase> frame = simulation.newFrame(), restored = simulation.newFrame();
    frame->Number = match.session.rollbackWindow;
    frame->IsVerified = restored->IsVerified = true;
    simulation.Init(*frame);

    RandomSession dice(3);
    const std::vector<BotPreset>& entries = simulation.config().bots;
    for (int tick = 0; tick < 60 * 20; tick++) {
      TickInputs inputs;
      for (int slot = 0; slot < match.session.playerCount; slot++)
        inputs.push_back(wildInput(dice, entries[size_t(slot)].playerData, slot, tick == 0));
      // True at ticks 199, 399 and so on, six times in a match. The snapshot is taken before
      // either frame advances; then both play the same tick with the same inputs. State that the
      // snapshot lacks, and that matters to the tick, shows as a different checksum.
      bool restores = tick % 200 == 199;
      if (restores) REQUIRE(restoreSnapshot(*restored, takeSnapshot(*frame)) == "");
      for (FrameBase* each : {frame.get(), restored.get()}) {
        if (each == restored.get() && !restores) continue;
        each->Number++;
        simulation.advance(*each, inputs);
      }
      if (restores) CHECK(restored->CalculateChecksum() == frame->CalculateChecksum());
    }
    CHECK(failures == "");
  }
}

TEST_CASE("whoever comes back into a match survives whatever frame and configuration he is sent") {
  HeadlessMatch match({.mode = "Plunder", .seed = 5, .recording = true, .person = [](int) { return PolledInput(); }});
  while (match.frame().Number < 60 * 20) match.tick();
  // The bytes are changed unpacked and packed again afterwards. Changes in the packed stream would
  // mostly fail at unpacking and never reach the code that reads a frame.
  const std::vector<uint8_t> sound = *gunzip(takeSnapshot(match.frame()), 20 << 20);
  size_t state = 0;  // where the fifth block begins; each has its length before it
  for (int block = 0; block < 4; block++) {
    uint32_t length = 0;
    std::memcpy(&length, &sound[state], sizeof length);
    state += sizeof length + length;
  }
  RandomSession dice(7);
  int refused = 0;
  for (int i = 0; i < 40; i++) {
    std::vector<uint8_t> snapshot = sound;
    // Each round starts from the sound bytes and changes three of them. The range begins 4 bytes
    // after `state`, so the length of the fifth block stays right.
    for (int changes = 0; changes < 3; changes++)
      snapshot[size_t(dice.nextInt(int(state) + 4, int(state) + 20000))] = wildByte(dice);
    // A frame that is refused only for its checksum counts as read: somebody who tampers with a frame could make its
    // checksum fit.
    const std::string error = restoreSnapshot(match.frame(), gzip(snapshot));
    const bool isRead = error.empty() || error.starts_with("Checksum");
    refused += !isRead;
    // A frame that was read must also bear being played: half a second at 60 ticks a second would
    // be enough to run its damaged values through the rules.
    for (int tick = 0; tick < 30 && isRead; tick++) match.tick();
  }
  // Shows that the changes do hit values that reading checks; otherwise the loop would prove
  // little.
  CHECK(refused > 0);

  Replay replay = match.finishRecording();
  Assets assets;
  MatchSimulation simulation(assets);
  REQUIRE(simulation.LoadAssets(replay.assets) == "");
  // Flipping the lowest bit turns each id into another one, so Start() must refuse the
  // configuration although the assets themselves were loaded.
  for (uint8_t& byte : std::span(replay.runtimeConfig).subspan(8, 12)) byte ^= 1;  // ids of the match's assets
  CHECK(simulation.Start(replay.session, replay.runtimeConfig) != "");
}

TEST_CASE(
    "whoever comes back into a match refuses ground that no map has: too far away, in too many pieces or corners") {
  const struct {
    Fixed place;
    size_t pieces, corners;
    bool isTaken;
  } CASES[] = {{100, 1, 3, true}, {20000, 1, 3, false}, {100, 2700, 3, false}, {100, 2, 4100, false}};
  // The first case shows that the shape itself is accepted, so the others are refused for their
  // distance or their numbers.
  for (const auto& [place, pieces, corners, isTaken] : CASES) {
    // Further corners rise by a thousandth each: number 2 lies at 0.002 and number 4099 at 4.099.
    // Even a piece with very many corners stays small, and only their count can be at fault.
    NavPolygon piece{{{0, 9}, {0, 0}}};
    while (piece.corners.size() < corners) piece.corners.push_back({place, Fixed(int(piece.corners.size())) / 1000});
    const std::vector<NavPolygon> ground(pieces, piece);
    Assets known, sent;
    sent.add(std::make_shared<NavMesh>(ground)).path = "ground";
    MatchSimulation simulation(known);
    // The ground travels as bytes from `sent` to a simulation whose own assets are empty, as it
    // would to a device that comes back.
    const std::string error = simulation.LoadAssets(written([&](FrameSerializer& s) { sent.Serialize(s); }));
    CHECK(error.empty() == isTaken);
  }
}

TEST_CASE("a match that would keep every device busy is refused, and one with more than the tables have isn't") {
  const auto ambush = [](uint8_t zombies, uint16_t between) {
    return IngameEvent{AmbushEvent{{{{{0, 2}}}, {{{0, zombies}, {1, 2}}}}, 60, between, between}};
  };
  // The ambushes lie right at the limit: 8 zombies with a `between` of 10 are played, while 9
  // zombies, or a `between` of 9, are refused.
  const struct {
    std::function<void(RuntimeConfig&)> change;
    bool isPlayed;
  } CASES[] = {
      {[](RuntimeConfig& config) { config.bigCrateItems = 50; }, true},
      {[](RuntimeConfig& config) { config.bigCrateItems = 1000000; }, false},
      {[](RuntimeConfig& config) { config.smallCrateItems = 1000000; }, false},
      {[&](RuntimeConfig& config) { config.ingameEvents = {ambush(8, 10)}; }, true},
      {[&](RuntimeConfig& config) { config.ingameEvents = {ambush(9, 10)}; }, false},
      {[&](RuntimeConfig& config) { config.ingameEvents = {ambush(8, 9)}; }, false},
      {[&](RuntimeConfig& config) {
         // Each of these asks for less than ambush(8, 10), which is played; here two events
         // together are refused.
         config.ingameEvents = {ambush(1, 40), ambush(1, 40)};
       },
       false},
  };
  for (const auto& [change, isPlayed] : CASES) {
    // The match is made and ticked within the check, so a refusal counts at either point.
    if (isPlayed) CHECK_NOTHROW(HeadlessMatch({.seed = 5, .change = change}).tick());
    else CHECK_THROWS(HeadlessMatch({.seed = 5, .change = change}).tick());
  }
}

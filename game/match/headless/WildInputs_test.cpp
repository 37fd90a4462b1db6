#include <doctest/doctest.h>

#include "game/match/headless/HeadlessMatch.h"
#include "lockstep/state/Snapshot.h"

namespace {
constexpr int LAST_COMMAND = 27;  // number of the last kind

// Random bytes, and often those at which something turns over.
uint8_t wildByte(RandomSession& dice) {
  static constexpr uint8_t EDGES[] = {0, 1, 0x7f, 0x80, 0xff};
  return dice.nextInt(0, 2) ? EDGES[dice.nextInt(0, 5)] : uint8_t(dice.nextInt(0, 256));
}

// What a device might send that was tampered with: any word, any command, and entries with a few bytes changed.
SlotInput wildInput(RandomSession& dice, const RuntimePlayer& entry, int slot, bool isFirst) {
  SlotInput input{dice.nextRaw(), 0, {}};
  if (isFirst || dice.nextInt(0, 300) == 0) {
    input.payload = RuntimePlayer::ToByteArray(entry);
    for (int changes = isFirst ? 0 : dice.nextInt(0, 8); changes > 0; changes--)
      input.payload[size_t(dice.nextInt(0, int(input.payload.size())))] = wildByte(dice);
    sign(input.payload, slot);
  } else if (dice.nextInt(0, 6) == 0) {
    input.flags = PAYLOAD_IS_COMMAND;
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
      if (line.find("failed in frame") != line.npos) failures += line + "\n";
    };
    REQUIRE(simulation.LoadAssets(match.assets) == "");
    REQUIRE(simulation.Start(match.session, match.runtimeConfig) == "");
    std::unique_ptr<FrameBase> frame = simulation.NewFrame(), restored = simulation.NewFrame();
    frame->Number = match.session.rollbackWindow;
    frame->IsVerified = restored->IsVerified = true;
    simulation.Init(*frame);

    RandomSession dice(3);
    const std::vector<BotPreset>& entries = simulation.config().bots;
    for (int tick = 0; tick < 60 * 20; tick++) {
      TickInputs inputs;
      for (int slot = 0; slot < match.session.playerCount; slot++)
        inputs.push_back(wildInput(dice, entries[size_t(slot)].playerData, slot, tick == 0));
      bool restores = tick % 200 == 199;
      if (restores) REQUIRE(restoreSnapshot(*restored, takeSnapshot(*frame)) == "");
      for (FrameBase* each : {frame.get(), restored.get()}) {
        if (each == restored.get() && !restores) continue;
        each->Number++;
        simulation.Advance(*each, inputs);
      }
      if (restores) CHECK(restored->CalculateChecksum() == frame->CalculateChecksum());
    }
    CHECK(failures == "");
  }
}

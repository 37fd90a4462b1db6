/*
 * Checks Glide twice: with a few poses set by hand, and in whole matches of four simulated
 * devices. In a match each device predicts its own session, glides the heroes of the others and
 * adds up how unevenly they move from picture to picture. The last test compares that figure
 * without network trouble, with corrections glided, and with corrections not told to Glide at all.
 */
#include "game/match/view/Glide.h"

#include <doctest/doctest.h>

#include "game/match/headless/HeadlessMatch.h"
#include "game/match/headless/ScriptedPlayer.h"
#include "game/match/hub/Moment.h"
#include "game/match/hub/Units.h"
#include "lockstep/session/TestTable.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"

using namespace QV::Game;
using engine::Vector3;

// The part above the subcases runs anew for each of them, so both begin with a Glide whose last
// place is x = 1.
TEST_CASE("A glide stands between two ticks, hides a wrong guess and lets a large one leap") {
  Glide glide;
  glide.settle({{0, 0, 0}, 0});
  const Pose before{{0, 0, 0}, 350}, now{{1, 0, 0}, 10};
  const Pose shown = glide.glide(before, now, 0.5f, nullptr, 1 / 60.f);
  CHECK(shown.place == Vector3{0.5f, 0, 0});
  CHECK(shown.turn == doctest::Approx(360));  // turned in the shorter direction

  SUBCASE("half a unit off: it stays where it was and fades there, gently at first and never beyond") {
    const Pose revised{{0.5f, 0, 0}, 10};
    // The last call showed `now` at x = 1 and the revised place is 0.5, so the error is 0.5 and
    // the view still stands at 1.
    float error = glide.glide(revised, revised, 1, &revised, 1 / 60.f).place.x - 0.5f;
    CHECK(error == doctest::Approx(0.5f));
    for (int picture = 0; picture < 60; picture++) {
      const float next = glide.glide(revised, revised, 1, nullptr, 1 / 60.f).place.x - 0.5f;
      CHECK(next >= 0);
      CHECK((next < error || next == 0));
      // The spring starts without speed and leaves about 0.492 after one picture. Plain
      // exponential shrinking at the same rate would already be down to about 0.456.
      CHECK((picture > 0 || next > 0.48f));
      error = next;
    }
    // Exactly zero can be expected, as Glide clears an error once it is below 0.001 units.
    CHECK(error == 0);
  }
  SUBCASE("farther than it can glide: it leaps") {
    // The error would be 1 - (-3) = 4 units, beyond the default limit of 2, so nothing of it is
    // shown.
    const Pose revised{{-3, 0, 0}, 10};
    CHECK(glide.glide(revised, revised, 1, &revised, 1 / 60.f).place.x == -3);
  }
}

namespace {
// Four devices play one match over a bad network, with restless players.
struct Device {
  // The order of these members matters: the simulation is built from the assets and the session
  // from the simulation, and they are destroyed in reverse.
  Assets assets;
  MatchSimulation simulation{assets};
  std::optional<Session> session;
  std::map<int, Glide> glides;                   // of the other devices' heroes, by player
  std::map<int, std::array<Vector3, 2>> places;  // in the last two frames
  uint32_t word = 0;
  double squares = 0;
  int count = 0;

  // Changes the input only every 20 frames: thumbs don't turn sixty times a second. Dashes are left out, as no device
  // can predict them.
  uint32_t poll() {
    constexpr uint32_t DASH = 1u << 30;
    auto& frame = static_cast<Frame&>(session->predicted());
    if (frame.Number % 20 == 0) word = playScript(frame, session->localSlot(0)).input.inputCode & ~DASH;
    return word;
  }

  void look(float seconds, bool isWise) {
    if (!session->hasFrames() || session->predicted().Number < 400) return;
    const Moment moment(*session);
    for (const PlayerHolder& holder : moment.now.players()) {
      // Gives nothing for a hero who is missing or dead, and for the device's own player, so only
      // living heroes of others are measured.
      const auto pose = [&](const Frame& frame) -> std::optional<Pose> {
        const auto* transform = frame.get<Transform2D>(holder.character);
        const auto* live = frame.get<LiveData>(holder.character);
        if (!transform || !live || live->hp == 0 || holder.player == moment.local) return std::nullopt;
        return Pose{toWorld(transform->Position), degreesOf(transform->Rotation)};
      };
      const int player = holder.player.slot();
      const auto now = pose(moment.now), before = pose(moment.before);
      // Both records are forgotten, so that a hero who returns elsewhere starts afresh and his
      // leap isn't counted as a jerk.
      if (!now || !before) {
        places.erase(player);
        glides.erase(player);
        continue;
      }
      const auto revised = moment.revised ? pose(*moment.revised) : std::nullopt;
      auto [glide, isNew] = glides.try_emplace(player);
      // Wider than the default of 2, so that corrections up to 8 units are glided here too.
      glide->second.ErrorPositionTeleportDistance = 8;
      if (isNew) glide->second.settle(*now);
      const Vector3 place =
          glide->second.glide(*before, *now, moment.part, isWise && revised ? &*revised : nullptr, seconds).place;
      auto [last, isFirst] = places.try_emplace(player, std::array{place, place});
      if (!isFirst) {
        // The change of the step between two pictures: places 0, 1 and 2.5 give steps of 1 and
        // 1.5, so a jerk of 0.5. A steady run gives 0, however fast it is.
        const Vector3 jerk = (place - last->second[0]) - (last->second[0] - last->second[1]);
        squares += jerk.squaredLength();
        count++;
      }
      last->second = {place, last->second[0]};
    }
  }
};

// Returns the root of the mean squared jerk over all devices. `pictures` must be a multiple of 60,
// as a whole number of pictures is shown after each tick.
double jerks(NetworkWeather weather, int pictures, bool isWise = true) {  // `pictures`: frames a second
  // This match only supplies the assets, the configuration and the players' data with which the
  // four devices start.
  HeadlessMatch origin({.mode = "Deathmatch", .seed = 3, .players = 4, .scripted = true, .recording = true});
  const Replay replay = origin.finishRecording();
  TestTable table(4, weather);
  std::vector<std::unique_ptr<Device>> devices;
  for (int i = 0; i < 4; i++) {
    Device& device = *devices.emplace_back(std::make_unique<Device>());
    REQUIRE(device.simulation.LoadAssets(replay.assets) == "");
    // The session and the lambda refer to this Device, which must not move. It lies behind a
    // unique_ptr, so the growing vector leaves it in place.
    device.session.emplace(device.simulation,
                           StartParameters{.sessionConfig = replay.session,
                                           .runtimeConfig = replay.runtimeConfig,
                                           .networkClient = &table.line(i),
                                           .PollInput = [&device](int) { return PolledInput{device.poll()}; }});
    device.session->sendPlayerData(0, RuntimePlayer::ToByteArray(origin.config().bots[size_t(i)].playerData));
  }
  for (int tick = 0; tick < 60 * 25; tick++) {
    table.tick({});
    for (int picture = 0; picture < pictures / 60; picture++)
      for (auto& device : devices) {
        device->session->update(1000000 / pictures);
        device->look(1 / float(pictures), isWise);
      }
  }
  double squares = 0;
  int count = 0;
  for (auto& device : devices) {
    squares += device->squares;
    count += device->count;
  }
  // Also keeps the division below from a count of zero, if no hero was ever seen.
  REQUIRE(count > 1000);
  return std::sqrt(squares / count) * 54;  // in pixels: a phone shows a unit of the world 54 pixels large
}
}  // namespace

TEST_CASE("Heroes of others run over a bad network almost as smoothly as over a good one") {
  const NetworkWeather bad{.delay = 80, .jitter = 30, .loss = 3};
  for (int pictures : {60, 120}) {
    const double own = jerks({}, pictures), glided = jerks(bad, pictures), plain = jerks(bad, pictures, false);
    MESSAGE(pictures << " pictures a second: jerks of " << glided << " pixels, without a network " << own
                     << ", only interpolated " << plain);
    // The first limit is absolute, the second relative. If the bad network caused no corrections,
    // `glided` would equal `plain` and the second check would fail.
    CHECK(glided - own < 0.8);
    CHECK(glided < plain / 2);
  }
}

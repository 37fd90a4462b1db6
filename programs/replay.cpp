// Plays a recorded match and tells whether it still goes the same way, or prints a frame
// CMake links: simulation lockstep
#include <fstream>
#include <iterator>

#include "lockstep/session/Session.h"
#include "lockstep/state/Assets.h"
#include "simulation/match/MatchSimulation.h"
#include "simulation/model/FrameDump.h"
#include "tools/options/Options.h"

int main(int argc, char** argv) {
  std::string recorded;
  int wanted = 0;
  readOptions(argc, argv,
              {{"FILE", recorded, Path::Old, "that ./run match --record has written"},
               {"[FRAME]", wanted, 1, INT32_MAX, "is printed, to be compared with that of another build"}});
  std::ifstream file(recorded, std::ios::binary);
  if (!file) {
    std::printf("%s can't be read\n", recorded.c_str());
    return 2;
  }
  std::vector<uint8_t> data{std::istreambuf_iterator<char>(file), {}};
  std::string error;
  std::optional<Replay> replay = Replay::load(data, error);
  if (!replay) {
    std::printf("%s\n", error.c_str());
    return 2;
  }

  Assets assets;
  MatchSimulation simulation(assets);
  Session session(simulation, {.gameMode = GameMode::Replay,
                               .replayProvider = &*replay,
                               .log = [](const std::string& line) { std::printf("%s\n", line.c_str()); }});
  while (session.isRunning()) {
    session.step();
    if (wanted && session.hasFrames() && session.verified().Number == wanted) {
      std::fputs(DumpFrame(static_cast<Frame&>(session.verified())).c_str(), stdout);
      return 0;
    }
  }
  if (!session.error().empty()) return 2;
  if (session.desync()) return 1;
  if (wanted) {
    std::printf("there is no frame %d; the last one is %d\n", wanted, session.verified().Number);
    return 2;
  }
  std::printf("frame %d, checksum %016llx\n", session.verified().Number,
              static_cast<unsigned long long>(session.verified().CalculateChecksum()));
}

// Plays a recorded match and tells whether it still goes the same way, or prints a frame: ./run replay FILE [FRAME]
// rooms: simulation lockstep
#include <fstream>
#include <iterator>

#include "lockstep/session/Session.h"
#include "lockstep/state/Assets.h"
#include "simulation/match/MatchSimulation.h"
#include "simulation/model/FrameDump.h"

int main(int argc, char** argv) {
  if (argc != 2 && argc != 3) {
    std::printf("usage: replay FILE [FRAME]\n");
    return 2;
  }
  int wanted = argc == 3 ? std::atoi(argv[2]) : 0;
  std::ifstream file(argv[1], std::ios::binary);
  if (!file) {
    std::printf("%s can't be read\n", argv[1]);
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
    session.Step();
    if (wanted && session.hasFrames() && session.verified().Number == wanted) {
      std::fputs(DumpFrame(static_cast<Frame&>(session.verified())).c_str(), stdout);
      return 0;
    }
  }
  if (!session.error().empty()) return 2;
  if (session.desync()) return 1;
  std::printf("frame %d, checksum %016llx\n", session.verified().Number,
              static_cast<unsigned long long>(session.verified().CalculateChecksum()));
}

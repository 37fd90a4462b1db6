// Plays a recorded match and tells whether it still goes the same way: ./run replay FILE
// rooms: simulation lockstep
#include <fstream>
#include <iterator>

#include "lockstep/session/Session.h"
#include "lockstep/state/Assets.h"
#include "simulation/match/MatchSimulation.h"

int main(int argc, char** argv) {
  if (argc != 2) return std::printf("usage: replay FILE\n"), 2;
  std::ifstream file(argv[1], std::ios::binary);
  if (!file) return std::printf("%s can't be read\n", argv[1]), 2;
  std::vector<uint8_t> data{std::istreambuf_iterator<char>(file), {}};
  std::string error;
  std::optional<Replay> replay = Replay::load(data, error);
  if (!replay) return std::printf("%s\n", error.c_str()), 2;

  Assets assets;
  MatchSimulation simulation(assets);
  Session session(simulation, {.gameMode = GameMode::Replay, .replayProvider = &*replay, .log = [](const std::string& line) { std::printf("%s\n", line.c_str()); }});
  while (session.isRunning()) session.Step();
  if (!session.error().empty()) return 2;
  if (session.desync()) return 1;
  std::printf("frame %d, checksum %016llx\n", session.verified().Number, static_cast<unsigned long long>(session.verified().CalculateChecksum()));
}

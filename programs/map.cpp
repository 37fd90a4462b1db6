// Checks a map and draws it from above: ./run map NAME --picture FILE [--mesh walkers|cars]
// rooms: game/match/pictures simulation lockstep tools/picture
#include <cstring>

#include "game/match/pictures/MapPicture.h"
#include "simulation/maps/MapCompiler.h"

static const std::string MAPS = "content/maps";

static int explain() {
  std::printf("./run map NAME [--picture FILE] [--mesh walkers|cars]\nThere are these maps:\n");
  for (const std::string& name : mapNames(MAPS)) std::printf("  %s\n", name.c_str());
  return 2;
}

int main(int argc, char** argv) {
  std::string name, picture, mesh;
  for (int i = 1; i < argc; i++) {
    if (!std::strcmp(argv[i], "--picture") && i + 1 < argc) picture = argv[++i];
    else if (!std::strcmp(argv[i], "--mesh") && i + 1 < argc) mesh = argv[++i];
    else if (argv[i][0] != '-' && name.empty()) name = argv[i];
    else return explain();
  }
  auto names = mapNames(MAPS);
  if (std::find(names.begin(), names.end(), name) == names.end()) return explain();

  Assets assets;
  std::vector<std::string> mistakes = loadMap(assets, MAPS, name);
  for (const std::string& mistake : mistakes) std::printf("%s\n", mistake.c_str());
  const auto& map = *assets.find<GameMapData>("Maps/" + name);
  std::printf("%s: %zu colliders, %zu heights, hash %016llx\n", name.c_str(), map.colliders().size(),
              map.heightAreas().size(), static_cast<unsigned long long>(map.hash));
  if (!picture.empty()) {
    Picture drawing = mapPicture(map, 12);
    drawPlaces(drawing, map);
    if (auto* ground = assets.find<NavMesh>("Maps/" + name + "/" + mesh)) drawMesh(drawing, *ground);
    if (!drawing.save(picture)) {
      std::printf("%s can't be written\n", picture.c_str());
      return 1;
    }
  }
  return mistakes.empty() ? 0 : 1;
}

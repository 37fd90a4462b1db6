// Checks a map and draws it from above
// CMake links: game/match/pictures simulation lockstep tools/picture
#include "game/match/pictures/MapPicture.h"
#include "simulation/maps/MapCompiler.h"
#include "simulation/maps/Refuges.h"
#include "tools/options/Options.h"

static const std::string MAPS = "content/maps";

int main(int argc, char** argv) {
  std::string name, picture, mesh;
  readOptions(argc, argv,
              {{"MAP", name, mapNames(MAPS), "which one"},
               {"--picture FILE", picture, Path::New, "draws it"},
               {"--mesh WHOSE", mesh, {"walkers", "cars"}, "with where these can go"}});

  Assets assets;
  std::vector<std::string> mistakes = loadMap(assets, MAPS, name);
  const auto& map = *assets.find<GameMapData>("Maps/" + name);
  for (const Refuge& refuge : refugesOn(assets, map))
    mistakes.push_back(refuge.at.x.text() + "," + refuge.at.y.text() + ": nobody can be hit who stands here, " +
                       refuge.high.text() + " high");
  for (const std::string& mistake : mistakes) std::printf("%s\n", mistake.c_str());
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

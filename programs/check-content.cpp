// Reads all content, builds matches from it, and names every mistake with its place.
// rooms: framework/content game/heroes/roster game/gear/match game/match/builders simulation lockstep
#include "framework/content/ContentCheck.h"
#include "game/match/builders/MatchCheck.h"
#include "simulation/ai/Behaviour.h"
#include "simulation/maps/MapCompiler.h"

int main() {
  auto mistakes = checkSheets("content/Configurations");
  // What is built from wrong sheets would only repeat it.
  if (mistakes.empty()) mistakes = checkMatches("content");
  for (const std::string& name : mapNames("content/maps")) {
    Assets assets;
    for (std::string& mistake : loadMap(assets, "content/maps", name)) mistakes.push_back(std::move(mistake));
  }
  Assets behaviours;
  for (std::string& mistake : Behaviour::load(behaviours, "content/behaviours")) mistakes.push_back(std::move(mistake));
  for (const std::string& mistake : mistakes) std::printf("%s\n", mistake.c_str());
  if (mistakes.empty()) return std::printf("The content is fine.\n"), 0;
  std::printf("%zu mistakes\n", mistakes.size());
  return 1;
}

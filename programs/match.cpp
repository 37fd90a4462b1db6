// Plays a match without window: ./run match --seed N --mode NAME --map NAME --picture FILE --at SECONDS
// rooms: game/match/headless game/match/pictures simulation lockstep tools/picture
#include <cstring>

#include "game/match/headless/HeadlessMatch.h"
#include "game/match/pictures/MatchPicture.h"
#include "simulation/model/Events.h"

int main(int argc, char** argv) {
  MatchChoice choice;
  std::string picture;
  double at = 0;
  for (int i = 1; i + 1 < argc; i += 2) {
    std::string option = argv[i], value = argv[i + 1];
    if (option == "--seed") choice.seed = std::stoi(value);
    else if (option == "--mode") choice.mode = value;
    else if (option == "--map") choice.map = value;
    else if (option == "--players") choice.players = std::stoi(value);
    else if (option == "--picture") picture = value;
    else if (option == "--at") at = std::stod(value);
    else return std::printf("unknown option %s\n", argv[i]), 2;
  }
  HeadlessMatch match(choice);
  std::map<std::string, int> kills;  // by who killed whom
  match.onEvent = [&](const RaisedEvent& event) {
    if (event.id != EventKilled::KIND.id) return;
    const auto& killed = event.as<EventKilled>();
    kills[textOf(killed.damageData.origin) + " killed a " + std::string(nameOf(killed.killedType))]++;
  };
  for (int tick = 0; tick < 60 * 600 && !match.isOver(); tick++) {
    match.tick();
    for (const std::string& line : match.log) std::printf("%6.2f %s\n", tick / 60.0, line.c_str());
    if (at && tick >= at * 60) break;
  }
  if (!picture.empty() && !matchPicture(match.frame()).save(picture)) return std::printf("%s can't be written\n", picture.c_str()), 1;
  for (const auto& [what, count] : kills) std::printf("%4d x %s\n", count, what.c_str());
  std::printf("frame %d: %s, checksum %016llx\n", match.frame().Number, match.isOver() ? match.result().c_str() : "still running",
              static_cast<unsigned long long>(match.checksum()));
}

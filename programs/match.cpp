// Plays a match of bots without window: ./run match --seed N --mode NAME --map NAME --picture FILE --at SECONDS --watch SLOT --effect NAME --record FILE
// rooms: game/match/headless game/match/pictures simulation lockstep tools/picture
#include <cstring>
#include <fstream>

#include "game/match/headless/HeadlessMatch.h"
#include "game/match/pictures/MatchPicture.h"
#include "simulation/ai/Behaviour.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/Events.h"

// Tells each change of a bot's mind, and how long it was of the last one.
struct Watch {
  int slot = -1;
  std::string state;
  int since = 0;
  std::map<std::string, int> ticks;  // by state

  void look(Frame& f, int tick) {
    const PlayerBot* bot = slot < 0 ? nullptr : f.get<PlayerBot>(f.Global().playerHolders[slot].bot);
    if (!bot) return;
    std::string now = Behaviour::explain(f, bot->HFSMAgent);
    ticks[now.substr(0, now.find(':'))]++;
    if (now == state) return;
    std::printf("%6.2f after %.2f s %s\n", tick / 60.0, (tick - std::exchange(since, tick)) / 60.0, now.c_str());
    state = now;
  }
};

int main(int argc, char** argv) {
  MatchChoice choice;
  std::string picture, record;
  double at = 0;
  Watch watch;
  for (int i = 1; i + 1 < argc; i += 2) {
    std::string option = argv[i], value = argv[i + 1];
    if (option == "--seed") choice.seed = std::stoi(value);
    else if (option == "--mode") choice.mode = value;
    else if (option == "--map") choice.map = value;
    else if (option == "--players") choice.players = std::stoi(value);
    else if (option == "--picture") picture = value;
    else if (option == "--at") at = std::stod(value);
    else if (option == "--effect") choice.effects[choice.effects[0] != BattleEffect::None] = named<BattleEffect>(value).value_or(BattleEffect::None);
    else if (option == "--watch") watch.slot = std::stoi(value);
    else if (option == "--record") record = value, choice.recording = true;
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
    watch.look(match.frame(), tick);
    if (at && tick >= at * 60) break;
  }
  if (!picture.empty() && !matchPicture(match.frame()).save(picture)) return std::printf("%s can't be written\n", picture.c_str()), 1;
  for (const auto& [where, count] : watch.ticks) std::printf("%6.1f s in %s\n", count / 60.0, where.c_str());
  for (const auto& [what, count] : kills) std::printf("%4d x %s\n", count, what.c_str());
  std::printf("frame %d: %s, checksum %016llx\n", match.frame().Number, match.isOver() ? match.result().c_str() : "still running",
              static_cast<unsigned long long>(match.checksum()));
  if (record.empty()) return 0;
  std::vector<uint8_t> file = match.finishRecording().save();
  if (!std::ofstream(record, std::ios::binary).write(reinterpret_cast<const char*>(file.data()), long(file.size()))) return std::printf("%s can't be written\n", record.c_str()), 1;
}

// Plays matches of bots without a window; without options, a random one
// CMake links: game/match/headless game/match/pictures simulation lockstep tools/picture
#include <fstream>

#include "game/match/headless/BotWatch.h"
#include "game/match/headless/MatchOptions.h"
#include "game/match/headless/MatchReport.h"
#include "game/match/pictures/MatchPicture.h"

static bool play(const MatchOptions& options, int number) {
  std::unique_ptr<HeadlessMatch> match = options.start(number);
  MatchReport report(*match, options.json);
  BotWatch watch(options.watch);
  Footprints footprints;
  bool inSync = true;
  auto last = int(options.at * 60);
  for (int tick = 0; (!last || tick < last) && inSync && !match->isOver(); tick++) {
    match->tick();
    if (options.rollback) inSync = match->rollsBack(options.rollback);
    report.look();
    watch.look(match->frame());
    if (!options.picture.empty()) footprints.look(match->frame());
  }
  watch.finish();
  report.finish();
  if (!options.picture.empty() && !matchPicture(match->frame(), footprints).save(options.picture))
    throw std::runtime_error(options.picture + " can't be written.");
  if (!options.record.empty()) {
    std::vector<uint8_t> file = match->finishRecording().save();
    if (!std::ofstream(options.record, std::ios::binary)
             .write(reinterpret_cast<const char*>(file.data()), long(file.size())))
      throw std::runtime_error(options.record + " can't be written.");
  }
  return match->errors == 0;
}

int main(int argc, char** argv) try {
  const MatchOptions options(argc, argv);
  bool good = true;
  for (int number = 0; number < options.repeat; number++) good &= play(options, number);
  return good ? 0 : 1;
} catch (const std::exception& error) {
  std::fprintf(stderr, "match: %s\n", error.what());
  return 2;
}

/*
 * Turns a command line into matches. optionsOf() ties the common options to a MatchChoice, and the
 * constructor adds those that belong to playing one or more matches, reads them all and rejects
 * pairs that contradict each other. start() then makes a match, either from the choice or from a
 * recorded file.
 */
#include "game/match/headless/MatchOptions.h"

#include <fstream>
#include <random>

#include "game/match/builders/MatchBuilder.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/maps/MapCompiler.h"

std::vector<std::string> modeNames() {
  ConfigurationsModule tables("content/Configurations");
  const MatchBuilder builder(tables, "content/Definitions", {});
  std::vector<std::string> names;
  for (const GameModeSetting& mode : builder.modes()) names.push_back(mode.modeName());
  // Game types follow the rows of the table, and a type that shares its name with a row isn't
  // listed twice.
  for (int type = 0; type < memberCount<GameType>(); type++)
    if (const std::string name{nameOf(GameType(type))}; std::ranges::find(names, name) == names.end())
      names.push_back(name);
  return names;
}

// The options refer to `choice` and write into it when they are read, so it must outlive them.
std::vector<Option> optionsOf(MatchChoice& choice) {
  const auto addEffect = [&choice](const std::string& name) {
    const std::optional<BattleEffect> effect = named<BattleEffect>(name);
    if (!effect)
      throw std::runtime_error("there is no effect '" + name + "', only " + std::string(memberNames(BattleEffect{})));
    // The comparison is the index: the first effect finds None in place 0 and goes there, the next
    // one goes to place 1. An unknown name throws before anything is stored.
    choice.effects[choice.effects[0] != BattleEffect::None] = *effect;
  };
  return {{"--mode NAME", choice.mode, modeNames, "a row of the table of modes, or a game type"},
          {"--map NAME", choice.map, [] { return mapNames("content/maps"); }, "another one than the mode's"},
          {"--players N", choice.players, 1, MAX_PLAYERS, "how many take part"},
          {"--difficulty N", choice.difficulty, -1, 1000, "how good the bots are, a row of the table BotGroups"},
          {"--seed N", choice.seed, 0, INT32_MAX, "the same seed plays the same match"},
          {"--effect NAME", addEffect, "a battle effect; up to two: " + std::string(memberNames(BattleEffect{}))}};
}

MatchOptions::MatchOptions(int argc, char** argv) {
  choice.mode = "";
  // Without --seed each start of the program plays another match. It is set before the options are
  // read, so that a given seed replaces it.
  choice.seed = int(std::random_device()() % 1000000);
  std::vector<Option> options = optionsOf(choice);
  options.insert(options.end(), {{"--repeat N", repeat, 1, 1000000, "so many matches, each with the next seed"},
                                 {"--record FILE", record, Path::New, "writes the match to a file"},
                                 {"--replay FILE", replay, Path::Old, "plays a match of a file again"},
                                 {"--rollback N", rollback, 1, 60,
                                  "plays N frames ahead and takes them back, in each frame; a difference is an error"},
                                 {"--picture FILE", picture, Path::New, "draws the match from above when it stops"},
                                 {"--at SECONDS", at, 0, 3600, "stops the match there"},
                                 {"--watch SLOT", watch, 0, MAX_PLAYERS - 1, "tells what goes on in a bot's mind"},
                                 {"--json", json, "one line per match, for programs"}});
  readOptions(argc, argv, options);
  // The joined text is empty only if none of the three files was named. Many matches can't share
  // one file.
  if (repeat > 1 && !(record + replay + picture).empty())
    throw std::runtime_error("--record, --replay and --picture are for one match, not for --repeat.");
  if (!record.empty() && !replay.empty())
    throw std::runtime_error("--replay plays what was recorded already; without --record.");
  // The match has to record from its first tick, so this must be known before start().
  choice.recording = !record.empty();
}

// Works on a copy, so the choice keeps its first seed: with seed 7, number 2 plays seed 9. A
// replay ignores both the number and the choice, as the match comes whole from the file.
std::unique_ptr<HeadlessMatch> MatchOptions::start(int number) const {
  if (replay.empty()) {
    MatchChoice next = choice;
    next.seed += number;
    return std::make_unique<HeadlessMatch>(next);
  }
  std::ifstream file(replay, std::ios::binary);
  if (!file) throw std::runtime_error(replay + " can't be read.");
  std::vector<uint8_t> data{std::istreambuf_iterator<char>(file), {}};
  std::string error;
  std::optional<Replay> recorded = Replay::load(data, error);
  // The error that load() left tells what is wrong with the file; the name is put before it.
  if (!recorded) throw std::runtime_error(replay + ": " + error);
  return std::make_unique<HeadlessMatch>(std::move(*recorded));
}

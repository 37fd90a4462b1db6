#include "game/match/headless/MatchOptions.h"

#include <charconv>
#include <fstream>
#include <random>

namespace {
struct Option {
  const char *name, *value, *what;
  void (*read)(MatchOptions&, const std::string&);
};

template <class Number> Number numberOf(const std::string& text, Number least, Number most) {
  Number number{};
  const char* end = text.data() + text.size();
  auto [stopped, error] = std::from_chars(text.data(), end, number);
  if (error == std::errc() && stopped == end && number >= least && number <= most) return number;
  throw std::runtime_error("'" + text + "' is no number from " + std::to_string(least) + " to " + std::to_string(most) +
                           ".");
}

void addEffect(MatchOptions& o, const std::string& name) {
  std::optional<BattleEffect> effect = named<BattleEffect>(name);
  if (!effect)
    throw std::runtime_error("There is no effect '" + name +
                             "'. There are: " + std::string(memberNames(BattleEffect{})) + ".");
  o.choice.effects[o.choice.effects[0] != BattleEffect::None] = *effect;
}

constexpr Option OPTIONS[] = {
    {"--mode", "NAME", "a game type or a row of the table of modes",
     [](MatchOptions& o, const std::string& v) { o.choice.mode = v; }},
    {"--map", "NAME", "a map of content/maps", [](MatchOptions& o, const std::string& v) { o.choice.map = v; }},
    {"--players", "N", "how many take part",
     [](MatchOptions& o, const std::string& v) { o.choice.players = numberOf(v, 1, MAX_PLAYERS); }},
    {"--difficulty", "N", "how good the bots are: a row of the table BotGroups",
     [](MatchOptions& o, const std::string& v) { o.choice.difficulty = numberOf(v, -1, 1000); }},
    {"--seed", "N", "the same seed plays the same match",
     [](MatchOptions& o, const std::string& v) { o.choice.seed = numberOf(v, 0, INT32_MAX); }},
    {"--repeat", "N", "so many matches, each with the next seed",
     [](MatchOptions& o, const std::string& v) { o.repeat = numberOf(v, 1, 1000000); }},
    {"--record", "FILE", "writes the match to a file", [](MatchOptions& o, const std::string& v) { o.record = v; }},
    {"--replay", "FILE", "plays a match of a file again", [](MatchOptions& o, const std::string& v) { o.replay = v; }},
    {"--rollback", "N", "plays N frames ahead and takes them back, in each frame; a difference is an error",
     [](MatchOptions& o, const std::string& v) { o.rollback = numberOf(v, 1, 60); }},
    {"--picture", "FILE", "draws the match from above when it stops",
     [](MatchOptions& o, const std::string& v) { o.picture = v; }},
    {"--at", "SECONDS", "stops the match there",
     [](MatchOptions& o, const std::string& v) { o.at = numberOf(v, 0., 3600.); }},
    {"--effect", "NAME", "a battle effect; up to two", addEffect},
    {"--watch", "SLOT", "tells what goes on in a bot's mind",
     [](MatchOptions& o, const std::string& v) { o.watch = numberOf(v, 0, MAX_PLAYERS - 1); }},
    {"--json", nullptr, "one line per match, for programs", [](MatchOptions& o, const std::string&) { o.json = true; }},
};

}  // namespace

std::string MatchOptions::help() {
  std::string text;
  for (const Option& option : OPTIONS) {
    std::string usage = std::string(option.name) + (option.value ? std::string(" ") + option.value : "");
    text += "\n  " + usage + std::string(20 - usage.size(), ' ') + option.what;
  }
  return text;
}

MatchOptions::MatchOptions(std::span<char*> arguments) {
  choice.mode = "";
  choice.seed = int(std::random_device()() % 1000000);
  for (size_t i = 0; i < arguments.size(); i++) {
    std::string name = arguments[i];
    auto option = std::ranges::find(OPTIONS, name, &Option::name);
    if (option == std::end(OPTIONS)) throw std::runtime_error("There is no option '" + name + "'. There are:" + help());
    if (option->value && i + 1 == arguments.size())
      throw std::runtime_error(name + " needs a value: " + option->what + ".");
    try {
      option->read(*this, option->value ? arguments[++i] : "");
    } catch (const std::runtime_error& error) {
      throw std::runtime_error(name + ": " + error.what());
    }
  }
  if (repeat > 1 && !(record + replay + picture).empty())
    throw std::runtime_error("--record, --replay and --picture are for one match, not for --repeat.");
  if (!record.empty() && !replay.empty())
    throw std::runtime_error("--replay plays what was recorded already; without --record.");
  choice.recording = !record.empty();
}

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
  if (!recorded) throw std::runtime_error(replay + ": " + error);
  return std::make_unique<HeadlessMatch>(std::move(*recorded));
}

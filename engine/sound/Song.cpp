#include "engine/sound/Song.h"

#include <stdexcept>

namespace engine {
namespace {

// "x", "c4", "f#3+a3+c4": the pitches at one step; the place in the text moves behind them.
std::vector<float> readChord(std::string_view text, size_t& at) {
  if (text[at] == 'x') {
    at++;
    return std::vector<float>{1};
  }
  std::vector<float> pitches;
  do {
    if (!pitches.empty()) at++;
    size_t length = std::min(text.find_first_of("0123456789", at), text.size() - 1) + 1 - at;
    float pitch = pitchOf(text.substr(at, length));
    if (pitch == 0) throw std::runtime_error("'" + std::string(text.substr(at, length)) + "' is no note");
    pitches.push_back(pitch / pitchOf("c4"));
    at += length;
  } while (at < text.size() && text[at] == '+');
  return pitches;
}

void readNotes(std::string_view text, Song::Line& line) {
  size_t held = 0;  // the first note of the chord that sounds
  for (size_t at = 0; at < text.size();) {
    char c = text[at];
    if (c == ' ' || c == '|') {
      at++;
      continue;
    }
    if (c == '-')
      for (size_t i = held; i < line.notes.size(); i++) line.notes[i].length++;
    if (c == '.') held = line.notes.size();
    if (c == '-' || c == '.') at++;
    else {
      held = line.notes.size();
      for (float pitch : readChord(text, at)) line.notes.push_back({pitch, line.steps, 1});
    }
    line.steps++;
  }
  if (line.steps == 0 || (line.steps % Song::BAR != 0 && Song::BAR % line.steps != 0))
    throw std::runtime_error("its " + std::to_string(line.steps) + " signs don't fill whole bars of " +
                             std::to_string(Song::BAR));
}

Song::Line readLine(const TreeNode& node, const Song& song) {
  auto instrument = Patch::named(node.name);
  if (!instrument) throw std::runtime_error("there is no such sound to play it with");
  Song::Line line{std::move(*instrument)};
  line.last = song.bars * Song::BAR;
  for (const TreeNode::Word& word : node.words) {
    if (word.key == "text") readNotes(word.value.text, line);
    else if (word.key == "volume") read(word.value, line.volume);
    else if (word.key == "pan") read(word.value, line.pan);
    else if (word.key == "bars") {
      Value from = word.value, to = word.value;
      size_t dash = from.text.find('-');
      if (dash != from.text.npos) {
        to.text = from.text.substr(dash + 1);
        from.text.resize(dash);
      }
      line.first = int(readInteger(from, 1, song.bars) - 1) * Song::BAR;
      line.last = int(readInteger(to, 1, song.bars)) * Song::BAR;
    } else throw std::runtime_error("an instrument has no setting '" + word.key + "'");
  }
  return line;
}

}  // namespace

std::optional<Song> Song::named(std::string_view name) {
  auto recipe = Recipes::find(".songs", name);
  if (!recipe) return std::nullopt;
  Song song;
  for (const TreeNode::Word& word : recipe->node.words)
    recipe->attempt(word.line, recipe->node.name, [&] {
      if (word.key == "tempo") read(word.value, song.tempo);
      else if (word.key == "volume") read(word.value, song.volume);
      else if (word.key == "swing") read(word.value, song.swing);
      else if (word.key == "bars") song.bars = int(readInteger(word.value, 1, 200));
      else throw std::runtime_error("a song has no setting '" + word.key + "'");
    });
  for (const TreeNode& node : recipe->node.children)
    recipe->attempt(node.line, node.name, [&] { song.lines.push_back(readLine(node, song)); });
  return song;
}

// Notes that still sound at the song's end go on at its beginning, as the song repeats.
Wave Song::wave() const {
  const size_t length = size_t(seconds() * Wave::RATE);
  std::vector<float> both(length * 2);
  for (const Line& line : lines) {
    float even = line.volume * line.instrument.volume / std::max(loudness(line.instrument.played()), 1e-4f);
    float left = even * std::min(1 - line.pan, 1.f), right = even * std::min(1 + line.pan, 1.f);
    std::map<std::pair<float, int>, std::vector<float>> known;  // by pitch and length
    for (int round = line.first; round < line.last; round += line.steps)
      for (const Note& note : line.notes) {
        int step = round + note.step;
        if (step >= line.last) break;
        std::vector<float>& samples = known[{note.pitch, note.length}];
        if (samples.empty()) samples = line.instrument.played(note.pitch, float(note.length - 1) * stepSeconds());
        size_t at = size_t((float(step) + (step % 2 ? swing : 0)) * stepSeconds() * Wave::RATE);
        for (float sample : samples) {
          if (at >= length) at -= length;
          both[at * 2] += sample * left;
          both[at * 2 + 1] += sample * right;
          at++;
        }
      }
  }
  return evened(std::move(both), 2, volume * 0.2f);
}

}  // namespace engine

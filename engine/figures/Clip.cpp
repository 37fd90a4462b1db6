/*
 * Reads clips from recipes and computes the value of a track at a given time. Clip::get() keeps
 * one clip for each name. To build it, readClip() takes length, looping and calls from the clip's
 * own words, and readTracks() makes tracks from each line below it. valueAt() then works on the
 * finished keys.
 */
#include "engine/figures/Clip.h"

#include <stdexcept>

#include "engine/core/Recipes.h"

namespace engine {
namespace {
using Kind = Clip::Track::Kind;

// A single number means height for a place, a turn about x for a turn, and all three axes for a
// size: a turn of 30 becomes 30, 0, 0.
std::vector<Vector3> readKeys(const Value& from, Kind kind) {
  std::vector<Vector3> keys;
  for (const Value& item : from.kind == Value::Kind::List ? from.items : std::vector{from}) {
    auto n = readNumbers(item, 1, 3);
    if (n.size() == 1)
      n = kind == Kind::At     ? std::vector{0.f, n[0], 0.f}
          : kind == Kind::Turn ? std::vector{n[0], 0.f, 0.f}
                               : std::vector{n[0], n[0], n[0]};
    keys.push_back({n[0], n[1], n.size() > 2 ? n[2] : 0});
  }
  // valueAt() reads the first key without a check, so no track may be without keys.
  if (keys.empty()) throw std::runtime_error("needs a value");
  return keys;
}

// The same movement as seen in a mirror: left and right are exchanged.
std::vector<Vector3> mirrored(std::vector<Vector3> keys, Kind kind) {
  // The mirror is the plane x = 0: a turn about x looks the same in it, while turns about y and z
  // are reversed. Sizes stay as they are.
  for (Vector3& key : keys) {
    if (kind == Kind::At) key.x = -key.x;
    if (kind == Kind::Turn) {
      key.y = -key.y;
      key.z = -key.z;
    }
  }
  return keys;
}

void readTracks(const TreeNode& line, Clip& clip) {
  auto says = [&](std::string_view text) {
    return std::any_of(line.words.begin(), line.words.end(), [&](auto& word) { return word.value.text == text; });
  };
  // Gathered before the keys are read, because these words may stand anywhere in the line.
  bool alternates = says("alternates"), isBoth = says("both"), spins = says("spins");
  for (auto& [key, value, number] : line.words) {
    if (key.empty()) {
      if (value.text != "alternates" && value.text != "both" && value.text != "spins")
        throw std::runtime_error("what is '" + value.text + "'?");
      continue;
    }
    auto kind = key == "at" ? Kind::At : key == "turn" ? Kind::Turn : Kind::Size;
    if (kind == Kind::Size && key != "size") throw std::runtime_error("an object has at, turn and size, not " + key);
    auto keys = readKeys(value, kind);
    if (!alternates && !isBoth) {
      clip.tracks.push_back({line.name, kind, keys, spins});
      continue;
    }
    clip.tracks.push_back({line.name + "R", kind, keys, spins});
    // The left side starts half the keys later: 1 2 3 4 on the right becomes 3 4 1 2 on the left,
    // before it is mirrored.
    if (alternates) std::rotate(keys.begin(), keys.begin() + ptrdiff_t(keys.size() / 2), keys.end());
    clip.tracks.push_back({line.name + "L", kind, mirrored(keys, kind), spins});
  }
}

void readCalls(const Value& value, Clip& clip) {
  for (const Value& item : value.items) {
    size_t at = item.text.find('@');
    if (at == item.text.npos) throw std::runtime_error("expects a name and a time, such as Step@0.2");
    float time;
    read(Value{Value::Kind::Word, item.text.substr(at + 1), {}, {}}, time);
    clip.calls.push_back({time, item.text.substr(0, at)});
  }
}

std::shared_ptr<const Clip> readClip(const Recipe& recipe) {
  auto clip = std::make_shared<Clip>();
  for (auto& word : recipe.node.words)
    recipe.attempt(word.line, recipe.node.name, [&] {
      // A word that is neither loops nor calls is read as the length, whatever its key.
      if (word.value.text == "loops") clip->loops = true;
      else if (word.key == "calls") readCalls(word.value, *clip);
      else read(word.value, clip->length);
    });
  for (const TreeNode& line : recipe.node.children)
    recipe.attempt(line.line, recipe.node.name, [&] { readTracks(line, *clip); });
  return clip;
}
}  // namespace

std::shared_ptr<const Clip> Clip::get(std::string_view name) {
  static std::map<std::string, std::pair<std::shared_ptr<const Recipe>, std::shared_ptr<const Clip>>, std::less<>> all;
  auto recipe = Recipes::need(".clips", name);
  auto& [source, clip] = all[std::string(name)];
  // A clip is built again only when its recipe is another object than last time. Whoever holds the
  // old clip keeps it alive.
  if (!clip || source != recipe) {
    source = recipe;
    clip = recipe ? readClip(*recipe) : std::make_shared<const Clip>();
  }
  return clip;
}

// A smooth curve through the keys.
Vector3 Clip::valueAt(const Track& track, float time) const {
  auto& keys = track.keys;
  auto count = int(keys.size());
  if (track.spins) return keys[0] * (time / length);
  if (count == 1) return keys[0];
  // A looping clip has one more stretch, from the last key back to the first. With four keys and
  // half the length gone, the place is 2 if it loops and 1.5 if not.
  float place = time / length * float(loops ? count : count - 1);
  if (!loops) place = std::clamp(place, 0.f, float(count - 1));
  int index = int(std::floor(place));
  float t = place - float(index), t2 = t * t, t3 = t2 * t;
  // The second remainder is for negative numbers: of four looping keys, -1 gives 3. Without a loop
  // the end keys are repeated.
  auto key = [&](int i) { return keys[size_t(loops ? (i % count + count) % count : std::clamp(i, 0, count - 1))]; };
  // Each slope is half the way between a key's two neighbours, so stretches that meet at a key
  // share its slope and the curve has no corner there.
  Vector3 a = key(index), b = key(index + 1), slopeA = (b - key(index - 1)) / 2, slopeB = (key(index + 2) - a) / 2;
  return a * (2 * t3 - 3 * t2 + 1) + slopeA * (t3 - 2 * t2 + t) + b * (3 * t2 - 2 * t3) + slopeB * (t3 - t2);
}

}  // namespace engine

/*
 * Turns recipes into samples. Patch::named() finds a recipe, and readPatch() fills a Patch from
 * its words and lines, following `like` to other recipes. wave() then plays the patch once or as a
 * loop: add() sums up the layers, where an Oscillator makes the raw wave and a Course moves its
 * pitch and filters, and echoes and hall are laid over the sum. The layers of a patch draw from
 * one Noise in turn, seeded by the name, so a sound is the same each time, but a change to one
 * layer can alter the noise in those after it.
 */
#include "engine/sound/Synth.h"

#include <numbers>
#include <numeric>
#include <stdexcept>

namespace engine {
namespace {
constexpr float RATE = Wave::RATE, ECHO_ENDS_AT = 0.02f;
constexpr int LOOKS_EACH = 16;  // pitch, volume and filters are computed anew once in so many samples

// ---- Reading

float readPitch(std::string_view text, const Value& whole) {
  // pitchOf() gives 0 for what isn't a note, so that 880 goes on to be read as a number.
  if (float note = pitchOf(text)) return note;
  float hertz;
  read(Value{Value::Kind::Word, std::string(text), {}, {}}, hertz);
  // slid() divides by the first pitch and takes a power of the ratio, which needs both ends above
  // zero.
  if (hertz <= 0) expected("a pitch such as 440, c5 or 880-110", whole);
  return hertz;
}

// 880-110 becomes 880 and 110. Without a dash both ends are equal, and slid() then has nothing to
// compute.
Layer::Slide readSlide(const Value& from) {
  size_t dash = from.text.find('-');
  float first = readPitch(std::string_view(from.text).substr(0, dash), from);
  return {first, dash == from.text.npos ? first : readPitch(std::string_view(from.text).substr(dash + 1), from)};
}

// Each dash becomes a 0, also one right behind a note: "g5 -- c6" gives g5, 0, 0, c6. Blanks only
// separate.
void readTune(const Value& from, Layer& layer) {
  for (size_t at = 0; at < from.text.size();) {
    if (from.text[at] == '-') layer.tune.push_back(0);
    if (from.text[at] == '-' || from.text[at] == ' ') {
      at++;
      continue;
    }
    size_t end = std::min(from.text.find_first_of(" -", at), from.text.size());
    layer.tune.push_back(readPitch(from.text.substr(at, end - at), from));
    at = end;
  }
}

void readSetting(const std::string& key, const Value& value, Layer& layer) {
  struct Number {
    const char* name;
    float Layer::*field;
  };
  static constexpr Number NUMBERS[] = {{"glide", &Layer::glide}, {"at", &Layer::at},       {"attack", &Layer::attack},
                                       {"hold", &Layer::hold},   {"decay", &Layer::decay}, {"volume", &Layer::volume},
                                       {"drive", &Layer::drive}, {"ring", &Layer::ring},   {"width", &Layer::width},
                                       {"every", &Layer::every}, {"step", &Layer::step}};
  for (const Number& number : NUMBERS)
    if (key == number.name) return read(value, layer.*number.field);
  if (key == "pitch") layer.pitch = readSlide(value);
  else if (key == "low") layer.low = readSlide(value);
  else if (key == "high") layer.high = readSlide(value);
  else if (key == "bell") read(value, layer.bell);
  else if (key == "shake") read(value, layer.shake);
  else if (key == "tremble") read(value, layer.tremble);
  else if (key == "times") layer.times = int(readInteger(value, 1, 100));
  else if (key == "tune") readTune(value, layer);
  else throw std::runtime_error("a layer has no setting '" + key + "'");
}

void readLine(const TreeNode& line, Patch& patch) {
  // In the order of Layer::Kind, since the place in this table becomes the kind.
  static constexpr std::string_view KINDS[] = {"sine", "triangle", "saw", "square", "noise", "pluck"};
  if (line.name == "echo" || line.name == "hall") {
    Patch::Echo echo;
    for (const TreeNode::Word& word : line.words) {
      if (word.key == "after" || word.key == "length") read(word.value, echo.after);
      else if (word.key == "volume") read(word.value, echo.volume);
      else throw std::runtime_error("an echo has no setting '" + word.key + "'");
    }
    // A second hall replaces the first, while echoes pile up. An echo's delay must be at least one
    // sample, as addEcho() reads what lies before it, and a volume of 1 would never fade: lasts()
    // would divide by log(1) = 0.
    if (line.name == "hall") patch.hall = echo;
    else patch.echoes.push_back({std::max(echo.after, 0.005f), std::min(echo.volume, 0.9f)});
    return;
  }
  auto kind = std::find(std::begin(KINDS), std::end(KINDS), line.name);
  if (kind == std::end(KINDS)) throw std::runtime_error("there is no layer called " + line.name);
  // The layer is added before its settings are read. If one of them throws, the layer stays, with
  // the settings before it and defaults for the rest.
  Layer& layer = patch.layers.emplace_back();
  layer.kind = Layer::Kind(kind - std::begin(KINDS));
  for (const TreeNode::Word& word : line.words) readSetting(word.key, word.value, layer);
}

// `like` reads the other recipe into the same patch at the point where the word stands, so that a
// volume or loop written after it replaces the other's, while pitches multiply. The lines below a
// name are read last, which puts the other's layers before its own.
void readPatch(const Recipe& recipe, Patch& patch, int depth = 0) {
  for (const TreeNode::Word& word : recipe.node.words)
    recipe.attempt(word.line, recipe.node.name, [&] {
      float number = 1;
      if (word.key == "like") {
        auto other = Recipes::find(".sounds", word.value.text);
        // The depth ends the chain when recipes name each other in a circle.
        if (!other || depth > 8) expected("the name of another sound", word.value);
        return readPatch(*other, patch, depth + 1);
      }
      read(word.value, number);
      if (word.key == "pitch") patch.pitch *= number;
      else if (word.key == "volume") patch.volume = number;
      else if (word.key == "loop") patch.loop = number;
      else throw std::runtime_error("a sound has no setting '" + word.key + "'");
    });
  for (const TreeNode& line : recipe.node.children)
    recipe.attempt(line.line, recipe.node.name, [&] { readLine(line, patch); });
}

// ---- Making

struct Noise {
  uint32_t state;
  // The unsigned product wraps around at 2^32, as the sequence needs. Read as a signed number and
  // divided by 2^31, the state lies between -1 and 1.
  float next() {
    state = state * 1664525 + 1013904223;
    return float(int32_t(state)) * (1.f / 2147483648.f);
  }
};

float sine(float turns) {  // an approximation; the angle is in whole turns, not in radians
  float x = turns - std::floor(turns + 0.5f);
  // A parabola through 0, 1 and 0, which the next line bends closer to a sine: at 1/12 of a turn
  // it gives 0.556, and the correction makes that 0.5.
  float arc = x * (8 - 16 * std::abs(x));
  return arc * (0.775f + 0.225f * std::abs(arc));
}

// Rounds the corners of a saw wave or square wave, which would whistle otherwise.
float corner(float phase, float step) {
  // `step` is how far the phase moves in a sample, so only the samples next to the jump change.
  // The result is -1 right after the jump and 1 right before it; subtracted from a saw, both bring
  // it to 0, halfway through its jump.
  if (phase < step) return phase /= step, phase + phase - phase * phase - 1;
  if (phase > 1 - step) return phase = (phase - 1) / step, phase * phase + phase + phase + 1;
  return 0;
}

float waveAt(Layer::Kind kind, float phase, float step) {
  switch (kind) {
    case Layer::Kind::Triangle: return 4 * std::abs(phase - 0.5f) - 1;
    case Layer::Kind::Saw: return 2 * phase - 1 - corner(phase, step);
    case Layer::Kind::Square: {
      // A square also jumps at half a turn, so the second corner uses the phase half a turn on,
      // wrapped to below 1: 0.7 becomes 0.2.
      float half = phase + 0.5f;
      half -= half >= 1;
      return (phase < 0.5f ? 1.f : -1.f) + corner(phase, step) - corner(half, step);
    }
    // Only sines get here: Oscillator::next() answers for noise and strings itself.
    default: return sine(phase);
  }
}

// Lets pass only tones below a limit, or only those above it. The limit may move.
struct Filter {
  float low = 0, band = 0, g = 0, k = 1, a = 0;
  // The tangent grows without bound towards half of RATE, so the limit stops at 0.45 of it. `ring`
  // stops at 0.97, which keeps k at 0.048 or more, so that ringing dies away. `low` and `band` are
  // left alone, so the limit can move while the sound runs.
  void set(float hertz, float ring) {
    g = std::tan(std::numbers::pi_v<float> * std::min(hertz, RATE * 0.45f) / RATE);
    k = 1.6f * (1 - std::min(ring, 0.97f));
    a = 1 / (1 + g * (g + k));
  }
  float pass(float in, bool isHigh) {
    float high = (in - low - (g + k) * band) * a, middle = g * high + band;
    band = g * high + middle;
    float below = g * middle + low;
    low = g * middle + below;
    return isHigh ? high : below;
  }
};

// Moves by equal ratios, as pitch is heard: halfway from 880 to 110 is 311, not 495. After the
// whole share it stays at the end.
float slid(Layer::Slide slide, float share) {
  return slide.from == slide.to ? slide.from : slide.from * std::pow(slide.to / slide.from, std::min(share, 1.f));
}

// A plucked string. m_Ring holds one period of the wave, which is played again and again and gets duller each time.
// pluck() fills m_Ring with the shape of a pulled string and some noise.
class PluckedString {
 public:
  void pluck(float hertz, float seconds, Noise& noise) {
    float around = std::max(RATE / hertz - 0.5f, 2.f);  // next() adds half a sample, as it takes the mean of two
    m_Ring.resize(size_t(around) + 1);
    // The part of a sample by which the period exceeds a whole number. For 100.3 the ring has 101
    // places, and next() mixes values that are 100 and 101 samples old.
    m_Between = around - std::floor(around);
    // A string goes round `hertz` times a second, so after `seconds` this factor has brought it
    // down to 0.003.
    m_Kept = std::pow(0.003f, 1 / (std::max(seconds, 0.01f) * hertz));
    const float size = float(m_Ring.size()), plucked = size * 0.2f;
    for (size_t i = 0; i < m_Ring.size(); i++) {
      float at = float(i), pulled = at < plucked ? at / plucked : (size - at) / (size - plucked);
      m_Ring[i] = pulled - 0.5f + 0.25f * noise.next();
    }
    // The averaging in next() dulls tones but not a constant offset, so the mean is taken out
    // here.
    float middle = std::accumulate(m_Ring.begin(), m_Ring.end(), 0.f) / size;
    for (float& sample : m_Ring) sample -= middle;
  }
  float next() {
    float oldest = m_Ring[m_At], after = m_Ring[(m_At + 1) % m_Ring.size()];
    float now = mix(after, oldest, m_Between);
    // Goes back to the place just read, to be heard again one period later. The mean with the
    // former sample takes away some of the high tones in each round.
    m_Ring[m_At] = m_Kept * 0.5f * (now + std::exchange(m_Former, now));
    m_At = (m_At + 1) % m_Ring.size();
    return now * 2;
  }

 private:
  std::vector<float> m_Ring;
  size_t m_At = 0;
  float m_Kept = 0, m_Between = 0, m_Former = 0;
};

// What a layer sounds like before it is filtered.
class Oscillator {
 public:
  // A string gets its pitch here once and for all; next() ignores `hertz` for it, so slides and
  // `shake` don't reach it.
  Oscillator(const Layer& layer, float pitch, float seconds, Noise& noise) : m_Layer(layer), m_Noise(noise) {
    if (layer.kind == Layer::Kind::Pluck) m_String.pluck(layer.pitch.from * pitch, seconds, noise);
  }

  float next(float hertz, float bell) {
    if (m_Layer.kind == Layer::Kind::Noise) return m_Noise.next();
    if (m_Layer.kind == Layer::Kind::Pluck) return m_String.next();
    float step = std::min(hertz / RATE, 0.45f), at = m_Phase;
    // `bell` is the layer's fading level, so the wave gets purer as it fades. Bending can push the
    // phase out of 0 to 1, where waveAt() needs it, hence the floor.
    if (m_Layer.bell.y > 0) {
      m_Bell += step * m_Layer.bell.x;
      at += sine(m_Bell) * m_Layer.bell.y * 0.16f * bell;
      at -= std::floor(at);
    }
    float sample = waveAt(m_Layer.kind, at, step);
    if (m_Layer.width > 0) sample = 0.6f * (sample + waveAt(m_Layer.kind, m_Second, step));
    turn(m_Phase, step);
    turn(m_Second, step * (1 + m_Layer.width));
    return sample;
  }

 private:
  static void turn(float& phase, float step) {
    phase += step;
    phase -= phase >= 1;
  }
  const Layer& m_Layer;
  Noise& m_Noise;
  PluckedString m_String;
  float m_Phase = 0, m_Second = 0.3f, m_Bell = 0;
};

// How a layer changes while it sounds: its pitch and volume swing, and its filters open and close.
struct Course {
  const Layer& layer;
  float pitch, glide;
  float hertz = 0, tremble = 1;
  Filter low, high;

  void look(float time) {
    // Filters follow the pitch only by its root: played 4 times as high, a sound has limits twice
    // as high.
    float share = time / glide, filters = std::sqrt(pitch);
    hertz = slid(layer.pitch, share) * pitch;
    if (layer.shake.y > 0) hertz *= 1 + layer.shake.y * sine(time * layer.shake.x);
    // The quarter turn makes the swing begin at full volume, from where it goes down to 1 - y and
    // back.
    if (layer.tremble.y > 0) tremble = 1 - layer.tremble.y * (0.5f - 0.5f * sine(time * layer.tremble.x + 0.25f));
    if (layer.low.from > 0) low.set(slid(layer.low, share) * filters, layer.ring);
    if (layer.high.from > 0) high.set(slid(layer.high, share) * filters, 0.1f);
  }
  float shaped(float sample) {
    if (layer.low.from > 0) sample = low.pass(sample, false);
    if (layer.high.from > 0) sample = high.pass(sample, true);
    // Raises what is quiet and leaves 1 at 1: with drive 3, a sample of 0.1 becomes 0.4 / 1.3 =
    // 0.31.
    if (layer.drive > 0) {
      sample *= 1 + layer.drive;
      sample /= 1 + std::abs(sample) * layer.drive / (1 + layer.drive);
    }
    return sample * tremble;
  }
};

// Adds a layer once, beginning after `start` seconds: `pitch` times as high as written, and held `more` seconds longer.
void add(const Layer& layer, float pitch, float start, float more, Noise& noise, std::vector<float>& to) {
  const float held = layer.attack + layer.hold + more, whole = held + layer.decay;
  const size_t first = size_t(start * RATE), count = size_t(whole * RATE);
  // Only ever grows, as longer layers may be in `to` already.
  if (to.size() < first + count) to.resize(first + count);
  const bool fades = layer.kind != Layer::Kind::Pluck;  // a string fades by itself
  const float fading = std::pow(0.003f, 1 / (std::max(layer.decay, 0.001f) * RATE));
  Oscillator oscillator(layer, pitch, whole, noise);
  Course course{layer, pitch, layer.glide > 0 ? layer.glide : whole};
  float level = 1;
  for (size_t i = 0; i < count; i++) {
    float time = float(i) / RATE;
    // The first sample must look too: until then the pitch is 0 and the filters let nothing
    // through.
    if (i % LOOKS_EACH == 0) course.look(time);
    if (fades && time > held) level *= fading;
    float rising = layer.attack > 0 ? std::min(time / layer.attack, 1.f) : 1;
    // The last 3 ms run down to zero, since a layer still has some level at its end and would
    // click.
    float ending = std::min(float(count - i) / (RATE * 0.003f), 1.f);
    to[first + i] += course.shaped(oscillator.next(course.hertz, level)) * rising * level * ending * layer.volume;
  }
}

void addLayer(const Layer& layer, float pitch, float more, Noise& noise, std::vector<float>& to) {
  size_t count = layer.tune.empty() ? size_t(layer.times) : layer.tune.size();
  float higher = pitch;
  for (size_t i = 0; i < count; i++, higher *= layer.step) {
    if (!layer.tune.empty() && layer.tune[i] == 0) continue;
    // Course multiplies by the layer's written pitch, so that is divided out: a4 over the default
    // 261.63 gives 1.68, which sounds at 440. A pause skips the note, but its time passes, as the
    // start is counted from i.
    float now = layer.tune.empty() ? higher : higher * layer.tune[i] / layer.pitch.from;
    add(layer, now, layer.at + float(i) * layer.every, more, noise, to);
  }
}

void addEcho(Patch::Echo echo, std::vector<float>& samples) {
  size_t after = size_t(echo.after * RATE);
  float dull = 0;
  // What is read already contains former echoes, so the echo repeats by itself, weaker and duller
  // each time. Nothing is appended: the samples must be long enough beforehand.
  for (size_t i = after; i < samples.size(); i++)
    samples[i] += dull += (samples[i - after] * echo.volume - dull) * 0.5f;
}

// Adds four echoes that repeat after unequal times: together they are as dense as those of a room.
void addHall(Patch::Echo hall, std::vector<float>& samples) {
  constexpr int DELAYS[] = {953, 1187, 1361, 1609};
  std::vector<float> wet(samples.size());
  for (int delay : DELAYS) {
    std::vector<float> ring(size_t(delay), 0);
    // A longer delay goes round less often and so loses more in each round, which lets the four
    // fade to 0.003 together, after `hall.after` seconds.
    float kept = std::pow(0.003f, float(delay) / RATE / hall.after), dull = 0;
    for (size_t i = 0, at = 0; i < samples.size(); i++, at = at + 1 == ring.size() ? 0 : at + 1) {
      wet[i] += ring[at];
      dull += (ring[at] * kept - dull) * 0.6f;
      ring[at] = samples[i] + dull;
    }
  }
  for (size_t i = 0; i < samples.size(); i++) samples[i] += wet[i] * hall.volume * 0.5f;
}

// Adds a layer to a loop. A layer with `hold` goes on throughout, its end passing into its beginning. What any other
// layer still plays at the loop's end goes on at the loop's beginning.
void addLooped(const Layer& layer, float pitch, Noise& noise, std::vector<float>& to) {
  const size_t length = to.size(), over = length / 4;
  std::vector<float> samples;
  // A held layer is played for longer than the loop, since the blend below reads a quarter beyond
  // its end.
  addLayer(layer, pitch, layer.hold > 0 ? float(length) / RATE * 1.3f : 0, noise, samples);
  if (layer.hold > 0) {
    // At i = 0 only the sample after the loop's end is heard, so the last sample leads on to the
    // first. The roots keep the strength even, as their squares add up to 1.
    for (size_t i = 0; i < over; i++) {
      float share = float(i) / float(over);
      samples[i] = samples[i] * std::sqrt(share) + samples[length + i] * std::sqrt(1 - share);
    }
    samples.resize(length);
  }
  for (size_t i = 0; i < samples.size(); i++) to[i % length] += samples[i];
}

// Counts the repeats until one is below ECHO_ENDS_AT: at volume 0.5 that is 5.64, so 6, and with
// 0.1 s between them 0.6 s.
float lasts(Patch::Echo echo) { return echo.after * std::ceil(std::log(ECHO_ENDS_AT) / std::log(echo.volume)); }
}  // namespace

float pitchOf(std::string_view note) {
  static constexpr int STEPS[] = {9, 11, 0, 2, 4, 5, 7};  // semitones above c, from a to g
  if (note.size() < 2 || note.size() > 3 || note[0] < 'a' || note[0] > 'g') return 0;
  int step = STEPS[note[0] - 'a'], octave = note.back() - '0';
  if (note.size() == 3 && note[1] != '#' && note[1] != 'b') return 0;
  if (note.size() == 3) step += note[1] == '#' ? 1 : -1;
  // For c5 this is -9 / 12 + 1, a quarter of an octave above a4: 523 Hz. A last sign that isn't a
  // digit gives an octave outside 0 to 9, and so 0.
  return octave < 0 || octave > 9 ? 0 : 440 * std::exp2(float(step - 9) / 12 + float(octave - 4));
}

std::optional<Patch> Patch::named(std::string_view name) {
  auto recipe = Recipes::find(".sounds", name);
  if (!recipe) return std::nullopt;
  Patch patch;
  // A sound made with `like` has a seed of its own, as only the name counts.
  for (char c : name) patch.seed = patch.seed * 31 + uint32_t(c);
  readPatch(*recipe, patch);
  return patch;
}

float Patch::seconds() const {
  if (loop > 0) return loop;
  float end = 0;
  for (const Layer& layer : layers) end = std::max(end, layer.end());
  // Each echo runs over the result of the one before, so their times add up. The hall counts for
  // 0.7 of its length, when it is down to 0.003^0.7 = 0.017, just under ECHO_ENDS_AT.
  for (Echo echo : echoes) end += lasts(echo);
  return end + hall.after * 0.7f;
}

void Patch::addRooms(std::vector<float>& samples) const {
  for (Echo echo : echoes) addEcho(echo, samples);
  if (hall.volume > 0) addHall(hall, samples);
}

std::vector<float> Patch::played(float higher, float hold) const {
  Noise noise{seed};
  std::vector<float> samples;
  for (const Layer& layer : layers) addLayer(layer, pitch * higher, hold, noise, samples);
  // Makes room for the echoes and the hall, which don't lengthen the samples themselves.
  samples.resize(size_t((seconds() + hold) * RATE));
  addRooms(samples);
  return samples;
}

std::vector<float> Patch::looped() const {
  Noise noise{seed};
  std::vector<float> samples(size_t(loop * RATE));
  for (const Layer& layer : layers) addLooped(layer, pitch, noise, samples);
  if (echoes.empty() && hall.volume == 0) return samples;
  std::vector<float> twice = samples;  // two rounds of the loop: the second also has the echoes of the first
  twice.insert(twice.end(), samples.begin(), samples.end());
  addRooms(twice);
  return {twice.begin() + long(samples.size()), twice.end()};
}

// The volume is applied only here; played() returns samples without it.
Wave Patch::wave() const { return evened(loop > 0 ? looped() : played(), 1, volume * 0.2f); }

}  // namespace engine

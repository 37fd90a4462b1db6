/*
 * Prints a line about each chosen sound and can draw them all on one sheet. listSounds() picks the
 * names, turns each clip into samples of one channel with heard(), and compares its Print with
 * those of the sounds before it. Ear does the analysis for both Print and draw(): it measures how
 * strongly a short stretch of samples swings at a given tone. Its tables are costly to build, so
 * each of the two keeps one static Ear.
 */
#include "engine/gallery/SoundSheet.h"

#include <cmath>
#include <complex>
#include <numbers>

#include "engine/core/Recipes.h"
#include "engine/sound/AudioClip.h"
#include "tools/picture/Picture.h"

namespace engine {
namespace {
constexpr int COLUMNS = 8, WIDE = 190, WAVE = 40, TONES = 64, CELL = WAVE + TONES + 26;

// Takes the first channel only and scales it to the range from -1 to 1.
std::vector<float> heard(const Wave& wave) {
  std::vector<float> one(wave.frames());
  for (size_t i = 0; i < one.size(); i++) one[i] = float(wave.samples[i * size_t(wave.channels)]) / 32768;
  return one;
}

// Tells how strong each of TONES tones is at a moment of a sound, from 60 Hz up to what the sample rate can hold.
class Ear {
 public:
  Ear() : m_Waves(size_t(TONES) * SIZE) {
    for (int tone = 0; tone < TONES; tone++) {
      // The turn per sample, in radians. Tones rise by equal factors, not equal steps, from 60 Hz
      // to just below RATE / 2.1, which stays under half the sample rate, the highest tone that
      // samples can hold.
      double turn = 2 * std::numbers::pi * 60 * std::pow(Wave::RATE / 2.1 / 60, double(tone) / TONES) / Wave::RATE;
      for (size_t i = 0; i < SIZE; i++) {
        // Fades the stretch in and out, as hard edges would show up as tones that aren't there.
        double window = 0.5 - 0.5 * std::cos(2 * std::numbers::pi * double(i) / SIZE);
        m_Waves[size_t(tone) * SIZE + i] = std::complex<float>(std::polar(window, turn * double(i)));
      }
    }
  }
  float strength(const std::vector<float>& samples, size_t middle, int tone) const {
    std::complex<float> sum = 0;
    // Near the beginning the stretch starts at sample 0 instead of lying around the middle; the
    // test also keeps the unsigned subtraction from wrapping.
    size_t first = middle > SIZE / 2 ? middle - SIZE / 2 : 0;
    for (size_t i = first; i < std::min(first + SIZE, samples.size()); i++)
      sum += m_Waves[size_t(tone) * SIZE + i - first] * samples[i];
    // A logarithmic scale: a sum of 60 gives 1, a sum of 6 gives 1 - 1 / 2.2 = 0.55, and below
    // about 0.38 it is 0. The tiny addend avoids the logarithm of 0.
    return std::clamp(1 + std::log10(std::abs(sum) / 60 + 1e-9f) / 2.2f, 0.f, 1.f);
  }

 private:
  static constexpr size_t SIZE = 1024;
  std::vector<std::complex<float>> m_Waves;
};

// Here y is the upper edge of the cell and grows upwards. The name comes first, then the wave from
// y - 18 to y - 58, then the tones from y - 124 to y - 60.
void draw(Picture& picture, const std::string& name, const std::vector<float>& samples, double x, double y) {
  std::string label = name.size() > 26 ? "..." + name.substr(name.size() - 24) : name;
  picture.text({x, y - 10}, label + "  " + std::to_string(int(1000 * samples.size() / Wave::RATE)), 11,
               Colour::hex(0xe8ecf4), false);
  constexpr int STEP = 2;
  static const Ear ear;
  // The width of 178 is a multiple of STEP, so the last column ends exactly at the last sample.
  // Otherwise `to` would lie past the end.
  for (int column = 0; column < WIDE - 12; column += STEP) {
    size_t from = samples.size() * size_t(column) / (WIDE - 12),
           to = samples.size() * size_t(column + STEP) / (WIDE - 12);
    float low = 0, high = 0;
    for (size_t i = from; i < to; i++) {
      low = std::min(low, samples[i]);
      high = std::max(high, samples[i]);
    }
    double middle = y - 18 - WAVE / 2;
    picture.line({x + column, middle + low * WAVE / 2 - 0.5}, {x + column, middle + high * WAVE / 2 + 0.5},
                 Colour::hex(0xffd21f), STEP);
    for (int tone = 0; tone < TONES; tone++) {
      float strong = ear.strength(samples, from, tone);
      if (strong < 0.05f) continue;
      double at = y - 20 - WAVE - TONES + tone;
      picture.line({x + column, at}, {x + column, at + 1},
                   {strong, strong * strong, 0.35f + 0.3f * strong - strong * strong * 0.4f, strong}, STEP);
    }
  }
}
// Compares sounds, to find those that players would mix up: equal ones give 1. Only their tones over time count, not
// their loudness.
class Print {
 public:
  explicit Print(const std::vector<float>& samples) {
    static const Ear ear;
    // Looks at the first second only, about 50 times, with every second tone: 32 values each time.
    for (size_t at = 0; at < std::min(samples.size(), size_t(Wave::RATE)); at += Wave::RATE / 50)
      for (int tone = 0; tone < TONES; tone += 2) m_Strengths.push_back(ear.strength(samples, at, tone));
  }
  // The cosine of the angle between the two lists: {1, 0} and {1, 1} give 1 / sqrt(2) = 0.71. The
  // shorter list counts as followed by zeros, so a different length makes sounds less alike. Two
  // silent sounds give 0, as the addend prevents 0 / 0.
  float likeness(const Print& other) const {
    float both = 0, mine = 0, theirs = 0;
    for (size_t i = 0; i < std::max(m_Strengths.size(), other.m_Strengths.size()); i++) {
      float a = i < m_Strengths.size() ? m_Strengths[i] : 0,
            b = i < other.m_Strengths.size() ? other.m_Strengths[i] : 0;
      both += a * b;
      mine += a * a;
      theirs += b * b;
    }
    return both / std::sqrt(mine * theirs + 1e-9f);
  }

 private:
  std::vector<float> m_Strengths;
};

// The name of the sound that this one is derived from by like=NAME, or else its own name. Sounds of one family are
// alike on purpose, so listSounds() doesn't compare them.
std::string family(const std::string& name) {
  auto recipe = Recipes::find(".sounds", name);
  for (const TreeNode::Word& word : recipe ? recipe->node.words : std::vector<TreeNode::Word>())
    if (word.key == "like") return family(word.value.text);
  return name;
}
}  // namespace

bool listSounds(const std::string& word, const std::string& pictureFile) {
  std::vector<std::string> names = AudioClip::names();
  // A sound stays if its name or the path of its recipe's file contains the word.
  std::erase_if(names, [&](const std::string& name) {
    auto recipe = Recipes::find(".sounds", name);
    return name.find(word) == name.npos && (!recipe || recipe->file.find(word) == recipe->file.npos);
  });
  std::vector<Print> prints;
  int rows = (int(names.size()) + COLUMNS - 1) / COLUMNS;
  Picture picture({0, 0}, {double(COLUMNS * WIDE), double(rows * CELL)}, 1);
  for (size_t i = 0; i < names.size(); i++) {
    auto clip = AudioClip::named(names[i]);
    std::vector<float> samples = heard(clip->waitForWave());
    float peak = 0, closest = 0;
    for (float sample : samples) peak = std::max(peak, std::abs(sample));
    std::string like;
    prints.emplace_back(samples);
    for (size_t k = 0; k < i; k++)
      if (float now = prints[i].likeness(prints[k]); now > closest && family(names[k]) != family(names[i])) {
        closest = now;
        like = names[k];
      }
    std::printf("%-42s %5.2f s  loudness %.2f  peak %.2f  %3.0f%% like %s\n", names[i].c_str(), clip->length,
                loudness(samples), peak, 100 * closest, like.c_str());
    if (!pictureFile.empty())
      draw(picture, names[i], samples, double(int(i) % COLUMNS * WIDE) + 6, double(rows - int(i) / COLUMNS) * CELL);
  }
  return pictureFile.empty() || picture.save(pictureFile);
}

}  // namespace engine

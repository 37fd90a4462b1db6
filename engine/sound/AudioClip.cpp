#include "engine/sound/AudioClip.h"

#include <future>
#include <mutex>
#include <utility>

#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/sound/Song.h"

namespace engine {
namespace {

template <class Source> std::shared_ptr<const AudioClip> made(const std::string& name) {
  auto source = Source::named(name);
  if (!source) return nullptr;
  float length = source->seconds();
  return std::make_shared<const AudioClip>(name, length, [source = std::move(*source)] { return source.wave(); });
}

std::shared_ptr<const AudioClip> madeFrom(std::string_view extension, const std::string& name) {
  return extension == ".songs" ? made<Song>(name) : made<Patch>(name);
}

// Bytes of a recording: samples of eight or sixteen bits at any rate.
struct Recording {
  std::string bytes;
  int channels = 0, rate = 0, bits = 0;
  size_t first = 0, size = 0;

  size_t frames() const { return size / size_t(channels * bits / 8); }
  float at(size_t frame, int channel) const {
    size_t place = first + (frame * size_t(channels) + size_t(channel)) * size_t(bits / 8);
    if (bits == 8) return float(uint8_t(bytes[place])) / 128 - 1;
    int16_t sample;
    std::memcpy(&sample, &bytes[place], 2);
    return float(sample) / 32768;
  }
  Wave wave() const {
    Wave wave{channels, {}};
    size_t count = size_t(double(frames()) * Wave::RATE / rate);
    for (size_t i = 0; i < count; i++) {
      double at = double(i) * rate / Wave::RATE;
      size_t frame = size_t(at), next = std::min(frame + 1, frames() - 1);
      for (int c = 0; c < channels; c++) {
        float between = float(at - double(frame));
        wave.samples.push_back(int16_t(32767 * (this->at(frame, c) * (1 - between) + this->at(next, c) * between)));
      }
    }
    return wave;
  }
};

// A *.wav file consists of chunks: a name of four letters, a size, so many bytes, and one more byte if the size is odd.
std::optional<Recording> readRecording(std::string bytes) {
  Recording found;
  auto number = [&](size_t at, size_t size) {
    uint32_t value = 0;
    if (at + size <= bytes.size()) std::memcpy(&value, &bytes[at], size);
    return value;
  };
  for (size_t at = 12, size; bytes.starts_with("RIFF") && at + 8 <= bytes.size(); at += 8 + size + size % 2) {
    size = number(at + 4, 4);
    if (bytes.compare(at, 4, "fmt ") == 0) {
      found.channels = int(number(at + 10, 2));
      found.rate = int(number(at + 12, 4));
      found.bits = int(number(at + 22, 2));
    }
    if (bytes.compare(at, 4, "data") != 0) continue;
    found.first = at + 8;
    found.size = std::min(size, bytes.size() - found.first);
    bool isKnown =
        (found.channels == 1 || found.channels == 2) && found.rate > 0 && (found.bits == 8 || found.bits == 16);
    if (!isKnown || found.frames() == 0) break;
    found.bytes = std::move(bytes);
    return found;
  }
  return std::nullopt;
}

// Makes one wave after the other on a thread beside the frame loop. What was asked for last comes first: it is to be
// heard now, while the many before it are only made in advance.
class WaveMaker {
 public:
  ~WaveMaker() {
    const std::scoped_lock lock(m_Lock);
    m_Asked.clear();
  }
  std::future<Wave> make(const std::function<Wave()>& how) {
    const std::scoped_lock lock(m_Lock);
    auto made = m_Asked.emplace_back(how).get_future();
    if (!std::exchange(m_IsBusy, true)) m_Work = std::async(std::launch::async, [this] { work(); });
    return made;
  }

 private:
  void work() {
    while (auto next = take()) (*next)();
  }
  std::optional<std::packaged_task<Wave()>> take() {
    const std::scoped_lock lock(m_Lock);
    m_IsBusy = !m_Asked.empty();
    if (!m_IsBusy) return std::nullopt;
    std::optional next = std::move(m_Asked.back());
    m_Asked.pop_back();
    return next;
  }

  std::mutex m_Lock;
  std::vector<std::packaged_task<Wave()>> m_Asked;
  bool m_IsBusy = false;
  std::future<void> m_Work;  // the last thread that was started: the destructor waits for its end
};

// Songs are made by a thread of their own, so that no shot waits for a song.
std::future<Wave> beginMaking(const std::function<Wave()>& how, float length) {
  constexpr float LONGEST_SOUND = 5;  // seconds
  static WaveMaker sounds, songs;
  return (length > LONGEST_SOUND ? songs : sounds).make(how);
}
}  // namespace

struct AudioClip::Making {
  std::function<Wave()> how;
  std::future<Wave> begun;
  std::optional<Wave> made;
};

AudioClip::AudioClip(std::string name, float length, std::function<Wave()> make)
    : name(std::move(name)), length(length), m_Making(new Making{std::move(make), {}, {}}) {}
AudioClip::~AudioClip() = default;

std::shared_ptr<AudioClip> AudioClip::load(const std::string& file) {
  auto recording = readRecording(Content::read(file).value_or(""));
  if (!recording) {
    logError(file + " is no sound of 8 or 16 bits");
    return nullptr;
  }
  float length = float(recording->frames()) / float(recording->rate);
  return std::make_shared<AudioClip>(file, length, [recording = std::move(*recording)] { return recording.wave(); });
}

std::shared_ptr<const AudioClip> AudioClip::named(std::string_view name) {
  struct Known {
    std::weak_ptr<const Recipe> recipe;  // that the clip was made from: a changed file has a new one
    std::weak_ptr<const AudioClip> clip;
  };
  static std::map<std::string, Known, std::less<>> all;
  for (std::string_view extension : {".sounds", ".songs"}) {
    auto recipe = Recipes::find(extension, name);
    if (!recipe) continue;
    Known& known = all[std::string(name)];
    auto clip = known.clip.lock();
    if (!clip || known.recipe.lock() != recipe) known = {recipe, clip = madeFrom(extension, std::string(name))};
    return clip;
  }
  if (auto recorded = Content::get<AudioClip>(name)) return recorded;
  Recipes::need(".sounds", name);
  return Recipes::find(".sounds", "Missing") ? named("Missing") : nullptr;
}

bool AudioClip::isKnown(std::string_view name) {
  return Recipes::find(".sounds", name) || Recipes::find(".songs", name) || Content::find(name, EXTENSION);
}

std::vector<std::string> AudioClip::names() {
  std::vector<std::string> names = Recipes::names(".sounds"), songs = Recipes::names(".songs");
  names.insert(names.end(), songs.begin(), songs.end());
  return names;
}

const Wave* AudioClip::wave() const {
  if (m_Making->made) return &*m_Making->made;
  if (!m_Making->begun.valid()) m_Making->begun = beginMaking(m_Making->how, length);
  if (m_Making->begun.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return nullptr;
  return &m_Making->made.emplace(m_Making->begun.get());
}

const Wave& AudioClip::waitForWave() const {
  if (!wave()) m_Making->begun.wait();
  return *wave();
}

void read(const Value& from, std::shared_ptr<const AudioClip>& to) { to = AudioClip::named(from.text); }

}  // namespace engine

// Mixes a fight into a sound file and tells how loud its player hears himself among all others
// CMake links: game/gui/hud game/match/view game/match/headless engine simulation lockstep
#include <cmath>
#include <cstdio>
#include <fstream>
#include <set>

#include "engine/core/ScriptedRun.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/Mixer.h"
#include "engine/window/Program.h"
#include "game/gui/hud/screens/LooseMatch.h"
#include "game/match/headless/MatchOptions.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/model/Events.h"

using namespace QV;
using engine::AudioSource, engine::Voice, engine::Wave;

namespace {
// A recording of some of the fight's sounds, mixed.
struct Track {
  engine::Mixer mixer;
  std::vector<float> samples;  // left and right in turn

  void add(std::vector<Voice> voices, size_t frames) {
    for (const Voice& voice : voices) (void)voice.clip->waitForWave();
    mixer.hear(std::move(voices));
    const size_t end = samples.size();
    samples.resize(end + frames * 2);
    mixer.mix(&samples[end], frames);
  }
  float peak() const {
    float most = 0;
    for (float sample : samples) most = std::max(most, std::abs(sample));
    return most;
  }
  // How loud each twentieth of a second is.
  std::vector<double> moments() const {
    constexpr size_t MOMENT = Wave::RATE / 20 * 2;
    std::vector<double> result;
    for (size_t start = 0; start + MOMENT <= samples.size(); start += MOMENT) {
      double sum = 0;
      for (size_t i = start; i < start + MOMENT; i++) sum += double(samples[i]) * double(samples[i]);
      result.push_back(std::sqrt(sum / MOMENT));
    }
    return result;
  }
  void write(const std::string& file) const {
    std::ofstream out(file, std::ios::binary);
    auto number = [&out](uint32_t value, int bytes) { out.write(reinterpret_cast<const char*>(&value), bytes); };
    const uint32_t size = uint32_t(samples.size() * 2);
    out << "RIFF";
    number(36 + size, 4);
    out << "WAVEfmt ";
    number(16, 4);
    number(1, 2);
    number(2, 2);
    number(Wave::RATE, 4);
    number(Wave::RATE * 4, 4);
    number(4, 2);
    number(16, 2);
    out << "data";
    number(size, 4);
    for (float sample : samples) number(uint32_t(uint16_t(int16_t(std::lround(sample * 32767)))), 2);
    if (!out.flush()) throw std::runtime_error("nothing could be written to " + file);
  }
};

// How loud the track is while the player shoots or hits: the 95th percentile of these moments, in decibels relative to
// full scale.
double loudness(const Track& track, const std::set<int>& deeds) {
  std::vector<double> moments = track.moments(), chosen;
  for (int deed : deeds)
    if (size_t(deed) < moments.size()) chosen.push_back(moments[size_t(deed)]);
  std::ranges::sort(chosen);
  return 20 * std::log10(chosen.empty() ? 1e-6 : std::max(chosen[chosen.size() * 19 / 20], 1e-6));
}

// Whether a sound is the player's own: it comes from his hero, or tells that he has hit somebody.
bool isOwn(const AudioSource& source, const Voice& voice, engine::Vector3 hero) {
  return voice.clip->name.starts_with("YouHit") || (source.object().position() - hero).length() < 1.5f;
}

// The voices of the player's own sounds, and those of all others in the world; signals of the screen are left out. A
// voice doesn't say from which source it comes: so each source is heard while all others are mute.
std::array<std::vector<Voice>, 2> apart(const std::vector<AudioSource*>& sources, engine::Vector3 hero) {
  std::array<std::vector<Voice>, 2> voices;
  std::vector<AudioSource*> heard;
  for (AudioSource* source : sources)
    if (!source->mute && source->isPlaying()) {
      heard.push_back(source);
      source->mute = true;
    }
  for (AudioSource* source : heard) {
    if (source->spatialBlend == 0) continue;
    source->mute = false;
    for (Voice& voice : AudioSource::heard()) voices[isOwn(*source, voice, hero) ? 0 : 1].push_back(std::move(voice));
    source->mute = true;
  }
  for (AudioSource* source : heard) source->mute = false;
  return voices;
}
}  // namespace

int main(int argc, char** argv) {
  MatchChoice choice{.seed = 3, .difficulty = 5};
  std::string file = fromCaller("fight.wav");
  double seconds = 60;
  std::vector<Option> own = optionsOf(choice);
  own.insert(own.end(),
             {{"--file FILE", file, Path::New, "the sound"}, {"--seconds N", seconds, 1, 3600, "its length"}});
  const engine::ProgramOptions options(argc, argv, std::move(own));
  std::optional<Gui::LooseMatch> match;
  return engine::runProgram(options, {.title = "Sounds", .isHidden = true}, [&](engine::Engine& engine) {
    match.emplace(choice, Gui::LooseMatch::Player{.isPerson = false, .from = 8});
    engine::ScriptedRun run(engine);
    run.until("Match");
    engine.drawEach = 0;
    engine::Scene& scene = *engine.scenes.find("GameScene1");
    const auto& camera = *scene.all<Game::PlayerCamera>().front();
    std::set<int> deeds;  // the moments in which the player shoots or hits
    int picture = 0;
    auto tell = [&](bool isHis) {
      constexpr int LENGTH = 5;  // how many moments a shot or a hit is heard
      for (int i = 0; isHis && i < LENGTH; i++) deeds.insert(picture / 3 + i);
    };
    auto& events = match->match().session().events;
    auto shots = events.Subscribe<EventShoot>(
        [&](const EventShoot& shot, int32_t) { tell(shot.shootSource && shot.shootSource == camera.showedFor); });
    auto hits = events.Subscribe<EventDamageDealed>([&](const EventDamageDealed& hit, int32_t) {
      tell(hit.damageData.origin == camera.showedForPlayer && hit.hitted != camera.showedForPlayer);
    });
    Track all, own, rest;
    for (; picture < int(seconds * 60); picture++) {
      run.wait(1 / 60.0);
      const size_t frames = Wave::RATE / 60 + (picture % 3 ? 0 : 1);
      auto voices = apart(scene.all<AudioSource>(), camera.position());
      all.add(AudioSource::heard(), frames);
      own.add(std::move(voices[0]), frames);
      rest.add(std::move(voices[1]), frames);
    }
    all.write(file);
    std::printf("peak %.2f, own %.1f dB, others %.1f dB\n", double(all.peak()), loudness(own, deeds),
                loudness(rest, deeds));
    engine.quit();
  });
}

/*
 * Checks mixing, sources, recipes and songs by computing samples and measuring them: loudness
 * stands for what is heard, and the jump between neighbouring samples for a click. The mixer's
 * tests build voices by hand and call hear() and mix() in turn. The tests of sources step an
 * Engine and read AudioSource::heard(). The tests of recipes write small files through Fixture,
 * which points Content at a folder of its own and gathers the errors logged.
 */
#include <doctest/doctest.h>
#include <unistd.h>

#include <cmath>
#include <filesystem>
#include <fstream>

#include "engine/core/Content.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/Mixer.h"
#include "engine/sound/Song.h"

using namespace engine;

namespace {
// The folder carries the process id, so that two runs at the same time don't share it. The
// listener keeps a pointer to this object and appends to `complaints`, which therefore is declared
// before it.
struct Fixture {
  std::filesystem::path folder = std::filesystem::temp_directory_path() / ("sounds" + std::to_string(getpid()));
  std::string complaints;
  int listener = addLogListener([this](std::string_view text, std::string_view, LogLevel level) {
    // Only what follows the last slash is kept, so that expectations don't depend on where the
    // folder lies. Without a slash, npos + 1 wraps to 0 and the text stays whole.
    if (level == LogLevel::Error) complaints.append(text.substr(text.rfind('/') + 1)) += '\n';
  });
  Fixture() {
    printLog(false);
    std::filesystem::create_directories(folder);
  }
  ~Fixture() {
    removeLogListener(listener);
    std::filesystem::remove_all(folder);
    Content::setFolder("content");
    printLog(true);
  }
  // The stream is a temporary, so the file is closed before Content is pointed at the folder. A
  // test that never writes keeps the content folder that was set before, as the test of the game's
  // own sounds does.
  void write(const std::string& file, const std::string& text) {
    std::ofstream(folder / file) << text;
    Content::setFolder(folder);
  }
};

// Waits for the wave, so that what a test hears doesn't depend on how fast the clip is made. Left
// and right get the same volume.
Voice voice(uint64_t id, std::shared_ptr<const AudioClip> clip, float volume = 1, float time = 0,
            bool isLooped = false) {
  clip->waitForWave();
  return {id, std::move(clip), volume, volume, time, isLooped};
}

std::shared_ptr<const AudioClip> tone(float seconds, float hertz = 100) {
  return std::make_shared<const AudioClip>("tone", seconds, [=] {
    Wave wave;
    // The peak is 16000 of 32768, about 0.49, which the bounds in the tests below are built on.
    for (int i = 0; i < int(seconds * Wave::RATE); i++)
      wave.samples.push_back(int16_t(16000 * std::sin(float(i) * hertz * 6.2832f / Wave::RATE)));
    return wave;
  });
}

// The largest difference between two neighbouring samples: a large one is heard as a click.
float roughness(const std::vector<float>& samples, size_t channels = 2) {
  float most = 0;
  // Channels are interleaved, so the neighbour of a sample in time is `channels` places away.
  for (size_t i = channels; i < samples.size(); i++)
    most = std::max(most, std::abs(samples[i] - samples[i - channels]));
  return most;
}
float loudest(const std::vector<float>& samples) {
  float most = 0;
  for (float sample : samples) most = std::max(most, std::abs(sample));
  return most;
}
}  // namespace

TEST_CASE("the mixer neither clicks nor overflows, and lets what is nearly over end") {
  Mixer mixer;
  std::vector<float> heard;
  auto mix = [&](float seconds) {
    std::vector<float> part(size_t(seconds * Wave::RATE) * 2);
    mixer.mix(part.data(), part.size() / 2);
    heard.insert(heard.end(), part.begin(), part.end());
    return loudest(part);
  };
  auto clip = tone(1);
  // 0.5025 s at 100 Hz is 50.25 turns, and a sine is at its top after a quarter turn: the hardest
  // place to begin without a click.
  mixer.hear({voice(1, clip, 1, 0.5025f)});  // begins in the middle of the clip, at a peak of its wave
  mix(0.0125f);
  mixer.hear({});
  mix(0.02f);
  // Almost half a second of the clip is left, so this voice has to be faded out. The 0.02 s before
  // leave room for the fade; from here on there must be silence.
  CHECK(mix(0.02f) == 0);
  mixer.hear({voice(2, clip, 1, 0, true)});
  mix(1.5f);
  mixer.hear({voice(2, clip, 0.2f, 0, true)});
  mix(0.1f);
  // Without this check, mere silence would pass the one for roughness.
  CHECK(loudest(heard) > 0.4f);
  CHECK(roughness(heard) < 0.02f);

  mixer.hear({voice(3, tone(0.1f))});
  mix(0.05f);
  mixer.hear({});  // the source counts its clip as over a little too early: the mixer still plays the rest
  CHECK(mix(0.04f) > 0.4f);

  std::vector<Voice> crowd;
  // The voices begin a millisecond apart, so they don't begin together like the equal sounds of
  // the next test. The loud ones come last, so the crowd isn't sorted by volume.
  for (uint64_t i = 0; i < 100; i++) crowd.push_back(voice(10 + i, clip, i < 50 ? 0.01f : 1, float(i) / 1000));
  mixer.hear(crowd);
  CHECK(mixer.heardCount() <= Mixer::MOST_VOICES + 2);
  CHECK(mix(0.5f) <= 1);
}

TEST_CASE("equal sounds that begin together are as loud as the loudest, and so are equal loops") {
  const auto clip = tone(1), other = tone(1, 300);
  for (const bool isLooped : {false, true}) {
    CAPTURE(isLooped);
    Mixer mixer;
    std::vector<Voice> voices{voice(100, other, 0.2f)};
    // Number 50 is the loudest, at 0.6. With peaks of 0.49 the clip should reach 0.29, and the
    // other tone adds 0.1 at most: so the sum lies between 0.25 and 0.41. Loops are spread over
    // the whole clip, as equal loops count as one even out of step.
    for (uint64_t i = 0; i < 90; i++)
      voices.push_back(voice(i, clip, i == 50 ? 0.6f : 0.3f, isLooped ? float(i) / 90 : 0, isLooped));
    mixer.hear(voices);
    CHECK(mixer.heardCount() == 2);
    std::vector<float> heard(Wave::RATE);
    mixer.mix(heard.data(), heard.size() / 2);
    CHECK(loudest(heard) > 0.25f);
    CHECK(loudest(heard) < 0.41f);
  }
}

TEST_CASE("a loop doesn't break when one of many equal ones ends, as where a long trail burns out") {
  const auto clip = tone(1);
  std::vector<float> heard[2];
  for (const bool isAlone : {false, true}) {
    Mixer mixer;
    // In each round the oldest voice is gone. Voice i runs i / 30 s behind voice 0, and the 2
    // keeps the times positive: the last one starts at 2 - 39 / 30 = 0.7. The crowd must sound
    // exactly like voice 0 alone, although that one is in the crowd only in the first round.
    for (uint64_t first = 0; first < 30; first++) {
      std::vector<Voice> voices;
      for (uint64_t i = isAlone ? 0 : first; i < (isAlone ? 1 : 40); i++)
        voices.push_back(voice(i, clip, 0.5f, 2 + float(first) / 30 - float(i) / 30, true));
      mixer.hear(voices);
      std::vector<float> part(size_t(Wave::RATE / 30) * 2);
      mixer.mix(part.data(), part.size() / 2);
      heard[isAlone].insert(heard[isAlone].end(), part.begin(), part.end());
    }
  }
  CHECK(heard[0] == heard[1]);
}

TEST_CASE("what begins after a long picture is heard from its beginning") {
  Engine engine;
  auto& source = Object::create("Source").add<AudioSource>();
  engine.step(0);
  source.clip = tone(0.2f);
  engine.at(Stage::Match).add(&source, [&] {
    if (source.isPlaying()) return;
    source.play();
    source.playOneShot(tone(0.1f));
  });
  // Playing starts inside this step of half a second, which must not count as time already played.
  engine.step(0.5);
  REQUIRE(AudioSource::heard().size() == 2);
  for (const Voice& voice : AudioSource::heard()) CHECK(voice.time == 0);
  // Both clips, of 0.2 s and 0.1 s, outlast this step, so both are still there to be compared.
  engine.step(0.05);
  for (const Voice& voice : AudioSource::heard()) CHECK(voice.time == 0.05f);
}

TEST_CASE("a source is heard from its side, softer from afar, and not without a listener or while all are paused") {
  Engine engine;
  auto& ear = Object::create("Ear").add<AudioListener>();
  auto& source = Object::create("Source").add<AudioSource>();
  source.clip = tone(10);
  source.play();
  auto heard = [&] { return AudioSource::heard().at(0); };
  source.object().setPosition({-10, 0, 0});
  CHECK(heard().left == heard().right);  // with spatialBlend 0, the place doesn't matter
  source.spatialBlend = 1;
  CHECK(heard().left > heard().right * 1.5f);
  // Half a turn about the upright axis swaps the listener's left and right, while the source stays
  // where it is.
  ear.object().setRotation(Quaternion::degrees({0, 180, 0}));
  CHECK(heard().right > heard().left * 1.5f);
  source.object().setPosition({0, 0, 30});
  float afar = heard().left;
  CHECK((afar > 0.1f && afar < 0.5f));

  ear.object().setActive(false);
  CHECK(AudioSource::heard().empty());
  ear.object().setActive(true);
  uint64_t id = heard().id;
  AudioSource::pauseAll(true);
  CHECK(AudioSource::heard().empty());
  AudioSource::pauseAll(false);
  // A pause keeps the id, so the voice goes on as the same one; play() begins a new voice with a
  // new id.
  CHECK(heard().id == id);
  source.play();
  CHECK(heard().id != id);
  source.object().setActive(false);
  CHECK(AudioSource::heard().empty());
}

TEST_CASE("no shot in the world is as high as the one before, but all sounds of windows are") {
  Engine engine;
  Object::create("Ear").add<AudioListener>();
  for (const float blend : {0.f, 1.f}) {
    auto& source = Object::create("Source").add<AudioSource>();
    source.spatialBlend = blend;
    for (int i = 0; i < 2; i++) source.playOneShot(tone(1));
    const auto heard = AudioSource::heard();
    CHECK((heard.at(0).rate == heard.at(1).rate) == (blend == 0));
    // Ends both shots, so that at(0) and at(1) of the next round are those of the next source.
    source.stop();
  }
  Mixer mixer;
  Voice higher = voice(1, tone(0.1f));
  higher.rate = 1.25f;
  mixer.hear({higher});
  std::vector<float> samples(size_t(0.1f * Wave::RATE) * 2);
  mixer.mix(samples.data(), samples.size() / 2);
  // At a rate of 1.25 the clip of 0.1 s is over after 0.08 s. The first three quarters, up to
  // 0.075 s, must be heard, and the last eighth, from 0.0875 s, must be silent.
  CHECK(loudest({samples.begin(), samples.begin() + ptrdiff_t(samples.size() * 3 / 4)}) > 0.3f);
  CHECK(loudest({samples.end() - ptrdiff_t(samples.size() / 8), samples.end()}) == 0);  // the higher voice ends earlier
}

TEST_CASE("while the listener does something, all else is turned down") {
  Engine engine;
  for (const char* name : {"Ear", "Other ear"}) Object::create(name).add<AudioListener>();  // only the last one hears
  auto playing = [](float away) {
    auto& source = Object::create("Source").add<AudioSource>();
    source.clip = tone(10);
    source.spatialBlend = 1;
    source.object().setPosition({0, 0, away});
    source.play();
  };
  playing(0);
  playing(5);
  auto loud = [](size_t voice) { return AudioSource::heard().at(voice).left; };
  const float own = loud(0), other = loud(1);
  AudioListener::standOut();
  // 18 steps are 0.3 s, by which the source 5 away must be below half, while the one at the
  // listener's own place keeps its volume. One second later the old volume must be back exactly,
  // not just nearly.
  for (int i = 0; i < 18; i++) engine.step(1 / 60.0);
  CHECK(loud(0) == own);
  CHECK(loud(1) < other * 0.5f);
  for (int i = 0; i < 60; i++) engine.step(1 / 60.0);
  CHECK(loud(1) == other);
}

TEST_CASE_FIXTURE(Fixture,
                  "mistakes in recipes are told by line, and what is missing once, with a sound in its place") {
  write("Some.sounds", R"(Missing
  sine pitch=a4 decay=0.1
Horn volume=0.5 colour=3
  trumpet
  saw pitch=high
  saw pitch=c3-c4 decay=0.25
  echo after=0.1 volume=0.5
Deep like=Horn pitch=0.5
)");
  auto horn = AudioClip::named("Horn");
  CHECK(complaints ==
        "Some.sounds:3: Horn: a sound has no setting 'colour'\n"
        "Some.sounds:4: Horn: there is no layer called trumpet\n"
        "Some.sounds:5: Horn: expects a number, not 'high'\n");
  // The good saw lasts 0.252 s with its attack, and six echoes 0.1 s apart add 0.6 s: the mistakes
  // on the other lines don't cost the sound its good ones.
  CHECK(horn->length > 0.7f);
  CHECK(horn->waitForWave().seconds() == doctest::Approx(horn->length).epsilon(0.01));
  CHECK(AudioClip::named("Horn") == horn);
  complaints.clear();
  for (int i = 0; i < 2; i++) CHECK(AudioClip::named("Trumpet") == AudioClip::named("Missing"));
  CHECK(complaints == "there is no 'Trumpet' in any file *.sounds\n");
}

TEST_CASE_FIXTURE(Fixture, "a recording is heard whatever its file tells besides, also in an odd number of bytes") {
  // The lengths are given because the texts contain zero bytes, at which a string would end
  // otherwise. LIST tells of 3 bytes, and the zero after them fills up to an even number, as RIFF
  // asks for before the next chunk.
  const std::string title("LIST\3\0\0\0Bee\0", 12), form("fmt \x10\0\0\0\1\0\1\0\x64\0\0\0\x64\0\0\0\1\0\x08\0", 24);
  write("Buzz.wav", "RIFF----WAVE" + title + form + std::string("data\x32\0\0\0", 8) + std::string(50, '\xff'));
  const auto clip = AudioClip::named("Buzz");
  REQUIRE(clip);
  CHECK(clip->length == 0.5f);
  // Samples of 8 bits are unsigned in such files, so 0xff is the top of the wave and not just
  // below zero.
  CHECK(clip->waitForWave().samples.at(0) > 32000);
  CHECK(complaints == "");
}

TEST_CASE_FIXTURE(Fixture, "a song plays its notes in time, and its end rings on in its beginning") {
  write("Band.sounds", "Beep\n  sine pitch=c4 attack=0 decay=0.05\n");
  write("Band.songs", "Song tempo=60 bars=1\n  Beep \"a4+c5 - . . | .... .... ...x\"\n");
  Song song = *Song::named("Song");
  REQUIRE(song.lines.size() == 1);
  const Song::Line& line = song.lines[0];
  REQUIRE(line.notes.size() == 3);
  CHECK(line.notes[0].pitch == doctest::Approx(440 / 261.626));
  // At tempo 60 a step is 15 / 60 = 0.25 s and the bar 4 s. Blanks and | take no step, so the x is
  // at step 15, which is at 3.75 s.
  CHECK((line.notes[1].step == 0 && line.notes[1].length == 2 && line.notes[2].step == 15));
  Wave wave = song.wave();
  CHECK(wave.seconds() == doctest::Approx(4));
  auto loud = [&](float from, float to) {
    int most = 0;
    // The song's wave has two channels. Doubling after the cast keeps the index at the start of a
    // pair.
    for (size_t i = size_t(from * Wave::RATE) * 2; i < size_t(to * Wave::RATE) * 2; i++)
      most = std::max(most, std::abs(int(wave.samples[i])));
    return most;
  };
  CHECK(loud(0, 0.29f) > 1000);
  // The chord of two steps is over at about 0.3 s: one step of 0.25 s held, and the decay of 0.05
  // s.
  CHECK(loud(0.35f, 3.74f) == 0);
  CHECK(loud(3.75f, 3.8f) > 1000);
}

TEST_CASE_FIXTURE(Fixture, "every sound of the game is heard at once, ends, and doesn't overflow") {
  auto names = AudioClip::names();
  CHECK(names.size() > 200);
  for (const std::string& name : names) {
    CAPTURE(name);
    auto clip = AudioClip::named(name);
    const Wave& wave = clip->waitForWave();
    std::vector<float> samples;
    for (int16_t sample : wave.samples) samples.push_back(float(sample) / 32768);
    CHECK(loudest(samples) < 0.96f);
    CHECK(loudness(samples, wave.channels) > 0.04f);
    size_t begins = 0;
    while (begins < samples.size() && std::abs(samples[begins]) < 0.01f) begins++;
    CHECK(begins < size_t(Wave::RATE * wave.channels) / 8);
    // What has no recipe, such as a song, is held to the rule for loops: the jump from the last
    // sample to the first may not exceed the largest one inside.
    bool isLooped = Patch::named(name) ? Patch::named(name)->loop > 0 : true;
    if (isLooped)
      CHECK(std::abs(samples.front() - samples[samples.size() - size_t(wave.channels)]) <=
            roughness(samples, size_t(wave.channels)));
    else CHECK(std::abs(samples.back()) < 0.02f);
  }
  CHECK(complaints == "");
}

/*
 * Plays sounds on a simulated clock and reads the manager's child AudioSources to see what sounds
 * where and how loud. The fixture writes silent files of one and ten seconds, and templates that
 * use them, so the moment at which a sound ends is known. Sources are numbered as they are made:
 * source(2) is the third. The last cases check random clips, the search for entries and private
 * layers without playing anything.
 */
#include "framework/device/SoundsManager.h"

#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/core/Template.h"
#include "framework/basics/HeardLog.h"
#include "framework/basics/TestFolder.h"
#include "framework/device/URLOpener.h"

using namespace Corvane::Core;
using engine::AudioSource;

namespace {
constexpr engine::Vector3 HERE;

// A silent sound file: eight bits a sample, a hundred samples a second.
std::string wave(float seconds) {
  // The length 40 is given because the header contains zero bytes, at which the string would
  // otherwise end.
  std::string file("RIFF----WAVEfmt \x10\0\0\0\1\0\1\0\x64\0\0\0\x64\0\0\0\1\0\x08\0data", 40);
  uint32_t size = uint32_t(seconds * 100);
  // One byte is one sample, so wave(1) has 100 of them. In eight-bit wave files 0x80 is the middle
  // of the range, which is silence.
  return file + std::string(reinterpret_cast<char*>(&size), 4) + std::string(size, '\x80');
}

struct Fixture {
  HeardLog log;
  TestFolder folder;
  engine::Engine engine;
  SoundsManager& sounds = engine::Object::create("Sounds").add<SoundsManager>();
  // Members are initialised in the order of their declaration, so `folder` and `engine` must stay
  // above: entry() writes files to the one and loads templates with the other.
  SoundsManager::Sound shot = entry("Shot", "clip=one-second"), song = entry("Song", "clip=ten-seconds volume=0.5");

  SoundsManager::Sound entry(const std::string& name, const std::string& settings) {
    folder.write("one-second.wav", wave(1));
    folder.write("ten-seconds.wav", wave(10));
    folder.write(name + ".template", name + " SoundEntry " + settings + "\n");
    return engine::Template::prototype(name)->get<SoundEntryBase>();
  }
  AudioSource& source(int number) {
    return *sounds.object().find("AudioSource " + std::to_string(number))->get<AudioSource>();
  }
  void run(float seconds) { engine.step(seconds); }
};
}  // namespace

TEST_CASE_FIXTURE(Fixture, "effects share sources that have fallen silent, but not those of paused sounds") {
  for (int i = 0; i < 3; i++) sounds.PlayEffect({float(i), 0, 0}, shot, 1);
  CHECK(sounds.object().children().size() == 3);
  CHECK(source(2).object().position() == engine::Vector3{2, 0, 0});
  sounds.Pause(true);
  // Longer than the one-second shots, which would have ended by now if the pause didn't hold them.
  // Their sources 0 to 2 are still taken, so the menu sound gets a fourth, source 3.
  run(2);
  sounds.PlayMenuSound(shot);  // goes on while the game is paused
  CHECK(source(3).isPlaying());
  sounds.Pause(false);
  // Enough for the shots and the menu sound to end, so the next effect reuses source 0 and the
  // number of children stays 4.
  run(1.1f);
  sounds.PlayEffect(HERE, shot, 1);
  CHECK(sounds.object().children().size() == 4);
  CHECK(source(0).isPlaying());

  sounds.PlayEffectOnce(HERE, shot, 1);
  // Source 1 would have been the next free one. It stays silent because the shot is already heard
  // on source 0.
  CHECK_FALSE(source(1).isPlaying());
  sounds.Stop(shot);
  CHECK_FALSE(source(0).isPlaying());
}

TEST_CASE_FIXTURE(Fixture, "a layer has its own volume while something plays there") {
  AudioSource& car = engine::Object::create("Car").add<AudioSource>();
  sounds.SetSoundEffectsVolume(0, 5);  // nothing plays on layer 5, so its volume isn't kept
  sounds.StartEffectLoop(&car, song, 5);
  CHECK(car.volume == 0.5f);
  sounds.SetSoundEffectsVolume(0.5f, 5);
  sounds.setSfxVolume(0.5f);
  // 0.5 of the entry times 0.5 of the layer times 0.5 overall.
  CHECK(car.volume == 0.125f);
  sounds.MuteSoundEffects(true, 5);
  CHECK(car.mute);
  run(15);
  CHECK(car.isPlaying());  // it loops
  car.stop();
  sounds.setSfxVolume(1);  // also forgets that layer 5 is muted, since nothing plays on it any more
  sounds.StartEffectLoop(&car, song, 5);
  CHECK_FALSE(car.mute);
  sounds.MuteAllSoundEffectLayers(true);
  sounds.PlayEffect(HERE, song, 7, true);
  // Layer 7 wasn't in use when the layers were muted, so it shows that a new layer starts muted as
  // well.
  CHECK(source(0).mute);
}

TEST_CASE_FIXTURE(Fixture, "a source that plays a flat sound leaves a placed one to another source") {
  AudioSource& car = engine::Object::create("Car").add<AudioSource>();
  car.object().setPosition({7, 0, 0});
  auto flat = entry("Flat", "clip=ten-seconds spatialBlend=0");
  sounds.PlayEffect(&car, flat, 1, true);
  // The car plays with blend 0 and the shot wants 1, which is too far apart for one source. The
  // shot moves to the manager's source 0, placed where the car is, and the car keeps its
  // ten-second clip.
  sounds.PlayEffect(&car, shot, 1);
  CHECK(car.clip->length == 10);
  CHECK(source(0).object().position().x == 7);
}

TEST_CASE_FIXTURE(Fixture, "one track of music plays at a time, and waits while a web page is open") {
  (void)sounds.InitAsync();
  // Clamped to 1, so the track plays at the 0.5 of its entry.
  sounds.setMusicVolume(1.7f);
  sounds.PlayMusic(song, 3);
  run(1);
  CHECK(sounds.GetMusicTime() == 4);
  CHECK(source(0).volume == 0.5f);
  // Added after the manager's own handler from InitAsync(), and expects the music to be paused
  // already.
  auto before = URLOpener::OnBeforeBrowserShown().add([&] { CHECK_FALSE(source(0).isPlaying()); });
  URLOpener::OpenUrl("https://example.com");
  before.end();
  CHECK(source(0).isPlaying());
  CHECK(sounds.GetMusicTime() == 4);
  sounds.PlayMusic(song);
  // The second track has taken over the source of the first.
  CHECK(sounds.object().children().size() == 1);
  sounds.PlayMusic(nullptr);
  CHECK_FALSE(source(0).isPlaying());
}

TEST_CASE_FIXTURE(Fixture, "a random sound is one of its clips, or silence") {
  folder.write(
      "Steps.template",
      "Steps SoundEntryRandomized clips=[{clip=one-second probability=0.3} {clip=ten-seconds probability=0.3}]\n");
  auto steps = engine::Template::prototype("Steps")->get<SoundEntryBase>();
  // A fixed seed gives the same draws in each run, so the counts below can't fail by chance.
  engine::Random::setSeed(1);
  std::map<float, int> lengths;
  for (int i = 0; i < 1000; i++) {
    Clip clip = steps->clip();
    // Silence is counted under length 0. Its share is 1 - 0.3 - 0.3 = 0.4, or about 400 of 1000
    // draws.
    lengths[clip ? clip->length : 0]++;
  }
  CHECK(lengths[0] == doctest::Approx(400).epsilon(0.15));
  CHECK(lengths[1] == doctest::Approx(300).epsilon(0.15));
}

namespace {
// m_Sound is filled from the recipe Trumpeter.Sound, and m_Signals from Trumpeter.Signals1 and
// Signals2. m_OtherSound is named by a line of the template, and m_NoSound has neither, so it
// stays empty.
struct Trumpeter : engine::Component {
  engine::Ref<SoundEntryBase> m_Sound, m_OtherSound;
  engine::OptionalRef<SoundEntryBase> m_NoSound;
  std::vector<engine::Ref<SoundEntryBase>> m_Signals;
  FIELDS(m_Sound, m_OtherSound, m_NoSound, m_Signals)
};
COMPONENT(Trumpeter)
}  // namespace

TEST_CASE_FIXTURE(Fixture, "every recipe has an entry, which a field finds by the name of its class or by a line") {
  folder.write("Brass.sounds",
               "Horn\n  saw decay=0.5\nTrumpeter.Sound\n  square decay=0.25\n"
               "Trumpeter.Signals1 like=Horn\nTrumpeter.Signals2 like=Horn\n");
  folder.write("Trumpeter.template", "Trumpeter otherSound=sounds/Horn\n");
  auto* trumpeter = engine::Template::prototype("Trumpeter")->get<Trumpeter>();
  REQUIRE(trumpeter->m_Sound);
  CHECK(trumpeter->m_Sound->clip()->length == doctest::Approx(0.25).epsilon(0.01));
  CHECK(trumpeter->m_OtherSound.get() == SoundEntryBase::named("Horn"));
  CHECK_FALSE(trumpeter->m_NoSound);
  CHECK(trumpeter->m_Signals.size() == 2);
  CHECK(SoundEntryBase::named("Flute") == nullptr);
}

TEST_CASE("private layers are handed out again in the order of their return") {
  using QV::SoundLayers;
  int first = SoundLayers::GetUniqueLayer(), second = SoundLayers::GetUniqueLayer();
  CHECK(second == first + 1);
  SoundLayers::ReturnUniqueLayer(second);
  SoundLayers::ReturnUniqueLayer(first);
  CHECK(SoundLayers::GetUniqueLayer() == second);
  CHECK(SoundLayers::GetUniqueLayer() == first);
  // Both returned layers are in use again, so this one is new and follows the highest so far.
  CHECK(SoundLayers::GetUniqueLayer() == second + 1);
}

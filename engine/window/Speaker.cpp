#include "engine/window/Speaker.h"

#include <SDL.h>

#include "engine/core/Log.h"
#include "engine/sound/AudioSource.h"

namespace engine {

// Without a visible window (SDL's driver "offscreen"), no loudspeaker is looked for: on a machine that has none, audio
// libraries would print many errors.
static bool mayHaveSpeaker() {
  const char* display = SDL_GetCurrentVideoDriver();
  return std::getenv("SDL_AUDIODRIVER") || !display || display != std::string_view("offscreen");
}

Speaker::Speaker(Engine& engine) {
  if (!mayHaveSpeaker()) return;
  SDL_AudioSpec wanted{};
  wanted.freq = Wave::RATE;
  wanted.format = AUDIO_F32SYS;
  wanted.channels = 2;
  wanted.samples = 512;  // 16 ms: what is touched is heard at once
  wanted.userdata = &m_Mixer;
  wanted.callback = [](void* mixer, Uint8* bytes, int size) {
    static_cast<Mixer*>(mixer)->mix(reinterpret_cast<float*>(bytes), size_t(size) / (2 * sizeof(float)));
  };
  // A system without audio devices complains at length when one is opened.
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && SDL_GetNumAudioDevices(0) != 0)
    m_Device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
  if (m_Device == 0) {
    logInfo(std::string("no sound is heard: ") + SDL_GetError());
    return;
  }
  SDL_PauseAudioDevice(m_Device, 0);
  // This stage also runs in frames that aren't drawn. Behind a minimized window none are, and the game is silent.
  engine.at(Stage::Layout).add(this, [this, &engine] {
    m_Mixer.hear(engine.drawEach > 0 ? AudioSource::heard() : std::vector<Voice>());
  });
}

Speaker::~Speaker() {
  if (!m_Device) return;
  SDL_CloseAudioDevice(m_Device);
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

}  // namespace engine

#pragma once
// Plays what the engine's AudioSources play on the device's audio output. Without such an output the program runs on in
// silence, and sounds last as long as with one.

#include "engine/core/Engine.h"
#include "engine/sound/Mixer.h"

namespace engine {

class Speaker : public Referable {
 public:
  explicit Speaker(Engine& engine);
  ~Speaker() override;

 private:
  Mixer m_Mixer;
  unsigned m_Device = 0;
};

}  // namespace engine

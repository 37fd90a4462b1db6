#pragma once
// Plays what the sources of the running engine say, on the device's audio output. Without one the program runs on in
// silence; sounds last as long as ever.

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

// Lists every sound and song with its length and loudness; --picture FILE draws them all, WORD chooses those with it
// rooms: engine tools/picture
#include "engine/gallery/SoundSheet.h"

int main(int argc, char** argv) {
  std::string file, word;
  for (int i = 1; i < argc; i++) {
    if (std::string_view(argv[i]) == "--picture" && i + 1 < argc) file = argv[++i];
    else word = argv[i];
  }
  return engine::listSounds(word, file) ? 0 : 1;
}

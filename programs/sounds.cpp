// Lists every sound and song with its length and loudness
// CMake links: engine tools/picture
#include "engine/gallery/SoundSheet.h"
#include "tools/options/Options.h"

int main(int argc, char** argv) {
  std::string file, word;
  readOptions(argc, argv,
              {{"[WORD]", word, "only those that have it in their names"},
               {"--picture FILE", file, Path::New, "draws how loud they are, and their tones"}});
  return engine::listSounds(word, file) ? 0 : 1;
}

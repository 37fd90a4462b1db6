#pragma once
#include <string>

namespace engine {

// Prints what there is to know about the sounds whose names contain a word, and draws them unless the file is empty:
// how loud (the wave) and which tones (below it: time to the right, high tones above). False if a file can't be
// written.
bool listSounds(const std::string& word, const std::string& pictureFile);

}  // namespace engine

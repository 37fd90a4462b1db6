#pragma once
#include <string>

namespace engine {

// Prints what there is to know about the sounds whose names contain a word. If `pictureFile` isn't empty, it also draws
// them there: how loud they are (the wave) and which tones they have (below it: time to the right, high tones above).
// False if a file can't be written.
bool listSounds(const std::string& word, const std::string& pictureFile);

}  // namespace engine

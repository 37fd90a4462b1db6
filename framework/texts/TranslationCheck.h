#pragma once
// For whoever adds a language or a text: names each mistake in the languages, with its place.
//
//   downloads/Language/German.txt:62: ID_XOfY lacks {1}

#include <string>
#include <vector>

namespace Corvane::Core {

std::vector<std::string> checkTranslations();

}  // namespace Corvane::Core

#pragma once
#include "engine/core/Object.h"

namespace Corvane::Core {

// What can't be read on the present screen: texts that run out of their place or the screen, or under its camera,
// break a word or lie over others. Each is told with its path and its words.
std::vector<std::string> unreadableTexts(const engine::Object& window);
std::vector<std::string> smallTexts(const engine::Object& window);  // that a phone shows in less than 1.7 mm

}  // namespace Corvane::Core

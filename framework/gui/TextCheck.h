#pragma once
#include "engine/interface/Graphic.h"

namespace Corvane::Core {

// What can't be read on the present screen: texts that run out of their place or the screen, or under its camera,
// are cut off, break a word or lie over others. Each is told with its path and its words.
std::vector<std::string> unreadableTexts(const engine::Object& window);
std::vector<std::string> smallTexts(const engine::Object& window);  // that a phone shows in less than 1.7 mm

// In pixels, and what masks leave of it; nothing, if less than so much of its colour is left.
engine::Area seenArea(const engine::Graphic& graphic, const engine::Area& own, float least);

}  // namespace Corvane::Core

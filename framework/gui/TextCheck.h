#pragma once
#include "engine/interface/Graphic.h"

namespace Corvane::Core {

// Texts that can't be read on this device: they leave their rectangle or the screen, lie under the phone's camera, are
// cut off, break a word or overlap another text. Each is named with its path, its words and what is wrong.
std::vector<std::string> unreadableTexts(const engine::Object& window);
// Texts that a phone would show less than 1.7 mm high.
std::vector<std::string> smallTexts(const engine::Object& window);

// `own` is an area in the graphic's own space. Returns the part of it that masks leave visible, in pixels; empty if the
// graphic's opacity is below `least`.
engine::Area seenArea(const engine::Graphic& graphic, const engine::Area& own, float least);

}  // namespace Corvane::Core

#pragma once
// The colours of the program by name, from content/.../Palette.colors: one name and one colour a line. Templates write
// color=rose. When that file has changed, templates that are read afterwards get the new colours.

#include <optional>
#include <string_view>

#include "engine/core/Vector.h"

namespace engine {

std::optional<Color> paletteColor(std::string_view name);

}  // namespace engine

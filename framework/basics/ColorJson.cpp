/*
 * Converts colours between JSON texts and Color. Both readers go through colorOf, which hands the
 * text to the engine's read() and turns an exception into a warning and magenta, so one bad colour
 * doesn't stop the reading.
 */
#include "framework/basics/ColorJson.h"

#include <cmath>

#include "engine/core/Log.h"
#include "engine/core/Value.h"
#include "tools/json/json.h"

namespace engine {
using nlohmann::json;

static constexpr Color MAGENTA{1, 0, 1, 1};

static Color colorOf(const std::string& text, const char* place) {
  Color color;
  Value value;
  value.text = text;
  try {
    read(value, color);
  } catch (const std::exception&) {
    logWarning(std::string("#JSON# Failed deserialize ") + place + " " + text);
    return MAGENTA;
  }
  return color;
}

void readJson(const json& from, Color& color) {
  if (from.is_string()) color = colorOf(from.get<std::string>(), "color");
  else {
    logWarning(std::string("#JSON# Failed deserialize color, type is ") + from.type_name());
    color = MAGENTA;
  }
}

void readJson(const json& from, std::vector<Color>& colors) {
  // Cleared first, so that a value of the wrong type leaves an empty list.
  colors.clear();
  if (!from.is_array())
    return logWarning(std::string("#JSON# Failed deserialize list color, type is ") + from.type_name());
  for (const json& element : from) {
    if (element.is_string()) colors.push_back(colorOf(element.get<std::string>(), "in list color"));
    else logWarning(std::string("#JSON# Failed deserialize color in list, type is ") + element.type_name());
  }
}

void writeJson(json& to, const Color& color) {
  std::string text = "#";
  for (float part : {color.r, color.g, color.b, color.a}) {
    // Rounds to the nearest step: 0.5 * 255 = 127.5 becomes 128, written below as 8 and 0. Without
    // the clamp, a part of 2 would index past the sixteen digits.
    int byte = int(std::lround(clamp01(part) * 255));
    text += "0123456789ABCDEF"[byte >> 4];
    text += "0123456789ABCDEF"[byte & 15];
  }
  to = text;
}

}  // namespace engine

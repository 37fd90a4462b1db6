/*
 * Joins pieces of text into one log line and wraps coloured pieces in color tags, whose eight
 * digits come from hexDigits.
 */
#include "framework/basics/LogBuilder.h"

namespace Corvane::Core {

LogBuilder LogBuilder::New(std::string_view label, bool isTag) {
  LogBuilder builder;
  // A blank label adds nothing, not even the two # of a tag.
  if (label.find_first_not_of(" \t\r\n") == label.npos) return builder;
  return isTag ? builder.Append("#").Append(label).Append("#") : builder.Append(label);
}

LogBuilder& LogBuilder::Append(std::string_view text) {
  m_Text += text;
  return *this;
}

LogBuilder& LogBuilder::Append(std::string_view text, engine::Color color) {
  return Append("<color=#").Append(hexDigits(color, true)).Append(">").Append(text).Append("</color>");
}

std::string hexDigits(engine::Color color, bool withAlpha) {
  // Eight digits and the zero that ends them; clamp01 keeps each part within two digits.
  char digits[9];
  auto byte = [](float part) { return unsigned(std::lround(engine::clamp01(part) * 255)); };
  std::snprintf(digits, sizeof digits, "%02X%02X%02X%02X", byte(color.r), byte(color.g), byte(color.b), byte(color.a));
  return std::string(digits, withAlpha ? 8 : 6);
}

}  // namespace Corvane::Core

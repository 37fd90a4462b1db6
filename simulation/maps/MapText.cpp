/*
 * Turns the text of a map into lines of names and numbers, and checks such a line against a list
 * of what its word takes. readMapText cuts off comments, splits each row into tokens and sorts
 * them into the values and names of a MapLine. checkMapLine then looks for what is needed but
 * absent, and for what is present but unlisted. Both append mistakes to the caller's list and go
 * on, so one run can report many.
 */
#include "simulation/maps/MapText.h"

#include <algorithm>

static std::vector<std::string_view> split(std::string_view text, std::string_view separators) {
  std::vector<std::string_view> parts;
  while (true) {
    size_t start = text.find_first_not_of(separators);
    if (start == text.npos) return parts;
    text.remove_prefix(start);
    // Without a further separator find_first_of gives npos, and the minimum makes the last part
    // end with the text.
    size_t end = std::min(text.find_first_of(separators), text.size());
    parts.push_back(text.substr(0, end));
    text.remove_prefix(end);
  }
}

bool MapLine::has(std::string_view name) const {
  return std::any_of(values.begin(), values.end(), [name](auto& value) { return value.first == name; }) ||
         std::find(names.begin(), names.end(), name) != names.end();
}

Fixed MapLine::value(std::string_view name, Fixed otherwise) const {
  for (auto& [key, value] : values)
    if (key == name) return value;
  return otherwise;
}

void MapLine::set(std::string_view name, Fixed value) {
  // A name that is there already gets the new value: of "high 2 high 3" only the 3 remains.
  for (auto& [key, old] : values)
    if (key == name) return void(old = value);
  values.emplace_back(name, value);
}

// Reads a pair of numbers, such as "3,-4" or "6x2.5".
static bool readPair(MapLine& line, std::string_view token, char separator, std::string_view first,
                     std::string_view second) {
  size_t at = token.find(separator);
  Fixed a, b;
  // Both halves must parse before either is stored, so a token that is no pair leaves the line as
  // it was.
  if (at == token.npos || !Fixed::parse(token.substr(0, at), a) || !Fixed::parse(token.substr(at + 1), b)) return false;
  line.set(first, a);
  line.set(second, b);
  return true;
}

// "colour a8522e": red, green and blue in one whole number.
static bool readColour(MapLine& line, std::string_view digits) {
  int64_t colour = 0;
  for (char c : digits) {
    if (!std::isxdigit(static_cast<unsigned char>(c))) return false;
    colour = colour * 16 + (c <= '9' ? c - '0' : (c | 32) - 'a' + 10);
  }
  // The colour is the raw value, not the number itself: "a8522e" gives raw 11031086.
  line.set("colour", Fixed::fromRaw(colour));
  return digits.size() == 6;
}

std::vector<MapLine> readMapText(std::string_view text, std::vector<MapMistake>& mistakes) {
  std::vector<MapLine> lines;
  for (int number = 1; !text.empty(); number++) {
    std::string_view row = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(row.size() + 1, text.size()));
    std::vector<std::string_view> tokens = split(row.substr(0, row.find('#')), " \t\r");
    if (tokens.empty()) continue;

    MapLine line{number, std::string(tokens[0]), {}, {}};
    for (size_t i = 1; i < tokens.size(); i++) {
      Fixed value;
      // Colours come before the numbers, since digits alone, as in "colour 102030", would
      // otherwise be read as an ordinary number.
      if (tokens[i] == "colour" && i + 1 < tokens.size() && readColour(line, tokens[i + 1])) {
        i++;
        continue;
      }
      if (readPair(line, tokens[i], ',', "x", "y") || readPair(line, tokens[i], 'x', "width", "depth")) continue;
      // In "high 2 3", "high" takes the 2 and the loop skips it; the 3 has no name left and is
      // reported.
      if (Fixed::parse(tokens[i], value))
        mistakes.push_back({number, "the number " + std::string(tokens[i]) + " has no name before it"});
      else if (i + 1 < tokens.size() && Fixed::parse(tokens[i + 1], value)) line.set(tokens[i++], value);
      else line.names.emplace_back(tokens[i]);
    }
    lines.push_back(std::move(line));
  }
  return lines;
}

bool checkMapLine(const MapLine& line, std::string_view takes, std::vector<MapMistake>& mistakes) {
  // Here "?" is a separator and vanishes, so this list has the optional names too. The loop below
  // splits at spaces alone and skips what still ends in "?".
  auto known = split(takes, " ?");
  size_t before = mistakes.size();
  for (std::string_view need : split(takes, " ")) {
    if (need.back() == '?') continue;
    if (need == "at" && !line.has("x")) mistakes.push_back({line.number, line.word + " needs a place, such as 3,-4"});
    else if (need == "size" && !line.has("width"))
      mistakes.push_back({line.number, line.word + " needs a size, such as 6x2"});
    else if (need != "at" && need != "size" && !line.has(need))
      mistakes.push_back({line.number, line.word + " needs '" + std::string(need) + "'"});
  }
  auto refuse = [&](std::string_view name) {
    std::string_view listed = name == "x" || name == "y" ? "at" : name == "width" || name == "depth" ? "size" : name;
    if (std::find(known.begin(), known.end(), listed) == known.end())
      mistakes.push_back(
          {line.number, line.word + " doesn't take '" + std::string(listed) + "'; it takes " + std::string(takes)});
  };
  for (auto& [name, value] : line.values) {
    refuse(name);
    if (value <= 0 && (name == "width" || name == "depth" || name == "radius"))
      mistakes.push_back({line.number, "a size must be above 0"});
  }
  for (auto& name : line.names) refuse(name);
  // The list may hold mistakes of earlier lines, so only its growth counts.
  return mistakes.size() == before;
}

/*
 * Builds the frames of the socket and turns them into text and back. The constructor sets
 * content-length before it copies the other headers, so both directions end up with the length of
 * the actual body. Serialize() refuses what would break the line structure, while Deserialize()
 * skips what it can't use.
 */
#include "framework/server/StompMessage.h"

#include <stdexcept>

namespace StompHelper {

// The header content-length comes first, and has the body's true length, whatever `headers` say.
StompMessage::StompMessage(std::string command, std::string body, const Corvane::Core::TextMap& headers)
    : Command(std::move(command)), Body(std::move(body)) {
  Headers.set("content-length", Body.size());
  for (const auto& [name, value] : headers)
    if (name != "content-length") Headers.set(name, value);
}

// A header with a line break could add headers or a body of its own.
static void appendLine(std::string& text, const std::string& line) {
  // The length 3 is given because the text contains a zero, at which a plain literal would end.
  if (line.find_first_of(std::string_view("\r\n\0", 3)) != line.npos)
    throw std::invalid_argument("a header must be one line");
  text += line + "\n";
}

std::string StompMessageSerializer::Serialize(const StompMessage& message) {
  std::string text;
  appendLine(text, message.Command);
  for (const auto& [name, value] : message.Headers) appendLine(text, name + ":" + value);
  return text + "\n" + message.Body + '\0';
}

static std::string trimmed(std::string_view text) {
  size_t first = text.find_first_not_of(" \t"), last = text.find_last_not_of(" \t");
  return first == text.npos ? "" : std::string(text.substr(first, last - first + 1));
}

StompMessage StompMessageSerializer::Deserialize(std::string_view text) {
  // At the end of the text this gives empty lines, which also ends the loop over the headers.
  auto takeLine = [&] {  // lines end in CR, LF or both
    size_t end = std::min(text.find_first_of("\r\n"), text.size());
    std::string_view line = text.substr(0, end);
    if (text.substr(end, 2) == "\r\n") end++;
    text.remove_prefix(std::min(end + 1, text.size()));
    return line;
  };
  std::string command(takeLine());
  Corvane::Core::TextMap headers;
  // A line without a colon, or with more than one, is skipped: "destination:/topic/a:b" yields no
  // header.
  for (std::string_view line = takeLine(); !line.empty(); line = takeLine())
    if (size_t colon = line.find(':'); colon != line.npos && line.find(':', colon + 1) == line.npos)
      headers.set(trimmed(line.substr(0, colon)), trimmed(line.substr(colon + 1)));
  // Cuts the closing zero and all line breaks around it: "{}\0\n" becomes "{}".
  size_t end = text.find_last_not_of(std::string_view("\r\n\0", 3));
  return StompMessage(command, std::string(text.substr(0, end == text.npos ? 0 : end + 1)), headers);
}

}  // namespace StompHelper

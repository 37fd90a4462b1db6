#pragma once
// One message of the socket, a frame of STOMP 1.2: a command, headers line by line, an empty line, the body, a zero.

#include "framework/server/TextMap.h"

namespace StompHelper {

struct StompFrame {
  static constexpr char CONNECT[] = "CONNECT", DISCONNECT[] = "DISCONNECT", SUBSCRIBE[] = "SUBSCRIBE",
                        UNSUBSCRIBE[] = "UNSUBSCRIBE", SEND[] = "SEND", CONNECTED[] = "CONNECTED",
                        MESSAGE[] = "MESSAGE", ERROR[] = "ERROR";
};

struct StompMessage {
  explicit StompMessage(std::string command, std::string body = "", const Corvane::Core::TextMap& headers = {});
  const std::string& operator[](std::string_view header) const { return Headers.get(header); }

  std::string Command, Body;
  Corvane::Core::TextMap Headers;  // with the length of the body
};

struct StompMessageSerializer {
  // Throws std::invalid_argument for a header of several lines.
  static std::string Serialize(const StompMessage& message);
  static StompMessage Deserialize(std::string_view text);  // takes any text
};

}  // namespace StompHelper

/*
 * Checks the exact text that Serialize() produces, and that Deserialize() makes a message of
 * regular, odd and empty input alike.
 */
#include "framework/server/StompMessage.h"

#include <doctest/doctest.h>

#include <stdexcept>

using namespace StompHelper;
using Corvane::Core::TextMap;
using namespace std::string_literals;

TEST_CASE("a message of the socket is written line by line") {
  StompMessage message(StompFrame::SEND, R"({"a":"b"})");
  message.Headers.set("destination", "/msg/X");
  // The suffix s keeps the final zero in the expected text. The body {"a":"b"} has 9 characters,
  // hence the length.
  CHECK(StompMessageSerializer::Serialize(message) == "SEND\ncontent-length:9\ndestination:/msg/X\n\n{\"a\":\"b\"}\0"s);
  CHECK(StompMessageSerializer::Serialize(StompMessage(StompFrame::SUBSCRIBE, "", TextMap().set("id", "sub-0"))) ==
        "SUBSCRIBE\ncontent-length:0\nid:sub-0\n\n\0"s);
  // Written out, this value would put SEND on a line of its own.
  message.Headers.set("id", "1\nSEND");
  CHECK_THROWS_AS(StompMessageSerializer::Serialize(message), std::invalid_argument);
}

TEST_CASE("whatever comes is read as a message") {
  struct Row {
    std::string text, command, destination, body, length;
  };
  // The second row claims a length of 99, but "a\nb" has 3 bytes, and that is what counts. In the
  // third, the value's second colon costs the message its destination.
  for (const Row& row :
       {Row{"MESSAGE\ndestination:/topic/C\n\n{}\0\n"s, "MESSAGE", "/topic/C", "{}", "2"},
        Row{"MESSAGE\r\ndestination : /topic/C \r\ncontent-length:99\r\n\r\na\nb\0"s, "MESSAGE", "/topic/C", "a\nb",
            "3"},
        Row{"MESSAGE\ndestination:/topic/a:b\nno colon\n\n", "MESSAGE", "", "", "0"}, Row{"", "", "", "", "0"},
        Row{"\n\n\n", "", "", "", "0"}, Row{"CONNECTED", "CONNECTED", "", "", "0"}}) {
    StompMessage message = StompMessageSerializer::Deserialize(row.text);
    CHECK(message.Command == row.command);
    CHECK(message["destination"] == row.destination);
    CHECK(message.Body == row.body);
    CHECK(message["content-length"] == row.length);
  }
}

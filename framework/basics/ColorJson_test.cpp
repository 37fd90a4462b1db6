/*
 * Reads a record with colours from JSON text and writes it again, so that each comparison covers
 * both directions, and looks for the warnings in the log.
 */
#include "framework/basics/ColorJson.h"

#include <doctest/doctest.h>

#include "framework/basics/HeardLog.h"
#include "framework/content/config/JsonRecord.h"
#include "tools/names/Fields.h"

namespace {
struct Banner {
  engine::Color back;
  std::vector<engine::Color> gradient;
  FIELDS(back, gradient)
};
}  // namespace

TEST_CASE("colours in records are texts, and magenta when they can't be read") {
  HeardLog log;
  auto again = [](const char* json) {
    Banner banner;
    Corvane::Core::readJsonText(json, banner);
    return Corvane::Core::jsonText(banner);
  };
  // EDBA0D lacks the # and turns magenta, while 5 isn't a text and is dropped, so four elements
  // become three.
  CHECK(again(R"({"back": "#f00", "gradient": ["#10203040", "EDBA0D", 5, "#EDBA0D"]})") ==
        R"({"back":"#FF0000FF","gradient":["#10203040","#FF00FFFF","#EDBA0DFF"]})");
  CHECK(log.has("#JSON# Failed deserialize in list color EDBA0D"));
  CHECK(log.has("#JSON# Failed deserialize color in list, type is number"));
  CHECK(again(R"({"back": 7, "gradient": "#f00"})") == R"({"back":"#FF00FFFF","gradient":[]})");
}

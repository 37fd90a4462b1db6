/*
 * Checks that JSON_ASSERT throws.
 */
#include "tools/json/json.h"

#include <doctest/doctest.h>

TEST_CASE("a field that isn't there is an error, not the end of the program") {
  // It has to be const: otherwise [] would add the missing field.
  const nlohmann::json record{{"name", "Ann"}};
  CHECK(record["name"] == "Ann");
  CHECK_THROWS_AS((void)record["clan"], std::out_of_range);
}

/*
 * Checks that prices read from JSON come out of the report with the currency's name and with only
 * the fields that this currency uses.
 */
#include "framework/content/CurrencyNames.h"
#include "tools/json/json.h"

#include <doctest/doctest.h>

using namespace QV::Server;

TEST_CASE("a price is read by its currency's number or name, and reported by name") {
  const std::pair<const char*, const char*> CASES[] = {
      {R"({"c":2,"a":150})", R"({"c":"Bucks","a":150})"},
      {R"({"c":"Bucks","a":150})", R"({"c":"Bucks","a":150})"},
      {R"({"c":127,"a":0})", R"({"c":"Free"})"},
      {R"({"c":126,"a":0,"d":"gold.bag"})", R"({"c":"RealMoney","d":"gold.bag"})"},
      {R"({"c":"RealMoney","d":"gold.bag"})", R"({"c":"RealMoney","d":"gold.bag"})"},
      {R"({"c":"Cowries","a":150,"d":"gold.bag"})", R"({"c":"RealMoney","d":""})"},  // unknown currency: not for sale
      {"{}", R"({"c":"Gold","a":0})"}};
  for (auto [text, wanted] : CASES) {
    Cost cost;
    // The cost is a new one in each case, so nothing is left over from the case before; "{}" shows
    // the defaults, Gold and 0.
    readJson(nlohmann::json::parse(text), cost);
    CHECK(reported(cost) == wanted);
  }
}

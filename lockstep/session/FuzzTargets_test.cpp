#include "lockstep/session/FuzzTargets.h"

#include <doctest/doctest.h>

#include <fstream>

TEST_CASE("nothing that a search for harm has found does any") {
  for (const fuzz::Target& target : fuzz::TARGETS) {
    std::ifstream file("lockstep/session/corpus/" + std::string(target.name) + ".txt");
    REQUIRE(file);
    for (std::string line; std::getline(file, line);) {
      std::vector<uint8_t> data;
      for (size_t i = 0; i + 1 < line.size(); i += 2)
        data.push_back(uint8_t(std::stoi(line.substr(i, 2), nullptr, 16)));
      target.feed(data);
    }
  }
}

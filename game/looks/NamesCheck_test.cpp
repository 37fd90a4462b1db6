/*
 * Writes a small source file and two JSON documents into a temporary folder, runs checkNames on it
 * and compares the complaints. The process id in the folder's name keeps runs at the same time
 * apart.
 */
#include "game/looks/NamesCheck.h"

#include <doctest/doctest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

TEST_CASE("A key that neither the code nor a table knows is named, also one in a table's cell") {
  const auto folder = std::filesystem::temp_directory_path() / ("names" + std::to_string(getpid()));
  std::filesystem::create_directories(folder);
  const auto write = [&](const char* file, const char* text) { std::ofstream(folder / file) << text; };
  write("Reader.cpp", "each(\"amount\", r.amount);  // amout: a comment's words don't count\n");
  write("Weapons.json", R"([["Weapon", "Prices"],
 ["string", "json"],
 ["Anvil", "{\"amount\": 1}"],
 ["Comet", "{\"amout\": 1}"]])");
  write("Live.json", R"({"Anvil": {"amount": 2},
 "Comt": {"amount": 2}})");
  std::vector<std::string> mistakes = checkNames({folder});
  std::filesystem::remove_all(folder);
  // Cuts off the folder, which differs from run to run. Sorting makes the order in which the files
  // are visited irrelevant.
  for (std::string& mistake : mistakes) mistake.erase(0, mistake.rfind('/') + 1);
  std::ranges::sort(mistakes);
  CHECK(mistakes == std::vector<std::string>{"Live.json:2: the code knows no key Comt",
                                             "Weapons.json:4: the code knows no key amout"});
}

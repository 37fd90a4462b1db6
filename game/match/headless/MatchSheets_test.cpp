/*
 * Builds a second content folder that has only the match sheets and ConfigurationsData as
 * configurations, then plays each mode from it beside the full content. Equal checksums show that
 * the other tables don't affect a match.
 */
#include "game/match/builders/MatchSheets.h"

#include <doctest/doctest.h>

#include <filesystem>
#include <fstream>

#include "game/match/headless/HeadlessMatch.h"

TEST_CASE("a match is made from its sheets alone") {
  namespace files = std::filesystem;
  // mkdtemp writes the folder's real name over the X's, so the text must be writable.
  std::string name = files::temp_directory_path() / "sheets-XXXXXX";
  const files::path folder = mkdtemp(name.data());
  // Links need absolute targets, as a relative one would be looked up from the temporary folder.
  for (const char* shared : {"Definitions", "maps", "behaviours"})
    files::create_directory_symlink(files::absolute("content") / shared, folder / shared);
  files::create_directory(folder / "Configurations");
  for (const auto& file : files::directory_iterator("content/Configurations"))
    if (isMatchSheet(file.path().stem().string()) || file.path().stem() == "ConfigurationsData")
      files::copy(file, folder / "Configurations");
  for (const char* mode : {"Deathmatch", "HeadHunter", "Payload", "Plunder", "Survival", "Teambattle", "Tutorial"}) {
    CAPTURE(mode);
    HeadlessMatch match({.mode = mode, .seed = 3}), other({.mode = mode, .seed = 3, .content = folder});
    for (int tick = 0; tick < 300; tick++) {
      match.tick();
      other.tick();
    }
    CHECK(other.errors == 0);
    CHECK(match.checksum() == other.checksum());
  }
  files::remove_all(folder);
}

/*
 * Gives lists of words to takeOptions and compares the variables and the exact sentences that come
 * back. Wishes binds one option of nearly every kind to its fields and turns an exception into its
 * message; an empty answer means that all words were taken. The later tests work with the
 * surroundings instead: the variable CALLED_FROM, the rights of a real folder, and a second run of
 * this very program. They need a system with /tmp, /dev/null and /proc.
 */
#include "tools/options/Options.h"

#include <doctest/doctest.h>

#include <filesystem>

ENUM(Weather, uint8_t, Sun, Rain)

namespace {
struct Wishes {
  // The values given here are what a test finds again if an option was left out or refused.
  std::string map, who = "heroes", relay, network, picture, script, content;
  int rounds = 1;
  double share = 0;
  bool isCalm = false;
  Weather weather{};

  std::string take(const std::vector<std::string>& words) {
    try {
      // The options are made anew in each call but refer to the same fields, so a second call on
      // one object starts from what the first one left.
      takeOptions(words, {{"MAP", map, {"Yard", "Port"}, "where they fight"},
                          {"--rounds N", rounds, 1, 1000, "so many matches"},
                          {"--share PART", share, 0, 1, "of the bots"},
                          {"--who KIND", who, {"heroes", "bots"}, "who fights"},
                          {"--relay HOST:PORT", addressInto(relay), "where they meet"},
                          {"--listen A", networkInto(network), "to whom"},
                          {"--picture FILE", picture, Path::New, "draws the last one"},
                          {"--script FILE", script, Path::Old, "what the first one does"},
                          {"--content FOLDER", content, Path::OldFolder, "other tables"},
                          {"--weather KIND", weather, "what falls"},
                          {"--calm", isCalm, "nobody is disturbed"}});
    } catch (const std::runtime_error& error) {
      return error.what();
    }
    return "";
  }
};
}  // namespace

TEST_CASE("options set what they name, in any order, and leave the rest") {
  Wishes wishes;
  // "Port" comes right after a flag and must still become the map, since it is neither a yes nor a
  // no.
  CHECK(wishes.take({"--calm", "Port", "--share", "0.25", "--weather", "Rain", "--rounds", "20"}) == "");
  CHECK(wishes.map == "Port");
  CHECK(wishes.isCalm);
  CHECK(wishes.share == 0.25);
  CHECK(wishes.weather == Weather::Rain);
  CHECK(wishes.rounds == 20);
  CHECK(wishes.who == "heroes");
  // Here "no" belongs to the flag. /dev/null will do as an old file because it exists and is no
  // folder.
  CHECK(wishes.take({"Yard", "--calm", "no", "--script", "/dev/null", "--content", "/tmp"}) == "");
  CHECK_FALSE(wishes.isCalm);
  CHECK(wishes.take({"--rounds=7", "--calm=yes", "Yard", "--script=/dev/null"}) == "");
  CHECK(wishes.rounds == 7);
  CHECK(wishes.isCalm);
}

TEST_CASE("what can't be understood gets a sentence that names what there is, and changes nothing") {
  // Follows the order of the list in Wishes::take, so an option added there has to be added here
  // at the same place.
  const std::string ALL =
      "there is MAP, --rounds, --share, --who, --relay, --listen, --picture, --script, --content, --weather or --calm";
  for (const auto& [words, answer] : std::vector<std::pair<std::vector<std::string>, std::string>>{
           {{"Yard", "--round", "7"}, "there is no option --round; " + ALL},
           {{"Yard", "--round=7"}, "there is no option --round; " + ALL},
           {{"Yard", "-r"}, "there is no option -r; " + ALL},
           {{"Yard", "Port"}, "nothing takes the word 'Port'; " + ALL},
           {{}, "a word is missing: Yard or Port"},
           {{"Field"}, "MAP can't be 'Field'; it takes Yard or Port"},
           {{"Yard", "--rounds"}, "--rounds needs a value: 1 to 1000"},
           {{"Yard", "--rounds=", "7"}, "--rounds needs a value: 1 to 1000"},
           {{"--calm=Yard"}, "--calm can't be 'Yard'; it takes yes or no"},
           {{"Yard", "--relay", "--calm"}, "--relay needs a value: HOST:PORT"},
           {{"Yard", "--relay", "5050"}, "--relay: '5050' is no address such as 127.0.0.1:5050"},
           {{"Yard", "--listen", "localhost"}, "--listen: 'localhost' is no address such as 0.0.0.0"},
           {{"Yard", "--rounds", "7x"}, "--rounds can't be '7x'; it takes 1 to 1000"},
           {{"Yard", "--rounds", "1001"}, "--rounds can't be '1001'; it takes 1 to 1000"},
           {{"Yard", "--share", "nan"}, "--share can't be 'nan'; it takes 0 to 1"},
           {{"Yard", "--who", "cats"}, "--who can't be 'cats'; it takes heroes or bots"},
           {{"Yard", "--weather", "Fog"}, "--weather can't be 'Fog'; it takes Sun, Rain"},
           {{"Yard", "--picture", "/missing/a.png"}, "--picture: there is no folder /missing"},
           {{"Yard", "--picture", "/tmp"}, "--picture: /tmp is a folder"},
           {{"Yard", "--script", "/tmp"}, "--script: /tmp is a folder"},
           {{"Yard", "--script", "/missing"}, "--script: there is no file /missing"},
           {{"Yard", "--content", "/dev/null"}, "--content: there is no folder /dev/null"},
       }) {
    Wishes wishes;
    CHECK(wishes.take(words) == answer);
    // 1001 and "7x" are refused before the variable is written, so it still has its first value.
    CHECK(wishes.rounds == 1);
  }
}

TEST_CASE("paths are meant from where the caller stands") {
  setenv("CALLED_FROM", "/tmp", 1);
  Wishes wishes;
  // Only the folder has to exist for a new file, so /tmp/a.png needn't be there.
  CHECK(wishes.take({"Yard", "--picture", "a.png"}) == "");
  // Must be gone before the last test, which takes a set variable as the sign that it is the
  // second run.
  unsetenv("CALLED_FROM");
  CHECK(wishes.picture == "/tmp/a.png");
}

TEST_CASE("a folder for somebody's files is his alone if it is new, and else stays as it was") {
  using enum std::filesystem::perms;
  std::string top = std::filesystem::temp_directory_path() / "options-XXXXXX", asked;
  // mkdtemp writes the real name over the X's, right in the string's own memory; `folder` may be
  // put together only after that.
  REQUIRE(mkdtemp(top.data()));
  // Neither "players" nor "anna" exists yet, so the first call has to make both.
  const std::string folder = top + "/players/anna/";
  const auto rightsAfterwards = [&] {
    takeOptions({"--data", folder}, {{"--data FOLDER", asked, Path::OwnFolder, "where his files are"}});
    return std::filesystem::status(folder).permissions();
  };
  // The folder is new in this call, so its rights are narrowed to 0700.
  CHECK(rightsAfterwards() == owner_all);
  const auto shared = owner_all | group_read | group_exec;
  std::filesystem::permissions(folder, shared);
  // Now it exists, with 0750. Narrowing it again would lock out the group that was let in on
  // purpose.
  CHECK(rightsAfterwards() == shared);
  std::filesystem::remove_all(top);
}

TEST_CASE("a program that is started elsewhere finds the project, and means paths from there") {
  // The first run has no CALLED_FROM, starts the program from /usr and only looks at its exit
  // code. The second run finds the variable set and goes on to the checks below, which also keeps
  // it from starting a third.
  if (!std::getenv("CALLED_FROM")) {  // runs this test once more, from another folder
    // The full path is needed because the shell changes the folder before it starts the program.
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    CHECK(std::system(("cd /usr && '" + program + "' --test-case='*is started elsewhere*'").c_str()) == 0);
    return;
  }
  // A relative path, so it is found only if the program has moved from /usr into the project's
  // folder.
  CHECK(std::filesystem::exists("content"));
  CHECK(fromCaller("a.png") == "/usr/a.png");
}

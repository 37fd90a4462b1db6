#pragma once
// The options of a program's command line. A line for each option says how it is written, what it sets, which values
// there are and what it does; --help and every complaint follow from these lines:
//
//   readOptions(argc, argv,
//               {{"MAP", map, mapNames, "where they fight"},  // positional; optional if written "[MAP]"
//                {"--rounds N", rounds, 1, 1000, "so many matches"},  // also `--rounds=7`
//                {"--who KIND", who, {"heroes", "bots"}, "who fights"},
//                {"--picture FILE", picture, Path::New, "draws the last one"},
//                {"--calm", isCalm, "nobody is disturbed"}});  // also `--calm no`
//
// An option that isn't given leaves its variable as it was. Relative paths count from the user's current folder,
// although the program runs in the project's folder.

#include <charconv>
#include <functional>
#include <limits>
#include <string>
#include <type_traits>
#include <vector>

#include "tools/names/Enum.h"
#include "tools/numbers/ReadNumber.h"

enum class Path {
  Old,        // a file that exists
  OldFolder,  // a folder that exists
  New,        // a file to be written; its folder exists
  Folder,     // is made if it doesn't exist
  OwnFolder   // the same; other users of this machine can't read what is in a new one
};

struct Option {
  using Names = std::vector<std::string>;
  using Values = std::function<std::string()>;           // all values that it takes, in words
  using Read = std::function<bool(const std::string&)>;  // false: the text is no such value

  Option(std::string usage, std::string& text, std::string what);
  Option(std::string usage, bool& isWanted, std::string what);
  Option(std::string usage, std::string& path, Path kind, std::string what);
  Option(std::string usage, std::string& name, Names names, std::string what);
  // The names are asked for only when they are needed.
  Option(std::string usage, std::string& name, std::function<Names()> names, std::string what);
  // Any other kind of value: `read` parses the text. If the text is wrong, `read` throws an exception, whose message is
  // shown to the user.
  Option(std::string usage, std::function<void(const std::string&)> read, std::string what);

  template <class Number> Option(std::string usage, Number& number, std::type_identity_t<Number> least,
                                 std::type_identity_t<Number> most, std::string what)
      : Option(
            std::move(usage), std::move(what),
            [=] {
              const bool isOpen = most == std::numeric_limits<Number>::max();
              return written(least) + (isOpen ? " or more" : " to " + written(most));
            },
            [=, &number](const std::string& text) {
              Number value{};
              const char* end = text.data() + text.size();
              const auto [stopped, error] = readNumber(text.data(), end, value);
              const bool isRight = error == std::errc() && stopped == end && value >= least && value <= most;
              if (isRight) number = value;
              return isRight;
            }) {}

  // A member of an enumeration that has names.
  template <class Member>
  requires requires(Member member) { memberNames(member); }
  Option(std::string usage, Member& member, std::string what)
      : Option(
            std::move(usage), std::move(what), [] { return std::string(memberNames(Member{})); },
            [&member](const std::string& text) {
              const std::optional<Member> found = named<Member>(text);
              member = found.value_or(member);
              return found.has_value();
            }) {}

  std::string usage, what;
  Values values;
  Read read;

 private:
  Option(std::string usage, std::string what, Values values, Read read);

  template <class Number> static std::string written(Number number) {
    char text[32];
    return {text, std::to_chars(text, std::end(text), number).ptr};
  }
};

// Turns a path that is relative to the folder where the user started the program into one that the program can open.
// Options for files and folders do this themselves.
std::string fromCaller(const std::string& path);

// Reads "127.0.0.1:5050".
std::function<void(const std::string&)> addressInto(std::string& address);
// Reads "0.0.0.0", where a server listens.
std::function<void(const std::string&)> networkInto(std::string& address);

// Answers --help and -h, and ends the program with one sentence and the exit code 2 if anything is wrong.
void readOptions(int argc, char** argv, const std::vector<Option>& options);
// The same for a program that goes on: throws the sentence instead of ending.
void takeOptions(const std::vector<std::string>& words, const std::vector<Option>& options);

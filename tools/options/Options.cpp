/*
 * Turns the words of a command line into calls of the options' `read` functions, and whatever goes
 * wrong into one sentence. The constructors reduce every kind of variable to two functions: one
 * tells in words which values there are, the other parses a text and stores it. readOptions
 * answers the call for help and passes the other words to takeOptions, which first finds an option
 * for each word and then applies the pairs in their order. The functions refer to the caller's
 * variables, so these must live as long as the options are used.
 */
#include "tools/options/Options.h"

#include <arpa/inet.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>

namespace {
// Three names become "a, b or c": the last one is joined by " or ", those between by a comma. No
// names give an empty text.
std::string listed(const std::vector<std::string>& names) {
  std::string text;
  for (size_t i = 0; i < names.size(); i++) text += (i == 0 ? "" : i + 1 < names.size() ? ", " : " or ") + names[i];
  return text;
}

void requirePath(const std::string& path, Path kind) {
  using namespace std::filesystem;
  // Made absolute first, because a bare "a.png" has an empty parent, which would not count as a
  // folder below.
  const std::string folder = absolute(path).parent_path();
  // `isNew` has to be found out before the folder is made; afterwards it would exist in any case
  // and its rights would never be narrowed.
  const bool isMade = kind == Path::Folder || kind == Path::OwnFolder, isNew = isMade && !exists(path);
  if (isMade) create_directories(path);
  std::error_code noRights;  // a USB stick's file system may have none
  if (isNew && kind == Path::OwnFolder) permissions(path, perms::owner_all, noRights);
  // Making a folder that is already there succeeds even if this user can't write into it, so that
  // is asked separately.
  if (isMade && access(path.c_str(), W_OK) != 0) throw std::runtime_error("nothing can be written into " + path);
  if (kind == Path::Old && !exists(path)) throw std::runtime_error("there is no file " + path);
  if (kind == Path::OldFolder && !is_directory(path)) throw std::runtime_error("there is no folder " + path);
  if (kind == Path::New && !is_directory(folder)) throw std::runtime_error("there is no folder " + folder);
  // A folder exists too, and its parent is a folder, so it would pass the checks for Old and New
  // above.
  if ((kind == Path::Old || kind == Path::New) && is_directory(path)) throw std::runtime_error(path + " is a folder");
}

bool isYes(const std::string& word) { return word == "yes" || word == "true"; }
bool isNo(const std::string& word) { return word == "no" || word == "false"; }

bool isWord(const Option& option) { return !option.usage.starts_with("--"); }
bool isFlag(const Option& option) { return !isWord(option) && option.usage.find(' ') == std::string::npos; }
// "--rounds N" gives "--rounds". For "[MAP]" the comparison counts as 1, which skips the bracket,
// and the name ends before "]": "MAP".
std::string nameIn(const Option& option) {
  const size_t begin = option.usage.starts_with('[');  // a word in brackets may be left out
  return option.usage.substr(begin, option.usage.find_first_of(" ]") - begin);
}

// Whether the word after the option's name is its value.
bool canFollow(const Option& option, const std::string& word) {
  // A flag takes only a yes or no, so in "--calm Port" the second word is left for a positional
  // option. Others refuse just what begins with "--", so "-5" can be a value.
  return isFlag(option) ? isYes(word) || isNo(word) : !word.starts_with("--");
}

// An option without a list of values is described by its placeholder: "--relay HOST:PORT" gives
// "HOST:PORT". Without a space in the usage, npos + 1 wraps around to 0 and the whole usage is
// returned.
std::string valuesOf(const Option& option) {
  const std::string values = option.values();
  return values.empty() ? option.usage.substr(option.usage.find(' ') + 1) : values;
}

std::string whatThereIs(const std::vector<Option>& options) {
  std::vector<std::string> names;
  for (const Option& option : options) names.push_back(nameIn(option));
  return names.empty() ? "there are none" : "there is " + listed(names);
}

// A reader refuses in two ways: by an exception, whose message gets the option's name in front, or
// by false, which is answered with the possible values. The last throw stands outside the try, or
// it would be caught here and get the name twice.
void take(const Option& option, const std::string& value) {
  try {
    if (option.read(value)) return;
  } catch (const std::exception& error) {
    throw std::runtime_error(nameIn(option) + ": " + error.what());
  }
  throw std::runtime_error(nameIn(option) + " can't be '" + value + "'; it takes " + option.values());
}

// Breaks the text into lines that fit into a terminal.
std::string wrapped(std::string text, size_t indent) {
  constexpr size_t WIDTH = 100;
  for (size_t begin = 0; begin + WIDTH - indent < text.size();) {
    const size_t space = text.rfind(' ', begin + WIDTH - indent);
    // Without a space in reach the rest stays one long line. A space at or before `begin` belongs
    // to the indentation; breaking there would never get ahead.
    if (space == std::string::npos || space <= begin) break;
    text.replace(space, 1, "\n" + std::string(indent, ' '));
    // The first letter of the new line, after the line break and the indentation. With an indent
    // of 20, each line thus has room for about 80 characters of text.
    begin = space + 1 + indent;
  }
  return text;
}

void printHelp(const std::string& program, const std::vector<Option>& options) {
  std::string words;
  size_t widest = 0;
  for (const Option& option : options) {
    widest = std::max(widest, option.usage.size());
    if (isWord(option)) words += " " + option.usage;
  }
  const bool isAll = std::ranges::all_of(options, isWord);
  std::printf("./run %s%s%s\n", program.c_str(), words.c_str(), isAll ? "" : " [OPTIONS]");
  for (const Option& option : options) {
    const std::string values = isFlag(option) ? "" : option.values();
    const std::string what = option.what + (values.empty() ? "" : ": " + values);
    // The 4 are the two spaces before the usage and the two after it, so that wrapped lines begin
    // below the description.
    std::printf("  %-*s  %s\n", int(widest), option.usage.c_str(), wrapped(what, widest + 4).c_str());
  }
}
}  // namespace

// CALLED_FROM is the folder of whoever started the program: ./run sets it, or tools/go_to_project.cpp.
std::string fromCaller(const std::string& path) {
  const char* caller = std::getenv("CALLED_FROM");
  // An absolute `path` replaces the caller's folder when they are joined: "/tmp" and "/dev/null"
  // give "/dev/null".
  return caller ? (std::filesystem::path(caller) / path).string() : path;
}

Option::Option(std::string usage, std::string what, Values values, Read read)
    : usage(std::move(usage)), what(std::move(what)), values(std::move(values)), read(std::move(read)) {}

Option::Option(std::string usage, std::function<void(const std::string&)> read, std::string what)
    : Option(
          std::move(usage), std::move(what), [] { return ""; },
          [read = std::move(read)](const std::string& text) {
            read(text);
            // This kind of reader refuses by throwing, so whoever returns has taken the text.
            return true;
          }) {}

Option::Option(std::string usage, std::string& text, std::string what)
    : Option(
          std::move(usage), [&text](const std::string& value) { text = value; }, std::move(what)) {}

Option::Option(std::string usage, bool& isWanted, std::string what)
    : Option(
          std::move(usage), std::move(what), [] { return "yes or no"; },
          [&isWanted](const std::string& text) {
            isWanted = isYes(text);
            return isWanted || isNo(text);
          }) {}

Option::Option(std::string usage, std::string& path, Path kind, std::string what)
    : Option(
          std::move(usage),
          [&path, kind](const std::string& value) {
            // Resolved before the check, so that the check looks at the same place that the
            // program opens later. Folders are made here too, that is, only after every word has
            // found its option.
            path = fromCaller(value);
            requirePath(path, kind);
          },
          std::move(what)) {}

Option::Option(std::string usage, std::string& name, Names names, std::string what)
    : Option(
          std::move(usage), name, [names = std::move(names)] { return names; }, std::move(what)) {}

Option::Option(std::string usage, std::string& name, std::function<Names()> names, std::string what)
    : Option(
          std::move(usage), std::move(what), [names] { return listed(names()); },
          [&name, names](const std::string& text) {
            // One list for both the search and its end; two calls of names() would give iterators
            // of different vectors.
            const Names all = names();
            const bool isThere = std::ranges::find(all, text) != all.end();
            if (isThere) name = text;
            return isThere;
          }) {}

std::function<void(const std::string&)> addressInto(std::string& address) {
  return [&address](const std::string& text) {
    // The last colon, as the host may contain colons itself: "::1:5050" has the port 5050.
    const size_t colon = text.rfind(':');
    int port = 0;
    char rest = 0;
    // The count is 1 only if a number follows the colon and nothing follows the number: "5050x"
    // also fills `rest` and gives 2.
    const bool hasPort = colon != text.npos && std::sscanf(text.c_str() + colon, ":%d%c", &port, &rest) == 1;
    if (!hasPort || colon == 0 || port < 1 || port > 65535 || text.find('/') != text.npos)
      throw std::runtime_error("'" + text + "' is no address such as 127.0.0.1:5050");
    address = text;
  };
}

std::function<void(const std::string&)> networkInto(std::string& address) {
  return [&address](const std::string& text) {
    // Has room for both kinds of address. The number is dropped, as only the form matters; a name
    // such as localhost is refused, because nothing is looked up.
    in6_addr number;
    if (inet_pton(AF_INET, text.c_str(), &number) != 1 && inet_pton(AF_INET6, text.c_str(), &number) != 1)
      throw std::runtime_error("'" + text + "' is no address such as 0.0.0.0");
    address = text;
  };
}

void takeOptions(const std::vector<std::string>& words, const std::vector<Option>& options) {
  std::vector<std::pair<const Option*, std::string>> wishes;  // applied once all words are known to be right
  auto place = options.begin();                               // where the search for the next word's option begins
  for (size_t i = 0; i < words.size(); i++) {
    // A single dash is enough, so "-r" is reported as an unknown option instead of filling a
    // positional one.
    const bool isNamed = words[i].starts_with('-');
    const size_t equals = isNamed ? words[i].find('=') : std::string::npos;  // "--seed=7" means "--seed 7"
    const std::string word = words[i].substr(0, equals);
    // Named options are searched from the start and may come in any order or twice, where the
    // later value wins. Words fill the positional options one after the other, from `place` on.
    const auto option = isNamed ? std::ranges::find(options, word, nameIn) : std::find_if(place, options.end(), isWord);
    if (option == options.end())
      throw std::runtime_error((isNamed ? "there is no option " + word : "nothing takes the word '" + word + "'") +
                               "; " + whatThereIs(options));
    if (!isNamed) {
      wishes.emplace_back(&*option, word);
      place = option + 1;
      continue;
    }
    std::string value = isFlag(*option) ? "yes" : "";
    // Only the first "=" separates, so a value may contain more of them. "--rounds=" followed by
    // "7" stays empty and is refused; the next word isn't tried.
    if (equals != std::string::npos) value = words[i].substr(equals + 1);
    else if (i + 1 < words.size() && canFollow(*option, words[i + 1])) value = words[++i];
    if (value.empty()) throw std::runtime_error(word + " needs a value: " + valuesOf(*option));
    wishes.emplace_back(&*option, value);
  }
  for (const auto& [option, value] : wishes) take(*option, value);
  // `place` is now behind the last positional option that got a word. Only the next one is looked
  // at, so options in brackets have to be listed after those that are required.
  const auto missing = std::find_if(place, options.end(), isWord);
  if (missing != options.end() && !missing->usage.starts_with('['))
    throw std::runtime_error("a word is missing: " + valuesOf(*missing));
}

void readOptions(int argc, char** argv, const std::vector<Option>& options) {
  const std::string program = std::filesystem::path(argv[0]).filename();
  const std::vector<std::string> words(argv + 1, argv + argc);
  // Looked for before anything is parsed, so help appears even if other words are wrong.
  if (std::ranges::any_of(words, [](const std::string& word) { return word == "--help" || word == "-h"; })) {
    printHelp(program, options);
    std::exit(0);
  }
  try {
    takeOptions(words, options);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s: %s\n", program.c_str(), error.what());
    std::exit(2);
  }
}

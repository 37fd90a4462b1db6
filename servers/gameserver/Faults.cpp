/*
 * Turns a list such as "cut=8 502=4" into a function that decides for each request what goes wrong
 * and how long it waits. The function owns its shares and its random numbers, so the same seed and
 * order of calls give the same faults.
 */
#include <random>
#include <sstream>

#include "servers/gameserver/FaultsOption.h"
#include "servers/gameserver/GameServer.h"

static const std::string FAULTS =
    "delay=200 delays each request by up to 200 ms; cut=8 502=4 500=2 nonsense=1 4156=1 are shares of a hundred "
    "requests: cut off, answered by HTTP 502 or 500, by nonsense, or by a result code";

Option faultsOption(std::string& faults) {
  // The text is parsed here merely to refuse a wrong one at once; the result is dropped and the
  // text kept.
  return {"--faults LIST", [&faults](const std::string& list) { (void)faultsFrom(faults = list); },
          "what goes wrong at the server: " + FAULTS};
}

Faults faultsFrom(const std::string& text, unsigned seed) {
  struct Share {
    Fault::Kind kind;
    int percent, resultCode = 0;
  };
  std::vector<Share> shares;
  int longest = 0;
  std::istringstream words(text);
  for (std::string word; words >> word;) {
    // A word without "=" leaves no digits, which number() refuses.
    size_t equals = std::min(word.find('='), word.size());
    std::string name = word.substr(0, equals);
    int value = 0, code = 0;
    auto number = [](const std::string& digits, int& value) {
      return !digits.empty() && digits.size() < 7 && digits.find_first_not_of("0123456789") == digits.npos &&
             (value = std::stoi(digits), true);
    };
    if (!number(word.substr(std::min(equals + 1, word.size())), value))
      throw std::invalid_argument("there is no fault '" + word + "'; " + FAULTS);
    if (name == "delay") longest = value;
    else if (name == "cut") {
      // An odd share isn't lost: 5 becomes 2 and 3.
      shares.push_back({Fault::CutBefore, value / 2});
      shares.push_back({Fault::CutAfter, value - value / 2});
    } else if (name == "502") shares.push_back({Fault::BadGateway, value});
    else if (name == "500") shares.push_back({Fault::EmptyError, value});
    else if (name == "nonsense") shares.push_back({Fault::Nonsense, value});
    else if (number(name, code)) shares.push_back({Fault::ResultCode, value, code});
    else throw std::invalid_argument("there is no fault '" + word + "'; " + FAULTS);
  }
  return [shares, longest, random = std::minstd_rand(seed)](const std::string&) mutable {
    int dice = int(random() % 100), delay = int(random() % unsigned(longest + 1));
    // Shares take their parts of 0 to 99 in turn: with "cut=8 502=4", 0 to 3 cut before, 4 to 7
    // cut after, 8 to 11 give 502, and the rest nothing.
    for (const Share& share : shares)
      if ((dice -= share.percent) < 0) return Fault{share.kind, share.resultCode, delay};
    return Fault{Fault::None, 0, delay};
  };
}

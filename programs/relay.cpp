// Carries rooms and matches between devices: prints its address, and goes on until it is stopped
// CMake links: servers/relay
#include <algorithm>
#include <boost/system/system_error.hpp>
#include <csignal>
#include <sstream>

#include "servers/relay/RelayServer.h"
#include "tools/options/Options.h"

static std::vector<RelayRegionOptions> regionsOf(const std::string& list) {
  std::vector<RelayRegionOptions> regions;
  std::istringstream text(list);
  for (std::string each; std::getline(text, each, ',');) {
    char code[16], rest;
    int delay = 0;  // ms
    if (std::sscanf(each.c_str(), "%15[a-z]:%d%c", code, &delay, &rest) != 2 || delay < 0)
      throw std::runtime_error("'" + each + "' is no region such as eu:40");
    regions.push_back({code, delay});
  }
  if (std::ranges::find(regions, "us", &RelayRegionOptions::code) == regions.end())
    throw std::runtime_error("'" + list + "' lacks us, where all parties meet");
  return regions;
}

int main(int argc, char** argv) {
  RelayOptions options;
  int jitter = 0, loss = 0;
  bool tellsPace = false;
  const auto readWeather = [&](const std::string& text) {
    char rest = 0;
    if (std::sscanf(text.c_str(), "%d,%d%c", &jitter, &loss, &rest) != 2 || jitter < 0 || loss < 0 || loss > 100)
      throw std::runtime_error("'" + text + "' isn't two numbers such as 30,2");
  };
  readOptions(argc, argv,
              {{"--port N", options.port, 0, 65535, "where it listens; 0: a free one"},
               {"--listen A", networkInto(options.listen),
                "0.0.0.0: others in the network are served, too; without it, only this machine"},
               {"--regions LIST", [&](auto& list) { options.regions = regionsOf(list); },
                "\"us:0,eu:40,asia:180\": us and others, and the milliseconds that their messages take longer"},
               {"--weather J,L", readWeather,
                "each message comes up to J ms earlier or later, and L of 100 datagrams get lost"},
               {"--users N", options.users, 1, 1000000, "so many at once in a region; it refuses others"},
               {"--players FILE", options.players, Path::Old,
                "the game server's --data: only its players are let in, each under his own id"},
               {"--pace", tellsPace, "tells each 5 seconds how evenly the matches run"}});
  for (RelayRegionOptions& region : options.regions) {
    region.jitter = jitter;
    region.loss = loss;
  }

  sigset_t ends;  // signals that end the program: blocked before other threads start, so only this thread gets them
  sigemptyset(&ends);
  sigaddset(&ends, SIGINT);
  sigaddset(&ends, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &ends, nullptr);
  try {
    RelayServer relay(options);
    std::printf("%s\n", relay.address().c_str());
    std::fflush(stdout);
    timespec wait{5, 0};
    while (sigtimedwait(&ends, nullptr, &wait) < 0) {
      if (!tellsPace) continue;
      RelayServer::Pace pace = relay.takePace();
      std::printf("%lld ticks, %lld late, the latest by %.1f ms; busy %.0f %%\n", (long long)pace.ticks,
                  (long long)pace.late, pace.worst, pace.busy * 100);
      std::fflush(stdout);
    }
  } catch (const boost::system::system_error& error) {
    std::fprintf(stderr, "relay: port %d: %s\n", options.port, error.code().message().c_str());
    return 1;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "relay: %s\n", error.what());
    return 1;
  }
}

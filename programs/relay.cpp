// Carries matches between devices: ./run relay --port N --regions us:0,eu:40; --help tells the rest
// rooms: outside/relay
#include <boost/system/system_error.hpp>
#include <csignal>
#include <cstring>
#include <sstream>

#include "outside/relay/RelayServer.h"

static const char HELP[] =
    "./run relay [OPTIONS]   prints its address, and carries rooms and matches until it is stopped\n"
    "  --port N         where it listens; 0: a free port\n"
    "  --listen A       of which network; without it, only this machine is served\n"
    "  --regions LIST   \"us:0,eu:40,asia:180\": regions and the milliseconds that their messages take longer\n"
    "  --weather J,L    each message comes up to J ms earlier or later, and L of 100 datagrams get lost\n"
    "  --users N        so many at once in a region; it refuses others\n"
    "  --players FILE   the game server's --data: only its players are let in, each under his own id\n"
    "  --pace           tells each 5 seconds how evenly the matches run\n";

static std::vector<RelayRegionOptions> regionsOf(const std::string& list) {
  std::vector<RelayRegionOptions> regions;
  std::istringstream text(list);
  for (std::string each; std::getline(text, each, ',');) {
    size_t colon = std::min(each.find(':'), each.size());
    regions.push_back({each.substr(0, colon), colon < each.size() ? std::atoi(each.c_str() + colon + 1) : 0});
  }
  return regions;
}

int main(int argc, char** argv) {
  RelayOptions options;
  int jitter = 0, loss = 0;
  bool tellsPace = false;
  for (int i = 1; i < argc; i++) {
    std::string option = argv[i];
    if (option == "--help") {
      std::printf("%s", HELP);
      return 0;
    }
    if (option == "--pace") {
      tellsPace = true;
      continue;
    }
    if (++i == argc) {
      std::fprintf(stderr, "%s needs a value\n", option.c_str());
      return 2;
    }
    const char* value = argv[i];
    if (char rest; option == "--port" && std::sscanf(value, "%d%c", &options.port, &rest) == 1) continue;
    if (option == "--listen") options.listen = value;
    else if (option == "--regions") options.regions = regionsOf(value);
    else if (option == "--users") options.users = std::atoi(value);
    else if (option == "--players") options.players = value;
    else if (option == "--weather" && std::sscanf(value, "%d,%d", &jitter, &loss) == 2) continue;
    else {
      std::fprintf(stderr, "can't be understood: %s %s\n%s", option.c_str(), value, HELP);
      return 2;
    }
  }
  for (RelayRegionOptions& region : options.regions) {
    region.jitter = jitter;
    region.loss = loss;
  }

  sigset_t ends;  // blocked before the relay's thread starts, so that only this one hears them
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

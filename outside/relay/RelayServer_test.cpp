/*
 * Runs a relay inside the test's own process and talks to it over lines opened at its address. One
 * test floods a line and counts the answers as time passes; the other uses up the file descriptors
 * and measures how busy the relay is.
 */
#include "outside/relay/RelayServer.h"

#include <dirent.h>
#include <doctest/doctest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <chrono>

#include "framework/realtime/RealtimeClient.h"

using namespace Corvane::Core;
using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

TEST_CASE("who says too much is heard later") {
  RelayServer relay({});
  const auto line = relayAt(relay.address())->open(0);
  for (int i = 0; i < 1000; i++) line->send(pack(ToRelay(relay::Alive{7})));
  int answers = 0;
  const auto listen = [&](Clock::duration time) {
    for (const auto end = Clock::now() + time; Clock::now() < end; usleep(1000))
      while (line->receive()) answers++;
  };
  listen(500ms);
  CHECK(answers > 0);
  CHECK(answers <= 300);
  listen(1s);
  CHECK(answers > 300);
}

TEST_CASE("a relay without room for another line rests until somebody has gone") {
  RelayServer relay({});
  const auto network = relayAt(relay.address());
  rlimit usual{};
  getrlimit(RLIMIT_NOFILE, &usual);
  // The copy gets the lowest free descriptor. If that is 12, the limit becomes 21 and leaves 12 to
  // 20, too few for twenty lines.
  const int next = dup(0);
  close(next);
  const rlimit few{rlim_t(next + 9), usual.rlim_max};
  setrlimit(RLIMIT_NOFILE, &few);
  std::vector<std::unique_ptr<RelayLine>> lines;
  for (int i = 0; i < 20; i++) lines.push_back(network->open(0));
  usleep(100000);
  relay.takePace();
  usleep(300000);
  CHECK(relay.takePace().busy < 0.5);
  // The limit holds for the whole process, so later tests would suffer from it.
  setrlimit(RLIMIT_NOFILE, &usual);
}

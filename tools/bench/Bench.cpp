/*
 * Times the registered rows one after another and prints each beside its peer or limit. Rows are
 * collected while the program starts; runBenches then builds, measures and reports them in turn.
 */
#include "tools/bench/Bench.h"

#include <ctime>

namespace {
// A local static, since registrations in other files may run before this file's own globals are
// set up.
std::vector<std::function<BenchRow()>>& registered() {
  static std::vector<std::function<BenchRow()>> rows;
  return rows;
}

double cpuSeconds() {
  timespec now{};
  clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &now);
  return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
}

double timeOf(const std::function<void()>& work, int calls) {
  double start = cpuSeconds();
  for (int i = 0; i < calls; i++) work();
  return (cpuSeconds() - start) / calls;
}

// Takes a copy, because it sorts. The list mustn't be empty; of nine values it returns the fifth.
double median(std::vector<double> values) {
  std::sort(values.begin(), values.end());
  return values[values.size() / 2];
}

// Enough calls for about ten milliseconds, so that the limited precision of the clock doesn't matter.
int callsFor(const std::function<void()>& work) {
  double once = timeOf(work, 1);
  // Work of 2 microseconds gets 5000 calls. Work of 50 milliseconds gets one, and work too short
  // to measure gets a million.
  return std::clamp(int(0.01 / std::max(once, 1e-9)), 1, 1'000'000);
}
// The time of one call of row.ours and of one call of row.peer, in microseconds.
// Without a peer, the second value is the row's time limit.
std::pair<double, double> timesOf(const BenchRow& row) {
  int ourCalls = callsFor(row.ours), peerCalls = row.peer ? callsFor(row.peer) : 0;
  std::vector<double> ours, peer;
  for (int round = 0; round < 9; round++) {
    // Both sides take turns, so a slow spell of the machine affects both.
    ours.push_back(timeOf(row.ours, ourCalls));
    if (row.peer) peer.push_back(timeOf(row.peer, peerCalls));
  }
  return {median(ours) * 1e6, row.peer ? median(peer) * 1e6 : row.limitMs * 1e3};
}
}  // namespace

BenchRegistration::BenchRegistration(std::function<BenchRow()> make) { registered().push_back(std::move(make)); }

int runBenches(int argc, char** argv) {
  const std::string_view how = argc > 1 ? argv[1] : "";
  const bool json = how == "--json";
  int missed = 0;
  for (auto& make : registered()) {
    BenchRow row = make();
    // Runs the work once without timing it; rows with only a figure are built but not measured.
    if (how == "--once") {
      if (row.ours) row.ours();
      continue;
    }
    auto [ourTime, peerTime] = row.figure ? std::pair(row.figure(), row.limit) : timesOf(row);
    // With nothing to compare, the ratio is 0 and can't miss a goal.
    double ratio = peerTime > 0 ? ourTime / peerTime : 0;
    if (row.goal > 0 && ratio > row.goal) missed++;
    char goal[32] = "null";
    if (row.goal > 0) std::snprintf(goal, sizeof goal, "%.2f", row.goal);
    if (json)
      std::printf("{\"what\":\"%s\",\"ours\":%.3f,\"peer\":%.3f,\"ratio\":%.3f,\"goal\":%s}\n", row.what.c_str(),
                  ourTime, peerTime, ratio, goal);
    else
      std::printf("%-58s %12.2f %12.2f %8.2f %8s%s\n", row.what.c_str(), ourTime, peerTime, ratio,
                  row.goal > 0 ? goal : "-", row.goal > 0 && ratio > row.goal ? "  missed" : "");
    std::fflush(stdout);
  }
  return missed;
}

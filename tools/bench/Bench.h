#pragma once
#include <functional>
#include <string>

// One row of ./bench: our time against a peer that does the same work, measured by turns in the same run. A call does
// the same amount of work on both sides; the median of nine rounds counts, in CPU time.
struct BenchRow {
  std::string what;
  std::function<void()> ours;
  std::function<void()> peer;  // may be empty: then our time is compared with `limitMs`
  double goal = 0;             // largest ratio allowed (ours ÷ theirs); 0: shown without a goal
  double limitMs = 0;
  std::function<double()> figure;  // for a row that measures something else than time; `what` tells its unit
  double limit = 0;                // what the figure is compared with
};

// Called while the program starts. `make` is called only when the row's turn comes: until then, its set-up takes no
// time.
struct BenchRegistration {
  explicit BenchRegistration(std::function<BenchRow()> make);
};

#define BENCH(name)                                   \
  static BenchRow name();                             \
  static BenchRegistration name##_registration(name); \
  static BenchRow name()

int runBenches(int argc, char** argv);

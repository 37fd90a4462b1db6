/*
 * Runs the benches; the exit code is 0 even with missed goals.
 */
#include "tools/bench/Bench.h"

int main(int argc, char** argv) {
  runBenches(argc, argv);
  return 0;
}

/*
 * Asks Linux for both figures: the thread's processor clock, and the resident pages, second in
 * /proc/self/statm, times the page size.
 */
#include "engine/core/Usage.h"

#include <unistd.h>

#include <cstdint>
#include <ctime>
#include <fstream>

namespace engine {

double cpuSeconds() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

double memoryMB() {
  int64_t all = 0, present = 0;
  std::ifstream("/proc/self/statm") >> all >> present;
  return double(present) * double(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

}  // namespace engine

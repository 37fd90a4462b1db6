#pragma once
// What the running program takes of its device.

namespace engine {

double cpuSeconds();  // used by the calling thread: it doesn't grow because other programs keep the machine busy
double memoryMB();    // of the whole program; only what lies in the machine's memory now

}  // namespace engine

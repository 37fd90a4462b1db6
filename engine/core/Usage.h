#pragma once
// How much processor time and memory the program uses.

namespace engine {

double cpuSeconds();  // used by the calling thread; while it waits for other programs, the count stands still
double memoryMB();    // of the whole program; only what lies in the machine's memory now

}  // namespace engine

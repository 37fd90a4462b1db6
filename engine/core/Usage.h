#pragma once
// What the running program takes of its device.

namespace engine {

double cpuSeconds();  // of the calling thread: others may keep the machine busy, and it doesn't grow
double memoryMB();    // of the whole program, as far as it is present

}  // namespace engine

// Passes the fuzzer's inputs to the target of lockstep/session/FuzzTargets.h that the variable FUZZ names.
#include "lockstep/session/FuzzTargets.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const fuzz::Target* target = [] {
    const char* name = std::getenv("FUZZ");
    for (const fuzz::Target& target : fuzz::TARGETS)
      if (name && std::string_view(name) == target.name) return &target;
    std::fprintf(stderr, "FUZZ names no target\n");
    std::exit(2);
  }();
  target->feed({data, size});
  return 0;
}

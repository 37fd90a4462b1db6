#pragma once
// Frames as text, to find out why something happened.

#include <string>

class Frame;

enum DumpFlags {
  DumpFlag_NoHeap = 1,
  DumpFlag_NoSimulationConfig = 2,
  DumpFlag_NoRuntimeConfig = 8,
  DumpFlag_NoDeterministicSessionConfig = 16,
  DumpFlag_NoRuntimePlayers = 32,
  DumpFlag_NoDynamicDB = 64,
  DumpFlag_ReadableDynamicDB = 128,  // lists the classes of assets made during the match, not their bytes
  DumpFlag_PrintRawValues = 256,     // fixed-point numbers as their raw integers
  DumpFlag_ComponentChecksums = 512,
  DumpFlag_AssetDBCheckums = 1024,
  DumpFlag_NoIsVerified = 2048,
};

// The whole frame with its configuration and players. Dumps of two devices can be compared line by line.
std::string DumpFrame(Frame& f, int dumpFlags = 0);

// Where two frames differ, one value a line: "entity 12 LiveData.hp: 50 / 49". Empty when they are alike.
std::string difference(Frame& a, Frame& b, int mostLines = 100);

#pragma once
// Everything that belongs to the match as a whole. One flat block in each frame.

#include "lockstep/state/Record.h"

template <int BITS> struct BitSet {
  std::array<uint64_t, (BITS + 63) / 64> bits{};

  void Set(int bit) { bits[size_t(bit) / 64] |= uint64_t(1) << (bit % 64); }
  void Clear(int bit) { bits[size_t(bit) / 64] &= ~(uint64_t(1) << (bit % 64)); }
  bool IsSet(int bit) const { return bits[size_t(bit) / 64] >> (bit % 64) & 1; }
  FIELDS(bits)
};
using BitSet20 = BitSet<20>;
using BitSet1024 = BitSet<1024>;

struct Globals {
  Fixed DeltaTime;           // simulated seconds per frame
  RandomSession RngSession;  // the frame's own; see Frame::RNG
  BitSet1024 Systems;        // by place in the order of systems: is it switched on?
  FIELDS(DeltaTime, RngSession, Systems)
};

#pragma once
// References that a frame's state holds in place of pointers. In each of them, all zeros mean none.

#include <cstdint>

struct EntityRef {
  int32_t index = 0;
  int32_t version = 0;  // grows each time that the index is used again, so an old reference finds nothing

  explicit constexpr operator bool() const { return version != 0; }
  friend constexpr bool operator==(EntityRef, EntityRef) = default;
};

// A player's slot, or a negative code for an owner that is no player. Stored plus one: zero is none.
struct PlayerRef {
  int32_t stored = 0;

  constexpr PlayerRef() = default;
  constexpr PlayerRef(int32_t slot) : stored(slot + 1) {}
  constexpr int32_t slot() const { return stored - 1; }
  constexpr bool valid() const { return stored > 0; }
  friend constexpr bool operator==(PlayerRef, PlayerRef) = default;
};

struct AssetRef {
  int64_t Id = 0;

  explicit constexpr operator bool() const { return Id != 0; }
  friend constexpr bool operator==(AssetRef, AssetRef) = default;
};

// A truth value that takes 32 bits in the state.
struct Bool32 {
  int32_t value = 0;

  constexpr Bool32(bool value = false) : value(value) {}
  constexpr operator bool() const { return value != 0; }
};

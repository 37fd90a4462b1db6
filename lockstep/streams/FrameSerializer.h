#pragma once
// Stand-in until the streams land.
#include <vector>
#include <cstring>
#include "lockstep/numbers/Vec2.h"
#include "lockstep/numbers/RandomSession.h"
class FrameSerializer {
 public:
  std::vector<uint8_t> bytes; size_t at = 0; bool read = false; bool bad = false; void* heap = nullptr;
  bool reading() const { return read; }
  bool failed() const { return bad; }
  void fail(const char*) { bad = true; }
  bool hasLeft(int64_t n) const { return n <= int64_t(bytes.size() - at) * 8; }
  template <class T> requires std::is_arithmetic_v<T> void value(T& v) {
    if (read) { if (at + sizeof v > bytes.size()) { bad = true; v = {}; return; } std::memcpy(&v, &bytes[at], sizeof v); at += sizeof v; }
    else { size_t end = bytes.size(); bytes.resize(end + sizeof v); std::memcpy(&bytes[end], &v, sizeof v); }
  }
  void value(Fixed& v) { value(v.raw); }
  void value(Vec2& v) { value(v.x); value(v.y); }
  void value(Vec3& v) { value(v.x); value(v.y); value(v.z); }
  void value(RandomSession& v) { value(v.state); value(v.increment); }
};

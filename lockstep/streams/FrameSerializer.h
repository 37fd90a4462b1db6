#pragma once
// One list of fields serves to write, to read and to compute a checksum: serialize(record, s) hands each field to
// s.value(), and the serializer's mode decides what happens to it.
//
// The bit stream has no alignment: bit k is bit k % 8 of byte k / 8, low bits first. A truth value takes one bit,
// numbers their own width. A checksum folds the same values in whole bytes and stores nothing.
//
// Reading past the end stops a reader, and so does fail(): from then on it gives zeros. Lengths that come from outside
// are checked with hasLeft() before memory is taken for them.

#include <cstring>
#include <span>
#include <string>
#include <type_traits>
#include <vector>

#include "lockstep/numbers/RandomSession.h"
#include "lockstep/numbers/Vec2.h"

// The running checksum of a frame, noted before a record is added to it. Devices compare these sums to find the first
// record that differs.
struct RecordSum {
  std::string_view kind;
  int32_t entity;  // -1: of the whole frame
  uint32_t sum;

  std::string name() const { return std::string(kind) + (entity < 0 ? "" : " of entity " + std::to_string(entity)); }
};

class FrameSerializer {
 public:
  FrameSerializer() = default;  // writes
  static FrameSerializer reader(std::span<const uint8_t> data);
  static FrameSerializer checksum(uint64_t start);

  bool reading() const { return m_Mode == READ; }
  bool failed() const { return !m_Error.empty(); }
  const std::string& error() const { return m_Error; }
  void fail(const char* error);

  // Whether the rest of the data can hold so many elements, which take at least a bit each.
  bool hasLeft(int64_t elements) const { return elements >= 0 && elements <= int64_t(m_Data.size() * 8 - m_Position); }

  std::vector<uint8_t> take();  // what was written; the last byte is filled up with zeros
  uint64_t sum();
  void startRecord(std::string_view kind, int32_t entity = -1) {
    if (records) records->push_back({kind, entity, uint32_t(sum())});
  }

  template <class T>
  requires std::is_arithmetic_v<T>
  void value(T& v) {
    static_assert(std::is_integral_v<T>, "floating-point numbers have no place in the state");
    if constexpr (std::is_same_v<T, bool>) {
      uint64_t raw = v;
      bits(raw, 1, 8);
      if (m_Mode == READ) v = raw != 0;
    } else {
      uint64_t raw = std::make_unsigned_t<T>(v);
      bits(raw, sizeof(T) * 8, sizeof(T) * 8);
      if (m_Mode == READ) v = T(raw);
    }
  }
  void value(Fixed& v) { value(v.raw); }
  void value(Vec2& v) {
    value(v.x);
    value(v.y);
  }
  void value(Vec3& v) {
    value(v.x);
    value(v.y);
    value(v.z);
  }
  void value(RandomSession& v) {
    value(v.state);
    value(v.increment);
  }

  void* heap = nullptr;                       // of the frame whose lists it serializes
  std::vector<RecordSum>* records = nullptr;  // where a checksum notes its sum before each record; null: nowhere

 private:
  enum Mode { WRITE, READ, SUM };

  void bits(uint64_t& raw, int width, int summedWidth) {
    if (m_Mode == WRITE) write(raw, width);
    else if (m_Mode == READ) raw = read(width);
    else fold(raw, summedWidth);
  }
  void write(uint64_t raw, int width) {
    m_Pending |= raw << m_PendingBits;
    m_PendingBits += width;
    if (m_PendingBits < 64) return;
    flush(8);
    m_PendingBits -= 64;
    m_Pending = m_PendingBits == 0 ? 0 : raw >> (width - m_PendingBits);
  }
  void fold(uint64_t raw, int width) {
    std::memcpy(&m_Fold[m_Folded], &raw, 8);  // only `width` bits of it count; the rest is written over
    m_Folded += size_t(width) / 8;
    if (m_Folded > sizeof m_Fold - 8) foldAll();
  }
  void flush(size_t bytes);
  uint64_t read(int width);
  void foldAll();

  Mode m_Mode = WRITE;
  std::vector<uint8_t> m_Data;
  size_t m_Position = 0;   // of the next bit to read
  uint64_t m_Pending = 0;  // written, but not yet in m_Data
  int m_PendingBits = 0;
  uint64_t m_Sum = 0;
  uint8_t m_Fold[256];
  size_t m_Folded = 0;
  std::string m_Error;
};

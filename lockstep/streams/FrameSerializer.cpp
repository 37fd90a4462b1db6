/*
 * Moves values between a 64-bit word and a byte vector, and sums what is folded. Written bits
 * gather in m_Pending and go to m_Data eight bytes at a time, so a writer's data is complete only
 * after take(), which also leaves it empty. In the same way sum() has to fold what still waits in
 * m_Fold.
 */
#include "lockstep/streams/FrameSerializer.h"

#include "lockstep/streams/Crc64.h"

static_assert(std::endian::native == std::endian::little, "values are folded and flushed as they lie in memory");

FrameSerializer FrameSerializer::reader(std::span<const uint8_t> data) {
  FrameSerializer s;
  s.m_Mode = READ;
  s.m_Data.assign(data.begin(), data.end());
  return s;
}

FrameSerializer FrameSerializer::checksum(uint64_t start) {
  FrameSerializer s;
  s.m_Mode = SUM;
  s.m_Sum = start;
  return s;
}

void FrameSerializer::fail(const char* error) {
  if (m_Error.empty()) m_Error = error;
  // With the position at the end, a later read of a bit or more fails its length check and gives
  // 0.
  m_Position = m_Data.size() * 8;
}

void FrameSerializer::flush(size_t bytes) {
  size_t end = m_Data.size();
  if (m_Data.capacity() < end + 8) m_Data.reserve(std::max<size_t>(64, m_Data.capacity() * 2));
  m_Data.resize(end + bytes);
  std::memcpy(&m_Data[end], &m_Pending, bytes);
}

std::vector<uint8_t> FrameSerializer::take() {
  if (m_PendingBits > 0) flush(size_t(m_PendingBits + 7) / 8);
  m_Pending = 0;
  m_PendingBits = 0;
  return std::exchange(m_Data, {});
}

uint64_t FrameSerializer::read(int width) {
  if (m_Position + size_t(width) > m_Data.size() * 8) {
    fail("the data ends too early");
    return 0;
  }
  size_t byte = m_Position / 8;
  int shift = int(m_Position % 8);
  uint64_t raw = 0, more = 0;
  std::memcpy(&raw, &m_Data[byte], std::min<size_t>(8, m_Data.size() - byte));
  raw >>= shift;
  // A value may touch nine bytes: 64 bits from bit 3 on take 61 from the first eight and 3 from
  // the ninth. The length check above guarantees that the ninth exists.
  if (shift + width > 64) {
    more = m_Data[byte + 8];
    raw |= more << (64 - shift);
  }
  m_Position += size_t(width);
  return width == 64 ? raw : raw & ((uint64_t(1) << width) - 1);
}

void FrameSerializer::foldAll() {
  m_Sum = crc64(m_Sum, m_Fold, m_Folded);
  m_Folded = 0;
}

uint64_t FrameSerializer::sum() {
  foldAll();
  return m_Sum;
}

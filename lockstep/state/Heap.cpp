#include "lockstep/state/Heap.h"

int Heap::classOf(int32_t bytes) {
  return bytes <= SMALL * 8 ? (bytes + 7) / 8 : SMALL - 9 + int(std::bit_width(uint32_t(bytes - 1)));
}

int32_t Heap::sizeOf(int sizeClass) { return sizeClass <= SMALL ? sizeClass * 8 : 1 << (sizeClass - SMALL + 9); }

Heap::Heap() : m_Block(static_cast<uint8_t*>(std::calloc(CAPACITY, 1))) {
  if (!m_Block) throw std::bad_alloc();
  clear();
}

int32_t Heap::allocate(int32_t bytes) {
  int sizeClass = classOf(bytes);
  if (int32_t offset = head().free[sizeClass]) {
    std::memcpy(&head().free[sizeClass], at(offset), sizeof(int32_t));
    return offset;
  }
  int32_t offset = head().end;
  if (sizeOf(sizeClass) > CAPACITY - offset) {
    std::fprintf(stderr, "The frame's memory is full.\n");
    std::abort();
  }
  head().end = offset + sizeOf(sizeClass);
  return offset;
}

void Heap::free(int32_t offset, int32_t bytes) {
  int sizeClass = classOf(bytes);
  std::memcpy(at(offset), &head().free[sizeClass], sizeof(int32_t));
  head().free[sizeClass] = offset;
}

void Heap::copyFrom(const Heap& other) { std::memcpy(m_Block.get(), other.m_Block.get(), size_t(other.head().end)); }

void Heap::clear() { head() = {(sizeof(Head) + 7) / 8 * 8, {}}; }

/*
 * Hands out places in the block by size class: a freed place of the same class first, otherwise
 * fresh room at the end.
 */
#include "lockstep/state/Heap.h"

#include <stdexcept>

// 20 bytes give class 3, which is 24 bytes; 513 bytes give class 65, which is 1024.
int Heap::classOf(int32_t bytes) {
  return bytes <= SMALL * UNIT ? (bytes + UNIT - 1) / UNIT : SMALL - 9 + int(std::bit_width(uint32_t(bytes - 1)));
}

int32_t Heap::sizeOf(int sizeClass) { return sizeClass <= SMALL ? sizeClass * UNIT : 1 << (sizeClass - SMALL + 9); }

Heap::Heap() : m_Block(static_cast<uint8_t*>(std::calloc(CAPACITY, 1))) {
  if (!m_Block) throw std::bad_alloc();
  clear();
}

int32_t Heap::allocate(int32_t bytes) {
  int sizeClass = classOf(bytes);
  // The block starts with the Head, so no place has offset 0 and 0 can mark an empty chain.
  if (int32_t offset = head().free[sizeClass]) {
    std::memcpy(&head().free[sizeClass], at(offset), sizeof(int32_t));
    return offset;
  }
  int32_t offset = head().end;
  if (bytes > CAPACITY || sizeOf(sizeClass) > CAPACITY - offset) throw std::length_error("the frame's memory is full");
  head().end = offset + sizeOf(sizeClass);
  return offset;
}

// `bytes` must fall into the class it was allocated with, or the place joins the wrong chain.
void Heap::free(int32_t offset, int32_t bytes) {
  int sizeClass = classOf(bytes);
  std::memcpy(at(offset), &head().free[sizeClass], sizeof(int32_t));
  head().free[sizeClass] = offset;
}

// The Head lies in the copied part, so the chains come along.
void Heap::copyFrom(const Heap& other) { std::memcpy(m_Block.get(), other.m_Block.get(), size_t(other.head().end)); }

void Heap::clear() { head() = {(sizeof(Head) + UNIT - 1) / UNIT * UNIT, {}}; }

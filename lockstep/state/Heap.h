#pragma once
// The memory of a frame: one block, copied in one go. Components and lists lie in it and are named by their offset.
// Sizes are rounded up: small ones to a multiple of 8 bytes, large ones to a power of two. The free places of each size
// form a chain, whose links lie in these places themselves. A full match fills a tenth of the block.

#include <cassert>
#include <memory>
#include <span>

#include "lockstep/state/Record.h"

class Heap {
 public:
  static constexpr int32_t UNIT = 8;  // every offset is a multiple of it
  static constexpr int32_t CAPACITY = UNIT << 16;

  Heap();

  int32_t allocate(int32_t bytes);  // its content is whatever lay there; throws when the heap is full
  void free(int32_t offset, int32_t bytes);
  void* at(int32_t offset) const { return m_Block.get() + offset; }

  void copyFrom(const Heap& other);
  void clear();
  int32_t usedBytes() const { return head().end; }

 private:
  static constexpr int SMALL = 64, CLASSES = SMALL + 24;
  struct Head {
    int32_t end;
    int32_t free[CLASSES + 1];
  };
  struct Release {
    void operator()(uint8_t* block) const { std::free(block); }
  };
  static int classOf(int32_t bytes);
  static int32_t sizeOf(int sizeClass);
  Head& head() const { return *reinterpret_cast<Head*>(m_Block.get()); }

  std::unique_ptr<uint8_t[], Release> m_Block;
};

template <class T> struct HeapList {
  int32_t offset = 0;  // 0: no list
  explicit constexpr operator bool() const { return offset != 0; }
};

struct ListHeader {
  int32_t count, capacity;
};

template <class T> std::span<T> elementsOf(const Heap& heap, HeapList<T> list) {
  if (!list) return {};
  auto& header = *static_cast<ListHeader*>(heap.at(list.offset));
  return {reinterpret_cast<T*>(&header + 1), size_t(header.count)};
}

// Reads and changes one list. Adding may move the elements: hold no pointer to one across add().
template <class T> class ListView {
  static_assert(std::is_trivially_copyable_v<T> && alignof(T) <= 8);

 public:
  ListView(Heap& heap, HeapList<T>& list) : m_Heap(heap), m_List(list) {}

  int size() const { return int(elementsOf(m_Heap, m_List).size()); }
  bool empty() const { return size() == 0; }
  T* begin() const { return elementsOf(m_Heap, m_List).data(); }
  T* end() const { return begin() + size(); }
  T& operator[](int index) const {
    assert(unsigned(index) < unsigned(size()));
    return begin()[index];
  }

  T& add(const T& value) {
    T copy = value;  // `value` may be an element of this list
    if (!m_List || header().count == header().capacity) grow(m_List ? header().capacity * 2 : 4);
    return begin()[header().count++] = copy;
  }
  // Moves the last element into the gap.
  void removeAt(int index) {
    (*this)[index] = begin()[size() - 1];
    header().count--;
  }
  void clear() {
    if (m_List) header().count = 0;
  }
  void free() {
    if (m_List) m_Heap.free(m_List.offset, bytes(header().capacity));
    m_List = {};
  }
  // Makes an empty list, which isn't the same as no list.
  void create() {
    if (!m_List) grow(4);
  }

 private:
  static int32_t bytes(int32_t capacity) { return int32_t(sizeof(ListHeader) + sizeof(T) * size_t(capacity)); }
  ListHeader& header() const { return *static_cast<ListHeader*>(m_Heap.at(m_List.offset)); }
  void grow(int32_t capacity) {
    int32_t offset = m_Heap.allocate(bytes(capacity));
    auto& fresh = *static_cast<ListHeader*>(m_Heap.at(offset));
    fresh = {size(), capacity};
    if (m_List) std::memcpy(static_cast<void*>(&fresh + 1), begin(), sizeof(T) * size_t(size()));
    free();
    m_List.offset = offset;
  }

  Heap& m_Heap;
  HeapList<T>& m_List;
};

// On the wire a list is its length (-1: none) and its elements; where it lies in the heap isn't sent. The serializer
// knows the heap of the frame that it works for.
template <class T> void serialize(HeapList<T>& list, FrameSerializer& s) {
  ListView<T> view(*static_cast<Heap*>(s.heap), list);
  int32_t count = list ? view.size() : -1;
  s.value(count);
  if (!s.reading()) {
    for (T& element : view) serialize(element, s);
    return;
  }
  list = {};
  if (count < 0) return;
  if (!s.hasLeft(count)) return s.fail("a list longer than its data");
  view.create();
  for (int32_t i = 0; i < count && !s.failed(); i++) serialize(view.add({}), s);
}

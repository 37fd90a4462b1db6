#pragma once
// Entities and their components.
//
// A component lies in the frame's heap and never moves, so its address holds while others come and go. An entity has
// a bit for each type that it owns, and a list of its components' places in the order of those bits. Turned the other
// way, each type has a bit for each entity: a filter is the AND of a few such rows, walked by entity index. The order
// of iteration therefore depends on what exists, never on how it came about.
//
// Destroying takes effect at once for lookups and filters. The memory and the index are given out again only
// after commit(), which runs between systems: whoever still holds a pointer may read on until then.

#include <array>
#include <bit>
#include <vector>

#include "lockstep/state/Components.h"
#include "lockstep/state/Heap.h"

class Entities {
 public:
  static constexpr int CAPACITY = 2048, WORDS = CAPACITY / 64;
  static constexpr int MAX_TYPES = 128;  // two words: see rank()
  using Bits = std::array<uint64_t, WORDS>;

  explicit Entities(Heap& heap) : m_Heap(heap), m_Memory(static_cast<uint8_t*>(heap.at(0))), m_State(new State()) {}

  EntityRef create();  // none when the frame is full
  bool exists(EntityRef entity) const {
    return uint32_t(entity.index) < CAPACITY && m_State->rows[size_t(entity.index)].version == entity.version &&
           isAlive(entity.index);
  }
  EntityRef at(int index) const { return {index, m_State->rows[size_t(index)].version}; }

  // Rules ask for thousands of components a tick. A destroyed entity has none.
  void* find(uint32_t type, EntityRef entity) const {
    if (uint32_t(entity.index) >= CAPACITY) return nullptr;
    const Row& row = m_State->rows[uint32_t(entity.index)];
    return row.version == entity.version ? find(type, row) : nullptr;
  }
  void* find(uint32_t type, int index) const { return find(type, m_State->rows[uint32_t(index)]); }
  void* add(int type, int index);  // room for a component that the entity doesn't have yet
  void* scrap(int type);           // room that belongs to nobody and goes at the next commit
  void remove(int type, int index);
  void destroy(int index);  // once its components were removed
  void commit();

  template <class Visit> void eachType(int index, Visit&& visit) const;  // by ascending number
  // The entities of one word (64 of them) that own a type.
  uint64_t with(int type, int word) const { return m_State->owners[size_t(word)][size_t(type)]; }
  int words() const { return m_State->words; }  // no entity ever lay behind this many words

  // Grows whenever an entity gets or loses a component of this type: for lists of them that are kept beside the frame.
  uint64_t changes(int type) const { return m_Changes[size_t(type)] + m_Replaced; }
  uint64_t changes() const { return m_Changes[0] + m_Replaced; }  // of any type: for addresses that are kept

  void copyFrom(const Entities& other);  // after the heap was copied
  void serialize(FrameSerializer& s);    // when reading: into a cleared heap
  size_t liveBytes() const;              // of components, and of what each entity is: its version and its types

 private:
  using Place = uint16_t;  // an offset in the heap, in units
  struct Row {
    std::array<uint64_t, MAX_TYPES / 64> types;
    int32_t version;
    Place places;    // where their list lies...
    uint16_t units;  // ...and how long it may be
  };
  struct State {
    int32_t words;
    Bits alive;
    Bits used;  // alive, or destroyed since the last commit
    std::array<std::array<uint64_t, MAX_TYPES>, WORDS> owners;
    std::array<Row, CAPACITY> rows;
  };
  struct Freed {
    Place place;
    int32_t bytes;
  };

  void noteChange(int type) {
    m_Changes[size_t(type)]++;
    m_Changes[0]++;  // no type has this number
  }
  bool isAlive(int index) const { return m_State->alive[size_t(index) / 64] >> (index % 64) & 1; }
  void* find(uint32_t type, const Row& row) const {
    return row.types[type / 64] >> (type % 64) & 1 ? component(places(row)[rank(row, type)]) : nullptr;
  }
  Place* places(const Row& row) const { return static_cast<Place*>(component(row.places)); }
  void* component(Place place) const { return m_Memory + uint32_t(place) * Heap::UNIT; }
  Place place(int type) {
    return Place(m_Heap.allocate(int32_t(Components::type(type).size)) / Heap::UNIT);
  }  // a new one
  void resize(Row& row, int units);
  static uint32_t rank(const Row& row, uint32_t type) {
    auto before = uint32_t(std::popcount(row.types[type / 64] & ((uint64_t(1) << (type % 64)) - 1)));
    return type < 64 ? before : before + uint32_t(std::popcount(row.types[0]));
  }
  static int count(const Row& row) { return std::popcount(row.types[0]) + std::popcount(row.types[1]); }

  Heap& m_Heap;
  uint8_t* const m_Memory;  // the heap's, which stays where it is
  std::unique_ptr<State> m_State;
  std::array<uint64_t, MAX_TYPES> m_Changes{};
  uint64_t m_Replaced = 1;     // how often all of them were
  std::vector<Freed> m_Freed;  // both lists are empty between systems
  std::vector<int32_t> m_Destroyed;
};

template <class Visit> void Entities::eachType(int index, Visit&& visit) const {
  for (int word = 0; word < MAX_TYPES / 64; word++)
    for (uint64_t rest = m_State->rows[size_t(index)].types[size_t(word)]; rest; rest &= rest - 1)
      visit(word * 64 + std::countr_zero(rest));
}

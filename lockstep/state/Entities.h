#pragma once
// Entities and their components.
//
// A component lies in the frame's heap and never moves, so its address holds while others come and go. Each entity has
// an Entry with the heap offsets of all its components, as rules ask for several of them at once. Each component type
// has a bit for each entity that owns one: a filter is the AND of a few such rows of bits, walked by entity index. The
// order of iteration therefore depends on what exists, never on how it came about.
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
  static constexpr int MAX_TYPES = 126;  // so that an Entry fills 256 bytes
  using Bits = std::array<uint64_t, WORDS>;

  explicit Entities(Heap& heap);

  EntityRef create();  // none when the frame is full
  bool exists(EntityRef entity) const { return isKnown(entity) && isAlive(entity.index); }
  EntityRef at(int index) const { return {index, entry(index).version}; }

  // Defined here to be fast, as rules ask for thousands of components a tick.
  void* find(int type, EntityRef entity) const { return isKnown(entity) ? find(type, entity.index) : nullptr; }
  void* find(int type, int index) const {
    Place place = entry(index).places[size_t(type)];
    return place ? component(place) : nullptr;
  }
  void* add(int type, int index);  // memory for a component that the entity doesn't have yet
  void* scrap(int type);           // memory that belongs to no entity and goes at the next commit
  void remove(int type, int index);
  void destroy(int index);
  void commit();

  template <class Visit> void eachType(int index, Visit&& visit) const;  // by ascending number
  // The 64 entities of one word, as bits: set if the entity owns a component of this type.
  uint64_t with(int type, int word) const { return m_State->owners[size_t(word)][size_t(type)]; }
  int words() const { return m_State->words; }  // words behind these have never had an entity

  // Grows whenever an entity gets or loses a component of this type. If the number has grown, earlier lists of such
  // components are out of date.
  uint64_t changes(int type) const { return m_Changes[size_t(type)] + m_Replaced; }
  uint64_t changes() const { return m_Changes[0] + m_Replaced; }  // of any type
  // Grows whenever this entity gets or loses a component of any type. If the number has grown, earlier addresses of the
  // entity's components may be wrong.
  uint64_t changesOf(EntityRef entity) const { return m_ChangesOf[size_t(entity.index)] + m_Replaced; }

  void copyFrom(const Entities& other);  // after the heap was copied
  void serialize(FrameSerializer& s);    // when reading: into a cleared heap
  size_t liveBytes() const;              // of all living entities: their components, versions and type bits

 private:
  using Place = uint16_t;  // an offset in the heap, in units of Heap::UNIT bytes; 0: no component
  struct Entry {
    int32_t version;
    std::array<Place, MAX_TYPES> places;  // by type
  };
  struct State {
    int32_t words;
    Bits alive;
    Bits used;  // alive, or destroyed since the last commit
    std::array<std::array<uint64_t, MAX_TYPES>, WORDS> owners;
    std::array<Entry, CAPACITY> entries;
  };
  struct Release {
    void operator()(State* state) const { std::free(state); }
  };
  struct Freed {
    Place place;
    int32_t bytes;
  };

  void clear();
  void noteChange(int type, int index) {
    m_Changes[size_t(type)]++;
    m_Changes[0]++;  // 0 is no type's number: it counts the changes of all types
    m_ChangesOf[size_t(index)]++;
  }
  Entry& entry(int index) const { return m_State->entries[size_t(index)]; }
  bool isKnown(EntityRef entity) const {
    return uint32_t(entity.index) < CAPACITY && entry(entity.index).version == entity.version;
  }
  bool isAlive(int index) const { return m_State->alive[size_t(index) / 64] >> (index % 64) & 1; }
  void* component(Place place) const { return m_Memory + size_t(place) * Heap::UNIT; }
  Place allocate(int type) { return Place(m_Heap.allocate(int32_t(Components::type(type).size)) / Heap::UNIT); }

  Heap& m_Heap;
  uint8_t* const m_Memory;  // the heap's, which stays where it is
  std::unique_ptr<State, Release> m_State;
  std::array<uint64_t, MAX_TYPES> m_Changes{};
  std::array<uint32_t, CAPACITY> m_ChangesOf{};
  uint64_t m_Replaced = 1;     // grows when all entities are replaced at once; starts at 1 so that changes() is never 0
  std::vector<Freed> m_Freed;  // both lists are empty between systems
  std::vector<int32_t> m_Destroyed;
};

template <class Visit> void Entities::eachType(int index, Visit&& visit) const {
  const Entry& own = entry(index);
  for (int type = 1, types = Components::count(); type < types; type++)
    if (own.places[size_t(type)]) visit(type);
}

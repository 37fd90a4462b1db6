/*
 * Hands out entity indexes and component memory, and keeps the places in each Entry, the owners
 * bits and the change counters in step. Removing and destroying clear places and bits at once, but
 * only queue the memory and the index, which commit() then releases. Serializing expects both
 * queues to be empty, so commit() has to run before it.
 */
#include "lockstep/state/Entities.h"

static constexpr uint64_t bit(int index) { return uint64_t(1) << (index % 64); }

Entities::Entities(Heap& heap) : m_Heap(heap), m_Memory(static_cast<uint8_t*>(heap.at(0))) { clear(); }

// calloc gives zeroed memory without touching it, and most entities are never used.
void Entities::clear() {
  m_State.reset(static_cast<State*>(std::calloc(1, sizeof(State))));
  if (!m_State) throw std::bad_alloc();
}

EntityRef Entities::create() {
  for (int word = 0; word < WORDS; word++) {
    uint64_t used = m_State->used[size_t(word)];
    if (!~used) continue;
    // The lowest free index is taken: if word 1 of used ends in binary 1011, the result is 64 + 2
    // = 66.
    int index = word * 64 + std::countr_one(used);
    m_State->used[size_t(word)] |= bit(index);
    m_State->alive[size_t(word)] |= bit(index);
    m_State->words = std::max(m_State->words, word + 1);
    // References to the index's previous entity carry the old version and stop matching here. The
    // first entity at an index gets version 1, as the state starts zeroed.
    entry(index).version++;
    return at(index);
  }
  return {};
}

void* Entities::add(int type, int index) {
  assert(type > 0 && "a component needs its line in Registry.cpp");
  Place place = allocate(type);
  entry(index).places[size_t(type)] = place;
  m_State->owners[size_t(index) / 64][size_t(type)] |= bit(index);
  noteChange(type, index);
  return component(place);
}

void* Entities::scrap(int type) {
  m_Freed.push_back({allocate(type), int32_t(Components::type(type).size)});
  return component(m_Freed.back().place);
}

void Entities::remove(int type, int index) {
  Place& place = entry(index).places[size_t(type)];
  // The exchange sets the place to 0, so find() returns null from now on, while the bytes stay
  // allocated until commit().
  m_Freed.push_back({std::exchange(place, Place()), int32_t(Components::type(type).size)});
  m_State->owners[size_t(index) / 64][size_t(type)] &= ~bit(index);
  noteChange(type, index);
}

void Entities::destroy(int index) {
  // FrameBase has removed the components already, but listeners may have added others since.
  eachType(index, [&](int type) { remove(type, index); });
  // The bit in used stays set, which keeps create() from giving out this index before commit().
  m_State->alive[size_t(index) / 64] &= ~bit(index);
  m_Destroyed.push_back(index);
}

void Entities::commit() {
  for (Freed freed : m_Freed) m_Heap.free(freed.place * Heap::UNIT, freed.bytes);
  for (int index : m_Destroyed) m_State->used[size_t(index) / 64] &= ~bit(index);
  m_Freed.clear();
  m_Destroyed.clear();
}

void Entities::copyFrom(const Entities& other) {
  assert(m_Freed.empty() && other.m_Freed.empty() && other.m_Destroyed.empty());
  m_Replaced++;
  // If this frame had more entities than the other one, the surplus must go: the other's zeros are copied over it.
  auto words = size_t(std::max(m_State->words, other.m_State->words));
  const State& from = *other.m_State;
  std::copy_n(from.alive.begin(), words, m_State->alive.begin());
  std::copy_n(from.used.begin(), words, m_State->used.begin());
  std::copy_n(from.owners.begin(), words, m_State->owners.begin());
  // Places are offsets, not addresses, so the copied ones lead to the same components within this
  // frame's own heap.
  std::copy_n(from.entries.begin(), words * 64, m_State->entries.begin());
  m_State->words = from.words;
}

// Where components lie in the heap isn't written: a restored frame lays them out anew, which makes no difference to
// rules.
void Entities::serialize(FrameSerializer& s) {
  assert(m_Freed.empty() && m_Destroyed.empty());
  if (s.reading()) {
    clear();
    m_Replaced++;
  }
  s.value(m_State->words);
  // When reading, this number comes from the stream and bounds the loops below, so it is checked
  // before anything is indexed with it.
  if (m_State->words < 0 || m_State->words > WORDS) {
    m_State->words = 0;
    return s.fail("more entities than a frame can hold");
  }
  for (int word = 0; word < m_State->words; word++) s.value(m_State->alive[size_t(word)]);
  // With nothing waiting for commit() the two sets are equal, so only alive is written.
  if (s.reading()) m_State->used = m_State->alive;
  // Indexes without a living entity are included, so that the next entity created there gets the
  // same version in a restored frame.
  for (int index = 0; index < m_State->words * 64; index++) s.value(entry(index).version);

  for (int type = 1; type < Components::count(); type++) {
    const ComponentType& description = Components::type(type);
    for (int word = 0; word < m_State->words; word++) {
      // When reading, this is still 0 and the stream's value replaces it; add() then sets the
      // actual bits one by one.
      uint64_t owners = with(type, word);
      s.value(owners);
      if (owners & ~m_State->alive[size_t(word)]) return s.fail("a component without an entity");
      // Each step clears the lowest set bit: 12 gives the entities 2 and 3 of the word, by way of
      // 8 and then 0.
      for (uint64_t rest = owners; rest; rest &= rest - 1) {
        int index = word * 64 + std::countr_zero(rest);
        if (s.reading()) description.construct(add(type, index));
        s.startRecord(description.name, index);
        description.serialize(find(type, index), s);
      }
      if (s.failed()) return;
    }
  }
}

size_t Entities::liveBytes() const {
  size_t bytes = 0;
  // For each living entity this is 4 bytes of version and 126 / 8 = 15 bytes of type bits, 19 in
  // all.
  for (uint64_t alive : m_State->alive) bytes += size_t(std::popcount(alive)) * (sizeof(int32_t) + MAX_TYPES / 8);
  for (int type = 1; type < Components::count(); type++)
    for (int word = 0; word < words(); word++)
      bytes += size_t(std::popcount(with(type, word))) * Components::type(type).size;
  return bytes;
}

#include "lockstep/state/Entities.h"

namespace {
constexpr uint64_t bit(int index) { return uint64_t(1) << (index % 64); }

constexpr int PLACES_IN_UNIT = Heap::UNIT / sizeof(uint16_t);
}  // namespace

EntityRef Entities::create() {
  for (int word = 0; word < WORDS; word++) {
    uint64_t used = m_State->used[size_t(word)];
    if (!~used) continue;
    int index = word * 64 + std::countr_one(used);
    m_State->used[size_t(word)] |= bit(index);
    m_State->alive[size_t(word)] |= bit(index);
    m_State->words = std::max(m_State->words, word + 1);
    Row& row = m_State->rows[size_t(index)];
    row = {{}, row.version + 1, 0};
    return {index, row.version};
  }
  return {};
}

// Who loses components keeps the room for their places: destroying needs no memory.
void Entities::resize(Row& row, int units) {
  Place fresh = units ? Place(m_Heap.allocate(units * Heap::UNIT) / Heap::UNIT) : Place();
  if (row.units) {
    std::memcpy(component(fresh), places(row), size_t(std::min<int>(row.units, units) * Heap::UNIT));
    m_Heap.free(row.places * Heap::UNIT, row.units * Heap::UNIT);
  }
  row.places = fresh;
  row.units = uint16_t(units);
}

void* Entities::add(int type, int index) {
  assert(type > 0 && "a component needs its line in Registry.cpp");
  Row& row = m_State->rows[size_t(index)];
  int own = count(row), rank = int(this->rank(row, uint32_t(type)));
  Place added = place(type);
  if (own == row.units * PLACES_IN_UNIT) resize(row, row.units + 1);
  Place* list = places(row);
  std::copy_backward(list + rank, list + own, list + own + 1);
  list[rank] = added;
  row.types[size_t(type) / 64] |= bit(type);
  m_State->owners[size_t(index) / 64][size_t(type)] |= bit(index);
  noteChange(type);
  return component(added);
}

void* Entities::scrap(int type) {
  m_Freed.push_back({place(type), int32_t(Components::type(type).size)});
  return component(m_Freed.back().place);
}

void Entities::remove(int type, int index) {
  Row& row = m_State->rows[size_t(index)];
  int own = count(row), rank = int(this->rank(row, uint32_t(type)));
  Place* list = places(row);
  m_Freed.push_back({list[rank], int32_t(Components::type(type).size)});
  std::copy(list + rank + 1, list + own, list + rank);
  if (own == 1) resize(row, 0);
  row.types[size_t(type) / 64] &= ~bit(type);
  m_State->owners[size_t(index) / 64][size_t(type)] &= ~bit(index);
  noteChange(type);
}

void Entities::destroy(int index) {
  m_State->alive[size_t(index) / 64] &= ~bit(index);
  m_State->rows[size_t(index)].types = {};  // a listener may have added one since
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
  // Where this frame reached further, its rest must go: the other's zeros are copied over it.
  auto words = size_t(std::max(m_State->words, other.m_State->words));
  const State& from = *other.m_State;
  std::copy_n(from.alive.begin(), words, m_State->alive.begin());
  std::copy_n(from.used.begin(), words, m_State->used.begin());
  std::copy_n(from.owners.begin(), words, m_State->owners.begin());
  std::copy_n(from.rows.begin(), words * 64, m_State->rows.begin());
  m_State->words = from.words;
}

// Places are not part of the stream: a restored frame lays its components out anew, and no rule can tell.
void Entities::serialize(FrameSerializer& s) {
  assert(m_Freed.empty() && m_Destroyed.empty());
  if (s.reading()) {
    *m_State = {};
    m_Replaced++;
  }
  s.value(m_State->words);
  if (m_State->words < 0 || m_State->words > WORDS) {
    m_State->words = 0;
    return s.fail("more entities than a frame can hold");
  }
  for (int word = 0; word < m_State->words; word++) s.value(m_State->alive[size_t(word)]);
  if (s.reading()) m_State->used = m_State->alive;
  for (int index = 0; index < m_State->words * 64; index++) s.value(m_State->rows[size_t(index)].version);

  for (int type = 1; type < Components::count(); type++) {
    const ComponentType& description = Components::type(type);
    for (int word = 0; word < m_State->words; word++) {
      uint64_t owners = with(type, word);
      s.value(owners);
      if (owners & ~m_State->alive[size_t(word)]) return s.fail("a component without an entity");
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
  for (uint64_t alive : m_State->alive)
    bytes += size_t(std::popcount(alive)) * (sizeof(Row::version) + sizeof(Row::types));
  for (int type = 1; type < Components::count(); type++)
    for (int word = 0; word < words(); word++)
      bytes += size_t(std::popcount(with(type, word))) * Components::type(type).size;
  return bytes;
}

#pragma once
// One simulated frame: entities with their components, lists, and what a game adds to it. Everything that a rule can
// change lies here and rolls back with it.

#include <functional>
#include <tuple>

#include "lockstep/state/Entities.h"
#include "lockstep/state/EventQueue.h"
#include "lockstep/state/FrameAssets.h"
#include "lockstep/state/Heap.h"

template <class... Ts> class Filter;

class FrameBase {
 public:
  explicit FrameBase(const Assets& assets);
  virtual ~FrameBase() = default;

  int32_t Number = 0;
  bool IsVerified = false;  // true: simulated from the players' final inputs, once on each device; false: predicted

  EntityRef create() { return entities.create(); }
  void destroy(EntityRef entity);
  bool exists(EntityRef entity) const { return entities.exists(entity); }

  // Whoever has a const frame reads its components, and can't change them.
  template <class T> T* get(EntityRef entity) { return static_cast<T*>(entities.find(componentId<T>, entity)); }
  template <class T> const T* get(EntityRef entity) const {
    return static_cast<const T*>(entities.find(componentId<T>, entity));
  }
  // For a component that an entity must have. If the entity lacks it, the rule that asked stops for this tick, and the
  // log names the entity and the component.
  template <class T> T& need(EntityRef entity) { return present(get<T>(entity), entity); }
  template <class T> const T& need(EntityRef entity) const { return present(get<T>(entity), entity); }
  template <class T> bool has(EntityRef entity) const { return get<T>(entity) != nullptr; }
  // An entity that has the component already keeps it as it is. If the entity is gone, what is written to the result is
  // lost.
  template <class T> T& add(EntityRef entity, const T& value = {}) {
    if (T* present = get<T>(entity)) return *present;
    void* room = exists(entity) ? entities.add(componentId<T>, entity.index) : entities.scrap(componentId<T>);
    T& component = *new (room) T(value);
    if (exists(entity)) added(componentId<T>, entity, &component);
    return component;
  }
  template <class T> void remove(EntityRef entity) { remove(componentId<T>, entity); }

  // The one component of a singleton type, or null.
  template <class T> T* single() { return static_cast<T*>(single(componentId<T>)); }
  template <class T> const T* single() const { return static_cast<const T*>(single(componentId<T>)); }
  template <class T> T& addSingle() {
    if (T* present = single<T>()) return *present;
    return add<T>(create());
  }

  // for (auto [entity, bullet, transform] : frame.each<Bullet, Transform2D>()): by entity index, over those that
  // match when the loop starts and still match when their turn comes.
  template <class... Ts> Filter<Ts...> each() { return Filter<Ts...>(entities); }
  template <class... Ts> Filter<const Ts...> each() const { return Filter<const Ts...>(entities); }

  template <class T> ListView<T> list(HeapList<T>& list) { return {heap, list}; }
  template <class T> std::span<const T> list(const HeapList<T>& list) const { return elementsOf(heap, list); }

  template <class Event> void raise(const Event& event) {
    if (events && (IsVerified || !Event::KIND.synced)) events->add(Number, event);
  }

  // Called between systems: memory of what was removed may be used again.
  void commit() { entities.commit(); }

  virtual void Copy(const FrameBase& other);
  void Serialize(FrameSerializer& s);  // writes or reads the state of all entities, then what the game adds to it
  // What players told about themselves: in snapshots, not in the checksum.
  virtual void serializePlayers(FrameSerializer&) {}
  // Equal on all devices, or they have drifted apart. Takes the game's own state before that of entities. `records`
  // gets the checksum before each record.
  uint64_t CalculateChecksum(std::vector<RecordSum>* records = nullptr);

  // One listener for each component type, called at once when such a component comes or goes. Listeners belong to this
  // object, not to the state.
  using Listener = std::function<void(FrameBase&, EntityRef, void* component)>;
  std::vector<Listener> onAdded, onRemoved;

  FrameAssets assets;
  EventQueue* events = nullptr;  // shared by the frames of a simulation; none: nobody listens
  Heap heap;
  Entities entities{heap};

 protected:
  virtual void serializeGame(FrameSerializer&) {}  // what a game adds to the state

 private:
  void added(int type, EntityRef entity, void* component);
  void remove(int type, EntityRef entity);
  void* single(int type) const;
  template <class T> static T& present(T* component, EntityRef entity) {
    if (!component) throwMissing(componentId<T>, entity);
    return *component;
  }
  [[noreturn]] static void throwMissing(int type, EntityRef entity);
};

// What each<Ts...>() walks. Types named in without<...>() must be missing.
template <class... Ts> class Filter {
 public:
  explicit Filter(const Entities& entities) : m_Entities(entities) {
    for (int word = 0, words = m_Entities.words(); word < words; word++)
      if ((m_Match[size_t(word)] = (m_Entities.with(componentId<Ts>, word) & ...))) m_Words = word + 1;
  }
  template <class... Others> Filter without() const {
    Filter rest(*this);
    for (int word = 0; word < m_Words; word++)
      rest.m_Match[size_t(word)] &= ~(m_Entities.with(componentId<Others>, word) | ...);
    return rest;
  }

  struct End {};
  class Iterator {
   public:
    explicit Iterator(const Filter& filter) : m_Filter(filter) {
      if (!filter.m_Words) return;
      m_Rest = filter.m_Match[0];
      settle();
    }
    std::tuple<EntityRef, Ts&...> operator*() const {
      return std::apply(
          [this](Ts*... found) { return std::tuple<EntityRef, Ts&...>(m_Filter.m_Entities.at(m_Index), *found...); },
          m_Found);
    }
    Iterator& operator++() {
      m_Rest &= m_Rest - 1;
      settle();
      return *this;
    }
    bool operator==(End) const { return m_Word >= m_Filter.m_Words; }

   private:
    void settle() {
      const Entities& entities = m_Filter.m_Entities;
      while (true) {
        for (; m_Rest; m_Rest &= m_Rest - 1) {
          m_Index = m_Word * 64 + std::countr_zero(m_Rest);
          m_Found = {static_cast<Ts*>(entities.find(componentId<Ts>, m_Index))...};
          if (std::apply([](Ts*... found) { return ((found != nullptr) && ...); }, m_Found)) return;
        }
        if (++m_Word >= m_Filter.m_Words) return;
        m_Rest = m_Filter.m_Match[size_t(m_Word)];
      }
    }
    const Filter& m_Filter;
    int m_Word = 0, m_Index = 0;
    uint64_t m_Rest = 0;
    std::tuple<Ts*...> m_Found;
  };
  Iterator begin() const { return Iterator(*this); }
  End end() const { return {}; }

 private:
  const Entities& m_Entities;
  int m_Words = 0;         // no match lies beyond this many words
  Entities::Bits m_Match;  // only the first m_Words elements are valid
};

#pragma once
// A reference that knows when its target is gone: `if (m_Title) m_Title->setText("...")`. It reads as none from the
// moment the target is destroyed, for ever. Using -> on none throws, which the engine reports and survives.
//
// Every target has a place in one table, which counts the place's generations: when the target is destroyed, the next
// generation begins, and older references read as none. Only the main thread may make, copy or ask references.

#include <concepts>
#include <cstdint>
#include <type_traits>
#include <typeinfo>
#include <utility>

namespace engine {

class Referable {
 public:
  Referable(const Referable&) = delete;
  Referable& operator=(const Referable&) = delete;
  virtual ~Referable();
  uint64_t id() const;  // unique in this run of the program

 protected:
  Referable();
  void forget();  // every reference to this reads as none from now on

 private:
  friend struct Handle;
  uint32_t m_Place, m_Generation;
};

struct Handle {
  uint32_t place = 0, generation = 0;  // no target has generation 0

  Handle() = default;
  explicit Handle(const Referable* target) {
    if (target) {
      place = target->m_Place;
      generation = target->m_Generation;
    }
  }
  uint64_t id() const { return uint64_t(generation) << 32 | place; }
  bool isAlive() const { return generation != 0 && generations[place] == generation; }
  bool operator==(const Handle&) const = default;

  static uint32_t* generations;
};

inline uint64_t Referable::id() const { return Handle(this).id(); }

[[noreturn]] void throwNone(const std::type_info& type);

// T needn't derive from Referable: it may also be an interface that components implement.
template <class T> class Ref {
 public:
  using Target = T;
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) : m_Target(target) {
    if constexpr (std::is_base_of_v<Referable, T>) m_Handle = Handle(target);
    else m_Handle = Handle(dynamic_cast<const Referable*>(target));
  }
  Ref(T& target) : Ref(&target) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : Ref(other.get()) {}

  Handle handle() const { return m_Handle; }
  T* get() const { return m_Handle.isAlive() ? m_Target : nullptr; }
  operator T*() const { return get(); }
  explicit operator bool() const { return m_Handle.isAlive(); }
  T& operator*() const {
    if (!m_Handle.isAlive()) throwNone(typeid(T));
    return *m_Target;
  }
  T* operator->() const { return &**this; }

 private:
  T* m_Target = nullptr;
  Handle m_Handle;
};

// A reference that a template or a container may leave empty; the code tests it before each use.
template <class T> class OptionalRef : public Ref<T> {
 public:
  using Ref<T>::Ref;
};

}  // namespace engine

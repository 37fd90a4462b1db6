#pragma once
// Gives components what they need. A container holds instances, and finds each of them by its class, its base classes
// and its interfaces. A component lists the members that the container fills:
//
//   class Shop : public Component {
//    public:
//     NEEDS(m_Wallet, m_Friends, m_Shelves)
//     ...
//    private:
//     Ref<Wallet> m_Wallet;
//     OptionalRef<Friends> m_Friends;     // may be none
//     std::vector<Ref<Shelf>> m_Shelves;  // all shelves; may be empty
//
// Without a wallet the shop is given nothing, and the log says why. A method Construct runs as soon as the members are
// filled. Its parameters are further needs, which aren't kept: `void Construct(Clock& clock, Radio* orNone)`. A child
// container (one for each scene) asks its parent for what it lacks.

#include <stdexcept>
#include <typeindex>

#include "engine/core/Object.h"

namespace engine {

// Bound instances with this interface are called each frame, in the order of their binding.
struct Ticked {
  virtual ~Ticked() = default;
  virtual void Tick() = 0;
};

class Container : public Referable {
 public:
  explicit Container(Container* parent = nullptr);
  ~Container() override;

  void bind(Referable& instance);
  template <class T> T& bindNew(Object& on) {  // a new component, injected before its hooks run
    return static_cast<T&>(bindNew(typeid(T), on));
  }
  void clear();

  // An instance of exactly T if there is one, else the first bound instance of a class derived from T.
  template <class T> T* find() const;
  template <class T> std::vector<T*> all() const;  // of this container only
  template <class T> T& get() const {
    if (T* found = find<T>()) return *found;
    throwUnbound(typeid(T));
  }

  // The value for a member or parameter of type Need. For Ref<T> or T&: the bound T; without one, need() throws.
  // For OptionalRef<T> or T*: the bound T, or null. For a std::vector of Ref<T> or T*: all T of this container only.
  template <class Need> Need need() const;

  void inject(Component& component);
  void inject(Object& tree);  // inactive objects too; parents before children, components in their order
  void tick();

 private:
  struct Binding {
    Ref<Referable> instance;
    Ticked* ticked;  // the instance, if it implements Ticked; else none
  };
  Component& bindNew(const std::type_info& type, Object& on);
  [[noreturn]] static void throwUnbound(const std::type_info& type);
  // `as` casts an instance to the wanted type; it returns none for an instance of another type.
  void* find(const std::type_info& type, void* (*as)(Referable& instance)) const;

  Ref<Container> m_Parent;
  std::vector<Binding> m_Bindings;
  struct Found {
    Handle handle;
    void* as = nullptr;  // none: this container has no such instance, but its parent may have one
  };
  mutable std::unordered_map<std::type_index, Found> m_Found;  // cleared with each new binding
};

template <class T> T* Container::find() const {
  return static_cast<T*>(find(typeid(T), [](Referable& instance) -> void* { return dynamic_cast<T*>(&instance); }));
}

template <class T> std::vector<T*> Container::all() const {
  std::vector<T*> found;
  for (const Binding& binding : m_Bindings)
    if (T* match = dynamic_cast<T*>(binding.instance.get())) found.push_back(match);
  return found;
}

namespace need {
template <class T> struct Kind {
  static_assert(!sizeof(T), "a need is a Ref, or an OptionalRef if it may be none, or a vector of Refs to all");
};
template <class T> struct Kind<Ref<T>> {
  static T& from(const Container& container) { return container.get<T>(); }
};
template <class T> struct Kind<OptionalRef<T>> {
  static T* from(const Container& container) { return container.find<T>(); }
};
template <class T> struct Kind<T&> {
  static T& from(const Container& container) { return container.get<std::remove_const_t<T>>(); }
};
template <class T> struct Kind<T*> {
  static T* from(const Container& container) { return container.find<std::remove_const_t<T>>(); }
};
template <class T> struct Kind<std::vector<Ref<T>>> {
  static std::vector<Ref<T>> from(const Container& container) {
    auto all = container.all<T>();
    return {all.begin(), all.end()};
  }
};
template <class T> struct Kind<std::vector<T*>> {
  static std::vector<T*> from(const Container& container) { return container.all<T>(); }
};
}  // namespace need
template <class Need> Need Container::need() const { return need::Kind<Need>::from(*this); }

}  // namespace engine

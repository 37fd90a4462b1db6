#pragma once
// What an event can do in a template. A component's .cpp file names its operations beside COMPONENT:
//
//   OPERATION(LeaveDialog, close)         void close();
//   OPERATION(Settings, setVolume)        void setVolume(float volume);
//
// and lines of a template connect them with the events among a component's fields:
//
//   Stay    button "Stay" clicked=close              close() of the nearest component that has it, here or above
//   Volume  slider changed=Settings.setVolume        setVolume() of another object gets the slider's value
//   Heroes  tab "Heroes" clicked=show(HeroesScreen)  the template gives the argument
//   Friend  entry clicked=open(Friend)               the argument is this entry; each copy of it passes itself
//   Buy     button "Buy" clicked=[Shop.buy close]    several, in this order; `clicked=none` removes those set before

#include "engine/core/FieldType.h"

namespace engine {

struct Operation {
  template <class Taken> void take() {
    takes = &typeid(Taken);
    type = &fieldType<Taken>();
    make = []() -> std::shared_ptr<void> { return std::make_shared<Taken>(); };
  }

  std::string_view name;
  bool (*belongsTo)(Component& component) = nullptr;
  void (*call)(Component& component, const void* with) = nullptr;
  const std::type_info* takes = nullptr;  // none: the operation takes nothing
  const FieldType* type = nullptr;        // of the value that the operation takes
  std::shared_ptr<void> (*make)() = nullptr;
};

bool registerOperation(const Operation& operation);

// `from` names the operation that a template connects with an event, such as Shop.buy; `told` is the type of the
// event's argument. Throws std::runtime_error if there is no such operation, or if it needs another argument.
Wire readWire(const Value& from, const std::type_info* told, Object& owner);

template <auto Method, class C, class Result, class... Takes>
Operation describeOperation(std::string_view name, Result (C::*)(Takes...)) {
  static_assert(sizeof...(Takes) <= 1, "an event tells one thing at most");
  Operation operation;
  operation.name = name;
  operation.belongsTo = [](Component& component) { return dynamic_cast<C*>(&component) != nullptr; };
  operation.call = [](Component& component, [[maybe_unused]] const void* with) {
    (void)(dynamic_cast<C&>(component).*Method)(*static_cast<const std::remove_cvref_t<Takes>*>(with)...);
  };
  (operation.take<std::remove_cvref_t<Takes>>(), ...);
  return operation;
}

}  // namespace engine

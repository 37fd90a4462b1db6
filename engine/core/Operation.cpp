/*
 * Turns the text of an event, such as Shop.buy(5), into a Wire: a component, one of its operations
 * and perhaps a value. registerOperation() fills a table by name, in which several classes may
 * share a name; readWire() takes the text apart, searches the tree for a component that fits, and
 * checks the argument.
 */
#include "engine/core/Operation.h"

#include <stdexcept>

#include "engine/core/Template.h"

namespace engine {
namespace {
// Made on first use, so operations can be registered while other statics are still being set up. A
// Wire points into this table, which works because later insertions don't move its elements. The
// keys are views, so the names must outlive it.
std::unordered_multimap<std::string_view, Operation>& operations() {
  static std::unordered_multimap<std::string_view, Operation> all;
  return all;
}

// The object's first component that has such an operation, and the operation.
Wire find(Object& object, std::string_view name) {
  auto [first, last] = operations().equal_range(name);
  for (auto& component : object.components())
    for (auto operation = first; operation != last; ++operation)
      if (operation->second.belongsTo(*component)) return {component.get(), &operation->second, nullptr};
  return {};
}
}  // namespace

bool registerOperation(const Operation& operation) {
  operations().emplace(operation.name, operation);
  return true;
}

Wire readWire(const Value& from, const std::type_info* told, Object& owner) {
  // Shop.buy(5) gives the path Shop.buy. The dot is looked for in the path alone, so one within a
  // value, as in setVolume(0.5), splits nothing.
  std::string_view text = from.text, path = text.substr(0, text.find('('));
  if (path.empty()) expected("an operation such as close or Shop.buy", from);
  bool hasValue = path.size() < text.size();
  size_t dot = path.rfind('.');
  std::string name(path.substr(dot + 1));
  Wire wire;
  if (dot != path.npos) {
    // With a dot, only the object that is referred to is searched; without one, the search climbs
    // from the owner to the root and the nearest match wins.
    wire = find(Template::referred({Value::Kind::Word, std::string(path.substr(0, dot)), {}, {}}, owner), name);
  } else {
    for (Object* object = &owner; object && !wire.operation; object = object->parent()) wire = find(*object, name);
  }
  const Operation* operation = wire.operation;
  if (!operation) throw std::runtime_error("refers to " + std::string(path) + ", but there is no such operation");
  // Even empty brackets count as a value, so close() is refused if close takes nothing. The
  // closing bracket must be there, as the length below is reckoned with it: for Shop.buy(5) it is
  // 11 - 8 - 2 = 1.
  if (hasValue && (!operation->takes || !text.ends_with(')')))
    expected(name + (operation->takes ? "(value)" : " alone"), from);
  if (hasValue) {
    std::string_view value = text.substr(path.size() + 1, text.size() - path.size() - 2);
    // make() creates an object of the type that the operation takes; the wire shares its
    // ownership, and readField() fills it in place.
    wire.with = operation->make();
    readField(*operation->type, {Value::Kind::Word, std::string(value), {}, {}}, wire.with.get(), owner);
  } else if (operation->takes && (!told || *told != *operation->takes)) {
    // Without a value the event's own argument is passed on as an untyped pointer, so its type
    // must be exactly the one taken: an int doesn't do for a float.
    throw std::runtime_error("expects a value for " + name + ", as in " + name + "(5)");
  }
  return wire;
}

}  // namespace engine

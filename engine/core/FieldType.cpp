#include "engine/core/FieldType.h"

#include <stdexcept>

#include "engine/core/ClassName.h"
#include "engine/core/Operation.h"
#include "engine/core/Template.h"

namespace engine {

std::vector<std::string_view> RecordType::fieldNames() const {
  std::vector<std::string_view> result;
  for (std::string_view rest = names; !rest.empty();) {
    size_t comma = rest.find(',');
    result.push_back(rest.substr(0, comma));
    rest = comma == rest.npos ? "" : rest.substr(rest.find_first_not_of(", ", comma));
  }
  return result;
}

std::vector<void*> RecordType::addressesIn(void* record) const {
  std::vector<void*> result(types.size());
  addresses(record, result.data());
  return result;
}

bool isFieldNamed(std::string_view field, std::string_view written) {
  if (field.starts_with("m_")) field.remove_prefix(2);
  return !written.empty() && field.size() == written.size() && std::tolower(field[0]) == std::tolower(written[0]) &&
         field.substr(1) == written.substr(1);
}

bool referField(const FieldType& type, void* reference, Object& target) {
  if (type.refer(reference, &target)) return true;
  for (auto& component : target.components())
    if (type.refer(reference, component.get())) return true;
  return false;
}

void referList(const FieldType& type, void* list, const std::vector<Object*>& targets) {
  // Each target is tried out as the only element of the list.
  auto fits = [&](Object* target) { return referField(*type.element, type.renew(list, 1), *target); };
  std::vector<Object*> fitting;
  std::copy_if(targets.begin(), targets.end(), std::back_inserter(fitting), fits);
  char* element = static_cast<char*>(type.renew(list, fitting.size()));
  for (Object* target : fitting) {
    referField(*type.element, element, *target);
    element += type.elementSize;
  }
}

namespace {
void readReference(const FieldType& type, const Value& from, void* to, Object& owner) {
  if (from.text == "none") {
    type.refer(to, nullptr);
    return;
  }
  Object& target = Template::referred(from, owner);
  if (!referField(type, to, target))
    throw std::runtime_error(target.name() + " has no " + shortName(className(*type.target)));
}

// If several lines of a template set the same event, only the last one counts.
void readEvent(const FieldType& type, const Value& from, void* to, Object& owner) {
  type.event(to).disconnect();
  if (from.text == "none") return;
  for (const Value& one : from.kind == Value::Kind::List ? from.items : std::vector{from})
    type.connect(to, readWire(one, type.told, owner));
}

void readList(const FieldType& type, const Value& from, void* to, Object& owner) {
  bool isAlone = from.kind != Value::Kind::List;  // one element needs no brackets
  size_t count = isAlone ? 1 : from.items.size();
  char* element = static_cast<char*>(type.renew(to, count));
  for (size_t i = 0; i < count; i++)
    readField(*type.element, isAlone ? from : from.items[i], element + i * type.elementSize, owner);
}

void readRecord(const RecordType& type, const Value& from, void* to, Object& owner) {
  if (from.kind != Value::Kind::Record) expected("a record such as {name=value}", from);
  std::vector<std::string_view> names = type.fieldNames();
  std::vector<void*> fields = type.addressesIn(to);
  for (const Value::Member& member : from.members) {
    const std::string& name = member.name;
    auto found =
        std::find_if(names.begin(), names.end(), [&](std::string_view field) { return isFieldNamed(field, name); });
    if (found == names.end()) throw std::runtime_error("has no '" + name + "' among " + std::string(type.names));
    size_t i = size_t(found - names.begin());
    try {
      readField(*type.types[i], member.value, fields[i], owner);
    } catch (const std::runtime_error& e) {
      throw std::runtime_error(name + " " + e.what());
    }
  }
}
}  // namespace

void readField(const FieldType& type, const Value& from, void* to, Object& owner) {
  if (type.read) type.read(from, to);
  else if (type.refer) readReference(type, from, to, owner);
  else if (type.connect) readEvent(type, from, to, owner);
  else if (type.element) readList(type, from, to, owner);
  else readRecord(*type.record, from, to, owner);
}

void copyRecord(const RecordType& type, void* from, void* to, const Copies& copies) {
  std::vector<void*> sources = type.addressesIn(from), targets = type.addressesIn(to);
  for (size_t i = 0; i < type.types.size(); i++) copyField(*type.types[i], sources[i], targets[i], copies);
}

static void copyConnections(const FieldType& type, const void* from, void* to, const Copies& copies) {
  for (Wire wire : type.event(const_cast<void*>(from)).wires()) {
    auto copy = copies.find(wire.target.handle().id());
    if (copy != copies.end()) wire.target = dynamic_cast<Component*>(copy->second);
    if (auto with = wire.with) {
      wire.with = wire.operation->make();
      copyField(*wire.operation->type, with.get(), wire.with.get(), copies);
    }
    type.connect(to, wire);
  }
}

void copyField(const FieldType& type, const void* from, void* to, const Copies& copies) {
  if (type.connect) return copyConnections(type, from, to, copies);
  if (type.record) return copyRecord(*type.record, const_cast<void*>(from), to, copies);
  if (type.element) {
    size_t count = type.count(from);
    const char* source = static_cast<const char*>(type.first(from));
    char* target = static_cast<char*>(type.renew(to, count));
    for (size_t i = 0; i < count * type.elementSize; i += type.elementSize)
      copyField(*type.element, source + i, target + i, copies);
    return;
  }
  auto copy = type.referred ? copies.find(type.referred(from).id()) : copies.end();
  if (copy == copies.end()) type.copy(from, to);
  else type.refer(to, copy->second);
}

}  // namespace engine

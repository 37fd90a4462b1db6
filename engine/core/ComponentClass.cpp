#include "engine/core/ComponentClass.h"

#include <cxxabi.h>

#include <set>

#include "engine/core/Log.h"

namespace engine {
namespace {
struct Registry {
  std::unordered_map<std::type_index, std::unique_ptr<ComponentClass>> classes;
  std::unordered_map<std::string, const ComponentClass*> names;  // short and full ones; null: shared by several
};
Registry& registry() {
  static Registry instance;
  return instance;
}

// The direct bases of a class, as the compilers of Linux, Android and iOS record them.
std::vector<const std::type_info*> basesOf(const std::type_info& type) {
  if (auto* one = dynamic_cast<const abi::__si_class_type_info*>(&type)) return {one->__base_type};
  std::vector<const std::type_info*> bases;
  if (auto* many = dynamic_cast<const abi::__vmi_class_type_info*>(&type))
    for (unsigned i = 0; i < many->__base_count; i++) bases.push_back(many->__base_info[i].__base_type);
  return bases;
}

// Collects type and its bases, bases first. False: it is no component.
bool addLineage(const std::type_info& type, std::vector<const ComponentClass*>& lineage) {
  if (type == typeid(Component)) return true;
  bool isComponent = false;
  for (const std::type_info* base : basesOf(type)) isComponent |= addLineage(*base, lineage);
  if (!isComponent) return false;
  auto found = registry().classes.find(type);
  if (found == registry().classes.end())
    throw std::logic_error("write COMPONENT(" + shortName(className(type)) + ") in its .cpp file");
  const ComponentClass* own = found->second.get();
  bool hasOwnFields = std::none_of(lineage.begin(), lineage.end(), [&](auto* base) { return base->fieldList == own->fieldList; });
  if ((hasOwnFields && !own->fields->types.empty()) || own->inject || lineage.empty()) lineage.push_back(own);
  return true;
}
}  // namespace

bool registerClass(ComponentClass described) {
  std::string name = className(*described.type);
  auto& entry = registry().classes[*described.type];
  if (entry) return true;
  entry = std::make_unique<ComponentClass>(described);
  for (const std::string& known : std::set<std::string>{name, shortName(name)}) {
    auto [place, isNew] = registry().names.try_emplace(known, entry.get());
    if (!isNew) place->second = nullptr;
  }
  return true;
}

std::string ComponentClass::name() const { return shortName(className(*type)); }

const ComponentClass* ComponentClass::named(std::string_view name) {
  auto found = registry().names.find(std::string(name));
  return found == registry().names.end() ? nullptr : found->second;
}

const ComponentClass& ComponentClass::of(const std::type_info& type) {
  auto found = registry().classes.find(type);
  if (found == registry().classes.end())
    throw std::logic_error("write COMPONENT(" + shortName(className(type)) + ") in its .cpp file");
  return *found->second;
}

const std::vector<const ComponentClass*>& ComponentClass::lineage() const {
  if (m_Lineage.empty()) addLineage(*type, m_Lineage);
  return m_Lineage;
}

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

void RecordType::read(const Value& from, void* to, Object& owner) const {
  if (from.kind != Value::Kind::Record) expected("a record such as {name=value}", from);
  std::vector<std::string_view> known = fieldNames();
  std::vector<void*> fields = addressesIn(to);
  for (auto& [name, value] : from.members) {
    size_t i = 0;
    while (i < known.size() && !field::isNamed(known[i], name)) i++;
    if (i == known.size()) throw std::runtime_error("there is no field '" + name + "' among " + std::string(names));
    try {
      types[i]->read(value, fields[i], owner);
    } catch (const std::runtime_error& e) {
      throw std::runtime_error(name + " " + e.what());
    }
  }
}

void RecordType::copy(const void* from, void* to, const Copies& copies) const {
  std::vector<void*> sources = addressesIn(const_cast<void*>(from)), targets = addressesIn(to);
  for (size_t i = 0; i < types.size(); i++) types[i]->copy(sources[i], targets[i], copies);
}

// Templates write the field m_Title as Title or title, the field priority as priority.
bool field::isNamed(std::string_view field, std::string_view written) {
  if (field.starts_with("m_")) field.remove_prefix(2);
  return !written.empty() && field.size() == written.size() && std::tolower(field[0]) == std::tolower(written[0]) &&
         field.substr(1) == written.substr(1);
}

// ---- Copying objects

Object& Object::copy(Object* parent, Container* container) const {
  Object& copy = create(m_Name, parent, false);
  Copies copies;
  std::vector<std::pair<Component*, Component*>> components;
  auto visit = [&](auto& self, const Object& from, Object& to) -> void {
    copies[&from] = &to;
    to.m_Position = from.m_Position, to.m_Rotation = from.m_Rotation, to.m_Scale = from.m_Scale;
    to.m_Layer = from.m_Layer;
    for (auto& component : from.m_Components) {
      Component& added = to.attach(*component->m_Class);
      added.m_Enabled = component->m_Enabled;
      copies[component.get()] = &added;
      components.emplace_back(component.get(), &added);
    }
    for (auto& child : from.m_Children) self(self, *child, create(child->m_Name, &to, child->m_On));
  };
  visit(visit, *this, copy);
  for (auto [from, to] : components)
    for (const ComponentClass* part : from->m_Class->lineage()) part->fields->copy(part->self(*from), part->self(*to), copies);
  copy.tellFilled();
  if (container) container->inject(copy);
  copy.setActive(m_On);
  return copy;
}

}  // namespace engine

/*
 * Keeps one description for each registered class of components, finds it by type or name, and
 * uses it to copy objects. COMPONENT lines fill the registry through registerClass() while static
 * variables are initialised. lineage() walks the type information of a class up to Component and
 * keeps the result; Object::copy and Container::inject go through it to handle a component class
 * by class, bases first.
 */
#include "engine/core/ComponentClass.h"

#include <cxxabi.h>

#include <set>

#include "engine/core/ClassName.h"
#include "engine/core/Log.h"

#ifdef _LIBCPP_VERSION  // libc++, which phones use, doesn't declare in its cxxabi.h how a class's bases are recorded
namespace __cxxabiv1 {
// These are laid over records that the compiler wrote, so fields must keep the order and types of
// the Itanium C++ ABI. The destructors are only declared, which leaves virtual tables and type
// information to the C++ runtime.
struct __class_type_info : std::type_info {
  ~__class_type_info() override;
};
struct __si_class_type_info : __class_type_info {
  ~__si_class_type_info() override;
  const __class_type_info* __base_type;
};
struct __vmi_class_type_info : __class_type_info {
  ~__vmi_class_type_info() override;
  unsigned __flags, __base_count;
  // Declared with one element, but a record holds __base_count of them in a row.
  struct {
    const __class_type_info* __base_type;
    long __offset_flags;
  } __base_info[1];
};
}  // namespace __cxxabiv1
#endif

namespace engine {
namespace {
struct Registry {
  std::unordered_map<std::type_index, std::unique_ptr<ComponentClass>> classes;
  std::map<std::string, std::vector<const ComponentClass*>, std::less<>> names;  // by short and by full names
};
// A local static is made on first use, so classes can register in whatever order the .cpp files
// are initialised.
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

// Collects the type and its bases, bases first. Returns false if the type is no component.
bool addLineage(const std::type_info& type, std::vector<const ComponentClass*>& lineage) {
  if (type == typeid(Component)) return true;
  bool isComponent = false;
  // Visits all bases, as |= doesn't stop at the first component. A plain interface gives false and
  // adds nothing.
  for (const std::type_info* base : basesOf(type)) isComponent |= addLineage(*base, lineage);
  if (!isComponent) return false;
  auto found = registry().classes.find(type);
  if (found == registry().classes.end())
    throw std::logic_error("write COMPONENT(" + shortName(className(type)) + ") in its .cpp file");
  const ComponentClass* own = found->second.get();
  bool hasOwnFields =
      std::none_of(lineage.begin(), lineage.end(), [&](auto* base) { return base->fieldList == own->fieldList; });
  // The first component class goes in even if it declares nothing, so lineage() can take an empty
  // list as not yet computed. A class that adds neither fields nor needs to its base is left out:
  // BigWallet in Container_test.cpp gets Service, Wallet.
  if ((hasOwnFields && !own->fields->types.empty()) || own->inject || lineage.empty()) lineage.push_back(own);
  return true;
}
}  // namespace

bool registerClass(ComponentClass described) {
  std::string name = className(*described.type);
  auto& entry = registry().classes[*described.type];
  if (entry) return true;
  entry = std::make_unique<ComponentClass>(described);
  // The set merges both names if they are equal, as for a class outside of namespaces. Listed
  // twice, the class would count as ambiguous in named().
  for (const std::string& known : std::set<std::string>{name, shortName(name)})
    registry().names[known].push_back(entry.get());
  return true;
}

std::string ComponentClass::name() const { return shortName(className(*type)); }

const ComponentClass* ComponentClass::named(std::string_view name) {
  auto found = registry().names.find(name);
  return found == registry().names.end() || found->second.size() > 1 ? nullptr : found->second.front();
}

std::string ComponentClass::sharing(std::string_view name) {
  auto found = registry().names.find(name);
  if (found == registry().names.end() || found->second.size() < 2) return "";
  std::string text = std::string(name) + " is several components:";
  for (const ComponentClass* one : found->second) text += " " + className(*one->type);
  return text;
}

std::vector<std::string> ComponentClass::allSharing() {
  std::vector<std::string> all;
  for (const auto& [name, classes] : registry().names)
    if (classes.size() > 1) all.push_back(sharing(name));
  return all;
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

// ---- Copying objects

Object& Object::copy(Object* parent, Container* container) const {
  Object& copy = create(m_Name, parent, false);
  Copies copies;
  std::vector<std::pair<Component*, Component*>> components;
  // The first pass makes all objects and components, and notes under each original's id which copy
  // stands for it.
  auto visit = [&](auto& self, const Object& from, Object& to) -> void {
    copies[from.id()] = &to;
    to.m_Position = from.m_Position;
    to.m_Rotation = from.m_Rotation;
    to.m_Scale = from.m_Scale;
    to.m_Layer = from.m_Layer;
    for (auto& component : from.m_Components) {
      Component& added = to.attach(*component->m_Class);
      added.m_Enabled = component->m_Enabled;
      copies[component->id()] = &added;
      components.emplace_back(component.get(), &added);
    }
    for (auto& child : from.m_Children) self(self, *child, create(child->m_Name, &to, child->m_On));
  };
  visit(visit, *this, copy);
  // Fields wait for the finished map, as one may refer to an object visited later. self() gives
  // the address of the part that belongs to the class, which can differ from the component's own.
  for (auto [from, to] : components)
    for (const ComponentClass* part : from->m_Class->lineage())
      copyRecord(*part->fields, part->self(*from), part->self(*to), copies);
  copy.tellFilled();
  if (container) container->inject(copy);
  copy.setActive(m_On);
  return copy;
}

}  // namespace engine

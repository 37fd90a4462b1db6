#include "engine/core/Object.h"

#include "engine/core/ClassName.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "engine/core/Rect.h"

namespace engine {

// ---- Components

Component::Component() = default;

Component::~Component() = default;

bool Component::isActive() const { return m_Enabled && m_Object && m_Object->isActive(); }

void Component::setEnabled(bool enabled) {
  m_Enabled = enabled;
  if (m_Created) follow();
}

void Component::remove() {
  if (m_Ended || m_Object->m_Leaving) return;
  m_Enabled = false;
  follow();
  end();
  forget();
  auto& all = m_Object->m_Components;
  auto here = std::find_if(all.begin(), all.end(), [this](auto& c) { return c.get() == this; });
  Engine::current().m_DestroyedComponents.push_back(std::move(*here));
  all.erase(here);
  if (m_Object->m_Rect == this) m_Object->m_Rect = nullptr;
  Object::s_TreeChanges++;
}

void Component::call(const char* name, void (Component::*hook)()) {
  try {
    (this->*hook)();
  } catch (...) {
    logCaught(shortName(className(typeid(*this))) + "." + name + " of " + m_Object->name());
  }
}

void Component::create() {
  if (m_Created || !m_Object->isActive()) return;
  m_Created = true;
  m_HeardResizes = m_Object->m_Resizes;
  call("onCreated", &Component::onCreated);
}

void Component::follow() {
  bool active = isActive() && m_Created && !m_Ended;
  if (active == m_Active) return;
  m_Active = active;
  if (active) Engine::current().enlist(*this);
  if (active && std::exchange(m_HeardResizes, m_Object->m_Resizes) != m_Object->m_Resizes)
    call("onResized", &Component::onResized);
  active ? call("onEnabled", &Component::onEnabled) : call("onDisabled", &Component::onDisabled);
}

void Component::end() {
  if (std::exchange(m_Ended, true)) return;
  stopRoutines();
  if (m_Created) call("onDestroyed", &Component::onDestroyed);
}

Running Component::start(Routine routine) {
  if (!m_Object->isActive()) {
    logError("a routine of " + m_Object->name() + " can't start while the object is inactive");
    return {};
  }
  std::erase_if(m_Routines, [](auto& strand) { return !strand->top; });
  auto strand = std::make_shared<Strand>();
  strand->owner = Handle(this);
  strand->isOwned = true;
  routine.m_Handle.promise().strand = strand.get();
  strand->top = std::exchange(routine.m_Handle, nullptr);
  m_Routines.push_back(strand);
  strand->resume(strand->top);
  return Running(strand);
}

void Component::stopRoutines() {
  for (auto& strand : std::exchange(m_Routines, {})) strand->stop();
}

// ---- Life

Object::~Object() = default;

Object& Object::create(std::string name, Object* parent) { return create(std::move(name), parent, true); }

Object& Object::create(std::string name, Object* parent, bool on) {
  auto owned = std::unique_ptr<Object>(new Object(std::move(name), on));
  Object& object = *owned;
  object.m_Parent = parent;
  object.m_Scene = parent ? parent->m_Scene : &Engine::current().scenes.active();
  object.m_Active = on && (!parent || parent->m_Active);
  object.siblings().push_back(std::move(owned));
  s_TreeChanges++;
  return object;
}

Component& Object::add(const std::type_info& type) { return add(ComponentClass::of(type)); }

Component& Object::add(const ComponentClass& type) {
  if (type.needsRect && !m_Rect) add<Rect>();
  Component& component = attach(type);
  component.create();
  component.follow();
  return component;
}

Component& Object::attach(const ComponentClass& type) {
  if (!type.make) throw std::logic_error(type.name() + " is abstract and can't be added to an object");
  Component& component = *m_Components.emplace_back(type.make());
  component.m_Object = this;
  component.m_Class = &type;
  if (auto* rect = dynamic_cast<Rect*>(&component)) {
    m_Rect = rect;
    rect->place();
  }
  return component;
}

void Object::setActive(bool on) {
  m_On = on;
  followParent();
}

// All objects are switched before the first hook runs. If a hook switches one of them again, the hook's change stays.
void Object::followParents(const std::vector<Object*>& objects) {
  std::vector<Ref<Component>> changed;
  bool active = false;
  for (Object* object : objects) {
    active = object->m_On && !object->m_Leaving && (!object->m_Parent || object->m_Parent->m_Active);
    if (active != object->m_Active) object->switchTree(active, changed);
  }
  if (!changed.empty()) s_TreeChanges++;
  for (auto& component : changed) {
    if (!component) continue;
    if (component->m_Object->m_Active) component->create();
    else component->stopRoutines();
  }
  for (auto& component : changed)
    if (component) component->follow();
}

void Object::switchTree(bool active, std::vector<Ref<Component>>& changed) {
  m_Active = active;
  for (auto& component : m_Components) changed.push_back(component.get());
  for (auto& child : m_Children)
    if (child->m_On && !(active && child->m_Leaving)) child->switchTree(active, changed);
}

void Object::destroy() { destroyAll({this}); }

// Refs to these objects become null only after onDisabled() and onDestroyed() have run for all of them, so these hooks
// can still use the objects.
void Object::destroyAll(std::vector<Object*> objects) {
  std::erase_if(objects, [](Object* object) { return object->m_Leaving; });
  for (Object* object : objects) object->markLeaving();
  followParents(objects);
  for (Object* object : objects) object->endTree();
  for (Object* object : objects) object->forgetTree();
  for (Object* object : objects) Engine::current().m_DestroyedObjects.push_back(object->leave());
  s_TreeChanges++;
}

void Object::markLeaving() {
  m_Leaving = true;
  for (auto& child : m_Children) child->markLeaving();
}

void Object::endTree() {
  for (size_t i = 0; i < m_Components.size(); i++) m_Components[i]->end();
  for (size_t i = 0; i < m_Children.size(); i++) m_Children[i]->endTree();
}

void Object::forgetTree() {
  forget();
  for (auto& component : m_Components) component->forget();
  for (auto& child : m_Children) child->forgetTree();
}

// ---- The tree

std::vector<std::unique_ptr<Object>>& Object::siblings() const {
  return m_Parent ? m_Parent->m_Children : m_Scene->m_Roots;
}

std::unique_ptr<Object> Object::leave() {
  auto& all = siblings();
  auto here = all.begin() + siblingIndex();
  auto self = std::move(*here);
  all.erase(here);
  return self;
}

int Object::siblingIndex() const {
  auto& all = siblings();
  return int(std::find_if(all.begin(), all.end(), [this](auto& other) { return other.get() == this; }) - all.begin());
}

void Object::setSiblingIndex(int index) {
  auto& all = siblings();
  int from = siblingIndex(), last = int(all.size()) - 1, to = index < 0 ? last : std::min(index, last);
  if (from == to) return;
  auto first = all.begin();
  from < to ? std::rotate(first + from, first + from + 1, first + to + 1)
            : std::rotate(first + to, first + from, first + from + 1);
  s_TreeChanges++;
}

bool Object::isBelow(const Object& ancestor) const {
  for (const Object* object = this; object; object = object->m_Parent)
    if (object == &ancestor) return true;
  return false;
}

void Object::joinScene(Scene* scene) {
  if (m_Scene == scene) return;
  m_Scene = scene;
  for (auto& child : m_Children) child->joinScene(scene);
}

void Object::setParent(Object* parent, Keep keep) {
  // An object that is being destroyed keeps its parent: below another one, destroy() would miss it, and its components
  // would be called for ever.
  if (m_Leaving) return;
  if (parent && parent->isBelow(*this)) {
    logError(m_Name + " can't be moved below itself, into " + parent->m_Name);
    return;
  }
  if (parent == m_Parent) return setSiblingIndex(-1);
  Vector3 position = this->position(), scale = this->scale();
  Quaternion rotation = this->rotation();
  auto self = leave();
  m_Parent = parent;
  joinScene(parent ? parent->m_Scene : m_Scene);
  siblings().push_back(std::move(self));
  s_TreeChanges++;
  moved();
  if (keep == Keep::Place) {
    Vector3 outer = parent ? parent->scale() : Vector3::one();
    setLocalScale({outer.x != 0 ? scale.x / outer.x : 0, outer.y != 0 ? scale.y / outer.y : 0,
                   outer.z != 0 ? scale.z / outer.z : 0});
    setRotation(rotation);
  }
  if (m_Rect) m_Rect->place();
  if (keep == Keep::Place) setPosition(position);
  followParent();
}

Object* Object::find(std::string_view path, Search search) const {
  size_t slash = path.find('/');
  std::string_view name = path.substr(0, slash);
  std::vector<const Object*> level{this};
  while (!level.empty()) {
    std::vector<const Object*> next;
    for (const Object* object : level)
      for (auto& child : object->m_Children) {
        if (search == Search::ActiveOnly && !child->m_Active) continue;
        if (child->m_Name == name) {
          if (slash == path.npos) return child.get();
          if (Object* found = child->find(path.substr(slash + 1), search)) return found;
        }
        next.push_back(child.get());
      }
    level = std::move(next);
  }
  return nullptr;
}

void Object::setLayerBelow(int layer) {
  m_Layer = layer;
  for (auto& child : m_Children) child->setLayerBelow(layer);
}

// ---- The pose

void Object::moved() {
  if (m_WorldIsOld) return;
  m_WorldIsOld = true;
  m_Moves++;
  for (auto& child : m_Children) child->moved();
}

void Object::setLocalPosition(Vector3 position) {
  m_Position = position;
  moved();
  if (m_Rect) m_Rect->positionChanged();
}

void Object::tellResized() {
  m_Resizes++;
  if (!m_Active) return;  // components hear of it when they are active again
  for (size_t i = 0; i < m_Components.size(); i++) {
    m_Components[i]->m_HeardResizes = m_Resizes;
    m_Components[i]->call("onResized", &Component::onResized);
  }
}

void Object::tellFilled() {
  for (size_t i = 0; i < m_Components.size(); i++) m_Components[i]->call("onFilled", &Component::onFilled);
  for (size_t i = 0; i < m_Children.size(); i++) m_Children[i]->tellFilled();
}

void Object::setLocalRotation(Quaternion rotation) {
  m_Rotation = rotation;
  moved();
}

void Object::setLocalScale(Vector3 scale) {
  if (scale == m_Scale) return;  // windows set it in each frame to fit the screen, and mustn't be drawn anew for that
  m_Scale = scale;
  moved();
}

const Matrix& Object::world() const {
  if (m_WorldIsOld) {
    Matrix local = Matrix::place(m_Position, m_Rotation, m_Scale);
    m_World = m_Parent ? m_Parent->world() * local : local;
    m_WorldIsOld = false;
  }
  return m_World;
}

Quaternion Object::rotation() const { return m_Parent ? m_Parent->rotation() * m_Rotation : m_Rotation; }

Vector3 Object::scale() const {
  const Matrix& m = world();
  return {m.x.length(), m.y.length(), m.z.length()};
}

void Object::setPosition(Vector3 position) {
  setLocalPosition(m_Parent ? m_Parent->world().inverse().point(position) : position);
}

void Object::setRotation(Quaternion rotation) {
  setLocalRotation(m_Parent ? m_Parent->rotation().inverse() * rotation : rotation);
}

}  // namespace engine
